#include "runtime/Instantiate.h"
#include "log/Log.h"
#include <fmt/format.h>

namespace Platform
{
// Copies trees of objects. First all objects and components are made, then their fields are set, and only then the
// copies wake.
class Copying
{
public:
    explicit Copying(std::vector<const Object*> roots) : _roots(std::move(roots))
    {
        for (const Object* root : _roots)
            Gather(*root, -1); // before the first copy is made, which may be added below an original
    }

    std::vector<Ref<Object>> Run(Ref<Object> parent)
    {
        std::vector<Ref<Object>> copies;
        for (CopiedObject& object : _objects)
        {
            if (object.parent < 0)
            {
                object.copy = Object::Create(object.original->Name, parent, false); // inactive: no hook runs yet
                copies.push_back(object.copy);
            }
            else
                object.copy = MakeChild(*object.original, _objects[size_t(object.parent)]);
            CopyProperties(*object.original, *object.copy);
        }
        _copies.Sort();
        for (auto& [original, copy] : _components)
            for (const Field& field : original->Type().members().fields)
                field.type->copy(field.In(copy), field.In(original), _copies);
        for (auto& [original, copy] : _components)
            copy->FindWidgets();
        for (auto& [original, copy] : _components)
            copy->FieldsSet();
        return copies;
    }

private:
    struct CopiedObject
    {
        const Object* original;
        int parent; // index of the parent's entry in _objects, -1 for a root
        Ref<Object> copy;
        size_t copiedChildren = 0; // number of the copy's children that are done
    };

    // A component of the copied parent may have created the child already: then that one is used. Children that are
    // done come last, in the original's order.
    static Ref<Object> MakeChild(const Object& original, CopiedObject& parent)
    {
        const auto& children = parent.copy->Children();
        const size_t createdByComponents = children.size() - parent.copiedChildren;
        ++parent.copiedChildren;
        for (size_t i = 0; i < createdByComponents; ++i)
            if (children[i]->Name == original.Name)
            {
                const Ref<Object> child = *children[i];
                child->MoveLast();
                child->SetActive(original.Active());
                return child;
            }
        return Object::Create(original.Name, parent.copy, original.Active());
    }

    void Gather(const Object& original, int parent)
    {
        const int index = int(_objects.size());
        _objects.push_back({.original = &original, .parent = parent, .copy = {}});
        for (const auto& child : original.Children())
            Gather(*child, index);
    }

    void CopyProperties(const Object& from, Object& to)
    {
        to.Tag = from.Tag;
        to.Layer = from.Layer;
        to.SetLocalPosition(from.LocalPosition());
        to.SetLocalRotation(from.LocalRotation());
        to.SetLocalScale(from.LocalScale());
        _copies.Add(from.Id(), to);
        for (size_t i = 0; i < from.Components().size(); ++i)
        {
            const Component& original = *from.Components()[i];
            const auto& copied = to.Components();
            // Some components add others by themselves: then this one is there already.
            const bool exists = i < copied.size() && &copied[i]->Type() == &original.Type();
            Component* copy = exists ? copied[i].get() : to.Add(original.Type()).Get();
            if (!copy)
            {
                Log::Write(LogLevel::Error, "Instantiate - can't be made without arguments", original.Type().name());
                continue;
            }
            copy->SetEnabled(original.Enabled());
            _copies.Add(original.Id(), *copy);
            _components.emplace_back(&original, copy);
        }
    }

    std::vector<const Object*> _roots;
    std::vector<CopiedObject> _objects; // parents first
    std::vector<std::pair<const Component*, Component*>> _components;
    Copies _copies;
};

Ref<Object> Instantiate(Ref<Object> original, Ref<Object> parent, bool keepLocal)
{
    if (!original || (parent.Id() && !IsAlive(parent.Id()))) return {};
    const bool active = original->Active();
    // Without keepLocal, the copy begins beside the original, so that SetParent() keeps the original's place.
    const Ref<Object> copy = Copying({&*original}).Run(keepLocal ? parent : original->Parent()).front();
    if (!keepLocal) copy->SetParent(parent);
    copy->SetActive(active);
    return copy;
}

void Instantiate(std::span<const std::unique_ptr<Object>> originals)
{
    std::vector<const Object*> roots;
    for (const auto& original : originals)
        roots.push_back(original.get());
    const auto copies = Copying(roots).Run({});
    for (size_t i = 0; i < copies.size(); ++i)
        if (copies[i]) copies[i]->SetActive(roots[i]->Active());
}

Ref<Object> FindFrom(const Object& root, std::string_view path)
{
    return path == "." ? const_cast<Object&>(root) : root.Find(path);
}

bool Detail::Bind(Ref<Object> root, std::string_view path, const FieldType& type, void* ref, std::string_view component)
{
    const auto fail = [&](std::string_view what) {
        Log::Write(LogLevel::Error, fmt::format("Bind - {} has no {}", root ? root->Name : "a dead object", what),
                   component);
        return false;
    };
    const Ref<Object> found = root ? FindFrom(*root, path) : root;
    if (!found) return fail(fmt::format("\"{}\"", path));
    return type.refer(*found, ref) || fail(fmt::format("{} at \"{}\"", type.name(), path));
}
}
