#pragma once
#include "net/Opcode.h"
#include "net/PacketReader.h"
#include "net/PacketWriter.h"
#include "runtime/Numbers.h"
#include <fmt/format.h>
#include <functional>
#include <mutex>

namespace VuriZaz
{
// A packet that is written value by value, then locked and read the same way, on any thread. It's for packets without a
// type of their own; those of the game declare their fields instead (Packet.h). Failed calls throw a PacketError and
// change nothing, except that arrays of texts may be written or read in part.
class GamePacket
{
public:
    enum class SeekOrigin : uint8_t { Begin, Current, End };
    static constexpr size_t All = SIZE_MAX;

    explicit GamePacket(uint8_t header = 0) : _opcode(header) {} // the header isn't written
    GamePacket(const GamePacket& other); // the copy is read from the beginning, or written at the end
    GamePacket& operator=(const GamePacket&) = delete;

    uint8_t OpCode() const { return _opcode; }
    std::vector<uint8_t> GetBytes() const;
    void Lock(); // switches from writing to reading, for good
    // Both set the position of the next write or read, and return it.
    int64_t SeekWrite(int64_t offset, SeekOrigin origin);
    int64_t SeekRead(int64_t offset, SeekOrigin origin);
    size_t RemainingRead() const; // bytes

    // WriteUInt8(value), WriteUInt8Array(values, index, count), ReadUInt8() and ReadUInt8Array(count), and so on.
    // Values may have any numeric type. If it is wider than the written type, only the low bytes are written. Negative
    // values throw if the written type is unsigned.
#define NUMBER(Name, Type)                                                                                             \
    void Write##Name(auto value) { WriteNumbers<Type>(std::array{value}); }                                            \
    void Write##Name##Array(const auto& values, size_t index = 0, size_t count = All)                                  \
    {                                                                                                                  \
        WriteNumbers<Type>(Slice(values, index, count));                                                               \
    }                                                                                                                  \
    Type Read##Name() { return ReadNumbers<Type>(1)[0]; }                                                              \
    std::vector<Type> Read##Name##Array(size_t count) { return ReadNumbers<Type>(count); }
    NUMBER(UInt8, uint8_t)
    NUMBER(Int8, int8_t)
    NUMBER(UInt16, uint16_t)
    NUMBER(Int16, int16_t)
    NUMBER(UInt32, uint32_t)
    NUMBER(Int32, int32_t)
    NUMBER(UInt64, uint64_t)
    NUMBER(Int64, int64_t)
    NUMBER(Single, float)
    NUMBER(Double, double)
#undef NUMBER

    void WriteString(std::string_view value, size_t padding); // Latin-1 in padding + 1 bytes, filled up with NULs

    // Texts with a 16-bit length before them: bytes of a code page (text/CodePages.h), or units of UTF-16. Arrays may
    // hold anything that can be formatted, and are written without a count.
    void WriteAscii(std::string_view value, const char* codePage = "UTF-8");
    void WriteUnicode(std::string_view value);
    void WriteAsciiArray(const auto& values, size_t index = 0, size_t count = All, const char* codePage = "UTF-8")
    {
        for (const auto& value : Slice(values, index, count))
            WriteAscii(fmt::format("{}", value), codePage);
    }
    void WriteUnicodeArray(const auto& values, size_t index = 0, size_t count = All)
    {
        for (const auto& value : Slice(values, index, count))
            WriteUnicode(fmt::format("{}", value));
    }
    std::string ReadAscii(const char* codePage = "UTF-8");
    std::string ReadUnicode();
    std::vector<std::string> ReadAsciiArray(size_t count, const char* codePage = "UTF-8");
    std::vector<std::string> ReadUnicodeArray(size_t count);

private:
    static auto Slice(const auto& values, size_t index, size_t count)
    {
        const std::span all(values);
        if (index > all.size() || (count != All && count > all.size() - index))
            throw PacketError("There are only " + std::to_string(all.size()));
        return all.subspan(index, count);
    }
    template<class To> static To Convert(auto value)
    {
        using From = decltype(value);
        if constexpr (std::is_enum_v<From>)
            return Convert<To>(std::underlying_type_t<From>(value));
        else if constexpr (std::is_floating_point_v<To>)
            return To(value);
        else
        {
            using Wide = std::conditional_t<std::is_signed_v<To>, int64_t, uint64_t>;
            if constexpr (std::is_floating_point_v<From>) value = RoundEven(value);
            if constexpr (std::is_unsigned_v<To> && std::is_signed_v<From>)
                if (value < 0) throw PacketError(std::to_string(value) + " has a sign");
            if constexpr (std::is_floating_point_v<From>)
                return To(Truncate<Wide>(value));
            else
                return To(value);
        }
    }
    template<class T> void WriteNumbers(const auto& values)
    {
        PacketWriter writer;
        for (const auto& value : values)
        {
            const T number = Convert<T>(value);
            writer(number);
        }
        WriteBytes(writer.Bytes());
    }
    template<class T> std::vector<T> ReadNumbers(size_t count)
    {
        std::vector<T> numbers;
        Read([&](PacketReader& reader) {
            if (count > reader.Left() / sizeof(T)) throw EndOfData();
            numbers.resize(count);
            reader.Raw(numbers.data(), count * sizeof(T));
        });
        return numbers;
    }
    void WriteBytes(std::span<const uint8_t> bytes);
    // Calls `read` with a reader of the rest, and moves the position to the end of what it has read.
    void Read(const std::function<void(PacketReader&)>& read);
    int64_t Seek(int64_t offset, SeekOrigin origin);

    mutable std::mutex _lock;
    const uint8_t _opcode;
    bool _locked = false;
    std::vector<uint8_t> _bytes;
    size_t _position = 0; // of the next write or read
};
}
