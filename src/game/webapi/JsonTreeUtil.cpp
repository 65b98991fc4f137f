#include "webapi/JsonTreeUtil.h"
#include "runtime/Numbers.h"
#include <fmt/format.h>

namespace GameMain::API
{
namespace
{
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
        constexpr double Beyond = -double(std::numeric_limits<To>::min()); // the largest value plus 1, exactly
        to = RoundEven<To>(from);
        return RoundEven(from) >= -Beyond && RoundEven(from) < Beyond;
    }
}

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
    return Names[size_t(jo.What())];
}

template<class T> bool JsonTreeUtil::TryGetValue(const Json& jo, JsonResult<T>& value)
{
    value = {};
    if constexpr (!std::is_arithmetic_v<T>)
        return (value = jo.As<T>());
    else if constexpr (std::is_same_v<T, bool>)
        return jo.As<bool>() && (value = *jo.As<bool>(), true);
    else
    {
        T read{};
        const bool fits = jo.As<int32_t>()   ? Convert(*jo.As<int32_t>(), read)
                          : jo.As<int64_t>() ? Convert(*jo.As<int64_t>(), read)
                                             : jo.As<double>() && Convert(*jo.As<double>(), read);
        if (fits) value = read;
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
