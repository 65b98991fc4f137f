#include "actors/IActor.h"
#include "actors/PointInstance.h"
#include "data/SkillData.h"
#include "effects/FlyTarget.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/MessageSuppressor.h"
#include "model/events/QuickBarEvents.h"
#include "runtime/Transform.h"
#include "session/GameRequests.h"
#include "world/MapManager.h"

namespace GameMain
{
using MetaData::SkillData;

namespace
{
constexpr uint32_t EmptyBottle = 27995, PoisonBottle = 27996;

bool Refuse(IGameEntity& actor, std::string_view reason)
{
    if (!MessageSuppressor::IsActive()) actor.ChatMessage(TR::LocalizeGame(reason));
    return false;
}

bool RidesWell(const GamePlayer& player)
{
    const SkillInstance& riding = player.GetSkill(SkillIndex_Riding);
    return riding.Grade > 0 || riding.Level >= 20;
}

// Returns whether to use an area skill now. If the selected enemy is out of reach and no other one is near, reserves
// the skill for that enemy.
bool IsAmongEnemies(GamePlayer& player, IGameEntity& mainEntity, const SkillData& data, uint32_t slot)
{
    const float reach = float(data.GetTargetRange()) / 100;
    if (!player.GetAliveTargetEntity()) player.ChangeTargetToPickedInstance();
    const auto chosen = player.GetAliveTargetEntity();
    if (!chosen || !mainEntity.IsAttackable(*chosen)) return true;
    if (mainEntity.GetDistance(*chosen) < reach)
    {
        if (data.IsFanRange()) mainEntity.LookAtDestEntity(*chosen);
        return true;
    }
    if (mainEntity.GetClosestEntity(reach, false)) return true;
    player.ReserveUseSkill(chosen->GetVID(), slot, reach);
    return false;
}
}

bool GamePlayer::ClickSkillSlot(uint32_t slotIndex)
{
    const SkillInstance& skill = GetSkill(slotIndex);
    const SkillData* data = slotIndex < SKILL_MAX_NUM ? GameSkill::GetSkillData(skill.Index) : nullptr;
    if (!data) return false;
    if (data->Type == SKILL_TYPE_GUILD)
    {
        Log::Warning("Guild Skill not implemented");
        return false;
    }
    if (!data->IsCanUseSkill()) return false;
    // Mounting would interrupt it, but it would still cost SP.
    if (IsWaitingForMount())
    {
        _horse.SkillSlot = slotIndex;
        return true;
    }
    if (!data->IsStandingSkill() || !data->IsToggleSkill() || !skill.IsActive) return UseSkill(slotIndex);
    const auto actor = GetMainActor();
    if (!actor || actor->IsUsingSkill()) return false;
    GameRequests::Instance().SendUseSkillPacket(skill.Index, 0); // switches it off
    return true;
}

bool GamePlayer::CanUseSkill() const
{
    const auto actor = GetMainActor();
    return actor && (!actor->IsMountingHorse() || RidesWell(*this)) && actor->CanUseSkill();
}

bool GamePlayer::CheckSpecialSkill(int32_t skillIndex)
{
    const auto actor = GetMainActor();
    if (!actor) return false;
    if (skillIndex == SkillIndex_Combo)
    {
        const auto slot = GetSkillSlotIndex(skillIndex);
        if (!slot) return false;
        if (GetSkillLevel(uint32_t(*slot)) < 1)
            Refuse(*actor, "CANNOT_SKILL_NOT_YET_LEARN");
        else
            GameRequests::Instance().SendUseSkillPacket(skillIndex, 0);
        return true;
    }
    if (skillIndex != SkillIndex_Fishing) return false;
    if (!actor->IsFishingMode()) Refuse(*actor, "CANNOT_SKILL_EQUIP_FISHING_ROD");
    return true;
}

bool GamePlayer::UseSkill(uint32_t slotIndex)
{
    if (slotIndex >= SKILL_MAX_NUM) return false;
    const SkillInstance& skill = GetSkill(slotIndex);
    const SkillData* data = GameSkill::GetSkillData(skill.Index);
    if (IsMountingHorse() && !RidesWell(*this))
        return data && Refuse(*GetMainActor(),
                              data->IsHorseSkill() ? "CANNOT_SKILL_NOT_YET_LEARN" : "CANNOT_SKILL_NOT_HORSE_SKILL");
    const auto actor = GetMainActor();
    if (actor && actor->IsUsingSkill() && data && !IsAutoPlay())
    {
        const bool isOneWaiting = GetReservedMode() == TM_USE_SKILL && GetReservedVID() == actor->GetVID();
        if (isOneWaiting) return IsReservedUseSkill(slotIndex) ? false : Refuse(*actor, "CANNOT_SKILL_WAIT_COOLTIME");
        if (!IsReservedUseSkill(slotIndex) && CheckSkillUsable(slotIndex))
            ReserveUseSkill(actor->GetVID(), slotIndex, 1); // used next
        return false;
    }
    if (actor && actor->IsAffect(AFFECT_POLYMORPH)) return Refuse(*actor, "CANNOT_SKILL_MASKED");
    if (!CanUseSkill()) return actor && actor->IsHoldingPickAxe() && Refuse(*actor, "HUNT_WITH_PICKAXE");
    if (CheckSpecialSkill(skill.Index)) return true;
    if (!data) return false;
    if (data->IsToggleSkill() && skill.IsActive) // switches it off; the slot takes the place of the target
    {
        GameRequests::Instance().SendUseSkillPacket(skill.Index, slotIndex);
        return false;
    }
    if (!CheckSkillUsable(slotIndex) || actor->IsUsingSkill()) return false;

    Ref<IGameEntity> target;
    if (!FindSkillTarget(*actor, *data, slotIndex, target)) return false;
    if (data->CanChangeDirection()) TurnToSkillTarget(*actor, target, slotIndex);
    if (target) AddSkillTargets(*actor, *target, skill, *data);
    if (GetReservedMode() != TM_USE_SKILL || IsReservedUseSkill(slotIndex))
        ClearReservedAction(); // keep another pending skill
    const float power = skill.CurEfficientPercentage;
    if (!data->IsNoMotion && !actor->UseSkill(uint32_t(skill.Index), data->GetSkillMotionIndex(skill.Grade),
                                              data->GetMotionLoopCount(power), data->IsMovingSkill()))
        return false;
    SendUseSkill(slotIndex, target ? target->GetVID() : 0);
    return true;
}

void GamePlayer::SendUseSkill(uint32_t slotIndex, uint32_t targetVid)
{
    GameRequests::Instance().SendUseSkillPacket(GetSkillIndex(slotIndex), targetVid);
    RunCoolTime(slotIndex);
}

bool GamePlayer::CheckSkillUsable(uint32_t slotIndex)
{
    const auto actor = GetMainActor();
    const SkillInstance& skill = GetSkill(slotIndex);
    const SkillData* data = slotIndex < SKILL_MAX_NUM && actor ? GameSkill::GetSkillData(skill.Index) : nullptr;
    if (!data) return false;
    const bool isRiding = actor->IsMountingHorse(), isHorseSkill = data->IsHorseSkill();
    if (isRiding && !isHorseSkill) return Refuse(*actor, "CANNOT_SKILL_NOT_HORSE_SKILL");
    if (!isRiding && isHorseSkill) return Refuse(*actor, "CANNOT_SKILL_HAVE_TO_RIDE");
    if (data->IsAttackSkill() && actor->IsInSafe()) return Refuse(*actor, "CANNOT_SKILL_SELF_IN_SAFE");
    if (!data->IsCanUseSkill()) return false;
    if (data->IsNeedEmptyBottle() && !HasItem(EmptyBottle)) return Refuse(*actor, "CANNOT_SKILL_NEED_EMPTY_BOTTLE");
    if (data->IsNeedPoisonBottle() && !HasItem(PoisonBottle)) return Refuse(*actor, "CANNOT_SKILL_NEED_POISON_BOTTLE");
    if (actor->IsFishingMode()) return Refuse(*actor, "CANNOT_SKILL_REMOVE_FISHING_ROD");
    if (skill.Level < 1) return Refuse(*actor, "CANNOT_SKILL_NOT_YET_LEARN");
    if (!data->CanUseWeaponType(actor->GetWeaponType())) return Refuse(*actor, "CANNOT_SKILL_NOT_MATCHABLE_WEAPON");
    if (!isHorseSkill && CheckShortArrow(*data)) return false;

    const auto tell = [this](const char* reason) {
        if (!MessageSuppressor::IsActive())
            QuickBarEvents::Instance().OnCannotUseSkill(int32_t(_mainCharacterIndex), reason);
        return false;
    };
    const bool isCooling = IsSkillCoolTime(slotIndex);
    if (actor->IsAffect(AFFECT_DASH)) return data->IsChargeSkill() || !isCooling || tell("CANNOT_SKILL_WAIT_COOLTIME");
    if (isCooling) return Refuse(*actor, "CANNOT_SKILL_WAIT_COOLTIME");
    if (CheckShortLife(skill, *data)) return tell("CANNOT_SKILL_NOT_ENOUGH_HP");
    return !CheckShortMana(skill, *data) || tell("CANNOT_SKILL_NOT_ENOUGH_SP");
}

bool GamePlayer::CheckShortLife(const SkillInstance& skill, const SkillData& data) const
{
    return data.IsUseHPSkill() && GetStatus(POINT_HP) < data.GetNeedSP(skill.CurEfficientPercentage);
}

bool GamePlayer::CheckShortMana(const SkillInstance& skill, const SkillData& data) const
{
    if (skill.Index == SkillIndex_Summon) return false;
    const int32_t need = data.GetNeedSP(skill.CurEfficientPercentage), sp = GetStatus(POINT_SP);
    if (!data.IsToggleSkill() && need == 0)
    {
        Log::Error("!!! Find strange game data. !!!");
        return true;
    }
    return data.CanUseIfNotEnough() ? sp < 1 : need != -1 && sp < need;
}

bool GamePlayer::HasItem(uint32_t itemId) const
{
    const auto isIt = [itemId](const GameItemData& item) { return item.Vnum == itemId; };
    return std::ranges::any_of(_items, isIt) || std::ranges::any_of(_dragonSoulItems, isIt);
}

float GamePlayer::GetSkillTargetRange(const SkillData& data) const
{
    const float range = (float(GetStatus(POINT_BOW_DISTANCE)) + float(data.GetTargetRange())) / 100;
    return range > 0 ? range + 0.5f : range;
}

bool GamePlayer::ProcessEnemySkillTargetRange(IGameEntity& mainEntity, const IGameEntity& target, const SkillData& data,
                                              uint32_t slotIndex)
{
    const float range = GetSkillTargetRange(data);
    if (range <= 0) return true;
    if (mainEntity.GetDistance(target) < range)
        return !MapManager::Instance().IsPhysicalCollision(target.GetPixelPosition()) ||
               Refuse(mainEntity, "CANNOT_SKILL_APPROACH");
    if (data.IsChargeSkill() && !IsReservedUseSkill(slotIndex))
        SendUseSkill(slotIndex, 0); // the run to the target is part of the skill
    ReserveUseSkill(target.GetVID(), slotIndex, range);
    return false;
}

// Finds the target; null if the skill needs none. Returns false if the player was told why not, or runs there first.
bool GamePlayer::FindSkillTarget(IGameEntity& mainEntity, const SkillData& data, uint32_t slot,
                                 Ref<IGameEntity>& target)
{
    if (!data.IsNeedTarget() && !data.CanChangeDirection() && !data.IsAutoSearchTarget())
        return !data.IsAttackSkill() || IsAmongEnemies(*this, mainEntity, data, slot);
    target = GetTargetEntity(data.IsNeedCorpse());
    if (!target && ChangeTargetToPickedInstance()) target = GetTargetEntity(data.IsNeedCorpse());
    if (data.IsAttackSkill() && data.IsAutoSearchTarget()) target = VictimOf(mainEntity, target);
    if (!target && data.IsAutoSearchTarget())
    {
        constexpr float SearchRange = 20;
        target = mainEntity.GetClosestEntity(NearbyEnemyRange, false);
        if (!target) target = mainEntity.GetFrontInstance(SearchRange);
        if (!target) return Refuse(mainEntity, "CANNOT_SKILL_NEED_TARGET");
        SetTarget(target->GetVID(), true);
        if (!ProcessEnemySkillTargetRange(mainEntity, *target, data, slot)) return false;
    }
    if (target) return CheckSkillTarget(mainEntity, data, slot, target);
    if (!data.CanUseForMe())
        return Refuse(mainEntity, data.IsNeedCorpse() ? "CANNOT_SKILL_ONLY_FOR_CORPSE" : "CANNOT_SKILL_NEED_TARGET");
    target = mainEntity;
    mainEntity.SetFlyTargetInstance(mainEntity);
    return true;
}

// Checks the target, and turns to it. A skill for friends may fall back to the player.
bool GamePlayer::CheckSkillTarget(IGameEntity& mainEntity, const SkillData& data, uint32_t slot,
                                  Ref<IGameEntity>& target)
{
    const Ref<IGameEntity> self = mainEntity;
    if (!data.IsOnlyForAlliance())
    {
        if (target->IsInSafe()) return Refuse(mainEntity, "CANNOT_SKILL_DEST_IN_SAFE");
        if (!mainEntity.IsAttackable(*target)) return Refuse(mainEntity, "CANNOT_SKILL_ATTACK");
        if (!ProcessEnemySkillTargetRange(mainEntity, *target, data, slot)) return false;
    }
    else if (target == self || mainEntity.IsAttackable(*target) || !target->IsPC())
    {
        if (!data.CanUseForMe())
            return Refuse(mainEntity, target == self ? "CANNOT_SKILL_USE_SELF" : "CANNOT_SKILL_ONLY_FOR_ALLIANCE");
        target = self;
    }
    else if (const float range = GetSkillTargetRange(data); range > 0 && mainEntity.GetDistance(*target) >= range)
    {
        // Runs there first, as to an enemy.
        ReserveUseSkill(target->GetVID(), slot, range);
        return false;
    }

    mainEntity.SetFlyTargetInstance(*target);
    if (target == self) return true;
    if (mainEntity.IsFlyTargetObject())
        mainEntity.LookAtFlyTarget();
    else
        mainEntity.LookAtDestEntity(*target);
    return true;
}

void GamePlayer::TurnToSkillTarget(IGameEntity& mainEntity, Ref<IGameEntity> target, uint32_t slot) const
{
    if (target && target != Ref<IGameEntity>(mainEntity)) return mainEntity.LookAtDestEntity(*target);
    if (const uint32_t picked = CharacterManager::Instance().GetPickedInstanceVID())
    {
        if (const auto entity = FindActor(picked)) mainEntity.LookAtDestEntity(*entity);
    }
    else if (const auto biting = mainEntity.GetClosestEntity(NearbyEnemyRange, false))
        mainEntity.LookAtDestEntity(*biting);
    else if (const auto ground = MapManager::Instance().GetPickingPoint())
        mainEntity.LookAtDestPixelPosition(*ground);
    else
        Log::Error("GamePlayer.UseSkill({}) - The screen direction settings should be as standard.", slot);
}

namespace
{
// Returns whether the main character's fan-shaped skill also hits `entity`.
bool IsInFan(const IGameEntity& mainEntity, const IGameEntity& entity, float range)
{
    const Ref<IActor> self = mainEntity.GetActor(), actor = entity.GetActor();
    if (!self || !actor || actor->IsDead() || !mainEntity.IsAttackable(entity)) return false;
    const glm::vec3 place = mainEntity.GetPixelPosition(), way = place - entity.GetPixelPosition();
    const auto& spheres = actor->GetDefendingPointInstance().GetSpheres();
    const auto isMet = [&](const DynamicSphereInstance& sphere) {
        return glm::distance(sphere.Position, place) < sphere.Radius + range;
    };
    if (std::ranges::none_of(spheres, isMet) || way == glm::vec3(0)) return false;
    // actors' forward axis points backwards.
    const float cosine = glm::clamp(glm::dot(self->GetLocalTransform().Forward(), glm::normalize(way)), -1.0f, 1.0f);
    return glm::degrees(std::acos(cosine)) <= 2 * range;
}
}

// Adds further targets for a skill that has several: the nearest enemies in its fan, then random positions ahead.
void GamePlayer::AddSkillTargets(IGameEntity& mainEntity, const IGameEntity& target, const SkillInstance& skill,
                                 const SkillData& data) const
{
    int32_t more = data.GetTargetCount(skill.CurEfficientPercentage) - 1;
    GameRequests& session = GameRequests::Instance();
    if (more > 0 && data.IsFanRange())
    {
        std::vector<std::pair<float, Ref<IGameEntity>>> others;
        for (const auto& entity : CharacterManager::Instance().GetEntities())
            if (entity->GetVID() != mainEntity.GetVID() && entity->GetVID() != target.GetVID() &&
                IsInFan(mainEntity, *entity, GetSkillTargetRange(data)))
                others.emplace_back(mainEntity.GetDistance(*entity), entity);
        std::ranges::stable_sort(others, {}, [](const auto& other) { return other.first; });
        for (size_t i = 0; i < others.size() && more > 0; ++i, --more)
        {
            const Ref<IActor> actor = others[i].second->GetActor();
            const auto* aim = dynamic_cast<const IFlyTargetableObject*>(actor.Get());
            mainEntity.AddFlyTarget(*actor);
            session.SendAddFlyTargetingPacket(actor->GetVID(), aim ? aim->OnGetFlyTargetPosition()
                                                                   : others[i].second->GetPixelPosition());
        }
    }
    for (; more > 0; --more)
    {
        const glm::vec3 place = mainEntity.GetRandomPositionInFanRange(target);
        mainEntity.AddFlyTargetPosition(place);
        session.SendAddFlyTargetingPacket(0, place);
    }
}
}
