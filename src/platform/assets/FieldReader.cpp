#include "assets/FieldReader.h"
#include "runtime/Instantiate.h"
#include <fmt/format.h>

namespace Platform
{
void FieldReader::ReadText(const pugi::xml_node& node, std::string_view name, std::string_view text,
                           const FieldType& type, void* field)
{
    if (type.refer)
    {
        if (!text.empty()) _pending.push_back({.node = node, .path = text, .type = &type, .field = field, .call = {}});
    }
    else if (!type.read)
        _file.Fail(node, fmt::format("{} can't be written as text", name));
    else if (!type.read(text, field))
        _file.Fail(node, fmt::format("{}: \"{}\" is no {}", name, text, type.name()));
}

void FieldReader::ReadElement(const pugi::xml_node& element, const FieldType& type, void* field)
{
    if (type.members)
        Read(element, type.members(), field);
    else
        ReadText(element, element.name(), element.child_value(), type, field);
}

void FieldReader::Read(const pugi::xml_node& element, const Members& members, void* record)
{
    const auto findField = [&](const pugi::xml_node& node, std::string_view name) -> const Field& {
        const Field* field = members.FindField(name);
        if (!field) _file.Fail(node, fmt::format("{} has no field {}", element.name(), name));
        return *field;
    };
    for (const pugi::xml_attribute& attribute : element.attributes())
    {
        const Field& field = findField(element, attribute.name());
        ReadText(element, field.name, attribute.value(), *field.type, field.In(record));
    }
    for (const pugi::xml_node& inner : element.children())
    {
        if (inner.type() != pugi::node_element) continue;
        if (inner.name() == std::string_view("on"))
        {
            ReadListener(inner, members, record);
            continue;
        }
        const Field& field = findField(inner, inner.name());
        const bool isList = field.type->entry != nullptr;
        if (!isList)
            ReadElement(inner, *field.type, field.In(record));
        else if (!inner.previous_sibling(inner.name())) // the first entry; ReadList reads the others, too
            ReadList(inner, *field.type, field.In(record));
    }
    if (const std::string_view error = members.findError ? members.findError(record) : ""; !error.empty())
        _file.Fail(element, error);
}

void FieldReader::ReadList(const pugi::xml_node& firstEntry, const FieldType& type, void* list)
{
    const auto entries = firstEntry.parent().children(firstEntry.name());
    // The list grows only once, because pending references point to its entries.
    type.resize(list, size_t(std::distance(entries.begin(), entries.end())));
    size_t i = 0;
    for (const pugi::xml_node& entry : entries)
    {
        ReadElement(entry, *type.entry, type.at(list, i));
        ++i;
    }
}

void FieldReader::ReadListener(const pugi::xml_node& on, const Members& members, void* record)
{
    const std::string_view event = on.attribute("event").value(), target = on.attribute("target").value(),
                           call = on.attribute("call").value();
    const Field* signal = members.FindField(event);
    if (!signal || !signal->type->listen)
        _file.Fail(on, fmt::format("{} has no event \"{}\"", on.parent().name(), event));
    _pending.push_back({.node = on, .path = target, .type = signal->type, .field = signal->In(record), .call = call});
}

void FieldReader::Connect(const Object* root)
{
    for (const Pending& pending : _pending)
    {
        const Ref<Object> target = root ? FindFrom(*root, pending.path) : Ref<Object>();
        if (!target) _file.Fail(pending.node, fmt::format("nothing stands at \"{}\"", pending.path));
        Connect(pending, *target);
    }
}

void FieldReader::Connect(const Pending& pending, Object& target) const
{
    if (pending.type->refer)
    {
        if (!pending.type->refer(target, pending.field))
            _file.Fail(pending.node, fmt::format("no {} at \"{}\"", pending.type->name(), pending.path));
        return;
    }
    for (const auto& component : target.Components())
        if (const Operation* operation = component->Type().members().FindOperation(pending.call))
        {
            if (!pending.type->listen(*component, *operation, pending.field))
                _file.Fail(pending.node, fmt::format("{} takes something else than the event gives", pending.call));
            return;
        }
    _file.Fail(pending.node, fmt::format("nothing at \"{}\" can {}", pending.path, pending.call));
}
}
