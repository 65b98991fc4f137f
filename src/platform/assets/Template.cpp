#include "assets/Template.h"
#include "assets/FieldReader.h"
#include "runtime/Layers.h"
#include <fmt/format.h>
#include <map>

namespace Platform
{
namespace
{
using ReadAttribute = bool (*)(std::string_view text, Object& object); // returns false if the text is malformed

template<void (Transform::*Set)(glm::vec3)> bool ReadVector(std::string_view text, Object& object)
{
    glm::vec3 value;
    if (!ReadField(text, value)) return false;
    (object.*Set)(value);
    return true;
}

// The attributes of <object>.
std::map<std::string, ReadAttribute, std::less<>>& Attributes()
{
    static std::map<std::string, ReadAttribute, std::less<>> attributes{
        {"name", [](std::string_view text, Object& object) { return ReadField(text, object.Name); }},
        {"tag", [](std::string_view text, Object& object) { return ReadField(text, object.Tag); }},
        {"active",
         [](std::string_view text, Object& object) {
             bool active;
             if (!ReadField(text, active)) return false;
             object.SetActive(active);
             return true;
         }},
        {"layer",
         [](std::string_view text, Object& object) {
             const auto layer = Layers::Find(text);
             if (layer) object.Layer = *layer;
             return layer.has_value();
         }},
        {"position", &ReadVector<&Transform::SetLocalPosition>},
        {"angles", &ReadVector<&Transform::SetLocalAngles>},
        {"scale", &ReadVector<&Transform::SetLocalScale>},
    };
    return attributes;
}

// Creates the objects that a file describes, as children of `holder`.
class Builder
{
public:
    Builder(const XmlFile& file, Object& holder) : _file(file), _holder(holder) {}

    void Build()
    {
        const pugi::xml_node root = _file.Root();
        const bool isScene = root.name() == std::string_view("scene");
        if (isScene)
            ReadContent(root, _holder);
        else
            ReadObject(root, _holder);
        _fields.Connect(isScene ? &_holder : &*_holder.Child(0)); // paths of references begin there
        for (const auto& child : _holder.Children())
            CallFieldsSet(*child);
    }

private:
    // The object of an element may exist already: below <use>, or because a component has created it. So the second
    // <object name="Slot"> means the second child of that name, and is created only if there is none.
    void ReadObject(const pugi::xml_node& node, Object& parent)
    {
        const std::string_view element = node.name(), name = node.attribute("name").value();
        Ref<Object> object;
        if (element == "use")
        {
            const char* address = node.attribute("address").value();
            object = Instantiate(Assets::LoadNow<Template>(address), parent);
            if (!object) _file.Fail(node, fmt::format("no template \"{}\"", address));
        }
        else if (element == "object")
        {
            const auto hasSameName = [&](auto& other) { return other.attribute("name").value() == name; };
            object = FindChild(parent, name, CountEarlier(node, hasSameName));
        }
        else
            _file.Fail(node, fmt::format("unknown element {}", element));
        if (!object) object = Object::Create(std::string(name), parent);
        ReadAttributes(node, *object);
        ReadContent(node, *object);
    }

    // Counts the elements of the same kind before this one that pass the test.
    template<class Test> static size_t CountEarlier(const pugi::xml_node& node, Test test)
    {
        size_t count = 0;
        for (auto other = node.previous_sibling(node.name()); other; other = other.previous_sibling(node.name()))
            count += test(other);
        return count;
    }

    // Returns the child of that name with this index among those of the same name; null if there is none.
    static Ref<Object> FindChild(const Object& parent, std::string_view name, size_t index)
    {
        for (const auto& child : parent.Children())
        {
            if (child->Name != name) continue;
            if (index == 0) return *child;
            --index;
        }
        return {};
    }

    void ReadAttributes(const pugi::xml_node& node, Object& object) const
    {
        for (const pugi::xml_attribute& attribute : node.attributes())
        {
            const std::string_view name = attribute.name();
            if (name == "address" && node.name() == std::string_view("use")) continue;
            const auto known = Attributes().find(name);
            if (known == Attributes().end()) _file.Fail(node, fmt::format("{} has no attribute {}", node.name(), name));
            if (!known->second(attribute.value(), object))
                _file.Fail(node, fmt::format("{}: \"{}\" is not understood", name, attribute.value()));
        }
    }

    // Reads the components and children of an object.
    void ReadContent(const pugi::xml_node& node, Object& object)
    {
        for (const pugi::xml_node& inner : node.children())
        {
            if (inner.type() != pugi::node_element) continue;
            const ComponentType* type = &object == &_holder ? nullptr : FindComponentType(inner.name());
            if (type)
                ReadComponent(inner, object, *type);
            else
                ReadObject(inner, object);
        }
    }

    // As for objects, the second <Label> means the second component of that type, which may exist already.
    void ReadComponent(const pugi::xml_node& node, Object& object, const ComponentType& type)
    {
        const size_t index = CountEarlier(node, [](auto&) { return true; });
        Component* component = FindComponent(object, type, index);
        if (!component) component = object.Add(type).Get();
        _fields.Read(node, type.members(), component);
    }

    static Component* FindComponent(const Object& object, const ComponentType& type, size_t index)
    {
        for (const auto& component : object.Components())
        {
            if (&component->Type() != &type) continue;
            if (index == 0) return component.get();
            --index;
        }
        return nullptr;
    }

    static void CallFieldsSet(const Object& object)
    {
        for (const auto& component : object.Components())
            component->FieldsSet();
        for (const auto& child : object.Children())
            CallFieldsSet(*child);
    }

    const XmlFile& _file;
    Object& _holder;
    FieldReader _fields{_file};
};
}

void AddObjectAttribute(std::string_view name, bool (*read)(std::string_view, Object&))
{
    Attributes()[std::string(name)] = read;
}

Template::Template() : _holder(new Object("Template")) {}

// The object counts as constructed once Template() has run, so after a failure the destructor destroys what was built.
Template::Template(const XmlFile& file) : Template() { Builder(file, *_holder).Build(); }

Template::~Template()
{
    while (_holder->ChildCount())
        DestroyNow(_holder->Child(0));
}

std::unique_ptr<XmlFile> AssetReader<Template>::Read(AssetFile file)
{
    return std::make_unique<XmlFile>(std::move(file));
}

Task<Ref<Object>> Instantiate(std::string address, Ref<Object> parent)
{
    const auto original = co_await Assets::Load<Template>(address);
    co_return Instantiate(original, parent);
}
}
