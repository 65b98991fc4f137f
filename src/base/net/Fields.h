#pragma once
#include "net/PacketReader.h"
#include "net/PacketWriter.h"
#include "runtime/Numbers.h"
#include "text/Encoding.h"

// Wire formats of fields that aren't plain numbers: `wire(self._vid, text<25>(self._name), boolIs1(self._isMe))`. A
// value that doesn't fit its field is rejected when the packet is built, never truncated.
namespace VuriZaz
{
// A value that is converted when it's read or written. W is its type on the wire.
template<class W, class T, class FromWire, class ToWire> struct MappedForm : WireForm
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
    return MappedForm<W, T, FromWire, ToWire>{{}, value, fromWire, toWire};
}

// A number or enumeration that is wider in the record than on the wire.
template<Integer W, class T> auto as(T& value)
{
    return mapped<W>(
        value, [](W raw) { return std::remove_const_t<T>(raw); },
        [](const T& v) {
            const auto number = [&] {
                if constexpr (std::is_enum_v<T>)
                    return std::underlying_type_t<T>(v);
                else
                    return v;
            }();
            if (!std::in_range<W>(number)) throw PacketError(std::to_string(number) + " doesn't fit its field");
            return W(number);
        });
}

// One byte. boolIs1 reads only 1 as true, boolNonZero anything except 0.
auto boolIs1(auto& value)
{
    return mapped<uint8_t>(value, [](uint8_t raw) { return raw == 1; }, [](bool v) { return uint8_t(v); });
}
auto boolNonZero(auto& value)
{
    return mapped<uint8_t>(value, [](uint8_t raw) { return raw != 0; }, [](bool v) { return uint8_t(v); });
}

// Map positions are sent in hundredths of a unit.
template<class T> auto hundredths(T& value)
{
    if constexpr (std::is_floating_point_v<T>) // multiplies by 0.01f instead of dividing by 100: the last bits differ
        return mapped<int32_t>(
            value, [](int32_t raw) { return float(raw) * 0.01f; }, [](float v) { return RoundEven<int32_t>(v * 100); });
    else // whole units: reading rounds towards zero, writing wraps around
        return mapped<int32_t>(
            value, [](int32_t raw) { return raw / 100; }, [](int32_t v) { return WrapMultiply(v, 100); });
}

// Texts are Latin-1 up to their first NUL, in fields of a fixed width.
template<class T> struct TextForm : WireForm
{
    T& value;
    size_t size, room; // bytes of the field; characters that may be written
    void Read(PacketReader& reader) const { value = reader.Text(size); }
    void Write(PacketWriter& writer) const { writer.Text(value, size, room); }
};
// With a NUL at its end.
template<size_t Size, class T> auto text(T& value) { return TextForm<T>{{}, value, Size, Size - 1}; }
// Its length was read before.
template<class T> auto text(T& value, size_t size) { return TextForm<T>{{}, value, size, size}; }

template<class T> struct RestTextForm : WireForm
{
    T& value;
    void Read(PacketReader& reader) const { value = reader.Text(reader.Left()); }
    void Write(PacketWriter& writer) const
    {
        const std::string bytes = ToLatin1(value);
        writer.Raw(bytes.c_str(), bytes.size() + 1);
    }
};
template<class T> auto restText(T& value) { return RestTextForm<T>{{}, value}; } // to the end of the packet, with a NUL

template<class Count, class T> struct CountedTextForm : WireForm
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
// Its length, then its bytes.
template<Integer Count, class T> auto countedText(T& value) { return CountedTextForm<Count, T>{{}, value}; }

// Lists (std::vector). No memory is reserved before the data has arrived, and a count that no packet can hold is
// rejected.
template<class T> struct ListForm : WireForm
{
    T& value;
    size_t count;
    static size_t SmallestElement()
    {
        static const size_t bytes = [] {
            PacketWriter writer;
            const typename T::value_type empty{};
            writer(empty);
            return writer.Size();
        }();
        return bytes;
    }
    void Read(PacketReader& reader) const
    {
        value.clear();
        if (count * SmallestElement() > LongestPacket)
            throw PacketError("A list of " + std::to_string(count) + " is longer than any packet");
        if constexpr (WireNumber<typename T::value_type>)
        {
            const auto bytes = reader.Take(count * sizeof(typename T::value_type));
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
// Its count was read before.
template<class T> auto times(T& value, size_t count) { return ListForm<T>{{}, value, count}; }

template<class Count, class T> struct CountedForm : WireForm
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
// Its count, then its elements.
template<Integer Count, class T> auto counted(T& value) { return CountedForm<Count, T>{{}, value}; }

template<class T> struct RestForm : WireForm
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
template<class T> auto rest(T& value) { return RestForm<T>{{}, value}; } // elements to the end of the packet

struct PadForm : WireForm
{
    size_t size;
    void Read(PacketReader& reader) const { reader.Take(size); }
    void Write(PacketWriter& writer) const { writer.Bytes().resize(writer.Size() + size); }
};
inline auto pad(size_t size) { return PadForm{{}, size}; } // unused zeros

// A field that is printed as stars: `secret(text<33>(self._password))`.
template<class F> struct SecretForm : WireForm
{
    F field;
    void Read(PacketReader& reader) const { reader(field); }
    void Write(PacketWriter& writer) const { writer(field); }
};
template<class F> auto secret(F&& field) { return SecretForm<F>{{}, std::forward<F>(field)}; }
}
