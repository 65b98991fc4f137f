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
// When a subtree is shown for the first time, all `Created` run (parents first), then all `Activated`; later only the
// latter. `Started` runs once, before the first step that follows. After Destroy(), `Deactivated` and `Destroyed` run
// at the end of the frame; while they run, references to everything that was destroyed by the same call still work. An
// exception that leaves a hook is logged, and the component goes on.
class Component : public Referable
{
public:
    // Redeclare it to change when a class's step hooks run: lower ones run first, equal ones in the order of creation.
    static constexpr int Order = 0;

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
    Ref<Object> Host() const; // the object that has this component; valid in the last hooks, too
    const ComponentType& Type() const { return *_type; }

    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled);            // false deactivates only this component; its routines go on
    bool IsActive() const { return _active; } // between Activated and Deactivated

    // Bits by which the platform recognizes its own classes without a cast when it visits a whole tree. 0 for all other
    // classes.
    uint8_t TypeFlags() const { return _typeFlags; }

protected:
    void SetTypeFlags(uint8_t flags) { _typeFlags |= flags; }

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
    void UpdateActive(); // runs Activated or Deactivated if the state has changed

    Object* _object = nullptr;
    const ComponentType* _type = nullptr;
    RoutineRun* _routines = nullptr;       // first of its running routines
    uint32_t _stepIndices[StepCount] = {}; // its index in the list of each step: see StepList
    uint32_t _createdNumber = 0;           // running number of its Created call, 0 = not called yet
    bool _enabled = true, _active = false, _started = false, _hasWidgets = false;
    uint8_t _typeFlags = 0;
};

namespace Detail
{
template<class T> constexpr auto ComponentMaker() -> std::unique_ptr<Component> (*)()
{
    if constexpr (std::is_default_constructible_v<T>)
        return []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
    else
        return nullptr;
}

template<class T> constexpr std::string_view LayoutOf()
{
    if constexpr (requires { std::string_view(T::Template); })
        return T::Template;
    else
        return {};
}
}

// A hook that T doesn't override still is a member of Component: so its type tells whether the hook must be called.
template<class T>
inline constexpr ComponentType TypeOf = {
    .name = &TypeName<T>,
    .make = Detail::ComponentMaker<T>(),
    .matches = [](const Component& c) { return dynamic_cast<const T*>(&c) != nullptr; },
    .members = &MembersOf<T>,
    .findWidgets = &FindWidgets<T>,
    .layout = Detail::LayoutOf<T>(),
    .order = T::Order,
    .steps = {!std::is_same_v<decltype(&T::FixedUpdate), void (Component::*)()>,
              !std::is_same_v<decltype(&T::Update), void (Component::*)(float)>,
              !std::is_same_v<decltype(&T::LateUpdate), void (Component::*)(float)>},
    .started = !std::is_same_v<decltype(&T::Started), void (Component::*)()>};
}
