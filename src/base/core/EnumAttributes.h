#pragma once
#include "core/EnumHelper.h"
#include <optional>

namespace VuriZaz
{
// What is said about a member of an enumeration beside its name. It stands beside the enumeration, in a function that names
// its kind:
//
//     inline std::vector<MemberAttribute<Unit>> AttributesOf(EnumPointTypes, const Unit*) { return {{"POINT_HP", {"points"}}}; }
template<class A> struct MemberAttribute
{
    std::string_view member;
    A attribute;
};

// The first of that kind, `GetMemberAttribute<Unit, EnumPointTypes>("POINT_HP")`; none if it has none. Throws for what is no member.
template<class A, NamedEnum T> std::optional<A> GetMemberAttribute(std::string_view name)
{
    const auto& all = EnumHelper<T>::Members();
    if (std::ranges::find(all, name, &EnumEntry::name) == all.end()) throw std::out_of_range("no member " + std::string(name));
    if constexpr (requires { AttributesOf(T{}, static_cast<const A*>(nullptr)); })
        for (const auto& [member, attribute] : AttributesOf(T{}, static_cast<const A*>(nullptr)))
            if (member == name) return attribute;
    return {};
}
}
