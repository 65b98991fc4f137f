// Ground and water of a land. One square mesh of 16 x 16 parts is drawn at many places. Its corners read their heights
// from _LandHeights, in hundredths of a unit: red * 256 + green for the ground, blue * 256 + alpha for the water.
// Pixels read their colour from _LandColours, whose alpha is the depth of the water there. land/GroundSquares.cpp fills
// in the instances.
#pragma once
#include "drawing/CloudLight.h"
#include "drawing/MoonLight.h"
#include "drawing/ShadowLight.h"
#include "drawing/WaterLook.h"

namespace Platform::LandShaders
{
#define LAND_CORNER                                                                                                    \
    R"(#version 300 es
precision highp float;
layout(location = 0) in vec3 position; // x, z: the part, 0 to 16
layout(location = 4) in vec4 row0;     // x, y, units per part; 1: its rivers are flat ground, painted blue
layout(location = 5) in vec4 row1;     // column and row of its first height, columns per part, units per pixel
layout(location = 6) in vec4 row2;     // the pixel at x = y = 0; how many parts neighbours join into one: left + 256 * right, upper + 256 * lower
layout(location = 9) in vec4 reach;    // the first column and row of its region's heights, and the last
uniform mat4 toClip, toShadow;
uniform vec3 eye, ahead, air, toGlow, glow;
uniform vec4 fog;
uniform float time;
uniform highp sampler2D _LandHeights;
vec2 HeightsAt(vec2 part)
{
    vec4 found = texelFetch(_LandHeights, ivec2(row1.xy + part * row1.z + 0.5), 0) * 255.0;
    return (found.rb * 256.0 + found.ga) / 100.0;
}
// Corners on an edge lie on the edge of a coarser neighbour, so that there are no gaps.
vec2 CornerHeights(vec2 part)
{
    vec2 low = mod(row2.zw, 256.0), high = floor(row2.zw / 256.0);
    float joined = part.x == 0.0 ? low.x : part.x == 16.0 ? high.x : part.y == 0.0 ? low.y : part.y == 16.0 ? high.y : 1.0;
    vec2 along = part.x == 0.0 || part.x == 16.0 ? vec2(0.0, 1.0) : vec2(1.0, 0.0);
    float at = dot(part, along), from = floor(at / joined) * joined, share = (at - from) / joined;
    vec2 first = part + along * (from - at);
    return share == 0.0 ? HeightsAt(part) : mix(HeightsAt(first), HeightsAt(first + along * joined), share);
}
float HazeAt(vec3 world) { return (1.0 - exp(-pow(max(length(world - eye) - fog.x, 0.0) / fog.y, 1.25))) * fog.z; }
vec3 HazeColourAt(vec3 world) { return mix(air, glow, fog.w * pow(max(dot(normalize(world - eye), toGlow), 0.0), 4.0)); }
)"

constexpr const char* Vertex = LAND_CORNER CLOUD_LIGHT R"(
out vec3 fromEye, shadowed, hazeColour;
out vec2 pixel, rise;
out float haze, sunny;
flat out float isPainted;
float GroundAt(vec2 place) { return dot(texelFetch(_LandHeights, ivec2(place + 0.5), 0).rg, vec2(256.0, 1.0)) * 2.55; }
vec2 RiseAt(vec2 part) // slope along x and y, from one neighbour of the corner to the other
{
    vec2 at = row1.xy + part * row1.z, low = max(at - row1.z, reach.xy), high = min(at + row1.z, reach.zw);
    vec2 rise = vec2(GroundAt(vec2(high.x, at.y)) - GroundAt(vec2(low.x, at.y)), GroundAt(vec2(at.x, high.y)) - GroundAt(vec2(at.x, low.y)));
    return rise * row1.z / ((high - low) * row0.z);
}
void main()
{
    vec2 at = row0.xy + position.xz * row0.z, heights = CornerHeights(position.xz);
    bool isInside = all(greaterThan(position.xz, vec2(0.0))) && all(lessThan(position.xz, vec2(16.0))); // edges stay where neighbours have them
    isPainted = row0.w;
    if (row0.w > 0.5 && isInside) heights.x = max(heights.x, heights.y - 0.3);
    vec3 world = vec3(-at.x, heights.x, at.y);
    fromEye = world - eye;
    rise = RiseAt(position.xz);
    pixel = at / row1.w + row2.xy;
    haze = HazeAt(world);
    hazeColour = HazeColourAt(world);
    sunny = CloudLight(world.xz);
    shadowed = (toShadow * vec4(world + vec3(0.0, 0.06, 0.0), 1.0)).xyz * 0.5 + 0.5;
    gl_Position = toClip * vec4(world, 1.0);
}
)";

