#pragma once
#include <cstdint>

// Prices that the client shows and the server charges.
namespace VuriZaz
{
inline constexpr int32_t CardGamePrice = 30'000;
}
