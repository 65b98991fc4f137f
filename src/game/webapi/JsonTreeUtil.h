#pragma once
#include "core/Namespaces.h"
#include "text/Json.h"

namespace GameMain::API
{
// The result type for a JSON value: numbers and booleans by value, all others as a pointer, which is null for JSON
// null.
template<class T> using JsonResult = std::conditional_t<std::is_arithmetic_v<T>, T, const T*>;

// Strict access to replies. T is bool, int32_t, int64_t, double, std::string, Json::Array or Json::Object. Numbers are
// converted: halves are rounded to even, and values out of range don't fit.
//
// GetX() throws if the value is missing or has another type. TryGetX() returns false instead, and sets 0, false or
// null.
class JsonTreeUtil
{
public:
    template<class T> static JsonResult<T> GetValue(const Json& jo);
    template<class T> static bool TryGetValue(const Json& jo, JsonResult<T>& value);

    // The same for the member `sName` of the object `jo`; they throw if `jo` is no object. A null member counts as a
    // found text, array or object, but not as a number or boolean.
    template<class T> static JsonResult<T> GetProperty(const Json& jo, std::string_view sName);
    template<class T> static bool TryGetProperty(const Json& jo, std::string_view sName, JsonResult<T>& value);
    static const Json& GetProperty(const Json& jo, std::string_view sName);
    static bool Contains(const Json& jo, std::string_view sName);

    // Returns the name of the value's type for messages. The value itself may be too long for them.
    static std::string_view KindName(const Json& jo);
};
}
