#pragma once
#include "core/Singleton.h"
#include "log/Crash.h"
#include <unordered_set>

namespace GameMain
{
// Calls the system's UpdateComponent() and LateUpdateComponent(), as far as it has them, for its components. Common to
// both kinds of systems below. Destroyed components are skipped, even if still registered.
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

    void Step(auto step) // calls `step` for each component
    {
        // Steps may register and unregister components. After an Unregister(), the next one may miss this frame.
        for (size_t i = 0; i < _components.size(); ++i)
            if (T* component = _components[i].Get()) Guard(TypeName<System>(), [&] { step(*component); });
    }

private:
    std::vector<Ref<T>> _components;
};

// The same for very many components that come and go all the time, in a hash set (HS). Each is updated once, in no
// particular order, and leaves only after the late update. Failures are also sent to the crash reporter.
template<class T, class System> class ComponentSystemHS : public ComponentStepper<T, System>
{
public:
    void Register(Ref<T> component) // not allowed during a step
    {
        if (_spareNodes.empty()) return void(_components.insert(component));
        _spareNodes.back().value() = component;
        _components.insert(std::move(_spareNodes.back()));
        _spareNodes.pop_back();
    }
    // After the late update, removes the component even if it has been registered again since.
    void Unregister(Ref<T> component) { _toRemove.push_back(component); }

    void LateUpdate(float time) override
    {
        ComponentStepper<T, System>::LateUpdate(time);
        for (const Ref<T>& component : _toRemove)
            if (auto node = _components.extract(component)) _spareNodes.push_back(std::move(node));
        _toRemove.clear();
    }

    void Step(auto step)
    {
        for (const Ref<T>& registered : _components)
            if (T* component = registered.Get()) Guard(TypeName<System>(), [&] { StepAndReport(step, *component); });
    }

private:
    static void StepAndReport(auto& step, T& component)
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
    std::vector<typename std::unordered_set<Ref<T>>::node_type> _spareNodes; // reused for new components
    std::vector<Ref<T>> _toRemove;
};
}
