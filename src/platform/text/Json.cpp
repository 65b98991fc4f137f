#include "text/Json.h"
#include "text/Encoding.h"
#include <nlohmann/json.hpp>

namespace Platform
{
namespace
{
using Tree = nlohmann::ordered_json;

// Builds a value from the parser's events.
class Builder final : public nlohmann::json_sax<Tree>
{
public:
    static constexpr size_t MaxDepth = 100;

    bool null() override { return Put({}); }
    bool boolean(bool value) override { return Put(value); }
    bool number_integer(int64_t value) override { return PutInteger(value); }
    bool number_unsigned(uint64_t value) override
    {
        return value > INT64_MAX ? Put(double(value)) : PutInteger(int64_t(value));
    }
    bool number_float(double value, const std::string&) override { return Put(value); }
    bool string(std::string& value) override { return Put(std::move(value)); }
    bool binary(Tree::binary_t&) override { return false; }
    bool start_object(size_t) override { return Open(Json::Object{}); }
    bool start_array(size_t) override { return Open(Json::Array{}); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool key(std::string& name) override
    {
        _open.back()->As<Json::Object>()->emplace_back(std::move(name), Json());
        return true;
    }
    bool parse_error(size_t, const std::string&, const nlohmann::detail::exception& fault) override
    {
        error = Substring(fault.what(), 0, 200); // the message quotes the input
        return false;
    }

    Json root;
    std::string error;

private:
    // Returns the element for the next value: the member just named, a new element of the array, or the root.
    Json& NextElement()
    {
        if (_open.empty()) return root;
        if (auto* members = _open.back()->As<Json::Object>()) return members->back().second;
        return _open.back()->As<Json::Array>()->emplace_back();
    }
    bool Put(Json value)
    {
        NextElement() = std::move(value);
        return true;
    }
    bool PutInteger(int64_t value) { return value == int32_t(value) ? Put(int32_t(value)) : Put(value); }
    bool Open(Json value)
    {
        if (_open.size() == MaxDepth)
        {
            error = "nested deeper than 100";
            return false;
        }
        Json& element = NextElement();
        element = std::move(value);
        _open.push_back(&element); // stays valid: nothing is added beside an open value
        return true;
    }
    bool Close()
    {
        _open.pop_back();
        return true;
    }

    std::vector<Json*> _open; // arrays and objects whose end hasn't come yet, the innermost last
};

Tree ToTree(const Json& json)
{
    switch (json.GetType())
    {
    case Json::Type::Null: return nullptr;
    case Json::Type::Bool: return *json.As<bool>();
    case Json::Type::Int: return *json.As<int32_t>();
    case Json::Type::Long: return *json.As<int64_t>();
    case Json::Type::Double: return *json.As<double>();
    case Json::Type::Text: return *json.As<std::string>();
    case Json::Type::Array:
    {
        Tree items = Tree::array();
        for (const Json& item : *json.As<Json::Array>())
            items.push_back(ToTree(item));
        return items;
    }
    case Json::Type::Object:
    {
        Tree members = Tree::object();
        for (const auto& [name, value] : *json.As<Json::Object>())
            members.get_ref<Tree::object_t&>().emplace_back(name, ToTree(value)); // faster than [], which searches
        return members;
    }
    }
    return nullptr;
}
}

std::optional<Json> Json::Parse(std::string_view text, std::string* error)
{
    Builder builder;
    if (Tree::sax_parse(RepairUtf8(text), &builder)) return std::move(builder.root);
    if (error) *error = std::move(builder.error);
    return {};
}

std::string Json::Write() const { return ToTree(*this).dump(-1, ' ', false, Tree::error_handler_t::replace); }

const Json* Json::Find(std::string_view name) const
{
    if (const Object* members = As<Object>())
        for (auto member = members->rbegin(); member != members->rend(); ++member)
            if (member->first == name) return &member->second;
    return nullptr;
}

Json& Json::operator[](std::string_view name)
{
    if (const Json* found = Find(name)) return const_cast<Json&>(*found);
    if (!As<Object>()) _value = Object{};
    return As<Object>()->emplace_back(name, Json()).second;
}

void Json::Add(Json value)
{
    if (!As<Array>()) _value = Array{};
    As<Array>()->push_back(std::move(value));
}
}
