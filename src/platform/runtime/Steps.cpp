#include "runtime/Steps.h"
#include "runtime/Guard.h"
#include <algorithm>
#include <bit>
#include <utility>

namespace Platform
{
void StepList::Add(Component& c)
{
    if (!c._type->steps[_step]) return;
    Lane& lane = _lanes[c._type->order];
    c._places[_step] = uint32_t(lane.items.size());
    lane.items.push_back(&c);
    if (lane.on.size() * 64 < lane.items.size()) lane.on.push_back(0);
}

void StepList::Switch(Component& c, bool on)
{
    if (!c._type->steps[_step]) return;
    if (on && _running) return _joining.push_back(&c);
    const uint32_t place = c._places[_step];
    uint64_t& word = _lanes.find(c._type->order)->second.on[place / 64];
    const uint64_t bit = 1ull << (place % 64);
    word = on ? word | bit : word & ~bit;
}

void StepList::Remove(Component& c)
{
    if (!c._type->steps[_step]) return;
    Lane& lane = _lanes.find(c._type->order)->second;
    lane.items[c._places[_step]] = nullptr;
    ++lane.freed;
}

void StepList::Pack()
{
    for (auto& [order, lane] : _lanes)
    {
        if (lane.freed * 2 <= lane.items.size()) continue;
        std::erase(lane.items, nullptr);
        lane.on.assign((lane.items.size() + 63) / 64, 0);
        lane.freed = 0;
        for (uint32_t i = 0; i < lane.items.size(); ++i)
        {
            lane.items[i]->_places[_step] = i;
            if (TakesPart(*lane.items[i])) lane.on[i / 64] |= 1ull << (i % 64);
        }
    }
}

template<class Hook> void StepList::RunLane(Lane& lane, Hook hook)
{
    for (size_t word = 0; word < lane.on.size(); ++word)
        // Reads the bits again: a hook may have deactivated others.
        for (uint64_t rest = ~0ull; const uint64_t next = lane.on[word] & rest;)
        {
            const int bit = std::countr_zero(next);
            rest = ~1ull << bit;
            Component& c = *lane.items[word * 64 + size_t(bit)];
            try
            {
                hook(c);
            }
            catch (...)
            {
                LogCaught(c.Type().name());
            }
        }
}

void StepList::Run(float dt)
{
    for (auto& [order, lane] : _lanes)
        switch (_step)
        {
        case FixedStepHook: RunLane(lane, [](Component& c) { c.FixedUpdate(); }); break;
        case UpdateHook: RunLane(lane, [dt](Component& c) { c.Update(dt); }); break;
        default: RunLane(lane, [dt](Component& c) { c.LateUpdate(dt); });
        }
    _running = false;
    for (Component* c : _joining)
        if (TakesPart(*c)) Switch(*c, true);
    _joining.clear();
}

void Steps::Run(Step step, float dt)
{
    // Components that become active from here on, also in a Started hook, join the next pass.
    _lists[step]._running = true;
    std::vector<Ref<Component>> starting = std::move(_toStart);
    std::ranges::sort(starting, {}, [](const Ref<Component>& c) { return c ? c->_born : 0; });
    for (const Ref<Component>& c : starting)
        if (c && c->_active && !std::exchange(c->_started, true)) Guard(c->Type().name(), [&] { c->Started(); });
    _lists[step].Run(dt);
    if (_toStart.empty()) // reuses the memory
    {
        starting.clear();
        _toStart = std::move(starting);
    }
}

void Steps::Pack()
{
    for (StepList& list : _lists)
        list.Pack();
}
}
