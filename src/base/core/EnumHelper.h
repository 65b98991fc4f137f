#pragma once
#include "core/Namespaces.h"
#include "runtime/ComponentType.h"
#include "runtime/Enumeration.h"
#include <algorithm>
#include <stdexcept>
#include <string>
#include <typeinfo>
#include <unordered_map>
#include <vector>

namespace VuriZaz
{
// Bit operations for any enumeration, declared as a set of bits or not.
template<class T> constexpr auto BitsOf(T value) { return std::make_unsigned_t<T>(value); }
// Returns whether `value` has all bits of `flag`.
template<class T> constexpr bool HasFlag(T value, T flag) { return (BitsOf(value) & BitsOf(flag)) == BitsOf(flag); }
// Returns whether `value` has any bit of `flag`.
template<class T> constexpr bool HasFlagUnsafe(T value, T flag) { return (BitsOf(value) & BitsOf(flag)) != 0; }
template<class T> constexpr T AddFlag(T value, T flag) { return T(BitsOf(value) | BitsOf(flag)); }
template<class T> constexpr T RemoveFlag(T value, T flag) { return T(BitsOf(value) & ~BitsOf(flag)); }
template<class T> constexpr void SetFlag(T& value, T flag) { value = AddFlag(value, flag); }
template<class T> constexpr void ClearFlag(T& value, T flag) { value = RemoveFlag(value, flag); }

// Members of an enumeration, sorted as unsigned numbers, so that -1 comes last. Equal members keep their order. Throws
// for enumerations that aren't based on uint8_t, int16_t or int32_t, as older clients do; EnumName() takes all.
template<NamedEnum T> class EnumHelper
{
public:
    static const std::vector<EnumEntry>& Members()
    {
        static const std::vector<EnumEntry> members = [] {
            using Number = std::underlying_type_t<T>;
            if constexpr (!std::is_same_v<Number, uint8_t> && !std::is_same_v<Number, int16_t> &&
                          !std::is_same_v<Number, int32_t>)
                throw std::invalid_argument("Enum type '" + TypeName<T>() + "' is not supported.");
            const auto bits = [](const EnumEntry& e) { return uint64_t(e.value); };
            std::vector<EnumEntry> sorted;
            for (const EnumEntry& e : EnumEntries<T>())
                sorted.insert(std::ranges::upper_bound(sorted, bits(e), {}, bits), e);
            return sorted;
        }();
        return members;
    }
    static int32_t Count() { return int32_t(Members().size()); }
    // Returns an empty map with room for one value for each member.
    template<class V> static std::unordered_map<T, V> GetDictWith()
    {
        std::unordered_map<T, V> dictionary;
        dictionary.reserve(Members().size());
        return dictionary;
    }

    static int32_t GetIntFromValue(T value)
    {
        Members(); // throws for unsupported types
        return int32_t(value);
    }
    static int16_t GetShortFromValue(T value) { return int16_t(GetIntFromValue(value)); } // the lower bits
    static uint8_t GetByteFromValue(T value) { return uint8_t(GetIntFromValue(value)); }
    static T GetValue(int32_t number) // `number` needn't be a member; throws unless T is based on int32_t
    {
        if (!std::is_same_v<std::underlying_type_t<T>, int32_t>) throw std::bad_cast();
        return T(number);
    }

    static int32_t IndexOf(T value) // -1 if `value` isn't a member
    {
        const auto found = std::ranges::find(Members(), int64_t(value), &EnumEntry::value);
        return found == Members().end() ? -1 : int32_t(found - Members().begin());
    }
    // Returns the declared name, which is also the key of its localized text; the number if `value` isn't a member.
    static std::string GetName(T value)
    {
        const int32_t index = IndexOf(value);
        return index < 0 ? std::to_string(int64_t(value)) : std::string(Members()[size_t(index)].name);
    }
    static std::string GetLocalizationKey(T value) { return GetName(value); }
    static std::vector<std::string> GetLocalizedNames() // the keys of the texts, not the texts
    {
        std::vector<std::string> names;
        for (const EnumEntry& e : Members())
            names.emplace_back(e.name);
        return names;
    }

    // Returns the declared name. Throws if `value` isn't a member, or if two equal members come before it in Members():
    // older clients stop there, too. The game only serializes with EnumName() and ReadEnum(), which have no such limit.
    static std::string SerializeValue(T value)
    {
        const auto& members = Members();
        const auto firstRepeated = std::ranges::adjacent_find(members, {}, &EnumEntry::value);
        const int32_t index = IndexOf(value);
        if (index < 0 || index > firstRepeated - members.begin())
            throw std::out_of_range("no text for " + GetName(value));
        return std::string(members[size_t(index)].name);
    }
    static bool TryDeserializeValue(std::string_view name, T& value) // false and 0 for an unknown name
    {
        Members(); // throws for unsupported types
        value = T{};
        return ReadEnum(name, value);
    }
};
}
