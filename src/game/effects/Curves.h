#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include <glm/vec3.hpp>
#include <string_view>
#include <vector>

namespace GameMain
{
struct ParticleKeyFrame
{
    float time, value;
    bool operator==(const ParticleKeyFrame&) const = default;
};
struct ColorOverTime
{
    float time;
    uint32_t color; // 0xAARRGGBB
};

OPEN_ENUMERATION(ParticleMovingType, int32_t, MOVING_TYPE_DIRECT, MOVING_TYPE_BEZIER_CURVE)
struct PositionOverTime
{
    float time;
    glm::vec3 position{0};
    ParticleMovingType movingType = MOVING_TYPE_DIRECT; // from here to the next key
    glm::vec3 controlPoint{0};                          // of a Bezier curve, relative to this key's position
};

// Keys by ascending time; several may have the same time. In files they are one line, "0 1, 0.5 4, 1 0": a time and
//   a number, a colour ("0 #FFF3C4, 1 #FF8A3C00"), a place ("0 0 1 0, 1 0 3 0"), or a place and the control point of
//   the way to the next ("0 0 1 0 2 0 0, 1 0 3 0").
template<class Key> struct Keys : std::vector<Key>
{
    using std::vector<Key>::vector;
};
using Curve = Keys<ParticleKeyFrame>;
using ColorCurve = Keys<ColorOverTime>;
using PositionCurve = Keys<PositionOverTime>;

bool ReadField(std::string_view text, Curve& value);
bool ReadField(std::string_view text, ColorCurve& value);
bool ReadField(std::string_view text, PositionCurve& value);

// The limit for times, sizes, speeds and positions, so that no result overflows a float.
inline constexpr float LargestValue = 100000;
}
