#include "runtime/Steps.h"
#include "runtime/Guard.h"
#include <algorithm>
#include <bit>
#include <utility>

namespace Platform
{
namespace
{
constexpr size_t BitsPerWord = 64;
}

void StepList::Add(Component& c)
{
    if (!c._type->steps[_step]) return;
    OrderGroup& group = _groups[c._type->order];
    c._stepIndices[_step] = uint32_t(group.items.size());
    group.items.push_back(&c);
    if (group.active.size() * BitsPerWord < group.items.size()) group.active.push_back(0);
}

void StepList::SetRunning(Component& c, bool isActive)
{
    if (!c._type->steps[_step]) return;
    if (isActive && _isRunning) return _activatedInRun.push_back(&c);
    const uint32_t index = c._stepIndices[_step];
    uint64_t& word = _groups.find(c._type->order)->second.active[index / BitsPerWord];
    const uint64_t bit = 1ull << (index % BitsPerWord);
    word = isActive ? word | bit : word & ~bit;
}

void StepList::Remove(Component& c)
{
    if (!c._type->steps[_step]) return;
    OrderGroup& group = _groups.find(c._type->order)->second;
    group.items[c._stepIndices[_step]] = nullptr;
    ++group.freed;
}

void StepList::RemoveFreed()
{
    for (auto& [order, group] : _groups)
    {
        if (group.freed * 2 <= group.items.size()) continue; // worth the work only if most items are freed
        std::erase(group.items, nullptr);
        group.active.assign((group.items.size() + BitsPerWord - 1) / BitsPerWord, 0);
        group.freed = 0;
        for (uint32_t i = 0; i < group.items.size(); ++i)
        {
            group.items[i]->_stepIndices[_step] = i;
            if (ShouldRun(*group.items[i])) group.active[i / BitsPerWord] |= 1ull << (i % BitsPerWord);
        }
    }
}

template<class Hook> void StepList::RunGroup(OrderGroup& group, Hook hook)
{
    for (size_t word = 0; word < group.active.size(); ++word)
    {
        uint64_t remaining = ~0ull; // mask of the bits after the last component that has run
        // Reads the active bits again each time: a hook may have deactivated others.
        while (const uint64_t next = group.active[word] & remaining)
        {
            const int bit = std::countr_zero(next);
            remaining = ~1ull << bit;
            Component& c = *group.items[word * BitsPerWord + size_t(bit)];
            try // as Guard(), but asks for the name of the class only after a failure
            {
                hook(c);
            }
            catch (...)
            {
                LogCaught(c.Type().name());
            }
        }
    }
}

void StepList::Run(float dt)
{
    for (auto& [order, group] : _groups)
        switch (_step)
        {
        case FixedStepHook: RunGroup(group, [](Component& c) { c.FixedUpdate(); }); break;
        case UpdateHook: RunGroup(group, [dt](Component& c) { c.Update(dt); }); break;
        default: RunGroup(group, [dt](Component& c) { c.LateUpdate(dt); });
        }
    _isRunning = false;
    for (Component* c : _activatedInRun)
        if (ShouldRun(*c)) SetRunning(*c, true);
    _activatedInRun.clear();
}

void Steps::Run(Step step, float dt)
{
    // Components that become active from here on, also in a Started hook, begin with the next run.
    _lists[step]._isRunning = true;
    std::vector<Ref<Component>> starting = std::move(_toStart);
    std::ranges::sort(starting, {}, [](const Ref<Component>& c) { return c ? c->_createdNumber : 0; });
    for (const Ref<Component>& c : starting)
        if (c && c->_active && !std::exchange(c->_started, true)) Guard(c->Type().name(), [&] { c->Started(); });
    _lists[step].Run(dt);
    if (_toStart.empty()) // reuses the memory
    {
        starting.clear();
        _toStart = std::move(starting);
    }
}

void Steps::RemoveFreed()
{
    for (StepList& list : _lists)
        list.RemoveFreed();
}
}
