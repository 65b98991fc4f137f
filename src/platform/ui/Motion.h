#pragma once
#include "ui/Group.h"
#include "ui/Rectangle.h"
#include "ui/Tween.h"

namespace Platform
{
// One step of a motion; pairs are the values at its start and end, and what stays unset is left alone.
struct MotionStep
{
    float Delay = 0, Seconds = 0.2f;
    Platform::Ease Ease = Platform::Ease::Out;
    glm::vec2 Alpha{-1}, Scale{-1};
    glm::vec2 From{0}, To{0}; // moved by that much from where it stands
    bool TakesTarget = false; // moves onto the rectangle that SetTarget gives; at once with 0 seconds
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

// Steps one after the other that a layout file describes, for windows that come and cards that fly. It starts when its
// object is shown; hidden on the way, it is at its end at once, without a word.
class Motion final : public Component
{
public:
    std::vector<MotionStep> Steps;
    bool PlayWhenShown = true;
    bool RealTime = true;
    Signal<void()> Finished;

    void Play();         // from the start
    void PlayForward();  // from where it is
    void PlayBackward(); // from the end: a run that is under way counts as complete
    void Stop() { _direction = 0; }
    bool IsPlaying() const { return _direction != 0; }
    bool SetTarget(Ref<Object> rectangle); // of the first step; false and an error when that takes none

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
    void Show();
    void ShowStep(const MotionStep& step, float share);
    glm::vec3 _start{0}; // where the object stood
    glm::vec2 _startSize{0};
    float _time = 0;
    int _direction = 0;
    bool _begun = false;
};
}
