#pragma once
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>
#include <type_traits>
#include <utility>

// Conversions that truncate, round, saturate or wrap. Plain casts and signed overflow give different results on
// different machines.
namespace Platform
{
template<class T>
concept Integer = std::integral<T> && !std::same_as<T, bool>;

// Returns the nearest value that To can hold.
template<Integer To, Integer From> constexpr To Saturate(From value)
{
    using Limits = std::numeric_limits<To>;
    return std::cmp_less(value, Limits::min())      ? Limits::min()
           : std::cmp_greater(value, Limits::max()) ? Limits::max()
                                                    : To(value);
}

// Rounds towards zero and saturates; NaN gives 0.
template<Integer To, std::floating_point From> constexpr To Truncate(From value)
{
    using Limits = std::numeric_limits<To>;
    constexpr From beyond = From(Limits::max() / 2 + 1) * 2; // max + 1, a power of two: exact, unlike From(max)
    if (value >= beyond) return Limits::max();
    if (value <= From(Limits::min())) return Limits::min();
    const bool isNaN = value != value;
    return isNaN ? To(0) : To(value);
}

// Halves go to the even neighbour: 0.5 gives 0, 1.5 and 2.5 give 2.
template<std::floating_point T> T RoundEven(T value) { return std::nearbyint(value); }
template<Integer To, std::floating_point From> To RoundEven(From value) { return Truncate<To>(RoundEven(value)); }

// Signed arithmetic that wraps around.
template<std::signed_integral T> constexpr T WrapAdd(T a, T b)
{
    using Bits = std::make_unsigned_t<T>;
    return T(Bits(Bits(a) + Bits(b)));
}
template<std::signed_integral T> constexpr T WrapSubtract(T a, T b)
{
    using Bits = std::make_unsigned_t<T>;
    return T(Bits(Bits(a) - Bits(b)));
}
template<std::signed_integral T> constexpr T WrapMultiply(T a, T b)
{
    return T(std::make_unsigned_t<T>(uint64_t(a) * uint64_t(b)));
}
}
