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

// Returns the names and addresses of a plain struct's members. Compilers that can't unpack a struct into a pack yet
// (before clang 21) return none.
#if __cpp_structured_bindings >= 202411L
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wc++26-extensions"
namespace Detail
{
template<class T> union Unmade // never constructed: only the names of its members are needed
{
    char none = 0;
    T made;
    constexpr ~Unmade() {}
};
template<class T> inline const Unmade<T> Nowhere;

template<const auto* Member> consteval std::string_view NameOfMember()
{
    const std::string_view text = __PRETTY_FUNCTION__; // "... [Member = &Nowhere._vid]", "&Nowhere.Base::_vid"
    const size_t begin = text.find_last_of(".:") + 1;
    return text.substr(begin, text.size() - 1 - begin);
}
}

template<class T> std::vector<NamedField> FieldNames(const T& record)
{
    static constexpr auto names = [] {
        const auto& [... member] = Detail::Nowhere<T>.made;
        return std::array<std::string_view, sizeof...(member)>{Detail::NameOfMember<&member>()...};
    }();
    const auto& [... member] = record;
    size_t i = 0;
    return {{names[i++], &member}...};
}
#pragma clang diagnostic pop
#else
template<class T> std::vector<NamedField> FieldNames(const T&) { return {}; }
#endif
}
