#pragma once
#include "runtime/Component.h"
#include <map>
#include <vector>

namespace Platform
{
// The components that override one step hook. Each order has a lane in order of creation, with a bit per component that
// is set while it takes part: showing and hiding is one store, and nothing is ever sorted.
class StepList
{
public:
    explicit StepList(Step step) : _step(step) {}
    void Add(Component& c);
    void Switch(Component& c, bool on);
    void Remove(Component& c);
    void Pack(); // between passes: closes the gaps of freed components
    void Run(float dt);

private:
    friend class Steps;
    struct Lane
    {
        std::vector<Component*> items; // null when freed
        std::vector<uint64_t> on;
        size_t freed = 0;
    };
    template<class Hook> static void RunLane(Lane& lane, Hook hook);
    static bool TakesPart(const Component& c) { return c._active && IsAlive(c.Id()); }

    const Step _step;
    std::map<int, Lane> _lanes;
    std::vector<Component*> _joining; // became active during this pass
    bool _running = false;
};

class Steps
{
public:
    static void Run(Step step, float dt); // runs due `Started` hooks first
    static void Pack();

private:
    friend class Component;
    friend class DestroyBatch;
    friend class Object;
    static inline StepList _lists[StepCount] = {StepList(FixedStepHook), StepList(UpdateHook),
                                                StepList(LateUpdateHook)};
    static inline std::vector<Ref<Component>> _toStart;
};
}
