#pragma once
#include "core/EnumHelper.h"
#include <optional>

namespace VuriZaz
{
// Additional data for a member of an enumeration. An AttributesOf() function beside the enumeration lists it. Both
// parameters only select the function: the enumeration, and the type of the data.
//
//     inline std::vector<MemberAttribute<Unit>> AttributesOf(EnumPointTypes, const Unit*)
//     {
//         return {{"POINT_HP", {"points"}}};
//     }
template<class A> struct MemberAttribute
{
    std::string_view member;
    A attribute;
};

// Returns the first attribute of type A, or nothing: `GetMemberAttribute<Unit, EnumPointTypes>("POINT_HP")`. Throws if
// there is no such member.
template<class A, NamedEnum T> std::optional<A> GetMemberAttribute(std::string_view name)
{
    const auto& all = EnumHelper<T>::Members();
    if (std::ranges::find(all, name, &EnumEntry::name) == all.end())
        throw std::out_of_range("no member " + std::string(name));
    if constexpr (requires { AttributesOf(T{}, static_cast<const A*>(nullptr)); })
        for (const auto& [member, attribute] : AttributesOf(T{}, static_cast<const A*>(nullptr)))
            if (member == name) return attribute;
    return {};
}
}
