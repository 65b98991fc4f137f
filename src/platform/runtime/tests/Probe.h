#pragma once
#include "testing/Testing.h"
#include <functional>
#include <map>

namespace Platform::Testing
{
// Records every hook call as "name.hook". The hooks are abbreviated: C = Created, A = Activated, S = Started,
// F = FixedUpdate, U = Update, L = LateUpdate, D = Deactivated, X = Destroyed.
struct Probe : Component
{
    using Actions = std::map<std::string, std::function<void(Probe&)>>; // by the letter of the hook that runs them
    explicit Probe(std::string probeName, Actions hookActions = {})
        : name(std::move(probeName)), actions(std::move(hookActions))
    {
    }
    void Hook(const char* letter)
    {
        RecordEvent(name + "." + letter);
        if (const auto action = actions.find(letter); action != actions.end()) action->second(*this);
    }
    void Created() override { Hook("C"); }
    void Activated() override { Hook("A"); }
    void Deactivated() override { Hook("D"); }
    void Destroyed() override { Hook("X"); }
    std::string name;
    Actions actions;
};
// A probe that also records the hooks of the frame's steps.
struct Stepper : Probe
{
    using Probe::Probe;
    void Started() override { Hook("S"); }
    void FixedUpdate() override { Hook("F"); }
    void Update(float) override { Hook("U"); }
    void LateUpdate(float) override { Hook("L"); }
};
inline void Hide(Probe& p) { p.Host()->SetActive(false); }
}
