#include "actors/ActorMotionController.h"
#include "actors/Actor.h"
#include <cmath>
#include <limits>

namespace GameMain
{
static float PlayingTime(float length, float speedRatio)
{
    return speedRatio > 0 ? length / speedRatio : std::numeric_limits<float>::infinity();
}

void ActorMotionController::Initialize()
{
    const Ref<BoneAnimator> animator = Host()->FindInChildren<BoneAnimator>(true);
    if (!animator) return;
    _graph.emplace(animator);
    _graph->Prepare = [this](float dt) { Prepare(dt); };
}

float ActorMotionController::CurrentClipLength() const { return _currentAnimation ? _currentAnimation->Length() : 0; }

float ActorMotionController::SmoothedWeight(float progress)
{
    const float x = std::clamp(progress, 0.0f, 1.0f);
    return 3 * x * x - 2 * x * x * x;
}

void ActorMotionController::Play(const Asset<AnimationClip>& clip, float blendTime, int32_t loopCount, float speedRatio)
{
    if (!clip || !_graph) return;
    _currentAnimation = clip;
    _blendTime = blendTime;
    _loopCount = loopCount;
    _speedRatio = speedRatio;
    _blendProgress = 0;
    _timeToEnd = PlayingTime(clip->Length(), speedRatio);
    _playedSeconds.reset();
    _graph->Push(ClipSource(clip, speedRatio));
}

void ActorMotionController::AnimationFinished() { Play(_currentAnimation, _blendTime, _loopCount, _speedRatio); }

void ActorMotionController::OnUpdate()
{
    if (!_graph) return;
    const Ref<BoneAnimator> animator = _graph->Output();
    if (animator && animator->IsActive())
        _graph->Play();
    else
        _graph->Stop();
}

// Called before each pose: fires due events, restarts a loop and continues the blend.
void ActorMotionController::Prepare(float dt)
{
    if (!_graph->Sources[0].isValid) return;
    _timeToEnd -= dt;
    constexpr double EndsEarly = 0.15; // seconds before the end of its clip when a motion ends and all events are due
    const double time = _graph->Sources[0].time;
    _playedSeconds = std::trunc(time); // exact enough: events that have fired are no longer armed
    const bool isEnding = CurrentClipLength() - time < EndsEarly;
    FireEvents([&](const AnimationEvent& event) { return isEnding || time >= event.Time(); });
    if (_loopCount == 0 && _timeToEnd <= 0)
        RestartLoop(dt);
    else
        Blend(dt);
}

void ActorMotionController::RestartLoop(float dt)
{
    _blendProgress = 0;
    _graph->Push(ClipSource(_currentAnimation, _speedRatio));
    Blend(dt);
    _timeToEnd = PlayingTime(CurrentClipLength(), _speedRatio) - dt;
    for (AnimationEvent& event : _events)
        event.IsArmed = true;
    _playedSeconds.reset();
}

void ActorMotionController::Blend(float dt)
{
    _blendProgress = _blendTime > 0 ? _blendProgress + dt * _speedRatio / _blendTime : 1;
    const float weight = SmoothedWeight(_blendProgress);
    _graph->Weights[0] = weight;
    _graph->Weights[1] = 1 - weight;
}

void ActorMotionController::PlayAt(float time)
{
    if (!_graph || !_currentAnimation) return;
    ClipSource& source = _graph->Sources[0];
    if (_speedRatio > 0) _timeToEnd += (float(source.time) - time) / _speedRatio;
    source.time = time;
    for (AnimationEvent& event : _events)
        event.IsArmed |= event.Time() >= time;
    _playedSeconds = 0; // ClearEvents() considers all events from the beginning
}

// ---- events

void ActorMotionController::AddEvent(std::shared_ptr<const MotionEventData> event, EnumAnimationType type,
                                     EnumAnimationName name)
{
    _events.push_back({std::move(event), type, name});
}

// Fires the due events. They are copied first, because an event may start another motion, which changes the list.
template<class Test> void ActorMotionController::FireEvents(Test isDue)
{
    std::vector<AnimationEvent> due = std::exchange(_dueEvents, {});
    for (AnimationEvent& event : _events)
        if (event.IsArmed && isDue(event))
        {
            event.IsArmed = false;
            due.push_back(event);
        }
    for (const AnimationEvent& event : due)
    {
        if (!_target) break;
        if (event.EventData->Type == MOTION_EVENT_TYPE_SOUND)
            _target->ProcessMotionEventSound(*event.EventData, event.Type, event.Name);
        else
            _target->MotionEventProcess(*event.EventData);
    }
    due.clear();
    _dueEvents = std::move(due);
}

void ActorMotionController::ClearEvents()
{
    if (_playedSeconds) FireEvents([&](const AnimationEvent& event) { return event.Time() >= *_playedSeconds; });
    _events.clear();
    _playedSeconds.reset();
}
}
