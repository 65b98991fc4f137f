#pragma once
#include "core/Namespaces.h"
#include <array>
#include <concepts>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <type_traits>

namespace VuriZaz
{
// An invalid packet, or a request that can't be sent.
struct PacketError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};
struct EndOfData : PacketError
{
    EndOfData() : PacketError("The packet ends too early") {}
};

constexpr size_t MaxPacketSize = 131072; // bytes; also the size of the receive buffer

struct WireFormat // base of all formats in net/Fields.h
{
};
// Numbers are sent as in memory: low byte first, on all supported machines.
template<class T>
concept WireNumber = (std::is_arithmetic_v<T> && !std::same_as<T, bool>) || (std::is_enum_v<T> && sizeof(T) == 1);

namespace Detail
{
template<class T> inline constexpr bool IsArray = false;
template<class T, size_t N> inline constexpr bool IsArray<std::array<T, N>> = true;
template<class T> inline constexpr bool IsOptional = false;
template<class T> inline constexpr bool IsOptional<std::optional<T>> = true;
}

// Base class of PacketReader and PacketWriter, which are the `wire` that a packet's `Fields` gets:
// `wire(self._vid, self._pos)` reads or writes the fields one after another, without gaps.
template<class Self> class Wire
{
public:
    void operator()(auto&&... fields) { (Field(fields), ...); }

private:
    template<class T> void Field(T& field)
    {
        using Value = std::remove_const_t<T>;
        auto& self = static_cast<Self&>(*this);
        if constexpr (std::derived_from<Value, WireFormat>)
        {
            if constexpr (Self::Reading)
                field.Read(self);
            else
                field.Write(self);
        }
        else if constexpr (requires { Value::Fields(field, self); })
            Value::Fields(field, self);
        else if constexpr (Detail::IsArray<Value>)
        {
            if constexpr (WireNumber<typename Value::value_type>)
                self.Raw(field.data(), sizeof field);
            else
                for (auto& element : field)
                    Field(element);
        }
        else if constexpr (Detail::IsOptional<Value>)
        {
            if constexpr (Self::Reading)
                field.emplace();
            else if (!field)
                throw PacketError("A part is missing");
            Field(*field);
        }
        else
        {
            static_assert(WireNumber<Value>, "Choose a wire format for this field (net/Fields.h): boolIs1, text<25>, "
                                             "as<uint8_t>, counted<uint8_t>, rest ...");
            self.Raw(&field, sizeof field);
        }
    }
};
}
