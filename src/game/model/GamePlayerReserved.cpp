#include "data/SkillData.h"
#include "entities/ObstacleAvoidance.h"
#include "locale/TR.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/events/QuickBarEvents.h"

// The pending action of the player.
namespace GameMain
{
static constexpr double Patience = 4; // seconds that a skill stays pending while the player is steered

void GamePlayer::Reserve(EnumTouchMode mode, uint32_t vid)
{
    if (vid != _reserved.VID && !_isAutoPlay) _stuckRecovery = {}; // the old detour led to another goal
    _reserved.Mode = mode;
    _reserved.VID = vid;
}

// Reserves a skill. While another one is pending for a target, a skill for the same target or for the player is
// used after it. A third one is refused.
void GamePlayer::ReserveUseSkill(uint32_t vid, uint32_t slotIndex, float skillRange)
{
    const bool isOneOnItsWay = GetReservedMode() == TM_USE_SKILL && _reserved.VID != _mainCharacterIndex &&
                               !IsReservedUseSkill(slotIndex) && !_isAutoPlay;
    if (isOneOnItsWay && (vid == _reserved.VID || vid == _mainCharacterIndex))
    {
        if (!_reserved.NextSkill)
            _reserved.NextSkill = slotIndex;
        else if (_reserved.NextSkill != slotIndex)
            GetMainActor()->ChatMessage(TR::LocalizeGame("CANNOT_SKILL_WAIT_COOLTIME"));
        return;
    }
    Reserve(TM_USE_SKILL, vid);
    _reserved.SkillSlotIndex = slotIndex;
    _reserved.SkillRange = skillRange > 1 ? skillRange - 0.1f : skillRange;
    _reserved.Until = Clock::Time() + Patience;
}

// Leads the player around obstacles, as in auto-hunt, and around houses and water. Gives up where there is no
// way. Returns false if the straight way is free.
bool GamePlayer::GoesAround(IGameEntity& mainEntity, glm::vec3 goal)
{
    if (_isAutoPlay) return false;
    const glm::vec3 here = mainEntity.GetPixelPosition();
    goal = FreePlaceBeside(goal, here);
    if (_stuckRecovery.ShouldGiveUp(here, goal))
    {
        mainEntity.ChatMessage(TR::LocalizeGame("CANNOT_SKILL_APPROACH"));
        GiveUp(mainEntity);
        _stuckRecovery = {};
        return true;
    }
    auto step = _stuckRecovery.StepAround(here);
    if (step && FindFirstWaypoint(here, goal))
        step.reset(); // walking finds a near goal by itself; this path ignores gates, and long frames overshoot it
    auto way = _stuckRecovery.DirectionAround(mainEntity, step.value_or(goal), 0);
    if (!way && step) way = glm::degrees(std::atan2(here.x - step->x, here.z - step->z));
    if (way) mainEntity.MoveToDirection(*way);
    return bool(way);
}

void GamePlayer::RefreshTouch()
{
    const auto actor = GetMainActor();
    if (actor && actor->IsDead()) _owesBlow = false;
    if (!actor || actor->IsDead()) return ClearReservedAction();
    switch (_reserved.Mode)
    {
    case TM_USE_SKILL: ProcessReservedSkill(*actor); break;
    case TM_ITEM: ProcessReservedItem(*actor); break;
    case TM_ACTOR: ProcessReservedActor(*actor); break;
    case TM_SHOP: ProcessReservedShop(*actor); break;
    case TM_POSITION: ClearReservedAction(); break;
    case TM_NONE: break;
    }
    if (JoystickDragging) JoyStickMovement();
    AttackAsAsked();
}

void GamePlayer::ProcessReservedSkill(IGameEntity& mainEntity)
{
    const uint32_t vid = _reserved.VID;
    const auto target = FindActor(vid);
    if (!target) return ClearReservedAction();
    if (mainEntity.GetDistance(*target) >= _reserved.SkillRange)
    {
        const bool isSteered = JoystickDown || IsSteeredByKeys();
        // A dash has been paid for, so its skill stays pending.
        if (isSteered && Clock::Time() > _reserved.Until && !mainEntity.IsAffect(AFFECT_DASH))
        {
            mainEntity.ChatMessage(TR::LocalizeGame("CANNOT_SKILL_APPROACH"));
            return ClearReservedAction();
        }
        if (!isSteered && !GoesAround(mainEntity, target->GetPixelPosition()))
            mainEntity.MoveToDestEntityDirection(*target);
        return;
    }
    if (mainEntity.IsUsingSkill()) return; // one skill at a time
    constexpr double Answer = 1;           // seconds; the player may arrive before the server has confirmed the dash
    const MetaData::SkillData* data = GameSkill::GetSkillData(int32_t(GetSkillIndex(_reserved.SkillSlotIndex)));
    const bool awaitsDash =
        data && data->IsChargeSkill() && IsSkillCoolTime(_reserved.SkillSlotIndex) && !mainEntity.IsAffect(AFFECT_DASH);
    if (awaitsDash && !_isAutoPlay && Clock::Time() < _reserved.Until - Patience + Answer) return;
    if (vid != _mainCharacterIndex) SetTarget(vid, true);
    // auto-hunt has used it meanwhile: give no message.
    const bool isUsedUp = IsAutoPlay() && IsSkillCoolTime(_reserved.SkillSlotIndex);
    // If a free player's skill is refused, the reason has been shown: the action ends.
    const bool isFree =
        IsMountingHorse() || CanUseSkill() || mainEntity.IsHoldingPickAxe() || mainEntity.IsAffect(AFFECT_POLYMORPH);
    const auto next = _reserved.NextSkill;
    const bool isUsed = !isUsedUp && UseSkill(_reserved.SkillSlotIndex);
    if (isUsedUp || isUsed || (isFree && _reserved.VID == vid)) ClearReservedAction();
    if (isUsed && next) ReserveUseSkill(_mainCharacterIndex, *next, 1);
}

void GamePlayer::ProcessReservedItem(IGameEntity& mainEntity)
{
    const uint32_t item = _reserved.VID;
    const auto place = GameItem::Instance().GetGroundItemPosition(item);
    if (!place) return ClearReservedAction();
    // A fast player may step over the item within a frame, and others may stand on it. A player who has stopped within
    // reach has arrived, too.
    const bool hasEndedBeside = !mainEntity.IsMoving() && mainEntity.IsClickableDistanceDestPixelPosition(*place);
    if (!hasEndedBeside && mainEntity.GetDistanceFromDestPixelPosition(*place) >= 0.2f)
    {
        if (!GoesAround(mainEntity, *place)) mainEntity.MoveToDestPixelPositionDirection(*place);
        return;
    }
    SendClickItemPacket(item);
    mainEntity.Stop();
    ClearReservedAction();
}

// Stops, and also ends the fight: it would be refused again in each frame.
void GamePlayer::GiveUp(IGameEntity& mainEntity)
{
    mainEntity.Stop();
    ClearAutoAttackTargetActorID();
    ClearReservedAction();
}

void GamePlayer::ProcessReservedActor(IGameEntity& mainEntity)
{
    const uint32_t vid = _reserved.VID;
    const auto victim = FindActor(vid);
    if (!victim) return ClearReservedAction();
    if (_isSmtMov)
    {
        if (!mainEntity.IsClickableDistanceDestEntity(*victim))
        {
            if (!GoesAround(mainEntity, victim->GetPixelPosition())) mainEntity.MoveToDestEntityDirection(*victim);
            return;
        }
        if (!mainEntity.IsAttackable(*victim))
        {
            GiveUp(mainEntity); // first, so that the server knows the player's position
            if (!IsInteractionCooldown()) SendClickActorPacket(mainEntity, *victim);
            return;
        }
    }
    if (victim->IsDead()) return ClearReservedAction();
    if (!_isSmtMov) return;

    if (const bool isSelf = mainEntity.IsInSafe(); isSelf || victim->IsInSafe())
    {
        QuickBarEvents::Instance().OnCannotAttack(int32_t(_mainCharacterIndex),
                                                  isSelf ? "CANNOT_ATTACK_SELF_IN_SAFE" : "CANNOT_ATTACK_DEST_IN_SAFE");
        return GiveUp(mainEntity);
    }
    if (mainEntity.IsAffect(AFFECT_DASH)) return;
    if ((mainEntity.IsHoldingPickAxe() && !victim->IsResource()) || mainEntity.IsHoldingFishingRod())
    {
        mainEntity.ChatMessage(TR::LocalizeGame("HUNT_WITH_PICKAXE"));
        return GiveUp(mainEntity);
    }
    if (mainEntity.IsBowMode() && !HasEnoughArrow())
    {
        QuickBarEvents::Instance().OnCannotShot(int32_t(_mainCharacterIndex), "CANNOT_SHOOT_EMPTY_ARROW");
        return GiveUp(mainEntity);
    }
    if (!IsSameTargetVID(vid)) SetTarget(vid, true);
    mainEntity.AttackToDestEntityDirection(*victim, nullptr); // repeated each frame until the victim is dead
}

void GamePlayer::ReserveProcess_DoubleClickActor()
{
    const uint32_t vid = _reserved.VID;
    const auto actor = GetMainActor(), victim = FindActor(vid);
    if (!actor || !victim || victim->IsDead()) return ClearReservedAction();
    if (!actor->IsAffect(AFFECT_DASH) && !IsSameTargetVID(vid)) SetTarget(vid, true);
}

void GamePlayer::ProcessReservedShop(IGameEntity& mainEntity)
{
    const auto shop = FindShop(_reserved.VID);
    if (!shop) return ClearReservedAction();
    if (_isSmtMov && !mainEntity.IsClickableDistanceDestEntity(*shop) &&
        !GoesAround(mainEntity, shop->GetPixelPosition()))
        mainEntity.MoveToDestEntityDirection(*shop);
}

void GamePlayer::UpdateAutoAttack()
{
    const auto actor = GetMainActor();
    // These have priority over the fight.
    const bool isBusy = GetReservedMode() == TM_USE_SKILL || GetReservedMode() == TM_ITEM;
    if (!_autoAttackTargetVID || !actor || isBusy || actor->IsAffect(AFFECT_DASH)) return;
    const auto victim = FindActor(_autoAttackTargetVID);
    if (!victim || victim->IsDead() || (actor->IsMountingHorse() && !actor->CanAttackHorseLevel()))
        ClearAutoAttackTargetActorID();
    else if (actor->IsAttackable(*victim) && !actor->IsSleep())
        ReserveClickActor(_autoAttackTargetVID);
}
}
