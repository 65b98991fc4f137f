#pragma once
#include "animation/AnimationGraph.h"
#include "races/RaceMotionData.h"

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// Plays the clips of one body. A new clip replaces the one before within the blend time. While a clip plays, the events
// of its motion are sent to the actor.
class ActorMotionController final : public Component
{
public:
    void Initialize(); // call once the body exists

    // Loops if `loopCount` is 0; otherwise plays once and keeps the last pose. Does nothing without a clip.
    void Play(const Asset<AnimationClip>& clip, float blendTime, int32_t loopCount, float speedRatio);
    void PlayAt(float time);         // jumps within the current clip; events after `time` will fire again
    void OnUpdate();                 // pauses while the body isn't shown
    float CurrentClipLength() const; // 0 before the first one
    const Asset<AnimationClip>& CurrentAnimation() const { return _currentAnimation; }
    void AnimationFinished(); // restarts the current clip

    void SetTarget(Ref<Actor> actor) { _target = actor; }
    void AddEvent(std::shared_ptr<const MotionEventData> event, EnumAnimationType type, EnumAnimationName name);
    void ClearEvents(); // first fires the events that an interrupted motion hasn't reached

    static float SmoothedWeight(float progress); // eases in and out, between 0 and 1

private:
    struct AnimationEvent
    {
        std::shared_ptr<const MotionEventData> EventData;
        EnumAnimationType Type; // of its motion
        EnumAnimationName Name;
        bool IsArmed = true; // not fired yet in this round of the clip
        float Time() const   // seconds of the clip
        {
            constexpr float FramesPerSecond = 60;
            return float(EventData->Frame) / FramesPerSecond;
        }
    };
    void Prepare(float dt);
    void Blend(float dt);
    template<class Test> void FireEvents(Test isDue);
    void RestartLoop(float dt);

    std::optional<AnimationGraph> _graph; // none for a body without bones
    Asset<AnimationClip> _currentAnimation;
    float _blendTime = 0, _speedRatio = 1;
    int32_t _loopCount = 0;                 // 0 = loops
    float _blendProgress = 0;               // 1 or more = done
    float _timeToEnd = 0;                   // seconds until the clip ends
    std::optional<double> _playedSeconds;   // of the clip, without fraction; none before its first frame
    std::vector<AnimationEvent> _events;    // of the current motion
    std::vector<AnimationEvent> _dueEvents; // empty; kept for its memory
    Ref<Actor> _target;
};
}
