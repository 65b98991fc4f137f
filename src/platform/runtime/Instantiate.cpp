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
        for (auto& [original, above, copy, done] : _objects)
        {
            const bool isRoot = above < 0;
            copy =
                isRoot ? Object::Create(original->Name, parent, false) : MakeChild(*original, _objects[size_t(above)]);
            if (isRoot) copies.push_back(copy);
            Fill(*original, *copy);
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
    struct One
    {
        const Object* original;
        int above; // index of the parent's entry, -1 for a root
        Ref<Object> copy;
        size_t children = 0; // number of the copy's children that are done
    };

    // A component may have created the child already. Children that are done stand last, in the original's order.
    static Ref<Object> MakeChild(const Object& original, One& above)
    {
        const auto& there = above.copy->Children();
        const size_t brought = there.size() - above.children++;
        for (size_t i = 0; i < brought; ++i)
            if (there[i]->Name == original.Name)
            {
                const Ref<Object> child = *there[i];
                child->MoveLast();
                child->SetActive(original.Active());
                return child;
            }
        return Object::Create(original.Name, above.copy, original.Active());
    }

    void Gather(const Object& original, int above)
    {
        const int place = int(_objects.size());
        _objects.push_back({&original, above, {}});
        for (const auto& child : original.Children())
            Gather(*child, place);
    }

    void Fill(const Object& from, Object& to)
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
            const auto& made = to.Components(); // some components add others
            const bool isThere = i < made.size() && &made[i]->Type() == &original.Type();
            Component* copy = isThere ? made[i].get() : to.Add(original.Type()).Get();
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
    std::vector<One> _objects; // parents first
    std::vector<std::pair<const Component*, Component*>> _components;
    Copies _copies;
};

Ref<Object> Instantiate(Ref<Object> original, Ref<Object> parent, bool keepLocal)
{
    if (!original || (parent.Id() && !IsAlive(parent.Id()))) return {};
    const bool active = original->Active();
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

bool Detail::Bind(Ref<Object> root, std::string_view path, const FieldType& type, void* ref, std::string_view who)
{
    const auto fail = [&](std::string_view what) {
        Log::Write(LogLevel::Error, fmt::format("Bind - {} has no {}", root ? root->Name : "a dead object", what), who);
        return false;
    };
    const Ref<Object> found = root ? FindFrom(*root, path) : root;
    if (!found) return fail(fmt::format("\"{}\"", path));
    return type.refer(*found, ref) || fail(fmt::format("{} at \"{}\"", type.name(), path));
}
}
