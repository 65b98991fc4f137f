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

// Motions that loop have a section that is repeated: as often as the loop count says, or else once for each queued
// target. Returns true if the motion has jumped back to the start of the section. Its times move along.
bool Actor::RepeatSection()
{
    if (!_raceMotionData || !_raceMotionData->IsLoopMotion) return false;
    const bool isEndless = _motion.LoopCount == -1, isCounted = isEndless || _motion.LoopCount > 1;
    if (!isCounted && _queuedFlyTargets.empty()) return false;
    if (!isCounted && !_originalFlyTarget.IsObject()) _originalFlyTarget = _flyTarget;

    const double elapsed = (Clock::Time() - _motion.StartTime) * double(_motion.SpeedRatio);
    if (elapsed <= _raceMotionData->LoopEndTime) return false;
    const float section = _raceMotionData->LoopEndTime - _raceMotionData->LoopStartTime;
    if (_motionController) _motionController->PlayAt(float(elapsed) - section);
    _motion.StartTime += section / _motion.SpeedRatio;
    _motion.EndTime += section / _motion.SpeedRatio;

    if (!isCounted)
    {
        _flyTarget = _queuedFlyTargets.front();
        _queuedFlyTargets.pop_front();
    }
    else if (!isEndless)
        --_motion.LoopCount;
    return true;
}

// Ends the current motion when its time is over. Most motions are followed by waiting.
void Actor::CurrentMotionStep()
{
    if (_isDead || !_motionQueue.empty()) return;
    if (RepeatSection() || Clock::Time() < _motion.EndTime) return;
    if (_originalFlyTarget.IsValidTarget())
    {
        _flyTarget = _originalFlyTarget;
        _originalFlyTarget.Clear();
    }
    const EnumAnimationName motion = GetMotionName();
    const EnumMotionPushType type = _motion.MotionType;
    if (type == MOTION_TYPE_LOOP && motion == NAME_WAIT) InterceptOnceMotion(NAME_WAIT, 0.2f); // another variant
    if (type != MOTION_TYPE_ONCE) return;
    switch (motion)
    {
    // The last pose stays until another motion starts. Here it is only prolonged, by so many seconds.
    case NAME_DAMAGE_FLYING:
    case NAME_DAMAGE_FLYING_BACK:
    case NAME_DEAD:
    case NAME_INTRO_SELECTED: _motion.EndTime += 20; return;
    case NAME_INTRO_NOT_SELECTED: _motion.EndTime += 1; return;
    default: break;
    }
    // Fires events that a long frame has skipped, while they still belong to the skill.
    if (_motionController) _motionController->ClearEvents();
    InterceptOnceMotion(NAME_WAIT, MotionBlendTime);
}

// Starts the next queued motion when its time has come.
void Actor::ReservingMotionStep()
{
    if (_motionQueue.empty() || _motionQueue.front().StartTime > Clock::Time()) return;
    const ReservingMotionNode next = _motionQueue.front();
    _motionQueue.erase(_motionQueue.begin());
    const EnumAnimationName motion = next.MotionKey.Name();
    if (motion == NAME_STAND_UP || motion == NAME_STAND_UP_BACK)
    {
        if (_isFainted) return; // stays down; nothing makes actors faint yet
        if (_isDead) return ClearMotion();
    }
    const MotionKey key =
        SetMotion(next.MotionKey, next.BlendTime, next.MotionType == MOTION_TYPE_LOOP, next.SpeedRatio, /*skill=*/0);
    if (key) SetCurrentMotion(next.MotionType, key, next.StartTime, next.BlendTime, next.SpeedRatio, /*skill=*/0);
}

// ---- current motion

bool Actor::IsFishing() const
{
    return _raceMotionData && (GetMotionName() == NAME_FISHING_WAIT || GetMotionName() == NAME_FISHING_REACT);
}

// Only kisses count: both players stay in them to the end. The names are one off: NAME_KISS_START is the kiss with a
// warrior, NAME_KISS_WITH_SHAMAN that with a wolf-man.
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

// Also true without a motion, so that the target doesn't change until the motion is known.
bool Actor::HasEvent(std::initializer_list<EnumMotionEventType> types) const
{
    if (!_raceMotionData) return true;
    return std::ranges::any_of(_raceMotionData->MotionEventDataList, [types](const auto& event) {
        return std::ranges::find(types, event->Type) != types.end();
    });
}
bool Actor::HasMotionFlyEvent() const { return HasEvent({MOTION_EVENT_TYPE_FLY}); }
bool Actor::IsNeedFlyTargetMotion() const // "UNK11" has no other effect than this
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
