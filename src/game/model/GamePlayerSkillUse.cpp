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
constexpr uint32_t EmptyBottle = 27995, PoisonBottle = 27996; // item IDs
constexpr int32_t RidingLevelForSkills = 20;

// Shows the reason as the character's chat text. Always returns false, so that callers can return the result.
bool Refuse(IGameEntity& actor, std::string_view reason)
{
    if (!MessageSuppressor::IsActive()) actor.ChatMessage(TR::LocalizeGame(reason));
    return false;
}

// Returns whether to use an area skill at once. Returns false if no enemy is in range but one is selected: then the
// skill is reserved for that one.
bool CheckAreaSkillRange(GamePlayer& player, IGameEntity& mainEntity, const SkillData& data, uint32_t slot)
{
    const float range = float(data.GetTargetRange()) / 100;
    if (!player.GetAliveTargetEntity()) player.ChangeTargetToPickedInstance();
    const auto selected = player.GetAliveTargetEntity();
    if (!selected || !mainEntity.IsAttackable(*selected)) return true;
    if (mainEntity.GetDistance(*selected) < range)
    {
        if (data.IsFanRange()) mainEntity.LookAtDestEntity(*selected);
        return true;
    }
    if (mainEntity.GetClosestEntity(range, false)) return true;
    player.ReserveUseSkill(selected->GetVID(), slot, range);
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
    if (IsWaitingForMount()) // mounting would interrupt the skill, which would still cost SP
    {
        _mountWait.SkillSlot = slotIndex;
        return true;
    }
    // UseSkill() also switches toggle skills off, but not while the character can't use skills, such as under a mask.
    const bool isSwitchedOff = data->IsStandingSkill() && data->IsToggleSkill() && skill.IsActive;
    if (!isSwitchedOff) return UseSkill(slotIndex);
    const auto actor = GetMainActor();
    if (!actor || actor->IsUsingSkill()) return false;
    GameRequests::Instance().SendUseSkillPacket(skill.Index, 0);
    return true;
}

bool GamePlayer::CanUseSkill() const
{
    const auto actor = GetMainActor();
    return actor && (!actor->IsMountingHorse() || HasRidingLevel(RidingLevelForSkills)) && actor->CanUseSkill();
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
    return true; // fishing is passive: another button casts the line
}

bool GamePlayer::UseSkill(uint32_t slotIndex)
{
    if (slotIndex >= SKILL_MAX_NUM) return false;
    const SkillInstance& skill = GetSkill(slotIndex);
    const SkillData* data = GameSkill::GetSkillData(skill.Index);
    const auto actor = GetMainActor();
    if (IsMountingHorse() && !HasRidingLevel(RidingLevelForSkills))
    {
        if (!data) return false;
        return Refuse(*actor, data->IsHorseSkill() ? "CANNOT_SKILL_NOT_YET_LEARN" : "CANNOT_SKILL_NOT_HORSE_SKILL");
    }
    if (actor && actor->IsUsingSkill() && data && !IsAutoPlay())
    {
        ReserveSkillAfterCurrent(*actor, slotIndex);
        return false;
    }
    if (actor && actor->IsAffect(AFFECT_POLYMORPH)) return Refuse(*actor, "CANNOT_SKILL_MASKED");
    if (!CanUseSkill())
    {
        if (actor && actor->IsHoldingPickAxe()) Refuse(*actor, "HUNT_WITH_PICKAXE");
        return false;
    }
    if (CheckSpecialSkill(skill.Index)) return true;
    if (!data) return false;
    if (data->IsToggleSkill() && skill.IsActive)
    {
        // Switches it off. The server ignores the target, which is 0 in ClickSkillSlot().
        GameRequests::Instance().SendUseSkillPacket(skill.Index, slotIndex);
        return false;
    }
    if (!CheckSkillUsable(slotIndex) || actor->IsUsingSkill()) return false;

    Ref<IGameEntity> target;
    if (!FindSkillTarget(*actor, *data, slotIndex, target)) return false;
    return UseSkillOn(*actor, target, *data, slotIndex);
}

