#include "assets/FieldReader.h"
#include "runtime/Instantiate.h"
#include <fmt/format.h>

namespace Platform
{
void FieldReader::ReadText(const pugi::xml_node& at, std::string_view name, std::string_view text,
                           const FieldType& type, void* field)
{
    if (type.refer)
    {
        if (!text.empty()) _pending.push_back({at, text, &type, field, {}});
    }
    else if (!type.read)
        _file.Fail(at, fmt::format("{} can't be written as text", name));
    else if (!type.read(text, field))
        _file.Fail(at, fmt::format("{}: \"{}\" is no {}", name, text, type.name()));
}

void FieldReader::ReadInner(const pugi::xml_node& element, const FieldType& type, void* field)
{
    if (type.members)
        Read(element, type.members(), field);
    else
        ReadText(element, element.name(), element.child_value(), type, field);
}

void FieldReader::Read(const pugi::xml_node& element, const Members& members, void* whole)
{
    const auto find = [&](const pugi::xml_node& at, std::string_view name) -> const Field& {
        const Field* field = members.FindField(name);
        if (!field) _file.Fail(at, fmt::format("{} has no field {}", element.name(), name));
        return *field;
    };
    for (const pugi::xml_attribute& attribute : element.attributes())
    {
        const Field& field = find(element, attribute.name());
        ReadText(element, field.name, attribute.value(), *field.type, field.In(whole));
    }
    for (const pugi::xml_node& inner : element.children())
    {
        if (inner.type() != pugi::node_element) continue;
        const std::string_view name = inner.name();
        if (name == "on")
            ReadListener(inner, members, whole);
        else if (const Field& field = find(inner, name); !field.type->entry)
            ReadInner(inner, *field.type, field.In(whole));
        else if (!inner.previous_sibling(inner.name())) // a list grows once, so that its entries stay where they are
        {
            const auto entries = element.children(inner.name());
            field.type->resize(field.In(whole), size_t(std::distance(entries.begin(), entries.end())));
            size_t i = 0;
            for (const pugi::xml_node& entry : entries)
                ReadInner(entry, *field.type->entry, field.type->at(field.In(whole), i++));
        }
    }
    if (const std::string_view wrong = members.findError ? members.findError(whole) : ""; !wrong.empty())
        _file.Fail(element, wrong);
}

void FieldReader::ReadListener(const pugi::xml_node& on, const Members& members, void* whole)
{
    const std::string_view event = on.attribute("event").value(), target = on.attribute("target").value(),
                           call = on.attribute("call").value();
    const Field* signal = members.FindField(event);
    if (!signal || !signal->type->listen)
        _file.Fail(on, fmt::format("{} has no event \"{}\"", on.parent().name(), event));
    _pending.push_back({on, target, signal->type, signal->In(whole), call});
}

void FieldReader::Connect(const Object* root)
{
    for (const Pending& pending : _pending)
    {
        const Ref<Object> target = root ? FindFrom(*root, pending.path) : Ref<Object>();
        if (!target) _file.Fail(pending.at, fmt::format("nothing stands at \"{}\"", pending.path));
        Connect(pending, *target);
    }
}

void FieldReader::Connect(const Pending& pending, Object& target) const
{
    if (pending.type->refer)
    {
        if (!pending.type->refer(target, pending.field))
            _file.Fail(pending.at, fmt::format("no {} at \"{}\"", pending.type->name(), pending.path));
        return;
    }
    for (const auto& component : target.Components())
        if (const Operation* operation = component->Type().members().FindOperation(pending.call))
        {
            if (!pending.type->listen(*component, *operation, pending.field))
                _file.Fail(pending.at, fmt::format("{} takes something else than the event gives", pending.call));
            return;
        }
    _file.Fail(pending.at, fmt::format("nothing at \"{}\" can {}", pending.path, pending.call));
}
}
