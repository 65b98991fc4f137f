#pragma once
#include "net/PacketReader.h"
#include "net/PacketWriter.h"
#include "runtime/Numbers.h"
#include "text/Encoding.h"

// A packet lists its fields once, in the order in which they are sent. The same list reads, writes and prints it:
//
//     static void Fields(auto& self, auto&& wire)
//     {
//         wire(self._vid, text<CharacterNameSize>(self._name), boolIs1(self._isMe));
//     }
//
// Numbers are sent as they are. Fields of other types need one of the wire formats below. A value that doesn't fit its
// field throws a PacketError when the packet is built; only hundredths() sends another value instead.
namespace VuriZaz
{
// ---- numbers

// A value that is converted when it's read or written. W is its type on the wire.
template<class W, class T, class FromWire, class ToWire> struct MappedFormat : WireFormat
{
    T& value;
    FromWire fromWire;
    ToWire toWire;
    void Read(PacketReader& reader) const
    {
        W raw{};
        reader(raw);
        value = fromWire(raw);
    }
    void Write(PacketWriter& writer) const
    {
        const W raw = toWire(value);
        writer(raw);
    }
};
template<class W, class T, class FromWire, class ToWire> auto mapped(T& value, FromWire fromWire, ToWire toWire)
{
    return MappedFormat<W, T, FromWire, ToWire>{{}, value, fromWire, toWire};
}

// A number or enumeration whose type is wider than its field on the wire: `as<uint8_t>(self._cell)`.
template<Integer W, class T> auto as(T& value)
{
    const auto toWire = [](const T& v) {
        const auto number = [&] {
            if constexpr (std::is_enum_v<T>)
                return std::underlying_type_t<T>(v);
            else
                return v;
        }();
        if (!std::in_range<W>(number)) throw PacketError(std::to_string(number) + " doesn't fit its field");
        return W(number);
    };
    return mapped<W>(value, [](W raw) { return std::remove_const_t<T>(raw); }, toWire);
}

// A bool in one byte. boolIs1 reads only 1 as true, boolNonZero every value except 0.
auto boolIs1(auto& value)
{
    return mapped<uint8_t>(value, [](uint8_t raw) { return raw == 1; }, [](bool v) { return uint8_t(v); });
}
auto boolNonZero(auto& value)
{
    return mapped<uint8_t>(value, [](uint8_t raw) { return raw != 0; }, [](bool v) { return uint8_t(v); });
}

// A map position, which is sent in hundredths of a unit.
template<class T> auto hundredths(T& value)
{
    if constexpr (std::is_floating_point_v<T>) // 0.01f, as in older clients: a division by 100 gives other last bits
        return mapped<int32_t>(
            value, [](int32_t raw) { return float(raw) * 0.01f; }, [](float v) { return RoundEven<int32_t>(v * 100); });
    else // whole units: reading rounds towards zero, writing wraps around
        return mapped<int32_t>(
            value, [](int32_t raw) { return raw / 100; }, [](int32_t v) { return WrapMultiply(v, 100); });
}

// ---- texts, in Latin-1: other characters are replaced, see ToLatin1(). Reading stops at the first NUL.

template<class T> struct TextFormat : WireFormat
{
    T& value;
    size_t size;      // bytes of the field
    size_t maxLength; // characters that may be written
    void Read(PacketReader& reader) const { value = reader.Text(size); }
    void Write(PacketWriter& writer) const { writer.Text(value, size, maxLength); }
};
inline constexpr size_t CharacterNameSize = 25, GuildNameSize = 13; // bytes, with the NUL
// text<9>: a field of 9 bytes, which are up to 8 characters and a NUL.
template<size_t Size, class T> auto text(T& value) { return TextFormat<T>{{}, value, Size, Size - 1}; }
// A text without a NUL whose size is known, for example from an earlier field.
template<class T> auto text(T& value, size_t size) { return TextFormat<T>{{}, value, size, size}; }

template<class T> struct RestTextFormat : WireFormat
{
    T& value;
    void Read(PacketReader& reader) const { value = reader.Text(reader.Left()); }
    void Write(PacketWriter& writer) const
    {
        const std::string bytes = ToLatin1(value);
        writer.Raw(bytes.c_str(), bytes.size() + 1);
    }
};
// A text that fills the rest of the packet and ends with a NUL.
template<class T> auto restText(T& value) { return RestTextFormat<T>{{}, value}; }

template<class Count, class T> struct CountedTextFormat : WireFormat
{
    T& value;
    void Read(PacketReader& reader) const
    {
        Count size{};
        reader(size);
        value = reader.Text(size);
    }
    void Write(PacketWriter& writer) const
    {
        const std::string bytes = ToLatin1(value);
        const size_t size = bytes.size();
        writer(as<Count>(size));
        writer.Raw(bytes.data(), size);
    }
};
// countedText<uint8_t>: the length in one byte, then the text without a NUL.
template<Integer Count, class T> auto countedText(T& value) { return CountedTextFormat<Count, T>{{}, value}; }

// ---- lists (std::vector)

// Reserves no memory before the data has arrived, and rejects a count that no packet can hold.
template<class T> struct ListFormat : WireFormat
{
    using Element = typename T::value_type;
    T& value;
    size_t count;

    static size_t MinElementSize() // bytes
    {
        static const size_t bytes = [] {
            PacketWriter writer;
            const Element empty{};
            writer(empty);
            return writer.Size();
        }();
        return bytes;
    }
    void Read(PacketReader& reader) const
    {
        value.clear();
        if (count * MinElementSize() > MaxPacketSize)
            throw PacketError("A list of " + std::to_string(count) + " is longer than any packet");
        if constexpr (WireNumber<Element>)
        {
            const auto bytes = reader.Take(count * sizeof(Element));
            value.resize(count);
            std::copy(bytes.begin(), bytes.end(), reinterpret_cast<uint8_t*>(value.data()));
        }
        else
            for (size_t i = 0; i < count; ++i)
                reader(value.emplace_back());
    }
    void Write(PacketWriter& writer) const
    {
        if (value.size() != count)
            throw PacketError("A list of " + std::to_string(value.size()) + " is announced as " +
                              std::to_string(count));
        for (const auto& element : value)
            writer(element);
    }
};
// A list whose count is known from an earlier field.
template<class T> auto times(T& value, size_t count) { return ListFormat<T>{{}, value, count}; }

template<class Count, class T> struct CountedFormat : WireFormat
{
    T& value;
    void Read(PacketReader& reader) const
    {
        Count count{};
        reader(count);
        reader(times(value, count));
    }
    void Write(PacketWriter& writer) const
    {
        const size_t count = value.size();
        writer(as<Count>(count), times(value, count));
    }
};
// counted<uint8_t>: the count in one byte, then the elements.
template<Integer Count, class T> auto counted(T& value) { return CountedFormat<Count, T>{{}, value}; }

template<class T> struct RestFormat : WireFormat
{
    T& value;
    void Read(PacketReader& reader) const
    {
        value.clear();
        while (reader.Left())
            reader(value.emplace_back());
    }
    void Write(PacketWriter& writer) const { writer(times(value, value.size())); }
};
// A list that fills the rest of the packet.
template<class T> auto rest(T& value) { return RestFormat<T>{{}, value}; }

// ---- others

struct PadFormat : WireFormat
{
    size_t size;
    void Read(PacketReader& reader) const { reader.Take(size); }
    void Write(PacketWriter& writer) const { writer.Bytes().resize(writer.Size() + size); }
};
inline auto pad(size_t size) { return PadFormat{{}, size}; } // unused bytes, sent as 0

// A field that logs show as stars: `secret(text<33>(self._password))`.
template<class F> struct SecretFormat : WireFormat
{
    F field;
    void Read(PacketReader& reader) const { reader(field); }
    void Write(PacketWriter& writer) const { writer(field); }
};
template<class F> auto secret(F&& field) { return SecretFormat<F>{{}, std::forward<F>(field)}; }
}
