// Helpers for tests of packets.
#pragma once
#include "net/PacketHeaderMap.h"
#include "text/Crypto.h"
#include <gtest/gtest.h>
#include <sstream>

namespace VuriZaz::Testing
{
// Returns "3D 04 03".
inline std::string ToHex(std::span<const uint8_t> bytes)
{
    std::string text;
    for (const uint8_t byte : bytes)
        text += fmt::format("{}{:02X}", text.empty() ? "" : " ", byte);
    return text;
}

// Reads bytes written as "3D 04 03". "00*25" stands for 25 equal ones.
inline std::vector<uint8_t> FromHex(std::string_view hex)
{
    std::vector<uint8_t> bytes;
    std::istringstream words{std::string(hex)};
    for (std::string word; words >> word;)
    {
        const size_t star = word.find('*');
        const size_t count = star == word.npos ? 1 : std::stoul(word.substr(star + 1));
        const auto byte = uint8_t(std::stoul(word.substr(0, star), nullptr, 16));
        bytes.insert(bytes.end(), count, byte);
    }
    return bytes;
}

// Returns the number of bytes before the fields: the header, and for some packets their length.
template<class T> constexpr size_t PrefixSize() { return FramingOf<T>() == PacketFraming::Static ? 1 : 3; }

// Expects that the packet is written as these bytes, header first, and read back from them.
template<class T> void ExpectWire(const T& packet, std::string_view hex, uint8_t header = T::Header)
{
    SCOPED_TRACE(Print(packet));
    const std::vector<uint8_t> bytes = FromHex(hex);
    ASSERT_EQ(ToHex(Pack(packet, header)), ToHex(bytes));
    PacketReader reader(std::span(bytes).subspan(PrefixSize<T>()));
    T read{};
    reader(read);
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_EQ(Print(read), Print(packet));
    EXPECT_EQ(ToHex(Pack(read, header)), ToHex(bytes));
}

// Reads a packet's fields from these bytes, which don't have a header, and expects them to use all bytes.
template<class T> T ReadWire(std::string_view hex)
{
    const std::vector<uint8_t> bytes = FromHex(hex);
    PacketReader reader(bytes);
    T read{};
    reader(read);
    EXPECT_EQ(reader.Left(), 0u) << hex;
    return read;
}

// Returns the number of bytes that the fields of a packet take.
template<class T> size_t WireSize(const T& packet = {}) { return Pack(packet).size() - PrefixSize<T>(); }
}
