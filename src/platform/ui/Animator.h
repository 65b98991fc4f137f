#pragma once
#include "runtime/Object.h"
#include <string>

namespace Platform
{
// A state of an animator. Pairs are values at its start and end. An unset end (-1) changes nothing, an unset start is
// 0.
struct AnimatorState
{
    std::string Name{}, Next{}; // Next follows after Length seconds; empty = the state stays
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
    std::string Name{}, From{}, To{}; // empty From = from any state
    static void Fields(auto& self, auto&& field)
    {
        field("Name", self.Name);
        field("From", self.From);
        field("To", self.To);
    }
};

// Switches a part of a screen between named states, beginning with the first one. Runs on game time.
class Animator final : public Component
{
public:
    std::vector<AnimatorState> States;
    std::vector<AnimatorTrigger> Triggers;

    // Plays the state from its start; returns false and logs a warning if it is unknown.
    bool Play(std::string_view state);
    bool SetTrigger(std::string_view name); // false if the current state has no such trigger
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
    static const bool IsRegistered;
    const AnimatorState* Current() const // null without states
    {
        return _state < States.size() ? &States[_state] : nullptr;
    }
    void Advance(float dt);
    void Apply() const;
    size_t _state = 0;   // index of the current one
    float _time = 0;     // seconds since it began
    bool _isNew = false; // the next Advance() leaves the state at its start
};
}
