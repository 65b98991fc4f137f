// Helpers for tests of packets.
#pragma once
#include "net/PacketHeaderMap.h"
#include "text/Crypto.h"
#include <gtest/gtest.h>

namespace VuriZaz::Testing
{
inline std::string Spaced(std::span<const uint8_t> bytes)
{
    std::string text;
    for (const uint8_t byte : bytes)
        text += fmt::format("{}{:02X}", text.empty() ? "" : " ", byte);
    return text;
}

// Reads bytes written as "3D 04 03", with "00*25" for repeated ones.
inline std::vector<uint8_t> FromHex(std::string_view hex)
{
    std::vector<uint8_t> bytes;
    for (size_t i = 0; i < hex.size();)
    {
        const auto number = [&](int base) {
            size_t used = 0;
            const auto value = std::stoul(std::string(hex.substr(i, 5)), &used, base);
            i += used;
            return value;
        };
        const auto byte = uint8_t(number(16));
        size_t count = 1;
        if (i < hex.size() && hex[i] == '*')
        {
            ++i;
            count = number(10);
        }
        bytes.insert(bytes.end(), count, byte);
        while (i < hex.size() && hex[i] == ' ')
            ++i;
    }
    return bytes;
}

// Expects that the record is written as these bytes, header first, and read back from them.
template<class T> void ExpectWire(const T& packet, std::string_view hex, uint8_t header = T::Header)
{
    SCOPED_TRACE(Print(packet));
    const std::vector<uint8_t> bytes = FromHex(hex);
    ASSERT_EQ(Spaced(Pack(packet, header)), Spaced(bytes));
    PacketReader reader(std::span(bytes).subspan(FramingOf<T>() == PacketFraming::Static ? 1 : 3));
    T read{};
    reader(read);
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_EQ(Print(read), Print(packet));
    EXPECT_EQ(Spaced(Pack(read, header)), Spaced(bytes));
}

// Reads a record from the bytes behind its header, and expects it to use all of them.
template<class T> T ReadWire(std::string_view hex)
{
    const std::vector<uint8_t> bytes = FromHex(hex);
    PacketReader reader(bytes);
    T read{};
    reader(read);
    EXPECT_EQ(reader.Left(), 0u) << hex;
    return read;
}

// Returns the size of a record without its header and length.
template<class T> size_t WireSize(const T& packet = {})
{
    return Pack(packet).size() - (FramingOf<T>() == PacketFraming::Static ? 1 : 3);
}
}
