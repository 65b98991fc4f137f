#pragma once
#include "runtime/Fields.h"
#include "runtime/Transform.h"
#include <string>
#include <vector>

namespace Platform
{
class Scene;
class Template;

// An object in a scene, with a transform, ordered children and components. The scene owns it: everybody else holds a
// Ref. Searches by name also find inactive objects; no search finds a destroyed one.
class Object final : public Referable, public Transform
{
public:
    // Without a parent it becomes a root of the active scene and dies with it. Null if the parent is dying or dead.
    static Ref<Object> Create(std::string name, Ref<Object> parent = {}, bool active = true);
    ~Object();

    std::string Name, Tag;
    int Layer = 0; // 0 to 31

    bool Active() const { return _active; }             // its own flag
    bool ActiveInTree() const { return _activeInTree; } // also all its parents are active: only then it is shown
    void SetActive(bool active);
    void SetPersistent();     // makes it a root that survives scene changes
    Scene& InScene() const;   // for a dying object the active scene
    Scene* FindScene() const; // null for a dying object and for one in a template

    Ref<Object> Parent() const;
    void SetParent(Ref<Object> parent, bool keepWorld = true); // null or dead = root of the active scene
    size_t ChildCount() const { return _children.size(); }
    Ref<Object> Child(size_t i) const; // null if there is no such child
    const std::vector<std::unique_ptr<Object>>& Children() const { return _children; }
    size_t Index() const;        // among its siblings
    size_t MoveTo(size_t index); // returns its new index; past the end = last
    void MoveFirst() { MoveTo(0); }
    void MoveLast() { MoveTo(SIZE_MAX); }
    Ref<Object> Ancestor(size_t levels) const;         // 0 = itself
    Ref<Object> Find(std::string_view path) const;     // "Header/Buttons/Close" from its children on
    Ref<Object> FindDeep(std::string_view name) const; // below it, depth first

    template<class T, class... A> Ref<T> Add(A&&... args)
    {
        if (!IsAlive(Id())) return {}; // it is in its last hooks
        auto created = std::make_unique<T>(std::forward<A>(args)...);
        const Ref<T> ref = *created;
        AddComponent(std::move(created), TypeOf<T>);
        return ref;
    }
    Ref<Component> Add(const ComponentType& type); // null for a class without default constructor
    Ref<Component> Get(const ComponentType& type) const;
    template<class T> Ref<T> Get() const
    {
        for (const auto& c : _components)
            if (T* found = As<T>(*c)) return {found, *c};
        return {};
    }

    // Both searches include this object itself. FindInChildren goes through the tree below it, depth first;
    // FindInParents goes up to the root. They return the first match, or null.
    template<class T> Ref<T> FindInChildren(bool withInactive = false) const
    {
        if (!withInactive && !_activeInTree) return {};
        if (auto own = Get<T>()) return own;
        for (const auto& child : _children)
            if (auto found = child->FindInChildren<T>(withInactive)) return found;
        return {};
    }
    template<class T> std::vector<Ref<T>> AllInChildren(bool withInactive = false) const
    {
        return Collect<T>([&](auto& take) { Walk(withInactive, take); });
    }
    template<class T> Ref<T> FindInParents() const
    {
        for (const Object* o = this; o; o = o->_parent)
            if (auto found = o->Get<T>()) return found;
        return {};
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }

private:
    friend class Component;
    friend class DestroyBatch;
    friend class Scene;
    friend class Template;
    explicit Object(std::string name) : Name(std::move(name)) {}
    template<class T> static T* As(Component& c)
    {
        if constexpr (std::derived_from<T, Component>)
            if (c._type == &TypeOf<T>) return static_cast<T*>(&c);
        return dynamic_cast<T*>(&c);
    }
    template<class T, class Visit> static std::vector<Ref<T>> Collect(Visit visit)
    {
        std::vector<Ref<T>> all;
        auto take = [&](const Object& o) {
            for (const auto& c : o._components)
                if (T* found = As<T>(*c)) all.emplace_back(found, *c);
        };
        visit(take);
        return all;
    }
    template<class F> void Walk(bool withInactive, F& visit) const
    {
        if (!withInactive && !_activeInTree) return;
        visit(*this);
        for (const auto& child : _children)
            child->Walk(withInactive, visit);
    }
    void AddComponent(std::unique_ptr<Component> added, const ComponentType& type); // and runs its hooks
    std::unique_ptr<Object> LeaveParent(); // returns the ownership of this object
    void JoinParent(Object& parent, bool keepWorld);
    // Updates _activeInTree here and below, and lists the components whose objects have changed.
    void SnapshotChanges(bool isParentActive);
    void NotifyChildrenChanged() const;
    void Refresh(); // after any change of the tree: runs the hooks that are due in this subtree

    Object* _parent = nullptr; // for a root the invisible root of its scene
    std::vector<std::unique_ptr<Object>> _children;
    std::vector<std::unique_ptr<Component>> _components;
    bool _active = true;        // its own flag
    bool _activeInTree = false; // it and all its parents are active
};

// Destroys an object or component. It is dead at once: references are null, searches don't find it, and its routines
// and handlers end. The last hooks run at the end of the frame, then its memory is freed. With a delay (game seconds)
// it dies at the end of the frame that reaches that time.
void Destroy(Ref<Object> object, float delay = 0);
void Destroy(Ref<Component> component, float delay = 0);
void DestroyNow(Ref<Object> object); // the last hooks run inside the call
void DestroyNow(Ref<Component> component);
}
