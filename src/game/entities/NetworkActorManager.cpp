#include "entities/NetworkActorManager.h"
#include "actors/Effects.h"
#include "core/Log.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "model/GameEventToInGame.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
void Warn(const std::string& text) { Platform::Log::Write(LogLevel::Warning, "NetworkActorManager." + text); }
glm::vec3 OnGround(glm::vec2 place) { return {place.x, 0, place.y}; }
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
    Cur = elapsed < Duration ? glm::trunc(Src + (Dst - Src) * (float(elapsed) / float(Duration))) : Dst;
}

// ---- records

NetworkActorData* NetworkActorManager::Find(uint32_t vid)
{
    const size_t* place = FindIn(_places, vid);
    return place ? &_listActor[*place] : nullptr;
}

void NetworkActorManager::SetMainActorVID(uint32_t vid)
{
    Destroy();
    _mainVid = vid;
}

void NetworkActorManager::Destroy()
{
    _listActor.clear();
    _places.clear();
    _mainVid = 0;
    _mainPos = {};
}

void NetworkActorManager::Store(const NetworkActorData& actor)
{
    const auto [place, isNew] = _places.try_emplace(actor.VID, _listActor.size());
    if (isNew)
        _listActor.push_back(actor);
    else
        _listActor[place->second] = actor;
}

void NetworkActorManager::Forget(uint32_t vid)
{
    const size_t* found = FindIn(_places, vid);
    if (!found) return;
    const size_t place = *found;
    _places.erase(vid);
    _listActor.erase(_listActor.begin() + ptrdiff_t(place));
    for (size_t i = place; i < _listActor.size(); ++i)
        _places[_listActor[i].VID] = i;
}

void NetworkActorManager::AppendActor(const NetworkActorData& actor)
{
    CharacterManager& characters = CharacterManager::Instance();
    if (IsMainActorVID(actor.VID))
    {
        const auto main = characters.GetEntity(actor.VID);
        // Moved elsewhere, not only mounted or dismounted.
        if (!main || main->IsMountingHorse() == (actor.MountVnum != 0))
        {
            characters.DestroyDeadEntities();
            if (GameItem::Instantiated()) GameItem::Instance().DeleteAllItems();
        }
    }
    Store(actor);
    if (IsVisibleActor(actor) && !AppendEntityActor(actor)) Forget(actor.VID);
}

void NetworkActorManager::RemoveActor(uint32_t vid)
{
    if (!Find(vid)) return Warn(fmt::format("RemoveActor(VID={}) - NOT EXIST VID", vid));
    if (IsMainActorVID(vid))
        CharacterManager::Instance().DestroyEntity(vid);
    else
        CharacterManager::Instance().DestroyEntityFade(vid);
    Forget(vid);
}

// ---- visibility

bool NetworkActorManager::IsVisiblePos(glm::vec2 position) const
{
    constexpr float Sight = 200;
    return glm::distance(position, _mainPos) < Sight;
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
        const glm::vec3 place = main->GetPixelPosition();
        _mainPos = glm::trunc(glm::vec2(place.x, place.z));
    }
    const uint32_t now = ElapsedTimer::GetMSec();
    for (NetworkActorData& actor : _listActor)
    {
        actor.UpdatePosition(now);
        if (!IsVisibleActor(actor) || characters.GetEntity(actor.VID)) continue;
        AppendEntityActor(actor);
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

// `actor` is a copy, because listeners may change the records when the entity is created.
Ref<IGameEntity> NetworkActorManager::AppendEntityActor(NetworkActorData actor)
{
    CharacterManager& characters = CharacterManager::Instance();
    const bool isMain = IsMainActorVID(actor.VID);
    bool hasTurned = false, staysThere = false;
    EntityCreateData data = CreateDataOf(actor, isMain);
    if (const auto old = characters.GetEntity(actor.VID))
    {
        hasTurned = old->GetRace() != actor.Race; // by putting on or taking off a mask
        const uint32_t mount = old->IsMountingHorse() ? old->GetHorse().GetActor()->GetRace() : 0;
        const bool hasMounted = mount != actor.MountVnum; // or dismounted, or changed horses
        staysThere = hasMounted || (hasTurned && !old->IsDead());
        if (staysThere)
        {
            const glm::vec3 place = old->GetPixelPosition();
            data.PosX = place.x;
            data.PosZ = place.z;
        }
        constexpr float SamePlace = 3;
        data.IsSeenAlready =
            glm::distance(glm::vec3(data.PosX, 0, data.PosZ), old->GetPixelPosition() * glm::vec3(1, 0, 1)) < SamePlace;
        characters.DestroyEntity(actor.VID);
    }
    const Ref<IGameEntity> entity = characters.CreateEntity(data);
    if (!entity) return {};
    if (hasTurned) ShowEffect("effect/etc/appear_die/turned.xml", entity->GetPixelPosition(), {1, 0, 0, 0}, true);
    if (isMain)
    {
        GamePlayer::Instance().SetMainCharacterIndex(actor.VID);
        _mainPos = actor.Cur;
        entity->SetIsMain(true);
        if (staysThere) entity->Stop(); // the player may have been running: reports the position
    }
    const uint32_t elapsed = ElapsedTimer::GetMSec() - actor.ClientSrcTime;
    if (elapsed < actor.Duration)
        entity->PushTCPState(uint64_t(actor.ServerSrcTime) + elapsed, OnGround(actor.Dst), actor.Rotation, FUNC_MOVE,
                             0);
    return entity;
}

Ref<IGameEntity> NetworkActorManager::FindActor(const NetworkActorData& actor, bool isVisible)
{
    const auto entity = CharacterManager::Instance().GetEntity(actor.VID);
    return entity || !isVisible ? entity : AppendEntityActor(actor);
}

// ---- messages from the server

void NetworkActorManager::MoveActor(const NetworkMoveActorData& move)
{
    const NetworkActorData* actor = Find(move.VID);
    if (!actor) return Warn(fmt::format("MoveActor(VID = {}) - Not Exists VID", move.VID));
    if (const auto entity = FindActor(*actor, IsVisiblePos(move.Pos)))
        entity->PushTCPState(move.Time, OnGround(move.Pos), move.Rotation, EnumFunc(uint8_t(move.Func)), move.Arg);
    NetworkActorData* moved = Find(move.VID);
    if (!moved) return;
    moved->SetDstPosition(move.Time, move.Pos, move.Duration);
    moved->Rotation = move.Rotation;
}

void NetworkActorManager::UpdateActor(const NetworkUpdateActorData& update)
{
    const NetworkActorData* actor = Find(update.VID);
    if (!actor) return Warn(fmt::format("UpdateActor(VID={}) - NOT EXIST VID", update.VID));
    const auto entity = FindActor(*actor, IsVisibleActor(*actor));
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
    NetworkActorData* victim = Find(victimVid);
    if (!victim)
        return Warn(fmt::format("SetActorOwner(OwnerVID={}, VictimVID={}) - NOT EXIST VID", ownerVid, victimVid));
    victim->OwnerVID = ownerVid;
    if (const auto entity = FindActor(*victim, IsVisibleActor(*victim))) entity->SetOwner(ownerVid);
}

void NetworkActorManager::SyncActor(uint32_t vid, glm::vec2 position)
{
    const NetworkActorData* actor = Find(vid);
    if (!actor) return Warn(fmt::format("SyncActor(vid={}) - NOT EXISTS VID", vid));
    if (const auto entity = FindActor(*actor, IsVisibleActor(*actor)))
        entity->SyncPixelPosition(position.x, position.y);
}
}
