#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// Declares an enumeration once and remembers its names, in order, repeated values too:
//
//     ENUMERATION(EnumWindow, uint8_t, RESERVED_WINDOW, INVENTORY, EQUIPMENT, SAFEBOX = 3, WINDOW_TYPE_MAX = 9)
//     for (const EnumEntry& e : EnumEntries<EnumWindow>()) ...
//
// Members may have values made of numbers and earlier members, joined by | + - and <<. fmt prints a member as its
// number.
#define ENUMERATION(Name, Type, ...)                                                                                   \
    enum class Name : Type { __VA_ARGS__ };                                                                            \
    [[maybe_unused]] constexpr Type format_as(Name value) { return Type(value); }                                      \
    inline std::string_view EnumText(Name) { return #__VA_ARGS__; }

// The same for an unscoped enumeration, whose members need no prefix.
#define OPEN_ENUMERATION(Name, Type, ...)                                                                              \
    enum Name : Type { __VA_ARGS__ };                                                                                  \
    [[maybe_unused]] constexpr Type format_as(Name value) { return Type(value); }                                      \
    inline std::string_view EnumText(Name) { return #__VA_ARGS__; }

namespace Platform
{
struct EnumEntry
{
    std::string_view name;
    int64_t value; // as the underlying type holds it
};

template<class T>
concept NamedEnum = std::is_enum_v<T> && requires(T value) { EnumText(value); };

namespace Detail
{
const std::vector<EnumEntry>& ParseEnum(std::string_view text, bool isSigned, int bytes);
}

template<NamedEnum T> std::span<const EnumEntry> EnumEntries()
{
    using Number = std::underlying_type_t<T>;
    static const auto& entries = Detail::ParseEnum(EnumText(T{}), std::is_signed_v<Number>, sizeof(Number));
    return entries;
}

// Returns the first name with this value; empty if there is none.
template<NamedEnum T> std::string_view EnumName(T value)
{
    for (const EnumEntry& e : EnumEntries<T>())
        if (e.value == int64_t(value)) return e.name;
    return {};
}

// Sets `value` to the member with this name. Returns false if there is none.
template<NamedEnum T> bool ReadEnum(std::string_view name, T& value)
{
    for (const EnumEntry& e : EnumEntries<T>())
        if (e.name == name)
        {
            value = T(e.value);
            return true;
        }
    return false;
}
}
