#pragma once
#include "runtime/ComponentType.h"
#include "runtime/Ref.h"

namespace Platform
{
class Component;
class Object;
class Collider;
struct RoutineRun;
void StopAll(Component& owner);

// A piece of behaviour on an object. Override the hooks that you need: one that a class doesn't override costs nothing.
//
// Showing a subtree for the first time runs all `Created` (parents first), then all `Activated`; later showings only
// the latter. `Started` runs once, before the first step that follows. Destroying runs `Deactivated`, then `Destroyed`
// at the end of the frame; while they run, references to everything that dies by the same call still work.
// An exception that leaves a hook is logged, and the component goes on.
class Component : public Living
{
public:
    static constexpr int Order = 0; // redeclare it to change when the steps run: lower first, equal ones by creation

    virtual ~Component() = default;
    virtual void Created() {}
    virtual void Activated() {}
    virtual void Started() {}
    virtual void FixedUpdate() {}
    virtual void Update(float /*dt*/) {}
    virtual void LateUpdate(float /*dt*/) {}
    virtual void TriggerEnter(Ref<Collider>) {}
    virtual void TriggerExit(Ref<Collider>) {}
    virtual void Deactivated() {}
    virtual void Destroyed() {}

    // For modules of the platform. They are called during the change, also on hidden objects, so keep them short.
    virtual void Attached() {}                        // the component was added to its object
    virtual void FieldsSet() {}                       // by a template or a copy
    virtual void ParentChanged(bool /*keptWorld*/) {} // its object has a new parent
    virtual void ChildrenChanged() {}                 // a child was added, removed, reordered, shown or hidden

    Ref<Component> Self() const { return const_cast<Component&>(*this); } // for a typed reference write `Ref(*this)`
    Ref<Object> Host() const;                                             // valid in the last hooks, too
    const ComponentType& Type() const { return *_type; }

    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled);            // false deactivates only this component; its routines go on
    bool IsActive() const { return _active; } // between Activated and Deactivated

    // Bits that identify the platform's own classes in passes over whole trees, without a cast. 0 for all other
    // classes.
    uint8_t Mark() const { return _mark; }

protected:
    void SetMark(uint8_t mark) { _mark |= mark; }

private:
    friend class Object;
    friend class DestroyBatch;
    friend class Copying;
    friend class StepList;
    friend class Steps;
    friend class Routines;
    friend struct RoutineRun;
    friend void StopAll(Component&);
    void FindWidgets();
    void RunCreated();
    void Settle(); // runs Activated or Deactivated if it is due

    Object* _object = nullptr;
    const ComponentType* _type = nullptr;
    RoutineRun* _routines = nullptr;
    uint32_t _places[StepCount] = {};
    uint32_t _born = 0; // running number of its Created call, 0 = not called yet
    bool _enabled = true, _active = false, _started = false, _hasWidgets = false;
    uint8_t _mark = 0;
};

template<class T>
inline constexpr ComponentType TypeOf = {&TypeName<T>,
                                         [] {
                                             if constexpr (std::is_default_constructible_v<T>)
                                                 return +[]() -> std::unique_ptr<Component> {
                                                     return std::make_unique<T>();
                                                 };
                                             else
                                                 return nullptr;
                                         }(),
                                         [](const Component& c) { return dynamic_cast<const T*>(&c) != nullptr; },
                                         &MembersOf<T>,
                                         &FindWidgets<T>,
                                         [] {
                                             if constexpr (requires { std::string_view(T::Template); })
                                                 return std::string_view(T::Template);
                                             else
                                                 return std::string_view();
                                         }(),
                                         T::Order,
                                         {!std::is_same_v<decltype(&T::FixedUpdate), void (Component::*)()>,
                                          !std::is_same_v<decltype(&T::Update), void (Component::*)(float)>,
                                          !std::is_same_v<decltype(&T::LateUpdate), void (Component::*)(float)>},
                                         !std::is_same_v<decltype(&T::Started), void (Component::*)()>};
}
