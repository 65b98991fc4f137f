#pragma once
#include "runtime/Clock.h"
#include "webapi/JsonTreeUtil.h"
#include <memory>
#include <stdexcept>

namespace GameMain::API
{
// Fills a struct (a record) from a JSON object. Its `Fields` lists the members of the object in the order in which they
// are read; `json` is the JsonRecord:
//
//     static void Fields(auto& self, auto&& json) { json("id", self.Id); json.OrNull("summary", self.Summary); }
//
// A value that doesn't fit throws; values read before it stay.
class JsonRecord
{
public:
    explicit JsonRecord(const Json& object) : _object(object) {}

    // Requires the member, with a fitting value. A text may be null, which leaves `value` unchanged. A list is added to
    // the end of `value`.
    template<class T> void operator()(std::string_view name, T& value) const
    {
        const Json& member = JsonTreeUtil::GetProperty(_object, name);
        if (!std::is_same_v<T, std::string> || !member.IsNull()) Read(name, member, value);
    }
    // The same, but any value may be null, which leaves `value` unchanged.
    template<class T> void OrNull(std::string_view name, T& value) const
    {
        if (const Json& member = JsonTreeUtil::GetProperty(_object, name); !member.IsNull()) Read(name, member, value);
    }
    // Never throws: a missing or unfitting member leaves `value` unchanged.
    template<class T> void IfGiven(std::string_view name, T& value) const
    {
        if (const Json* member = _object.Find(name)) TryRead(*member, value);
    }
    // Requires a text or null. A text that is no date leaves `value` unchanged.
    void OptionalDate(std::string_view name, auto& value) const
    {
        JsonTreeUtil::GetProperty<std::string>(_object, name); // throws unless it's a text or null
        IfGiven(name, value);
    }
    const Json& Object() const { return _object; }
    // Return a member that is an object or a list.
    JsonRecord Inner(std::string_view name) const { return JsonRecord(JsonTreeUtil::GetProperty(_object, name)); }
    const Json::Array& List(std::string_view name) const
    {
        return *JsonTreeUtil::GetValue<Json::Array>(JsonTreeUtil::GetProperty(_object, name));
    }

private:
    template<class T> static void Read(std::string_view name, const Json& from, T& value)
    {
        if constexpr (requires { T::Fields(value, JsonRecord(from)); })
            T::Fields(value, JsonRecord(from));
        else if (!TryRead(from, value))
            throw std::runtime_error(TypeErrorText(name, from));
    }
    template<class T> static void Read(std::string_view name, const Json& from, std::shared_ptr<T>& value)
    {
        value = std::make_shared<T>();
        Read(name, from, *value);
    }
    template<class T> static void Read(std::string_view name, const Json& from, std::optional<T>& value)
    {
        T read{};
        Read(name, from, read);
        value = std::move(read);
    }
    template<class T> static void Read(std::string_view name, const Json& from, std::vector<T>& value)
    {
        for (const Json& entry : *JsonTreeUtil::GetValue<Json::Array>(from))
        {
            // Single integers are rounded, but lists of integers refuse numbers such as 2.5.
            if (std::is_same_v<T, int32_t> && !entry.As<int32_t>())
                throw std::runtime_error(TypeErrorText(name, entry));
            T element{};
            Read(name, entry, element);
            value.push_back(std::move(element));
        }
    }

    // Return false and leave `value` unchanged if it doesn't fit. A narrow integer takes the low bits.
    template<class T> static bool TryRead(const Json& from, T& value)
    {
        int32_t number;
        if (!JsonTreeUtil::TryGetValue<int32_t>(from, number)) return false;
        value = T(number);
        return true;
    }
    static bool TryRead(const Json& from, bool& value);
    static bool TryRead(const Json& from, std::string& value);
    static bool TryRead(const Json& from, LocalTime& value); // UTC despite its type; ignores a time zone
    template<class T> static bool TryRead(const Json& from, std::optional<T>& value)
    {
        T read{};
        const bool fits = TryRead(from, read);
        if (fits) value = read;
        return fits;
    }
    static std::string TypeErrorText(std::string_view name, const Json& value);

    const Json& _object;
};
}
