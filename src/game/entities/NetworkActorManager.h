#pragma once
#include "entities/EntityCreateData.h"
#include "runtime/Ref.h"
#include <glm/vec2.hpp>
#include <unordered_map>
#include <vector>

namespace GameMain
{
class IGameEntity;

// An entity that the server has announced, in view or not. Positions are x and z of the scene, times and durations are
// milliseconds, speeds are percent.
struct NetworkActorData
{
    std::string Name{};
    AffectFlagContainer AffectFlags{};
    EnumActorType Type = TYPE_ENEMY;
    uint32_t VID = 0;
    EnumEntityStateFlag StateFlags{};
    uint8_t EmpireId = 0;
    uint32_t Race = 0, MovementSpeed = 0, AttackSpeed = 0;
    float Rotation = 0;                                          // degrees
    glm::vec2 Cur{0}, Src{0}, Dst{0};                            // current position, start and end of the movement
    uint32_t ServerSrcTime = 0, ClientSrcTime = 0, Duration = 0; // of the movement; its start by both clocks
    uint32_t ArmorId = 0, WeaponId = 0, HairId = 0, AcceId = 0;
    uint32_t OwnerVID = 0; // the attacker whose hits may push it; 0 = none
    int16_t Alignment = 0;
    EnumPkMode PkMode = PK_MODE_PEACE;
    uint32_t MountVnum = 0; // race of the mount; 0 = none
    uint32_t GuildId = 0, Level = 0;

    void SetPosition(glm::vec2 position) { Cur = Src = Dst = position; }
    void SetDstPosition(uint32_t serverTime, glm::vec2 destination, uint32_t duration);
    void UpdatePosition(uint32_t now); // `now` by the client's clock
};

// An entity's properties that can change after its announcement.
struct NetworkUpdateActorData
{
    uint32_t VID = 0, GuildId = 0, Armor = 0, Weapon = 0, Hair = 0, Acce = 0, MovSpd = 0, AtkSpd = 0;
    int16_t Alignment = 0;
    EnumPkMode PkMode = PK_MODE_PEACE;
    uint32_t MountVnum = 0; // not used: for another mount, the server announces the entity again
    EnumEntityStateFlag StateFlags{};
    AffectFlagContainer AffectFlags{};
};

// A movement or another action.
struct NetworkMoveActorData
{
    uint32_t VID = 0, Time = 0; // server time
    glm::vec2 Pos{0};           // end of the movement
    float Rotation = 0;
    uint32_t Func = 0; // EnumFunc
    uint32_t Arg = 0, Duration = 0;
};

// Keeps a record of every entity that the server has announced, and creates those in view: at once if the server
// sends something about them, otherwise one per frame. The session owns and feeds it.
class NetworkActorManager
{
public:
    void SetMainActorVID(uint32_t vid);                     // also clears all records
    void SetMainActorVID2(uint32_t vid) { _mainVid = vid; } // keeps all records; 0 while the player is a soul
    bool IsMainActorVID(uint32_t vid) const { return vid == _mainVid; }
    void AppendActor(const NetworkActorData& actor); // replaces the record and the entity if there are any
    void MoveActor(const NetworkMoveActorData& move);
    // Changes the entity, not its record: the server announces an entity anew when it comes back into view.
    void UpdateActor(const NetworkUpdateActorData& update);
    void SetActorOwner(uint32_t ownerVid, uint32_t victimVid);
    void SyncActor(uint32_t vid, glm::vec2 position);
    void RemoveActor(uint32_t vid);
    void Destroy();
    void Update(); // called each frame, after the packets and before the entities
    size_t Count() const { return _listActor.size(); }

private:
    bool IsVisiblePos(glm::vec2 position) const;
    bool IsVisibleActor(const NetworkActorData& actor) const;
    Ref<IGameEntity> CreateEntity(NetworkActorData actor);
    Ref<IGameEntity> FindOrCreateEntity(const NetworkActorData& actor, bool isVisible);
    NetworkActorData* FindRecord(uint32_t vid);
    void StoreRecord(const NetworkActorData& actor);
    void RemoveRecord(uint32_t vid);

    uint32_t _mainVid = 0; // 0 = none
    glm::vec2 _mainPos{0};
    std::vector<NetworkActorData> _listActor;      // in the order of announcement
    std::unordered_map<uint32_t, size_t> _indices; // in _listActor, by VID
};
}
