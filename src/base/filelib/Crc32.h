#pragma once
#include "core/Namespaces.h"
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// The checksum of zip and PNG files.
namespace VuriZaz::Crc32
{
inline constexpr uint32_t DefaultPolynomial = 0xEDB88320, DefaultSeed = 0xFFFFFFFF;
uint32_t Compute(std::span<const uint8_t> bytes, uint32_t seed = DefaultSeed, uint32_t polynomial = DefaultPolynomial);
std::string GetHashString(std::string_view text); // checksum of the ASCII form, as 8 hexadecimal digits

// Packs the ASCII codes of the first four of these digits into a number. That's only half of the checksum, so different
// names may share it.
int32_t GetHash(std::string_view text);
}
