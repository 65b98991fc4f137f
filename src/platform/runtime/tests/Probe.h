#pragma once
#include "testing/Testing.h"
#include <functional>
#include <map>

namespace Platform::Testing
{
// Records every hook call with its name; `on` holds actions for hooks.
struct Probe : Component
{
    using Acts = std::map<std::string, std::function<void(Probe&)>>;
    explicit Probe(std::string n, Acts acts = {}) : name(std::move(n)), on(std::move(acts)) {}
    void Hook(const char* what)
    {
        RecordEvent(name + "." + what);
        if (auto it = on.find(what); it != on.end()) it->second(*this);
    }
    void Created() override { Hook("C"); }
    void Activated() override { Hook("A"); }
    void Deactivated() override { Hook("D"); }
    void Destroyed() override { Hook("X"); }
    std::string name;
    Acts on;
};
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
