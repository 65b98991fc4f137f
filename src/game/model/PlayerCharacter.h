#pragma once
#include "core/BattleStatus.h"
#include "core/Constants.h"
#include "model/PlayerRecords.h"
#include "runtime/Object.h"

namespace GameMain
{
class IActorEvent;
class IGameEntity;

// GamePlayer is split into a chain of base classes, one for each kind of data. This first one holds the identity and
// the points of the player's character.
class PlayerCharacter : public BattleStatus
{
public:
    // ---- identity (GamePlayer.cpp)
    uint32_t GetMainCharacterIndex() const { return _mainCharacterIndex; } // VID, 0 = none
    void SetMainCharacterIndex(uint32_t vid);
    bool IsMainCharacterIndex(uint32_t vid) const { return vid == _mainCharacterIndex; }
    // Despite their names, GetMainActor() and FindActor() return entities.
    Ref<IGameEntity> GetMainActor() const { return FindActor(_mainCharacterIndex); }
    static Ref<IGameEntity> FindActor(uint32_t vid); // null if it isn't in view
    static Ref<IGameEntity> FindShop(uint32_t vid);
    void NotifyDeletingCharacterInstance(uint32_t vid); // called when any character leaves the view

    const std::string& GetName() const { return _name; }
    void SetName(std::string_view name); // trims white space
    uint32_t GetRace() const { return _race; }
    void SetRace(uint32_t race) { _race = race; }
    static inline IActorEvent* MainActorEvents = nullptr; // receives events from the main character's actor

    // ---- points (GamePlayerPoints.cpp)
    int32_t GetStatus(int32_t type) const; // EnumPointTypes
    void SetStatus(int32_t type, int32_t value);
    int64_t GetGoldAmount() const { return GetStatus(POINT_GOLD); }

protected:
    uint32_t _mainCharacterIndex = 0;
    std::string _name;
};
}
