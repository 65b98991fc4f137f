#pragma once
#include "runtime/Component.h"
#include <map>
#include <vector>

namespace Platform
{
// The components that override one step hook, such as Update. Those with the same Component::Order are a group, in the
// order of their creation. A bit per component says whether it is active: showing and hiding changes only this bit, and
// nothing is ever sorted.
class StepList
{
public:
    explicit StepList(Step step) : _step(step) {}
    void Add(Component& c);
    void SetRunning(Component& c, bool isActive);
    void Remove(Component& c);
    void RemoveFreed(); // between runs: closes the gaps once most components are freed
    void Run(float dt);

private:
    friend class Steps;
    struct OrderGroup
    {
        std::vector<Component*> items; // null when freed
        std::vector<uint64_t> active;  // a bit for each item
        size_t freed = 0;              // number of null items
    };
    template<class Hook> static void RunGroup(OrderGroup& group, Hook hook);
    static bool ShouldRun(const Component& c) { return c._active && IsAlive(c.Id()); }

    const Step _step;
    std::map<int, OrderGroup> _groups;       // by Component::Order; lower ones run first
    std::vector<Component*> _activatedInRun; // became active during this run, and so begin with the next
    bool _isRunning = false;
};

class Steps
{
public:
    static void Run(Step step, float dt); // runs the `Started` hooks that are due, then this step's hooks
    static void RemoveFreed();

private:
    friend class Component;
    friend class DestroyBatch;
    friend class Object;
    static inline StepList _lists[StepCount] = {StepList(FixedStepHook), StepList(UpdateHook),
                                                StepList(LateUpdateHook)};
    static inline std::vector<Ref<Component>> _toStart; // active components whose `Started` hook hasn't run
};
}
