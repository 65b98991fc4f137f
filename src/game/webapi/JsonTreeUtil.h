#pragma once
#include "core/Namespaces.h"
#include "text/Json.h"

namespace GameMain::API
{
// The result type for a JSON value: numbers and booleans by value, all others as a pointer, which is null for JSON
// null.
template<class T> using JsonResult = std::conditional_t<std::is_arithmetic_v<T>, T, const T*>;

// Strict access to replies. T is bool, int32_t, int64_t, double, std::string, Json::Array or Json::Object. Numbers are
// converted: halves are rounded to even, and values out of range don't fit. `Get` throws if the value is missing or of
// another kind; `TryGet` returns false and sets 0, false or null. Both throw if `jo` itself is no object.
class JsonTreeUtil
{
public:
    template<class T> static JsonResult<T> GetValue(const Json& jo);
    template<class T> static bool TryGetValue(const Json& jo, JsonResult<T>& value);

    // For members. A null member counts as a found text, array or object, but not as a number or boolean.
    template<class T> static JsonResult<T> GetProperty(const Json& jo, std::string_view sName);
    template<class T> static bool TryGetProperty(const Json& jo, std::string_view sName, JsonResult<T>& value);
    static const Json& GetProperty(const Json& jo, std::string_view sName);
    static bool Contains(const Json& jo, std::string_view sName);

    static std::string_view KindName(const Json& jo); // for messages, as the value itself may be as long as the reply
};
}
