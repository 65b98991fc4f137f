#include "webapi/JsonTreeUtil.h"
#include "runtime/Numbers.h"
#include <fmt/format.h>

namespace GameMain::API
{
namespace
{
// Returns false if the number is out of range.
template<class To, class From> bool Convert(From from, To& to)
{
    if constexpr (std::is_same_v<To, double>)
    {
        to = double(from);
        return true;
    }
    else if constexpr (!std::is_same_v<From, double>)
    {
        to = To(from);
        return std::in_range<To>(from);
    }
    else
    {
        constexpr double Limit = -double(std::numeric_limits<To>::min()); // exactly the largest value plus 1
        to = RoundEven<To>(from);
        const double rounded = RoundEven(from);
        return rounded >= -Limit && rounded < Limit;
    }
}

// Returns false if the value is no number, or out of range.
template<class To> bool ConvertNumber(const Json& value, To& to)
{
    if (const int32_t* number = value.As<int32_t>()) return Convert(*number, to);
    if (const int64_t* number = value.As<int64_t>()) return Convert(*number, to);
    if (const double* number = value.As<double>()) return Convert(*number, to);
    return false;
}

// Returns null if the member is missing.
const Json* FindMember(const Json& jo, std::string_view sName)
{
    if (!jo.As<Json::Object>())
        throw std::runtime_error(fmt::format("\"{}\" was looked for in what is no object", sName));
    return jo.Find(sName);
}
}

std::string_view JsonTreeUtil::KindName(const Json& jo)
{
    constexpr std::string_view Names[] = {
        "null", "boolean", "whole number of 32 bits", "whole number of 64 bits", "number", "text", "array", "object"};
    return Names[size_t(jo.GetType())];
}

template<class T> bool JsonTreeUtil::TryGetValue(const Json& jo, JsonResult<T>& value)
{
    value = {};
    if constexpr (!std::is_arithmetic_v<T>)
    {
        value = jo.As<T>();
        return value;
    }
    else if constexpr (std::is_same_v<T, bool>)
    {
        const bool* found = jo.As<bool>();
        if (found) value = *found;
        return found;
    }
    else
    {
        T number{};
        const bool fits = ConvertNumber(jo, number);
        if (fits) value = number;
        return fits;
    }
}

template<class T> JsonResult<T> JsonTreeUtil::GetValue(const Json& jo)
{
    JsonResult<T> value;
    if (TryGetValue<T>(jo, value)) return value;
    throw std::runtime_error(fmt::format("{} is no {}", KindName(jo), KindName(T())));
}

template<class T> bool JsonTreeUtil::TryGetProperty(const Json& jo, std::string_view sName, JsonResult<T>& value)
{
    value = {};
    const Json* member = FindMember(jo, sName);
    if (!member) return false;
    return (member->IsNull() && !std::is_arithmetic_v<T>) || TryGetValue<T>(*member, value);
}

template<class T> JsonResult<T> JsonTreeUtil::GetProperty(const Json& jo, std::string_view sName)
{
    JsonResult<T> value;
    if (TryGetProperty<T>(jo, sName, value)) return value;
    throw std::runtime_error(
        fmt::format("\"{}\": {} is no {}", sName, KindName(GetProperty(jo, sName)), KindName(T())));
}

const Json& JsonTreeUtil::GetProperty(const Json& jo, std::string_view sName)
{
    if (const Json* member = FindMember(jo, sName)) return *member;
    throw std::runtime_error(fmt::format("\"{}\" is missing", sName));
}

bool JsonTreeUtil::Contains(const Json& jo, std::string_view sName) { return FindMember(jo, sName); }

// The templates exist for these types only.
#define FOR_KIND(T)                                                                                                    \
    template JsonResult<T> JsonTreeUtil::GetValue<T>(const Json&);                                                     \
    template bool JsonTreeUtil::TryGetValue<T>(const Json&, JsonResult<T>&);                                           \
    template JsonResult<T> JsonTreeUtil::GetProperty<T>(const Json&, std::string_view);                                \
    template bool JsonTreeUtil::TryGetProperty<T>(const Json&, std::string_view, JsonResult<T>&);
FOR_KIND(bool)
FOR_KIND(int32_t)
FOR_KIND(int64_t)
FOR_KIND(double)
FOR_KIND(std::string)
FOR_KIND(Json::Array)
FOR_KIND(Json::Object)
}
