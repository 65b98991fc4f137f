#pragma once
#include <cstdint>

// What the client tells before the server takes it.
namespace VuriZaz
{
inline constexpr int32_t CardGamePrice = 30'000;
}
