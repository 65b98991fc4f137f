#pragma once
#include "runtime/Object.h"
#include <string>

namespace Platform
{
// What an animator is in for a while. Pairs are values at its start and end; unset ones are left alone.
struct AnimatorState
{
    std::string Name{}, Next{}; // after its length; none: stays
    float Length = 0;
    glm::vec2 Alpha{-1}, Scale{-1};
    static void Fields(auto& self, auto&& field)
    {
        field("Name", self.Name);
        field("Next", self.Next);
        field("Length", self.Length);
        field("Alpha", self.Alpha);
        field("Scale", self.Scale);
    }
};
struct AnimatorTrigger
{
    std::string Name{}, From{}, To{}; // no From: from any state
    static void Fields(auto& self, auto&& field)
    {
        field("Name", self.Name);
        field("From", self.From);
        field("To", self.To);
    }
};

// Named states of a part of a screen, the first one at the start. Game time.
class Animator final : public Component
{
public:
    std::vector<AnimatorState> States;
    std::vector<AnimatorTrigger> Triggers;

    bool Play(std::string_view state);      // from its start; false and a warning for an unknown one
    bool SetTrigger(std::string_view name); // true if it leads on from here
    const std::string& CurrentState() const;
    float StateLength() const;

    void Created() override;
    void Activated() override;
    void Deactivated() override;
    static void Fields(auto& self, auto&& field)
    {
        field("States", self.States);
        field("Triggers", self.Triggers);
    }

private:
    static void Step();
    static const bool Filled;
    const AnimatorState* Now() const { return _state < States.size() ? &States[_state] : nullptr; }
    void Advance(float dt);
    void Show() const;
    size_t _state = 0;
    float _time = 0;
    bool _fresh = false; // began in this frame
};
}
