#pragma once
#include "animation/AnimationGraph.h"
#include "races/RaceMotionData.h"

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// Plays the clips of one body. Each new one takes over from the one before within the blend time, and on its way fires the
// events of its motion at the actor.
class ActorMotionController final : public Component
{
public:
    void Initialize(); // when the body is there

    // Loops for a loopCount of 0, else plays once and keeps the last pose. Without a clip all goes on as it was.
    void Play(const Asset<AnimationClip>& clip, float blendTime, int32_t loopCount, float speedRatio);
    void PlayAt(float time);         // of the current clip; what lies behind it will happen again
    void OnUpdate();                 // a body that isn't shown stands still
    float CurrentClipLength() const; // 0 before the first one
    const Asset<AnimationClip>& CurrentAnimation() const { return _currentAnimation; }
    void AnimationFinished(); // it begins anew

    void SetTarget(Ref<Actor> actor) { _target = actor; }
    void AddEvent(std::shared_ptr<const MotionEventData> event, EnumAnimationType type, EnumAnimationName name);
    void ClearEvents(); // a motion that is cut short does what it hasn't reached yet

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
    float _blendingTime = 0;          // share of the blend, 1 or more when it is done
    float _timeToNextClip = 0;        // seconds
    std::optional<double> _lastFrame; // whole seconds of the clip that have been seen
    std::vector<AnimationEvent> _events, _due;
    Ref<Actor> _target;
};
}