// Lets a skill follow the one that the character is using. Only one can wait.
void GamePlayer::ReserveSkillAfterCurrent(IGameEntity& mainEntity, uint32_t slotIndex)
{
    if (IsReservedUseSkill(slotIndex)) return;
    const bool isOneWaiting = GetReservedMode() == TM_USE_SKILL && GetReservedVID() == mainEntity.GetVID();
    if (isOneWaiting)
        Refuse(mainEntity, "CANNOT_SKILL_WAIT_COOLTIME");
    else if (CheckSkillUsable(slotIndex))
        ReserveUseSkill(mainEntity.GetVID(), slotIndex, /*skillRange=*/1);
}

// Starts the skill's motion and sends the request. `target` is null for skills without one.
bool GamePlayer::UseSkillOn(IGameEntity& mainEntity, const Ref<IGameEntity>& target, const SkillData& data,
                            uint32_t slotIndex)
{
    const SkillInstance& skill = GetSkill(slotIndex);
    if (data.CanChangeDirection()) TurnToSkillTarget(mainEntity, target, slotIndex);
    if (target) AddSkillTargets(mainEntity, *target, skill, data);
    const bool isOtherSkillReserved = GetReservedMode() == TM_USE_SKILL && !IsReservedUseSkill(slotIndex);
    if (!isOtherSkillReserved) ClearReservedAction();
    if (!data.IsNoMotion)
    {
        const uint32_t motion = data.GetSkillMotionIndex(skill.Grade);
        const uint32_t loopCount = data.GetMotionLoopCount(skill.CurEfficientPercentage);
        if (!mainEntity.UseSkill(uint32_t(skill.Index), motion, loopCount, data.IsMovingSkill())) return false;
    }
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
    if (!isHorseSkill && CheckShortArrow(*data)) return false; // arrows are missing

    // Screens show these reasons: a flash for HP and SP, a toast for others. Refuse() shows a speech bubble, which is
    // easily missed during a dash.
    const auto refuseWithEvent = [this](const char* reason) {
        if (!MessageSuppressor::IsActive())
            QuickBarEvents::Instance().OnCannotUseSkill(int32_t(_mainCharacterIndex), reason);
        return false;
    };
    const bool isCoolingDown = IsSkillCoolTime(slotIndex);
    if (actor->IsAffect(AFFECT_DASH))
    {
        // The charge skill that began with this dash has been paid for, and cools down already.
        if (data->IsChargeSkill() || !isCoolingDown) return true;
        return refuseWithEvent("CANNOT_SKILL_WAIT_COOLTIME");
    }
    if (isCoolingDown) return Refuse(*actor, "CANNOT_SKILL_WAIT_COOLTIME");
    if (CheckShortLife(skill, *data)) return refuseWithEvent("CANNOT_SKILL_NOT_ENOUGH_HP");
    if (CheckShortMana(skill, *data)) return refuseWithEvent("CANNOT_SKILL_NOT_ENOUGH_SP");
    return true;
}

// GetNeedSP() is the cost in HP for skills that are paid with HP.
bool GamePlayer::CheckShortLife(const SkillInstance& skill, const SkillData& data) const
{
    return data.IsUseHPSkill() && GetStatus(POINT_HP) < data.GetNeedSP(skill.CurEfficientPercentage);
}

// Checks skills that are paid with HP, too: they need as much SP, but take none.
bool GamePlayer::CheckShortMana(const SkillInstance& skill, const SkillData& data) const
{
    if (skill.Index == SkillIndex_Summon) return false; // only the server checks this one
    constexpr int32_t NoCost = -1;
    const int32_t cost = data.GetNeedSP(skill.CurEfficientPercentage);
    const int32_t sp = GetStatus(POINT_SP);
    if (!data.IsToggleSkill() && cost == 0)
    {
        Log::Error("!!! Find strange game data. !!!"); // skills without a cost have NoCost
        return true;
    }
    if (data.CanUseIfNotEnough()) return sp < 1;
    return cost != NoCost && sp < cost;
}

