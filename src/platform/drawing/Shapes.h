#pragma once
#include <cstdint>
#include <glm/vec2.hpp>

namespace Platform
{
// A rectangle, y up. It contains its left and lower edges but not the right and upper ones, so neighbours never share a
// point.
struct Rect
{
    glm::vec2 min{0}, max{0};
    glm::vec2 Size() const { return max - min; }
    glm::vec2 Centre() const { return (min + max) * 0.5f; }
    bool Contains(glm::vec2 p) const { return p.x >= min.x && p.y >= min.y && p.x < max.x && p.y < max.y; }
    bool operator==(const Rect&) const = default;
};

struct Colour
{
    uint8_t r = 255, g = 255, b = 255, a = 255;
    constexpr Colour() = default;
    constexpr Colour(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha = 255)
        : r(red), g(green), b(blue), a(alpha)
    {
    }
    static constexpr Colour Hex(uint32_t rrggbb, uint8_t alpha = 255)
    {
        return {uint8_t(rrggbb >> 16), uint8_t(rrggbb >> 8), uint8_t(rrggbb), alpha};
    }
    bool operator==(const Colour&) const = default;
};

// Multiplies two shares of 255.
constexpr uint8_t Times(uint8_t a, uint8_t b) { return uint8_t((a * b + 127) / 255); }
constexpr Colour operator*(Colour a, Colour b)
{
    return {Times(a.r, b.r), Times(a.g, b.g), Times(a.b, b.b), Times(a.a, b.a)};
}
constexpr Colour Mix(Colour a, Colour b, float t) // t: 0 = a, 1 = b
{
    const auto mix = [t](uint8_t x, uint8_t y) { return uint8_t(float(x) + (float(y) - float(x)) * t + 0.5f); };
    return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), mix(a.a, b.a)};
}

// Two colours that blend into each other, for icons.
struct Tint
{
    Colour top, bottom;
};
}
