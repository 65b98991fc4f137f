#pragma once
#include "core/Constants.h"
#include "model/PlayerRecords.h"
#include "runtime/Object.h"
#include <array>

namespace GameMain
{
class IActorEvent;
class IGameEntity;

// Who is played, and the points of the character.
class PlayerCharacter
{
public:
    // ---- who it is (GamePlayer.cpp)
    uint32_t GetMainCharacterIndex() const { return _mainCharacterIndex; } // VID, 0 = none
    void SetMainCharacterIndex(uint32_t vid);
    bool IsMainCharacterIndex(uint32_t vid) const { return vid == _mainCharacterIndex; }
    Ref<IGameEntity> GetMainActor() const { return FindActor(_mainCharacterIndex); }
    static Ref<IGameEntity> FindActor(uint32_t vid);
    static Ref<IGameEntity> FindShop(uint32_t shopId);
    void NotifyDeletingCharacterInstance(uint32_t vid);

    const std::string& GetName() const { return _name; }
    void SetName(std::string_view name); // without white space around it
    uint32_t GetRace() const { return _race; }
    void SetRace(uint32_t race) { _race = race; }
    static inline IActorEvent* MainActorEvents = nullptr; // hears what the main character's actor does

    // ---- points (GamePlayerPoints.cpp)
    int32_t GetStatus(int32_t type) const; // EnumPointTypes
    void SetStatus(int32_t type, int32_t value);
    int64_t GetGoldAmount() const { return GetStatus(POINT_GOLD); }
    void SetWeaponPower(int32_t minPower, int32_t maxPower, int32_t minMagicPower, int32_t maxMagicPower, int32_t addPower);
    int32_t GetEvadeRate() const;
    int32_t GetHitRate() const;
    int32_t GetTotalAtk(int32_t weaponPower, int32_t refineBonus) const; // from these three
    int32_t GetLevelAtk() const { return int32_t(int64_t(GetStatus(POINT_LEVEL)) * 2); }
    int32_t GetStatAtk() const;
    static int32_t GetWeaponAtk(int32_t weaponPower) { return int32_t(int64_t(weaponPower) * 2); }
    int32_t GetRaceStat() const;

protected:
    void UpdateBattleStatus();

    uint32_t _mainCharacterIndex = 0, _race = 0;
    std::string _name;
    std::array<int32_t, POINT_MAX_NUM> _points{};
    int32_t _weaponMinPower = 0, _weaponMaxPower = 0, _weaponMinMagicPower = 0, _weaponMaxMagicPower = 0, _weaponAddPower = 0;
};
}
