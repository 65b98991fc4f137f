#pragma once
#include "core/Singleton.h"
#include "log/Crash.h"
#include <unordered_set>

namespace GameMain
{
// What the two kinds of systems below share: the steps of a frame. The dead are skipped, whether they said goodbye or not.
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

// Steps many short-lived things of one kind from one place, in the order in which they were registered. One that fails
// stops no other.
//
//     class TextTailManager final : public ComponentSystem<TextTail, TextTailManager>
//     {
//     public:
//         void LateUpdateComponent(TextTail& tail); // and, or instead, UpdateComponent
//     };
template<class T, class System> class ComponentSystem : public ComponentStepper<T, System>
{
public:
    void Register(Ref<T> component) { _components.push_back(component); } // twice: stepped twice
    void Unregister(Ref<T> component)                                     // once, at once
    {
        if (const auto found = std::ranges::find(_components, component); found != _components.end()) _components.erase(found);
    }

    void Step(auto step)
    {
        for (size_t i = 0; i < _components.size(); ++i) // it may grow and shrink meanwhile
            if (T* component = _components[i].Get()) Guard(TypeName<System>(), [&] { step(*component); });
    }

private:
    std::vector<Ref<T>> _components;
};

// The same for very many that come and go all the time: in no order, each once, and whoever is unregistered leaves behind
// the late step. Failures reach the crash reporter, too.
template<class T, class System> class ComponentSystemHS : public ComponentStepper<T, System>
{
public:
    void Register(Ref<T> component) // not from inside a step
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
    std::vector<typename std::unordered_set<Ref<T>>::node_type> _spare; // memory for those who come
    std::vector<Ref<T>> _toRemove;
};
}
