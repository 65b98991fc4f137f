#pragma once
#include "core/Singleton.h"
#include "log/Crash.h"
#include <unordered_set>

namespace GameMain
{
// The steps of a frame, common to both kinds of systems below. Destroyed components are skipped, even if still
// registered.
template<class T, class System> class ComponentStepper : public SingletonBehaviour<System>
{
public:
    void Update(float) override
    {
        if constexpr (requires(System& system, T& component) { system.UpdateComponent(component); })
            Self().Step([this](T& component) { Self().UpdateComponent(component); });
    }
    void LateUpdate(float) override
    {
        if constexpr (requires(System& system, T& component) { system.LateUpdateComponent(component); })
            Self().Step([this](T& component) { Self().LateUpdateComponent(component); });
    }

private:
    System& Self() { return static_cast<System&>(*this); }
};

// Updates many short-lived components of one type from one place, in the order in which they were registered. A failure
// doesn't stop the others.
//
//     class TextTailManager final : public ComponentSystem<TextTail, TextTailManager>
//     {
//     public:
//         void LateUpdateComponent(TextTail& tail); // and, or instead, UpdateComponent
//     };
template<class T, class System> class ComponentSystem : public ComponentStepper<T, System>
{
public:
    void Register(Ref<T> component) { _components.push_back(component); } // registered twice, it is updated twice
    void Unregister(Ref<T> component)                                     // removes one registration, at once
    {
        if (const auto found = std::ranges::find(_components, component); found != _components.end())
            _components.erase(found);
    }

    void Step(auto step)
    {
        for (size_t i = 0; i < _components.size(); ++i) // steps may register and unregister components
            if (T* component = _components[i].Get()) Guard(TypeName<System>(), [&] { step(*component); });
    }

private:
    std::vector<Ref<T>> _components;
};

// The same for very many components that come and go all the time. Each is updated once, in no particular order, and
// leaves only after the late update. Failures are also sent to the crash reporter.
template<class T, class System> class ComponentSystemHS : public ComponentStepper<T, System>
{
public:
    void Register(Ref<T> component) // not allowed during a step
    {
        if (_spare.empty()) return void(_components.insert(component));
        _spare.back().value() = component;
        _components.insert(std::move(_spare.back()));
        _spare.pop_back();
    }
    void Unregister(Ref<T> component) { _toRemove.push_back(component); }

    void LateUpdate(float time) override
    {
        ComponentStepper<T, System>::LateUpdate(time);
        for (const Ref<T>& component : _toRemove)
            if (auto place = _components.extract(component)) _spare.push_back(std::move(place));
        _toRemove.clear();
    }

    void Step(auto step)
    {
        for (const Ref<T>& one : _components)
            if (T* component = one.Get()) Guard(TypeName<System>(), [&] { Reported(step, *component); });
    }

private:
    static void Reported(auto& step, T& component)
    {
        try
        {
            step(component);
        }
        catch (const std::exception& failure)
        {
            Crash::Report(failure);
            throw;
        }
    }
    std::unordered_set<Ref<T>> _components;
    std::vector<typename std::unordered_set<Ref<T>>::node_type> _spare; // nodes to reuse for new components
    std::vector<Ref<T>> _toRemove;
};
}