bool GamePlayer::HasItem(uint32_t itemId) const
{
    const auto matches = [itemId](const GameItemData& item) { return item.Vnum == itemId; };
    return std::ranges::any_of(_items, matches) || std::ranges::any_of(_dragonSoulItems, matches);
}

float GamePlayer::GetSkillTargetRange(const SkillData& data) const
{
    constexpr float Tolerance = 0.5f;
    // A bonus to the bow's range lengthens shots by units, see GetBowRange(), but skills only by hundredths.
    const float range = (float(GetStatus(POINT_BOW_DISTANCE)) + float(data.GetTargetRange())) / 100;
    return range > 0 ? range + Tolerance : range;
}

// Returns false if the target can't be reached, or is too far away. In the latter case the skill is reserved.
bool GamePlayer::ProcessEnemySkillTargetRange(IGameEntity& mainEntity, const IGameEntity& target, const SkillData& data,
                                              uint32_t slotIndex)
{
    const float range = GetSkillTargetRange(data);
    if (range <= 0) return true;
    if (mainEntity.GetDistance(target) < range)
    {
        const bool isInWall = MapManager::Instance().IsPhysicalCollision(target.GetPixelPosition());
        return isInWall ? Refuse(mainEntity, "CANNOT_SKILL_APPROACH") : true;
    }
    // A skill reserved for the player's own character has only waited for its turn.
    const bool isReservedForTarget = IsReservedUseSkill(slotIndex) && GetReservedVID() != _mainCharacterIndex;
    const bool isDashRequested = isReservedForTarget || mainEntity.IsAffect(AFFECT_DASH);
    ReserveUseSkill(target.GetVID(), slotIndex, range);
    const bool isReserved = IsReservedUseSkill(slotIndex) || _reserved.NextSkill == slotIndex; // a third one is refused
    if (data.IsChargeSkill() && isReserved && !isDashRequested)
        SendUseSkill(slotIndex, 0); // the dash to the target is part of the skill
    return false;
}

