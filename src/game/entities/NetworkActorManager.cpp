#include "entities/NetworkActorManager.h"
#include "actors/Effects.h"
#include "core/Log.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "entities/GroundPlane.h"
#include "model/GameEventToInGame.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"

namespace GameMain
{
namespace
{
void Warn(const std::string& text) { Platform::Log::Write(LogLevel::Warning, "NetworkActorManager." + text); }
glm::vec3 ToScene(glm::vec2 position) { return {position.x, 0, position.y}; }
}

void NetworkActorData::SetDstPosition(uint32_t serverTime, glm::vec2 destination, uint32_t duration)
{
    Src = Cur;
    Dst = destination;
    Duration = duration;
    ServerSrcTime = serverTime;
    ClientSrcTime = ElapsedTimer::GetMSec();
}

void NetworkActorData::UpdatePosition(uint32_t now)
{
    const uint32_t elapsed = now - ClientSrcTime;
    if (elapsed >= Duration)
        Cur = Dst;
    else
        Cur = glm::trunc(Src + (Dst - Src) * (float(elapsed) / float(Duration))); // whole units, as in packets
}

// ---- records

NetworkActorData* NetworkActorManager::FindRecord(uint32_t vid)
{
    const size_t* index = FindIn(_indices, vid);
    return index ? &_listActor[*index] : nullptr;
}

void NetworkActorManager::SetMainActorVID(uint32_t vid)
{
    Destroy();
    _mainVid = vid;
}

void NetworkActorManager::Destroy()
{
    _listActor.clear();
    _indices.clear();
    _mainVid = 0;
    _mainPos = {};
}

void NetworkActorManager::StoreRecord(const NetworkActorData& actor)
{
    if (NetworkActorData* record = FindRecord(actor.VID))
    {
        *record = actor;
        return;
    }
    _indices[actor.VID] = _listActor.size();
    _listActor.push_back(actor);
}

void NetworkActorManager::RemoveRecord(uint32_t vid)
{
    const size_t* found = FindIn(_indices, vid);
    if (!found) return;
    const size_t index = *found;
    _indices.erase(vid);
    _listActor.erase(_listActor.begin() + ptrdiff_t(index));
    for (size_t i = index; i < _listActor.size(); ++i)
        _indices[_listActor[i].VID] = i;
}

void NetworkActorManager::AppendActor(const NetworkActorData& actor)
{
    CharacterManager& characters = CharacterManager::Instance();
    if (IsMainActorVID(actor.VID))
    {
        const auto main = characters.GetEntity(actor.VID);
        // The player has moved elsewhere, unless only the mount has changed.
        const bool isMounting = main && main->IsMountingHorse() != (actor.MountVnum != 0);
        if (!isMounting)
        {
            characters.DestroyDeadEntities(); // those that are fading out
            if (GameItem::Instantiated()) GameItem::Instance().DeleteAllItems();
        }
    }
    StoreRecord(actor);
    if (IsVisibleActor(actor) && !CreateEntity(actor)) RemoveRecord(actor.VID);
}

void NetworkActorManager::RemoveActor(uint32_t vid)
{
    if (!FindRecord(vid)) return Warn(fmt::format("RemoveActor(VID={}) - NOT EXIST VID", vid));
    if (IsMainActorVID(vid))
        CharacterManager::Instance().DestroyEntity(vid);
    else
        CharacterManager::Instance().DestroyEntityFade(vid);
    RemoveRecord(vid);
}

// ---- visibility

bool NetworkActorManager::IsVisiblePos(glm::vec2 position) const
{
    constexpr float ViewRange = 200; // units
    return glm::distance(position, _mainPos) < ViewRange;
}

bool NetworkActorManager::IsVisibleActor(const NetworkActorData& actor) const
{
    return IsMainActorVID(actor.VID) || actor.AffectFlags.IsSet(AFFECT_SHOW_ALWAYS) || IsVisiblePos(actor.Cur) ||
           GameEntity::IsWall(actor.Race);
}

void NetworkActorManager::Update()
{
    const CharacterManager& characters = CharacterManager::Instance();
    if (const auto main = characters.GetEntity(_mainVid))
    {
        _mainPos = glm::trunc(ToGround(main->GetPixelPosition()));
    }
    const uint32_t now = ElapsedTimer::GetMSec();
    for (NetworkActorData& actor : _listActor)
    {
        actor.UpdatePosition(now);
        if (!IsVisibleActor(actor) || characters.GetEntity(actor.VID)) continue;
        CreateEntity(actor);
        return; // one per frame
    }
}

static EntityCreateData CreateDataOf(const NetworkActorData& actor, bool isMain)
{
    return {.Type = actor.Type,
            .StateFlags = actor.StateFlags,
            .EmpireID = actor.EmpireId,
            .GuildID = actor.GuildId,
            .Level = actor.Level,
            .VID = actor.VID,
            .Race = actor.Race,
            .MovSpd = actor.MovementSpeed,
            .AtkSpd = actor.AttackSpeed,
            .PosX = actor.Cur.x,
            .PosZ = actor.Cur.y,
            .Rot = actor.Rotation,
            .Armor = actor.ArmorId,
            .Weapon = actor.WeaponId,
            .Hair = actor.HairId,
            .Acce = actor.AcceId,
            .MountVnum = actor.MountVnum,
            .Alignment = actor.Alignment,
            .PKMode = actor.PkMode,
            .AffectFlags = actor.AffectFlags,
            .Name = actor.Name,
            .IsMain = isMain};
}

// Creates the entity of a record, in place of an older one with its VID. `actor` is a copy, because listeners may
// change the records when the entity is created.
Ref<IGameEntity> NetworkActorManager::CreateEntity(NetworkActorData actor)
{
    CharacterManager& characters = CharacterManager::Instance();
    const bool isMain = IsMainActorVID(actor.VID);
    EntityCreateData data = CreateDataOf(actor, isMain);
    bool hasTransformed = false; // by putting on or taking off a mask
    const auto old = characters.GetEntity(actor.VID);
    const bool isReplacement = old != nullptr;
    if (old)
    {
        hasTransformed = old->GetRace() != actor.Race;
        const uint32_t oldMount = old->IsMountingHorse() ? old->GetHorse().GetActor()->GetRace() : 0;
        const bool hasOtherMount = oldMount != actor.MountVnum;
        // A new mount or mask moves nobody, and the announced position may be older than the shown one. After a death,
        // the announced one counts: the character may revive elsewhere.
        const bool staysInPlace = hasOtherMount || (hasTransformed && !old->IsDead());
        const glm::vec3 oldPosition = old->GetPixelPosition();
        if (staysInPlace)
        {
            data.PosX = oldPosition.x;
            data.PosZ = oldPosition.z;
        }
        constexpr float SamePosition = 3; // units
        data.IsSeenAlready = GroundDistance({data.PosX, 0, data.PosZ}, oldPosition) < SamePosition;
        characters.DestroyEntity(actor.VID);
    }

    const Ref<IGameEntity> entity = characters.CreateEntity(data);
    if (!entity) return {};
    if (hasTransformed) PlayEffect("effect/etc/appear_die/turned.xml", entity->GetPixelPosition());
    if (isMain)
    {
        GamePlayer::Instance().SetMainCharacterIndex(actor.VID);
        _mainPos = actor.Cur;
        entity->SetIsMain(true);
        // Reports the position: if the player was running, the server may just have received an older one.
        if (isReplacement) entity->Stop();
    }
    const uint32_t elapsed = ElapsedTimer::GetMSec() - actor.ClientSrcTime;
    if (elapsed < actor.Duration) // continues the movement
        entity->PushTCPState(uint64_t(actor.ServerSrcTime) + elapsed, ToScene(actor.Dst), actor.Rotation, FUNC_MOVE, 0);
    return entity;
}

Ref<IGameEntity> NetworkActorManager::FindOrCreateEntity(const NetworkActorData& actor, bool isVisible)
{
    const auto entity = CharacterManager::Instance().GetEntity(actor.VID);
    return entity || !isVisible ? entity : CreateEntity(actor);
}

// ---- messages from the server

void NetworkActorManager::MoveActor(const NetworkMoveActorData& move)
{
    const NetworkActorData* actor = FindRecord(move.VID);
    if (!actor) return Warn(fmt::format("MoveActor(VID = {}) - Not Exists VID", move.VID));
    // The new position decides. Update() creates those that are visible for another reason.
    if (const auto entity = FindOrCreateEntity(*actor, IsVisiblePos(move.Pos)))
        entity->PushTCPState(move.Time, ToScene(move.Pos), move.Rotation, EnumFunc(uint8_t(move.Func)), move.Arg);
    NetworkActorData* moved = FindRecord(move.VID);
    if (!moved) return;
    moved->SetDstPosition(move.Time, move.Pos, move.Duration);
    moved->Rotation = move.Rotation;
}

void NetworkActorManager::UpdateActor(const NetworkUpdateActorData& update)
{
    const NetworkActorData* actor = FindRecord(update.VID);
    if (!actor) return Warn(fmt::format("UpdateActor(VID={}) - NOT EXIST VID", update.VID));
    const auto entity = FindOrCreateEntity(*actor, IsVisibleActor(*actor));
    if (!entity) return;
    entity->ChangeArmor(update.Armor);
    entity->ChangeWeapon(update.Weapon);
    entity->ChangeHair(update.Hair);
    entity->ChangeAcce(update.Acce);
    entity->ChangeGuild(update.GuildId);
    entity->SetAffectFlagContainer(update.AffectFlags);
    entity->SetMoveSpeed(update.MovSpd);
    entity->SetAttackSpeed(update.AtkSpd);
    entity->SetAlignment(update.Alignment);
    entity->SetPKMode(update.PkMode);
    entity->SetStateFlags(update.StateFlags);
    entity->TryEscapeBlockedArea();
}

void NetworkActorManager::SetActorOwner(uint32_t ownerVid, uint32_t victimVid)
{
    NetworkActorData* victim = FindRecord(victimVid);
    if (!victim)
        return Warn(fmt::format("SetActorOwner(OwnerVID={}, VictimVID={}) - NOT EXIST VID", ownerVid, victimVid));
    victim->OwnerVID = ownerVid;
    if (const auto entity = FindOrCreateEntity(*victim, IsVisibleActor(*victim))) entity->SetOwner(ownerVid);
}

void NetworkActorManager::SyncActor(uint32_t vid, glm::vec2 position)
{
    const NetworkActorData* actor = FindRecord(vid);
    if (!actor) return Warn(fmt::format("SyncActor(vid={}) - NOT EXISTS VID", vid));
    if (const auto entity = FindOrCreateEntity(*actor, IsVisibleActor(*actor)))
        entity->SyncPixelPosition(position.x, position.y);
}
}
