#pragma once
#include "core/Names.h"
#include "text/Json.h"

namespace GameMain::API
{
// What comes out of a JSON value of that kind: numbers and truth as they are, the rest as a pointer that is null for JSON null.
template<class T> using JsonResult = std::conditional_t<std::is_arithmetic_v<T>, T, const T*>;

// Strict access to replies. T is bool, int32_t, int64_t, double, std::string, Json::Array or Json::Object. Numbers turn into
// each other: halves go to the even neighbour, what is out of range doesn't fit. `Get` throws if something is missing or of
// another kind, `TryGet` answers false and leaves 0, false or none; both throw if `jo` itself is no object.
class JsonTreeUtil
{
public:
    template<class T> static JsonResult<T> GetValue(const Json& jo);
    template<class T> static bool TryGetValue(const Json& jo, JsonResult<T>& value);

    // Members. A null member is a text, array or object that was found, and no number.
    template<class T> static JsonResult<T> GetProperty(const Json& jo, std::string_view sName);
    template<class T> static bool TryGetProperty(const Json& jo, std::string_view sName, JsonResult<T>& value);
    static const Json& GetProperty(const Json& jo, std::string_view sName);
    static bool Contains(const Json& jo, std::string_view sName);

    static std::string_view KindName(const Json& jo); // for messages: a value may be as long as the reply
};
}
