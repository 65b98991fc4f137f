#pragma once
#include "core/Names.h"
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// The checksum of zip and PNG files.
namespace VuriZaz::Crc32
{
inline constexpr uint32_t DefaultPolynomial = 0xEDB88320, DefaultSeed = 0xFFFFFFFF;
uint32_t Compute(std::span<const uint8_t> bytes, uint32_t seed = DefaultSeed, uint32_t polynomial = DefaultPolynomial);
std::string GetHashString(std::string_view text); // of its ASCII form, 8 hexadecimal digits

// The first four of these digits as a number. Half of the checksum only: two names in 65536 share it.
int32_t GetHash(std::string_view text);
}
