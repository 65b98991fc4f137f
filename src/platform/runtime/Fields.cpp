#include "runtime/Fields.h"
#include "log/Log.h"
#include "runtime/Find.h"
#include "runtime/Object.h"
#include "text/ReadNumber.h"
#include "text/TrimAscii.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include <fmt/format.h>
#include <map>

namespace Platform
{
namespace
{
template<class T> bool ReadTrimmed(std::string_view text, T& value)
{
    T read;
    if (!ReadNumber(TrimAscii(text), read) || !std::isfinite(double(read))) return false;
    value = read;
    return true;
}

template<int N, class V> bool ReadParts(std::string_view text, V& value)
{
    V read;
    for (int i = 0; i < N; ++i)
    {
        const size_t comma = text.find(',');
        if ((comma == text.npos) != (i == N - 1) || !ReadTrimmed(text.substr(0, comma), read[i])) return false;
        text.remove_prefix(std::min(comma, text.size() - 1) + 1);
    }
    value = read;
    return true;
}
}

bool ReadField(std::string_view text, std::string& value)
{
    value = text;
    return true;
}
bool ReadField(std::string_view text, bool& value)
{
    const bool isTrue = text == "true";
    if (!isTrue && text != "false") return false;
    value = isTrue;
    return true;
}
bool ReadField(std::string_view text, float& value) { return ReadTrimmed(text, value); }
bool ReadField(std::string_view text, double& value) { return ReadTrimmed(text, value); }
bool ReadField(std::string_view text, int64_t& value) { return ReadTrimmed(text, value); }
bool ReadField(std::string_view text, glm::vec2& value) { return ReadParts<2>(text, value); }
bool ReadField(std::string_view text, glm::vec3& value) { return ReadParts<3>(text, value); }
bool ReadField(std::string_view text, glm::vec4& value) { return ReadParts<4>(text, value); }

bool ReadField(std::string_view text, Colour& value)
{
    uint32_t number = 0;
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return false;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), number, 16);
    if (error != std::errc() || end != text.data() + text.size()) return false;
    value = text.size() == 7 ? Colour::Hex(number) : Colour::Hex(number >> 8, uint8_t(number));
    return true;
}

const Field* Members::FindField(std::string_view name) const { return FindBy(fields, name, &Field::name); }
const Operation* Members::FindOperation(std::string_view name) const
{
    return FindBy(operations, name, &Operation::name);
}

namespace
{
std::map<std::string, const ComponentType*, std::less<>>& Names()
{
    static std::map<std::string, const ComponentType*, std::less<>> names;
    return names;
}
}

void RegisterComponent(std::string_view name, const ComponentType& type)
{
    const ComponentType*& known = Names()[std::string(name)];
    if (known && known != &type)
        Log::Write(LogLevel::Error, fmt::format("RegisterComponent - {} was {}", name, known->name()), type.name());
    known = &type;
}

const ComponentType* FindComponentType(std::string_view name)
{
    const auto found = Names().find(name);
    return found == Names().end() ? nullptr : found->second;
}

std::vector<const ComponentType*> ComponentTypes()
{
    std::vector<const ComponentType*> types;
    for (const auto& [name, type] : Names())
        types.push_back(type);
    return types;
}

bool SetField(Component& component, std::string_view name, std::string_view text)
{
    const Field* field = component.Type().members().FindField(name);
    return field && field->type->read && field->type->read(text, field->In(&component));
}

// ---- copies

void Copies::Sort() { std::ranges::sort(_all, {}, &Copy::original); }

const Copies::Copy* Copies::Find(int32_t original) const
{
    const auto found = std::ranges::lower_bound(_all, original, {}, &Copy::original);
    return found != _all.end() && found->original == original ? &*found : nullptr;
}

Object* Copies::ObjectOf(int32_t original) const
{
    const Copy* found = Find(original);
    return found ? found->object : nullptr;
}

Component* Copies::ComponentOf(int32_t original) const
{
    const Copy* found = Find(original);
    return found ? found->component : nullptr;
}

StoredCall Detail::Remap(const StoredCall& call, const Copies& copies)
{
    Component* copy = copies.ComponentOf(call.target.Id());
    return copy ? StoredCall{*copy, call.operation} : call;
}

Component* Detail::FindComponent(Object& host, bool (*wanted)(const Component&))
{
    for (const auto& c : host.Components())
        if (wanted(*c)) return c.get();
    return nullptr;
}
}