// Sets `target`, which stays null if the skill needs none. Returns false if the skill can't be used now: the player was
// told why, or the skill is reserved until the target is in range.
bool GamePlayer::FindSkillTarget(IGameEntity& mainEntity, const SkillData& data, uint32_t slot,
                                 Ref<IGameEntity>& target)
{
    if (!data.IsNeedTarget() && !data.CanChangeDirection() && !data.IsAutoSearchTarget())
        return !data.IsAttackSkill() || CheckAreaSkillRange(*this, mainEntity, data, slot);

    target = GetTargetEntity(data.IsNeedCorpse());
    if (!target && ChangeTargetToPickedInstance()) target = GetTargetEntity(data.IsNeedCorpse());
    if (data.IsAttackSkill() && data.IsAutoSearchTarget()) target = GetIfAttackable(mainEntity, target);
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

// Returns false if the skill can't be used on `target`, as in FindSkillTarget(). Otherwise turns to the target. A skill
// for friends may change it to the player's own character.
bool GamePlayer::CheckSkillTarget(IGameEntity& mainEntity, const SkillData& data, uint32_t slot,
                                  Ref<IGameEntity>& target)
{
    const Ref<IGameEntity> self = mainEntity;
    const float range = GetSkillTargetRange(data);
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
    else if (range > 0 && mainEntity.GetDistance(*target) >= range)
    {
        ReserveUseSkill(target->GetVID(), slot, range); // runs there first, as to an enemy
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

// Turns to the target. Without one, turns to the character under the last tap, or else to a near enemy, or else to the
// tapped point of the ground.
void GamePlayer::TurnToSkillTarget(IGameEntity& mainEntity, Ref<IGameEntity> target, uint32_t slot) const
{
    if (target && target != Ref<IGameEntity>(mainEntity)) return mainEntity.LookAtDestEntity(*target);
    if (const uint32_t picked = CharacterManager::Instance().GetPickedInstanceVID())
    {
        if (const auto entity = FindActor(picked)) mainEntity.LookAtDestEntity(*entity);
    }
    else if (const auto enemy = mainEntity.GetClosestEntity(NearbyEnemyRange, false))
        mainEntity.LookAtDestEntity(*enemy);
    else if (const auto ground = MapManager::Instance().GetPickingPoint())
        mainEntity.LookAtDestPixelPosition(*ground);
    else // the last tap hit neither a character nor the ground
        Log::Error("GamePlayer.UseSkill({}) - The screen direction settings should be as standard.", slot);
}

namespace
{
// Returns whether the main character's fan-shaped skill also hits `entity`.
bool IsInFan(const IGameEntity& mainEntity, const IGameEntity& entity, float range)
{
    const Ref<IActor> mainActor = mainEntity.GetActor(), actor = entity.GetActor();
    if (!mainActor || !actor || actor->IsDead() || !mainEntity.IsAttackable(entity)) return false;

    const glm::vec3 position = mainEntity.GetPixelPosition();
    const auto isInRange = [&](const DynamicSphereInstance& bodyPart) {
        return glm::distance(bodyPart.Position, position) < bodyPart.Radius + range;
    };
    if (std::ranges::none_of(actor->GetDefendingPointInstance().GetSpheres(), isInRange)) return false;

    // Models face backwards, so both vectors point away from the enemy.
    const glm::vec3 offset = position - entity.GetPixelPosition();
    if (offset == glm::vec3(0)) return false;
    const float cosine = glm::dot(mainActor->GetLocalTransform().Forward(), glm::normalize(offset));
    const float angle = glm::degrees(std::acos(glm::clamp(cosine, -1.0f, 1.0f)));
    return angle <= 2 * range; // a long fan is also wide
}

// Returns the attackable enemies in the fan except the main target, nearest first.
std::vector<Ref<IGameEntity>> FindEnemiesInFan(const IGameEntity& mainEntity, const IGameEntity& target, float range)
{
    std::vector<Ref<IGameEntity>> enemies;
    for (const auto& entity : CharacterManager::Instance().GetEntities())
        if (entity->GetVID() != mainEntity.GetVID() && entity->GetVID() != target.GetVID() &&
            IsInFan(mainEntity, *entity, range))
            enemies.push_back(entity);
    std::ranges::stable_sort(enemies, {}, [&](const auto& enemy) { return mainEntity.GetDistance(*enemy); });
    return enemies;
}
}

// Adds further targets for a skill that has several: enemies in its fan, then GetRandomPositionInFanRange() for the
// remaining ones, which is the same position for all.
void GamePlayer::AddSkillTargets(IGameEntity& mainEntity, const IGameEntity& target, const SkillInstance& skill,
                                 const SkillData& data) const
{
    int32_t remaining = data.GetTargetCount(skill.CurEfficientPercentage) - 1;
    GameRequests& server = GameRequests::Instance();
    if (remaining > 0 && data.IsFanRange())
        for (const auto& enemy : FindEnemiesInFan(mainEntity, target, GetSkillTargetRange(data)))
        {
            if (remaining == 0) break;
            const Ref<IActor> actor = enemy->GetActor();
            const auto* aim = dynamic_cast<const IFlyTargetableObject*>(actor.Get());
            mainEntity.AddFlyTarget(*actor);
            server.SendAddFlyTargetingPacket(actor->GetVID(),
                                             aim ? aim->OnGetFlyTargetPosition() : enemy->GetPixelPosition());
            --remaining;
        }
    for (; remaining > 0; --remaining)
    {
        const glm::vec3 position = mainEntity.GetRandomPositionInFanRange(target);
        mainEntity.AddFlyTargetPosition(position);
        server.SendAddFlyTargetingPacket(0, position);
    }
}
}
