#include "data/SkillData.h"
#include "entities/ObstacleAvoidance.h"
#include "entities/Rotation.h"
#include "locale/TR.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/events/QuickBarEvents.h"

// The reserved action: what the player's character does as soon as it is near enough.
namespace GameMain
{
void GamePlayer::Reserve(EnumTouchMode mode, uint32_t vid)
{
    if (vid != _reserved.VID && !_isAutoPlay) _stuckRecovery = {}; // the old detour led to another goal
    _reserved.Mode = mode;
    _reserved.VID = vid;
}

void GamePlayer::ClearReservedAction()
{
    _reserved = {};
    const Ref<IGameEntity> mainEntity = std::exchange(_isOnDetour, false) ? GetMainActor() : nullptr;
    if (mainEntity && mainEntity->IsMoving()) mainEntity->Stop(); // a run in a direction has no end of its own
}

// While a skill is reserved for a target, a second one for the same target or for the player's own character is used
// after it. A third one is refused. A skill reserved for the own character only waits until that isn't busy; callers
// pass any range above 0, and UseSkill() looks for the real target.
void GamePlayer::ReserveUseSkill(uint32_t vid, uint32_t slotIndex, float skillRange)
{
    const bool isOtherSkillReserved = GetReservedMode() == TM_USE_SKILL && _reserved.VID != _mainCharacterIndex &&
                                      !IsReservedUseSkill(slotIndex) && !_isAutoPlay;
    if (isOtherSkillReserved && (vid == _reserved.VID || vid == _mainCharacterIndex))
    {
        if (!_reserved.NextSkill)
            _reserved.NextSkill = slotIndex;
        else if (_reserved.NextSkill != slotIndex)
            GetMainActor()->ChatMessage(TR::LocalizeGame("CANNOT_SKILL_WAIT_COOLTIME"));
        return;
    }
    constexpr float Margin = 0.1f; // so that the target is still in range when the skill is used
    Reserve(TM_USE_SKILL, vid);
    _reserved.SkillSlotIndex = slotIndex;
    _reserved.SkillRange = skillRange > 1 ? skillRange - Margin : skillRange;
    _reserved.SkillTime = Clock::Time();
}

// Runs around obstacles, as in auto-hunt, and around houses and water. Gives up if there is no path. Returns false if
// the straight way is free.
bool GamePlayer::TryDetour(IGameEntity& mainEntity, glm::vec3 goal)
{
    _isOnDetour = false;
    if (_isAutoPlay) return false; // HuntTowards() does this itself
    const glm::vec3 position = mainEntity.GetPixelPosition();
    goal = FindFreeDestination(goal, position);
    if (!_stuckRecovery.UpdateProgress(position, goal))
    {
        mainEntity.ChatMessage(TR::LocalizeGame("CANNOT_SKILL_APPROACH"));
        StopAndCancelActions(mainEntity);
        _stuckRecovery = {};
        return true;
    }

    auto waypoint = _stuckRecovery.NextWaypoint(position);
    // Near the goal, normal running finds a way itself (FindFirstWaypoint), also around people and buildings. The
    // waypoints of _stuckRecovery lead through them, and a long frame may carry the character past the last one.
    if (waypoint && FindFirstWaypoint(position, goal)) waypoint.reset();
    auto rotation = _stuckRecovery.FindDetour(mainEntity, waypoint.value_or(goal), 0);
    if (!rotation && waypoint) rotation = RotationTowards(position, *waypoint);
    if (!rotation) return false;
    mainEntity.MoveToDirection(*rotation);
    _isOnDetour = true;
    return true;
}

void GamePlayer::RefreshTouch()
{
    const auto actor = GetMainActor();
    if (actor && actor->IsDead()) _hasPendingAttack = false;
    if (!actor || actor->IsDead()) return ClearReservedAction();
    switch (_reserved.Mode)
    {
    case TM_USE_SKILL: ProcessReservedSkill(*actor); break;
    case TM_ITEM: ProcessReservedItem(*actor); break;
    case TM_ACTOR: ProcessReservedActor(*actor); break;
    case TM_SHOP: ProcessReservedShop(*actor); break;
    case TM_POSITION: ClearReservedAction(); break; // the walk couldn't start, and isn't tried again
    case TM_NONE: break;
    }
    if (JoystickDragging) JoyStickMovement();
    ProcessAttackInput();
}

void GamePlayer::ProcessReservedSkill(IGameEntity& mainEntity)
{
    const auto target = FindActor(_reserved.VID);
    if (!target) return ClearReservedAction();
    if (mainEntity.GetDistance(*target) >= _reserved.SkillRange) return ApproachSkillTarget(mainEntity, *target);
    if (mainEntity.IsUsingSkill() || IsWaitingForDash(mainEntity)) return;

    const uint32_t vid = _reserved.VID, slot = _reserved.SkillSlotIndex;
    if (vid != _mainCharacterIndex) SetTarget(vid, true);
    if (_isAutoPlay && IsSkillCoolTime(slot)) return ClearReservedAction(); // auto-hunt has used it in the meantime

    // Whether a refusal by UseSkill() ends the action. A character that can use skills is refused this one, such as for
    // too little SP. One that can't is only busy and tries again, except on a horse, with a pickaxe or under a mask.
    const bool isRefusalFinal =
        IsMountingHorse() || CanUseSkill() || mainEntity.IsHoldingPickAxe() || mainEntity.IsAffect(AFFECT_POLYMORPH);
    const auto next = _reserved.NextSkill;
    const bool isUsed = UseSkill(slot);
    const bool isSameTarget = _reserved.VID == vid; // UseSkill() may reserve the skill for another target
    if (isUsed || (isRefusalFinal && isSameTarget)) ClearReservedAction();
    if (isUsed && next) ReserveUseSkill(_mainCharacterIndex, *next, 1);
}

// Runs to the target, unless the player steers the character. Then the skill stays reserved for a while.
void GamePlayer::ApproachSkillTarget(IGameEntity& mainEntity, const IGameEntity& target)
{
    constexpr double MaxSteeringTime = 4; // seconds
    if (!JoystickDown && !IsSteeredByKeys())
    {
        if (!TryDetour(mainEntity, target.GetPixelPosition())) mainEntity.MoveToDestEntityDirection(target);
        return;
    }
    // A dash has cost SP already, so its skill stays reserved.
    if (Clock::Time() <= _reserved.SkillTime + MaxSteeringTime || mainEntity.IsAffect(AFFECT_DASH)) return;
    mainEntity.ChatMessage(TR::LocalizeGame("CANNOT_SKILL_APPROACH"));
    ClearReservedAction();
}

// A charge skill begins with a dash to the target. A near target may be reached before the server has confirmed the
// dash.
bool GamePlayer::IsWaitingForDash(const IGameEntity& mainEntity) const
{
    constexpr double MaxReplyDelay = 1; // seconds
    const uint32_t slot = _reserved.SkillSlotIndex;
    const MetaData::SkillData* data = GameSkill::GetSkillData(GetSkillIndex(slot));
    const bool isDashRequested = data && data->IsChargeSkill() && IsSkillCoolTime(slot);
    return isDashRequested && !mainEntity.IsAffect(AFFECT_DASH) && !_isAutoPlay &&
           Clock::Time() < _reserved.SkillTime + MaxReplyDelay;
}

void GamePlayer::ProcessReservedItem(IGameEntity& mainEntity)
{
    const uint32_t vid = _reserved.VID;
    const auto position = GameItem::Instance().GetGroundItemPosition(vid);
    if (!position) return ClearReservedAction();
    constexpr float ArrivalDistance = 0.2f;
    const bool isThere = mainEntity.GetDistanceFromDestPixelPosition(*position) < ArrivalDistance;
    // A fast character may run past the item within a frame, or another one may stand on it.
    const bool hasStoppedInReach = !mainEntity.IsMoving() && mainEntity.IsClickableDistanceDestPixelPosition(*position);
    if (!isThere && !hasStoppedInReach)
    {
        if (!TryDetour(mainEntity, *position)) mainEntity.MoveToDestPixelPositionDirection(*position);
        return;
    }
    if (!mainEntity.CanAct()) return; // a stunned character picks it up afterwards
    SendClickItemPacket(vid);
    mainEntity.Stop();
    ClearReservedAction();
}

// Also ends the fight, because auto-attack would reserve the same action again in each frame.
void GamePlayer::StopAndCancelActions(IGameEntity& mainEntity)
{
    mainEntity.Stop();
    ClearAutoAttackTargetActorID();
    ClearReservedAction();
}

void GamePlayer::ProcessReservedActor(IGameEntity& mainEntity)
{
    const auto entity = FindActor(_reserved.VID);
    if (!entity) return ClearReservedAction();
    if (!_isSmtMov) // a single tap has only selected it
    {
        if (entity->IsDead()) ClearReservedAction();
        return;
    }
    if (!mainEntity.IsClickableDistanceDestEntity(*entity))
    {
        if (!TryDetour(mainEntity, entity->GetPixelPosition())) mainEntity.MoveToDestEntityDirection(*entity);
        return;
    }
    if (!mainEntity.IsAttackable(*entity))
    {
        StopAndCancelActions(mainEntity); // first, so that the server knows the character's position
        if (!IsInteractionCooldown()) SendClickActorPacket(mainEntity, *entity);
        return;
    }
    if (entity->IsDead()) return ClearReservedAction();
    AttackReservedActor(mainEntity, *entity);
}

void GamePlayer::AttackReservedActor(IGameEntity& mainEntity, IGameEntity& victim)
{
    const auto& screens = QuickBarEvents::Instance();
    const int32_t mainVid = int32_t(_mainCharacterIndex);
    if (mainEntity.IsInSafe() || victim.IsInSafe())
    {
        screens.OnCannotAttack(mainVid,
                               mainEntity.IsInSafe() ? "CANNOT_ATTACK_SELF_IN_SAFE" : "CANNOT_ATTACK_DEST_IN_SAFE");
        return StopAndCancelActions(mainEntity);
    }
    if (mainEntity.IsAffect(AFFECT_DASH)) return;
    const bool needsWeapon = mainEntity.IsHoldingPickAxe() || IsUnarmedRider(mainEntity);
    if ((needsWeapon && !victim.IsResource()) || mainEntity.IsHoldingFishingRod())
    {
        mainEntity.ChatMessage(TR::LocalizeGame("HUNT_WITH_PICKAXE")); // "I should take a weapon first."
        return StopAndCancelActions(mainEntity);
    }
    if (mainEntity.IsBowMode() && !HasEnoughArrow())
    {
        screens.OnCannotShot(mainVid, "CANNOT_SHOOT_EMPTY_ARROW");
        return StopAndCancelActions(mainEntity);
    }
    if (!IsSameTargetVID(victim.GetVID())) SetTarget(victim.GetVID(), true);
    mainEntity.AttackToDestEntityDirection(victim, nullptr); // the action stays reserved until the victim is dead
}

void GamePlayer::ReserveProcess_DoubleClickActor()
{
    const uint32_t vid = _reserved.VID;
    const auto actor = GetMainActor();
    const auto victim = FindActor(vid);
    if (!actor || !victim || victim->IsDead()) return ClearReservedAction();
    if (!actor->IsAffect(AFFECT_DASH) && !IsSameTargetVID(vid)) SetTarget(vid, true);
}

// Only runs to the shop. While it is reserved, the main screen shows a button that opens it.
void GamePlayer::ProcessReservedShop(IGameEntity& mainEntity)
{
    const auto shop = FindShop(_reserved.VID);
    if (!shop) return ClearReservedAction();
    if (!_isSmtMov || mainEntity.IsClickableDistanceDestEntity(*shop)) return;
    if (!TryDetour(mainEntity, shop->GetPixelPosition())) mainEntity.MoveToDestEntityDirection(*shop);
}

void GamePlayer::UpdateAutoAttack()
{
    const auto actor = GetMainActor();
    if (!_autoAttackTargetVID || !actor || actor->IsAffect(AFFECT_DASH)) return;
    if (GetReservedMode() == TM_USE_SKILL || GetReservedMode() == TM_ITEM) return; // these have priority
    const auto victim = FindActor(_autoAttackTargetVID);
    // Stricter than CanAttack(): on a weak mount, a high riding skill only allows attacks by the button.
    if (!victim || victim->IsDead() || (actor->IsMountingHorse() && !actor->CanAttackHorseLevel()))
        ClearAutoAttackTargetActorID();
    else if (actor->IsAttackable(*victim) && !actor->IsSleep())
        ReserveClickActor(_autoAttackTargetVID);
}
}
