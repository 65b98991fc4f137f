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

// A value that changes over time: keys by ascending time, of which several may have the same time. In files a curve is
// one line, in which commas separate the keys. Each key is a time and
//
//     a number                                                "0 1, 0.5 4, 1 0"
//     or a colour                                             "0 #FFF3C4, 1 #FF8A3C00"
//     or a position                                           "0 0 1 0, 1 0 3 0"
//     or a position and the control point of a Bezier curve   "0 0 1 0 2 0 0, 1 0 3 0"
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

// The limit for times, sizes, speeds and positions in files, so that no result overflows a float.
inline constexpr float MaxValue = 100000;
}
