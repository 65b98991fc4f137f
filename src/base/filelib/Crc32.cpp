#include "filelib/Crc32.h"
#include "text/Crypto.h"
#include "text/Encoding.h"
#include <array>
#include <fmt/format.h>

namespace VuriZaz::Crc32
{
namespace
{
// The checksum of each single byte.
constexpr std::array<uint32_t, 256> MakeTable(uint32_t polynomial)
{
    std::array<uint32_t, 256> table{};
    for (uint32_t i = 0; i < 256; i++)
    {
        uint32_t value = i;
        for (int bit = 0; bit < 8; bit++)
            value = value >> 1 ^ (value & 1 ? polynomial : 0);
        table[i] = value;
    }
    return table;
}
constexpr auto DefaultTable = MakeTable(DefaultPolynomial);
}

uint32_t Compute(std::span<const uint8_t> bytes, uint32_t seed, uint32_t polynomial)
{
    const auto table = polynomial == DefaultPolynomial ? DefaultTable : MakeTable(polynomial);
    for (const uint8_t byte : bytes)
        seed = table[(seed ^ byte) & 255] ^ seed >> 8;
    return ~seed;
}

std::string GetHashString(std::string_view text)
{
    std::string ascii;
    while (!text.empty())
    {
        const char32_t character = TakeCodePoint(text);
        ascii += character < 128 ? char(character) : '?';
    }
    return fmt::format("{:08x}", Compute(BytesOf(ascii)));
}

int32_t GetHash(std::string_view text)
{
    const std::string digits = GetHashString(text);
    return digits[0] | digits[1] << 8 | digits[2] << 16 | digits[3] << 24;
}
}
