#pragma once
#include "animation/AnimationGraph.h"
#include "races/RaceMotionData.h"

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// Plays the clips of one body. A new clip replaces the one before within the blend time. While it plays, the
// events of its motion are sent to the actor.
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
    void AnimationFinished(); // restarts the clip

    void SetTarget(Ref<Actor> actor) { _target = actor; }
    void AddEvent(std::shared_ptr<const MotionEventData> event, EnumAnimationType type, EnumAnimationName name);
    void ClearEvents(); // first fires the events that an interrupted motion hasn't reached

    static float SmoothedWeight(float progress);

private:
    struct AnimationEvent
    {
        std::shared_ptr<const MotionEventData> EventData;
        EnumAnimationType Type; // of its motion
        EnumAnimationName Name;
        bool IsArmed = true;
        float Time() const { return float(EventData->Frame) / 60; }
    };
    void Prepare(float dt);
    void Blend(float dt);
    template<class Test> void Fire(Test isDue);
    void Loop(float dt);

    std::optional<AnimationGraph> _graph;
    Asset<AnimationClip> _currentAnimation;
    float _blendTime = 0, _speedRatio = 1;
    int32_t _loopCount = 0;
    float _blendingTime = 0;          // progress of the blend; 1 or more = done
    float _timeToNextClip = 0;        // seconds
    std::optional<double> _lastFrame; // whole seconds of the clip that have been played
    std::vector<AnimationEvent> _events, _due;
    Ref<Actor> _target;
};
}
