#pragma once
#include <array>
#include <string_view>
#include <vector>

namespace VuriZaz
{
struct NamedField
{
    std::string_view name;
    const void* address;
};

// FieldNames() returns the names and addresses of a plain struct's members, for printing packets. Compilers that can't
// unpack a struct into a pack yet (before clang 21) return none.
#if __cpp_structured_bindings >= 202411L
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wc++26-extensions"
namespace Detail
{
// Room for a T that is never constructed. A compile-time pointer to one of its members is enough to find out the
// member's name.
template<class T> union Unconstructed
{
    char none = 0;
    T object;
    constexpr ~Unconstructed() {}
};
template<class T> inline const Unconstructed<T> Example;

// The compiler puts the template argument into the function's name: "... [Member = &Example._vid]", or for a member of
// a base class "&Example.Base::_vid". The member's name is the last part.
template<const auto* Member> consteval std::string_view NameOfMember()
{
    const std::string_view text = __PRETTY_FUNCTION__;
    const size_t begin = text.find_last_of(".:") + 1;
    const size_t end = text.size() - 1; // without the "]"
    return text.substr(begin, end - begin);
}
}

template<class T> std::vector<NamedField> FieldNames(const T& record)
{
    static constexpr auto names = [] {
        const auto& [... member] = Detail::Example<T>.object;
        return std::array<std::string_view, sizeof...(member)>{Detail::NameOfMember<&member>()...};
    }();
    const auto& [... member] = record;
    size_t i = 0;
    return {{names[i++], static_cast<const void*>(&member)}...};
}
#pragma clang diagnostic pop
#else
template<class T> std::vector<NamedField> FieldNames(const T&) { return {}; }
#endif
}
