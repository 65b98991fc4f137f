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
// Components to visit: a range of one shared stack, so that nested calls from hooks work and memory is allocated only
// for growth.
class Snapshot
{
public:
    ~Snapshot() { stack.resize(_first); }
    void Close() { _last = stack.size(); }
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
    Object& above = parent ? *parent : Scene::Active()._root;
    above._children.push_back(std::unique_ptr<Object>(new Object(std::move(name))));
    Object& made = *above._children.back();
    made._parent = &above;
    made.SetAbove(&above, false);
    made._active = active;
    made._activeInTree = active && above._activeInTree;
    above.TellChildrenChanged();
    return made;
}

// ---- active state

void Object::SetActive(bool active)
{
    if (std::exchange(_active, active) == active || !_parent) return;
    _parent->TellChildrenChanged();
    Refresh();
}

void Object::TellChildrenChanged() const
{
    for (const auto& c : _components)
        c->ChildrenChanged();
}

void Object::SnapshotChanges(bool activeAbove)
{
    const bool was = _activeInTree;
    _activeInTree = activeAbove && _active;
    if (was == _activeInTree) return; // then nothing changes below
    for (auto& c : _components)
        Snapshot::stack.push_back(c.get());
    for (auto& child : _children)
        child->SnapshotChanges(_activeInTree);
}

// Settle() compares a component's state with what it should be now, so hooks may change the tree during the loops.
void Object::Refresh()
{
    Snapshot all;
    SnapshotChanges(!_parent || _parent->_activeInTree); // a scene's root has no parent
    all.Close();
    for (size_t i = 0; i < all.Count(); ++i)
        if (Component& c = all[i]; c._routines && !c._object->_activeInTree) StopAll(c);
    for (size_t i = 0; i < all.Count(); ++i)
        all[i].RunCreated();
    for (size_t i = 0; i < all.Count(); ++i)
        all[i].Settle();
}

void Object::Join(std::unique_ptr<Component> added, const ComponentType& type)
{
    Component& c = *added;
    c._object = this;
    c._type = &type;
    _components.push_back(std::move(added));
    for (StepList& list : Steps::_lists)
        list.Add(c);
    c.Attached();
    c.RunCreated();
    c.Settle();
}

Ref<Component> Object::Add(const ComponentType& type)
{
    if (!IsAlive(Id()) || !type.make) return {};
    auto made = type.make();
    const Ref<Component> ref = *made;
    Join(std::move(made), type);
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
    const Object* top = this;
    while (top->_parent)
        top = top->_parent;
    for (Scene* scene : Scene::All())
        if (&scene->_root == top) return scene;
    return nullptr;
}

Ref<Object> Object::Parent() const { return _parent && _parent->_parent ? Ref<Object>(*_parent) : Ref<Object>(); }
Ref<Object> Object::Child(size_t i) const { return i < _children.size() ? Ref<Object>(*_children[i]) : Ref<Object>(); }

std::unique_ptr<Object> Object::Leave()
{
    auto& siblings = _parent->_children;
    const auto at = siblings.begin() + ptrdiff_t(Index());
    std::unique_ptr<Object> self = std::move(*at);
    siblings.erase(at);
    _parent->TellChildrenChanged();
    return self;
}

void Object::StandBelow(Object& above, bool keepWorld)
{
    above._children.push_back(Leave());
    _parent = &above;
    SetAbove(&above, keepWorld);
    for (const auto& c : _components)
        c->ParentChanged(keepWorld);
    above.TellChildrenChanged();
    Refresh();
}

void Object::SetParent(Ref<Object> parent, bool keepWorld)
{
    if (!IsAlive(Id()) || (parent && !IsAlive(parent.Id()))) return;
    Object& above = parent ? *parent : Scene::Active()._root;
    for (Object* o = &above; o; o = o->_parent)
        if (o == this) return Log::Write(LogLevel::Error, "SetParent - an object can't stand below itself", Name);
    if (&above == _parent) return void(MoveLast());
    StandBelow(above, keepWorld);
}

void Object::SetPersistent()
{
    Object& above = Scene::Persistent()._root;
    if (IsAlive(Id()) && _parent != &above) StandBelow(above, true);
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
    const auto at = [&](size_t i) { return siblings.begin() + ptrdiff_t(i); };
    if (from < to)
        std::rotate(at(from), at(from + 1), at(to + 1));
    else
        std::rotate(at(to), at(from), at(from + 1));
    if (from != to) _parent->TellChildrenChanged();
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
