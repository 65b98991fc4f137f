#include "actors/Actor.h"
#include "actors/ActorMotionController.h"
#include "core/Log.h"
#include "runtime/Clock.h"

// The end of motions, and queries about the current one.
namespace GameMain
{
using enum EnumMotionPushType;

void Actor::MotionProcess()
{
    CurrentMotionStep();
    ReservingMotionStep();
}

// Repeats a section of the motion, either a given number of times or once for each queued target. The times of
// the motion move along. Returns false if nothing is repeated.
bool Actor::RepeatSection()
{
    if (!_raceMotionData || !_raceMotionData->IsLoopMotion) return false;
    const bool isCounted = _motion.LoopCount > 1 || _motion.LoopCount == -1;
    if (!isCounted && _queueFlyTarget.empty()) return false;
    if (!isCounted && !_backupFlyTarget.IsObject()) _backupFlyTarget = _flyTarget;

    const double seen = (Clock::Time() - _motion.StartTime) * double(_motion.SpeedRatio);
    if (seen <= _raceMotionData->LoopEndTime) return false;
    const float section = _raceMotionData->LoopEndTime - _raceMotionData->LoopStartTime;
    if (_motionController) _motionController->PlayAt(float(seen) - section);
    _motion.StartTime += section / _motion.SpeedRatio;
    _motion.EndTime += section / _motion.SpeedRatio;
    if (isCounted)
    {
        if (_motion.LoopCount != -1) --_motion.LoopCount;
        return true;
    }
    _flyTarget = _queueFlyTarget.front();
    _queueFlyTarget.pop_front();
    return true;
}

void Actor::CurrentMotionStep()
{
    if (_isRealDead || !_motionQueue.empty() || RepeatSection() || Clock::Time() < _motion.EndTime) return;
    if (_backupFlyTarget.IsValidTarget())
    {
        _flyTarget = _backupFlyTarget;
        _backupFlyTarget.Clear();
    }
    const EnumAnimationName motion = GetMotionName();
    const EnumMotionPushType type = _motion.MotionType;
    if (type == MOTION_TYPE_LOOP && motion == NAME_WAIT) InterceptOnceMotion(NAME_WAIT, 0.2f, 0, 1);
    if (type != MOTION_TYPE_ONCE) return;
    if (motion == NAME_DAMAGE_FLYING || motion == NAME_DAMAGE_FLYING_BACK || motion == NAME_DEAD ||
        motion == NAME_INTRO_SELECTED)
        _motion.EndTime += 20;
    else if (motion == NAME_INTRO_NOT_SELECTED)
        _motion.EndTime += 1;
    else
    {
        if (_motionController)
            _motionController->ClearEvents(); // fires events that a long frame has skipped, still as part of the skill
        InterceptOnceMotion(NAME_WAIT, 0.1f, 0, 1);
    }
}

void Actor::ReservingMotionStep()
{
    if (_motionQueue.empty() || _motionQueue.front().StartTime > Clock::Time()) return;
    const ReservingMotionNode next = _motionQueue.front();
    _motionQueue.erase(_motionQueue.begin());
    if (const EnumAnimationName motion = next.MotionKey.Name(); motion == NAME_STAND_UP || motion == NAME_STAND_UP_BACK)
    {
        if (_isFaint) return;
        if (_isRealDead) return ClearMotion();
    }
    const MotionKey key =
        SetMotion(next.MotionKey, next.BlendTime, next.MotionType == MOTION_TYPE_LOOP, next.SpeedRatio, 0);
    if (key) SetNode(next.MotionType, key, next.StartTime, next.BlendTime, next.SpeedRatio, 0);
}

// ---- current motion

bool Actor::IsFishing() const
{
    return _raceMotionData && (GetMotionName() == NAME_FISHING_WAIT || GetMotionName() == NAME_FISHING_REACT);
}

bool Actor::IsActEmotion() const
{
    const EnumAnimationName name = GetMotionName();
    return (name >= NAME_KISS_START && name <= NAME_KISS_WITH_SHAMAN) ||
           (name >= NAME_FRENCH_KISS_START && name <= NAME_FRENCH_KISS_WITH_SHAMAN);
}

bool Actor::IsUsingSkill() const
{
    const EnumAnimationName name = GetMotionName();
    return (name >= NAME_SKILL && name < NAME_SKILL_END) || (name >= NAME_SPECIAL_1 && name <= NAME_SPECIAL_6);
}

bool Actor::HasEvent(std::initializer_list<EnumMotionEventType> types) const // also true without a motion
{
    if (!_raceMotionData) return true;
    return std::ranges::any_of(_raceMotionData->MotionEventDataList, [types](const auto& event) {
        return std::ranges::find(types, event->Type) != types.end();
    });
}
bool Actor::HasMotionFlyEvent() const { return HasEvent({MOTION_EVENT_TYPE_FLY}); }
bool Actor::IsNeedFlyTargetMotion() const
{
    return HasEvent(
        {MOTION_EVENT_TYPE_FLY, MOTION_EVENT_TYPE_WARP, MOTION_EVENT_TYPE_EFFECT_TO_TARGET, MOTION_EVENT_TYPE_UNK11});
}

int32_t Actor::GetLoopCount() const
{
    if (_raceMotionData) return _raceMotionData->LoopCount;
    Log::Error("GetLoopCount() - _raceMotionData == null");
    return -1;
}

bool Actor::CanAttackMotion() const
{
    if (!_raceMotionData) Log::Error("CanAttack() - _raceMotionData==null");
    return _raceMotionData && _raceMotionData->IsAttackingMotion;
}

bool Actor::CanNextComboAttack() const
{
    if (!_raceMotionData) Log::Error("CanNextComboAttack() - _raceMotionData==null");
    return _raceMotionData && _raceMotionData->IsComboMotion;
}

float Actor::GetAttackingElapsedTime() const { return float(Clock::Time() - _motion.StartTime) * _motion.SpeedRatio; }
}
