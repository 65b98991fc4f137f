#pragma once
#include "ui/Group.h"
#include "ui/Rectangle.h"
#include "ui/Tween.h"

namespace Platform
{
// A step of a motion. Pairs are values at its start and end. An unset end (-1) changes nothing, an unset start is 0.
struct MotionStep
{
    float Delay = 0, Seconds = 0.2f; // Delay: seconds after the previous step
    Platform::Ease Ease = Platform::Ease::Out;
    glm::vec2 Alpha{-1}, Scale{-1};
    glm::vec2 From{0}, To{0}; // offsets from the object's position at the start, in units
    bool TakesTarget = false; // moves onto the rectangle given to SetTarget; at once if Seconds is 0
    Ref<Object> Target{};

    static void Fields(auto& self, auto&& field)
    {
        field("Delay", self.Delay);
        field("Seconds", self.Seconds);
        field("Ease", self.Ease);
        field("Alpha", self.Alpha);
        field("Scale", self.Scale);
        field("From", self.From);
        field("To", self.To);
        field("TakesTarget", self.TakesTarget);
        field("Target", self.Target);
    }
};

// An animation in steps that a layout file describes, for windows that open and cards that fly. It starts when its
// object is shown. If the object is hidden meanwhile, the motion jumps to its end without raising Finished.
class Motion final : public Component
{
public:
    std::vector<MotionStep> Steps;
    bool PlayWhenShown = true;
    bool RealTime = true; // also runs while game time stands still
    Signal<void()> Finished;

    void Play();         // from the start
    void PlayForward();  // from the current point; at the end, from the start again
    void PlayBackward(); // from the end, even if the motion hasn't reached it yet
    void Stop() { _direction = 0; }
    bool IsPlaying() const { return _direction != 0; }
    // For the first step; returns false and logs an error if that step takes no target.
    bool SetTarget(Ref<Object> rectangle);

    void Activated() override;
    void Deactivated() override;
    void LateUpdate(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Steps", self.Steps);
        field("PlayWhenShown", self.PlayWhenShown);
        field("RealTime", self.RealTime);
        field("Finished", self.Finished);
    }
    static void Operations(auto&& operation)
    {
        operation("Play", &Motion::Play);
        operation("PlayForward", &Motion::PlayForward);
        operation("PlayBackward", &Motion::PlayBackward);
    }

private:
    float Length() const;
    void Apply();
    void ApplyStep(const MotionStep& step, float progress);
    void MoveToTarget(const Rectangle& target, float progress);
    glm::vec3 _startPosition{0}; // the object's position at the start
    glm::vec2 _startSize{0};
    float _time = 0;        // seconds from the start of the first step
    int _direction = 0;     // 1 forwards, -1 backwards, 0 while it isn't playing
    bool _hasStart = false; // _startPosition and _startSize are set
};
}
