#include "runtime/Object.h"
#include "log/Log.h"
#include "runtime/Routine.h"
#include "runtime/Scene.h"
#include "runtime/Steps.h"
#include "runtime/TransformTracker.h"
#include <algorithm>

namespace Platform
{
namespace
{
// The components that a call of Object::Refresh visits. Their hooks may change the tree and call Refresh again. So all
// calls share one stack, each with a range of its own; memory is allocated only when the stack grows.
class ComponentSnapshot
{
public:
    ~ComponentSnapshot() { stack.resize(_first); }
    void Close() { _last = stack.size(); } // call it after adding the components to `stack`
    size_t Count() const { return _last - _first; }
    Component& operator[](size_t i) const { return *stack[_first + i]; }
    static inline std::vector<Component*> stack;

private:
    const size_t _first = stack.size();
    size_t _last = _first;
};
}

Object::~Object() { TransformTracker::Forget(*this); }

Ref<Object> Object::Create(std::string name, Ref<Object> parent, bool active)
{
    if (parent.Id() && !IsAlive(parent.Id())) return {};
    Object& actualParent = parent ? *parent : Scene::Active()._root;
    actualParent._children.push_back(std::unique_ptr<Object>(new Object(std::move(name))));
    Object& created = *actualParent._children.back();
    created._parent = &actualParent;
    created.SetParentTransform(&actualParent, false);
    created._active = active;
    created._activeInTree = active && actualParent._activeInTree;
    actualParent.NotifyChildrenChanged();
    return created;
}

// ---- active state

void Object::SetActive(bool active)
{
    if (std::exchange(_active, active) == active || !_parent) return;
    _parent->NotifyChildrenChanged();
    Refresh();
}

void Object::NotifyChildrenChanged() const
{
    for (const auto& c : _components)
        c->ChildrenChanged();
}

void Object::SnapshotChanges(bool isParentActive)
{
    const bool wasActive = std::exchange(_activeInTree, isParentActive && _active);
    if (wasActive == _activeInTree) return; // then nothing changes below, either
    for (auto& c : _components)
        ComponentSnapshot::stack.push_back(c.get());
    for (auto& child : _children)
        child->SnapshotChanges(_activeInTree);
}

// UpdateActive() compares a component's state with what it should be now, so hooks may change the tree during the
// loops.
void Object::Refresh()
{
    ComponentSnapshot all;
    SnapshotChanges(!_parent || _parent->_activeInTree); // a scene's root has no parent
    all.Close();
    for (size_t i = 0; i < all.Count(); ++i)
        if (Component& c = all[i]; c._routines && !c._object->_activeInTree) StopAll(c);
    for (size_t i = 0; i < all.Count(); ++i)
        all[i].RunCreated();
    for (size_t i = 0; i < all.Count(); ++i)
        all[i].UpdateActive();
}

void Object::AddComponent(std::unique_ptr<Component> added, const ComponentType& type)
{
    Component& c = *added;
    c._object = this;
    c._type = &type;
    _components.push_back(std::move(added));
    for (StepList& list : Steps::_lists)
        list.Add(c);
    c.Attached();
    c.RunCreated();
    c.UpdateActive();
}

Ref<Component> Object::Add(const ComponentType& type)
{
    if (!IsAlive(Id()) || !type.make) return {};
    auto created = type.make();
    const Ref<Component> ref = *created;
    AddComponent(std::move(created), type);
    return ref;
}

Ref<Component> Object::Get(const ComponentType& type) const
{
    for (const auto& c : _components)
        if (c->_type == &type || type.matches(*c)) return *c;
    return {};
}

// ---- hierarchy

Scene& Object::InScene() const
{
    Scene* scene = FindScene();
    return scene ? *scene : Scene::Active();
}

Scene* Object::FindScene() const
{
    const Object* root = this;
    while (root->_parent)
        root = root->_parent;
    for (Scene* scene : Scene::All())
        if (&scene->_root == root) return scene;
    return nullptr;
}

// The parent of a scene's root objects is invisible: it has no parent itself.
Ref<Object> Object::Parent() const { return _parent && _parent->_parent ? Ref<Object>(*_parent) : Ref<Object>(); }
Ref<Object> Object::Child(size_t i) const { return i < _children.size() ? Ref<Object>(*_children[i]) : Ref<Object>(); }

std::unique_ptr<Object> Object::LeaveParent()
{
    auto& siblings = _parent->_children;
    const auto entry = siblings.begin() + ptrdiff_t(Index());
    std::unique_ptr<Object> self = std::move(*entry);
    siblings.erase(entry);
    _parent->NotifyChildrenChanged();
    return self;
}

void Object::JoinParent(Object& parent, bool keepWorld)
{
    parent._children.push_back(LeaveParent());
    _parent = &parent;
    SetParentTransform(&parent, keepWorld);
    for (const auto& c : _components)
        c->ParentChanged(keepWorld);
    parent.NotifyChildrenChanged();
    Refresh();
}

void Object::SetParent(Ref<Object> parent, bool keepWorld)
{
    if (!IsAlive(Id()) || (parent && !IsAlive(parent.Id()))) return;
    Object& newParent = parent ? *parent : Scene::Active()._root;
    for (Object* o = &newParent; o; o = o->_parent)
        if (o == this) return Log::Write(LogLevel::Error, "SetParent - an object can't stand below itself", Name);
    if (&newParent == _parent)
        MoveLast();
    else
        JoinParent(newParent, keepWorld);
}

void Object::SetPersistent()
{
    Object& root = Scene::Persistent()._root;
    if (IsAlive(Id()) && _parent != &root) JoinParent(root, true);
}

size_t Object::Index() const
{
    const auto& siblings = _parent->_children;
    return size_t(std::ranges::find(siblings, this, &std::unique_ptr<Object>::get) - siblings.begin());
}

size_t Object::MoveTo(size_t index)
{
    auto& siblings = _parent->_children;
    const size_t from = Index(), to = std::min(index, siblings.size() - 1);
    if (from == siblings.size()) return from; // during its last hooks the object has already left its parent
    const auto sibling = [&](size_t i) { return siblings.begin() + ptrdiff_t(i); };
    if (from < to)
        std::rotate(sibling(from), sibling(from + 1), sibling(to + 1));
    else
        std::rotate(sibling(to), sibling(from), sibling(from + 1));
    if (from != to) _parent->NotifyChildrenChanged();
    return to;
}

Ref<Object> Object::Ancestor(size_t levels) const
{
    const Object* o = this;
    while (levels-- && o)
        o = o->_parent;
    return o && o->_parent ? Ref<Object>(const_cast<Object&>(*o)) : Ref<Object>();
}

Ref<Object> Object::Find(std::string_view path) const
{
    const size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    for (const auto& child : _children)
        if (child->Name == first)
        {
            if (slash == std::string_view::npos) return *child;
            if (auto found = child->Find(path.substr(slash + 1))) return found; // siblings may share a name
        }
    return {};
}

Ref<Object> Object::FindDeep(std::string_view name) const
{
    for (const auto& child : _children)
    {
        if (child->Name == name) return *child;
        if (auto found = child->FindDeep(name)) return found;
    }
    return {};
}
}