// Near the camera, each half of a pixel of the colours is one flat triangle.
constexpr const char* Fragment = R"(#version 300 es
precision highp float;
)" MOON_LIGHT SHADOW_LIGHT WATER_LOOK R"(
in vec3 fromEye, shadowed, hazeColour;
in vec2 pixel, rise;
in float haze, sunny;
flat in float isPainted; // 1: its rivers are painted
uniform vec3 toSun, sun, ambient, fill;
uniform highp sampler2D _LandColours;
uniform float _Snow;
out vec4 result;
void main()
{
    vec2 size = vec2(textureSize(_LandColours, 0)), part = fract(pixel);
    float step = max(length(dFdx(pixel)), length(dFdy(pixel)));
    vec4 found = texture(_LandColours, pixel / size);
    vec3 soft = found.rgb;
    vec2 half_ = part.x > part.y ? vec2(0.9, 0.1) : vec2(0.1, 0.9), middle = floor(pixel) + half_;
    vec3 flat_ = textureLod(_LandColours, middle / size, 0.0).rgb;
    float facet = 0.95 + 0.1 * fract(sin(dot(middle, vec2(12.99, 78.23))) * 437.58);
    // Colours blend into each other, or a row of triangles would end in a straight line. Only the light shows the edges of triangles.
    vec3 own = mix(flat_, soft, clamp(0.8 + step * 1.2, 0.0, 1.0)) * mix(facet, 1.0, clamp(0.25 + step * 1.2, 0.0, 1.0));

    vec3 up = normalize(cross(dFdx(fromEye), dFdy(fromEye)));
    if (up.y < 0.0) up = -up;
    // Triangles of hills are so large that each would look like a panel: they are smoothed. Distant mountains need theirs to have a shape.
    float away = length(fromEye);
    up = normalize(mix(up, normalize(vec3(rise.x, 1.0, -rise.y)), smoothstep(20.0, 80.0, away) * (0.9 - 0.6 * smoothstep(250.0, 700.0, away))));
    float patches = dot(soft, vec3(0.33)) + 0.9 * up.y; // snow doesn't lie on steep and dark ground
    own = mix(own, mix(vec3(0.68, 0.69, 0.71), vec3(0.70, 0.77, 0.87), smoothstep(0.6, 0.8, sun.g)), _Snow * smoothstep(0.95, 1.3, patches) * 0.84);
    own *= 1.0 - _Snow * 0.34 * smoothstep(0.98, 0.75, up.y); // white on white: steep parts are darker
    float light = ShadowLight(shadowed) * sunny;
    vec3 shade = ambient * max(0.5 + 0.5 * up.y, 0.2) + fill * max(-dot(up.xz, normalize(toSun.xz)), 0.0);
    own = Moonlit(own, away);
    own *= shade + sun * light * max(dot(up, toSun), 0.0);
    if (isPainted * found.a > 0.0)
    {
        vec4 water = WaterLook(found.a, vec3(0.0, 1.0, 0.0), -fromEye / away, ambient + sun * light * max(toSun.y, 0.0));
        own = mix(own, water.rgb, water.a);
    }
    result = vec4(mix(own, hazeColour, haze), 1.0);
}
)";

constexpr const char* WaterVertex = LAND_CORNER R"(
out vec3 world, shadowed, hazeColour;
out float deep, haze;
void main()
{
    vec2 at = row0.xy + position.xz * row0.z, heights = CornerHeights(position.xz);
    float wave = 0.07 * sin(at.x * 0.9 - at.y * 0.4 - time * 1.3) + 0.06 * sin(at.y * 1.1 + at.x * 0.5 + time * 1.7) - 0.05;
    bool isDry = heights.y < 0.005; // the water's surface goes below the bank there
    world = vec3(-at.x, isDry ? heights.x - 2.0 : heights.y + wave, at.y);
    deep = isDry ? 0.0 : clamp((heights.y - heights.x) / 2.2, 0.0, 1.0);
    haze = HazeAt(world);
    hazeColour = HazeColourAt(world);
    shadowed = (toShadow * vec4(world, 1.0)).xyz * 0.5 + 0.5;
    gl_Position = toClip * vec4(world, 1.0);
}
)";
#undef LAND_CORNER
}
