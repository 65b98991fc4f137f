// Ground and water of a land. One square mesh of 16 x 16 cells is drawn at many positions. Its vertices read their
// heights from _LandHeights, in hundredths of a unit: red * 256 + green for the ground, blue * 256 + alpha for the
// water. Pixels read their colour from _LandColours, whose alpha is the depth of the water there.
// land/GroundSquares.cpp fills in the instances. In the scene, x has the opposite sign. `fog` is as in AirShaders.h.
#pragma once
#include "drawing/CloudLight.h"
#include "drawing/MoonLight.h"
#include "drawing/ShadowLight.h"
#include "drawing/WaterColour.h"

namespace Platform::LandShaders
{
#define LAND_CORNER                                                                                                    \
    R"(#version 300 es
precision highp float;
layout(location = 0) in vec3 position; // x, z: the cell, 0 to 16
layout(location = 4) in vec4 row0;     // x, y, units per cell; w = 1: its rivers are flat ground, painted blue
layout(location = 5) in vec4 row1;     // column and row of its first height, columns per cell, units per pixel
layout(location = 6) in vec4 row2;     // the pixel at x = y = 0; how many cells neighbours join into one: left + 256 * right, upper + 256 * lower
layout(location = 9) in vec4 region;   // the first column and row of its region's heights, and the last
uniform mat4 toClip, toShadow;
uniform vec3 eye, ahead, fogColour, toGlow, glow;
uniform vec4 fog;
uniform float time;
uniform highp sampler2D _LandHeights;
vec2 HeightsAt(vec2 cell) // of the ground and the water
{
    vec4 texel = texelFetch(_LandHeights, ivec2(row1.xy + cell * row1.z + 0.5), 0) * 255.0;
    return (texel.rb * 256.0 + texel.ga) / 100.0;
}
// Vertices on an edge lie on the edge of a coarser neighbour, so that there are no gaps.
vec2 CornerHeights(vec2 cell)
{
    vec2 leftUpper = mod(row2.zw, 256.0), rightLower = floor(row2.zw / 256.0);
    float joined = 1.0; // cells of ours beside one of the neighbour
    if (cell.x == 0.0) joined = leftUpper.x;
    else if (cell.x == 16.0) joined = rightLower.x;
    else if (cell.y == 0.0) joined = leftUpper.y;
    else if (cell.y == 16.0) joined = rightLower.y;
    vec2 along = cell.x == 0.0 || cell.x == 16.0 ? vec2(0.0, 1.0) : vec2(1.0, 0.0); // the edge
    float index = dot(cell, along), start = floor(index / joined) * joined, fraction = (index - start) / joined;
    vec2 startCell = cell + along * (start - index);
    return fraction == 0.0 ? HeightsAt(cell) : mix(HeightsAt(startCell), HeightsAt(startCell + along * joined), fraction);
}
float HazeAt(vec3 world) { return (1.0 - exp(-pow(max(length(world - eye) - fog.x, 0.0) / fog.y, 1.25))) * fog.z; }
vec3 HazeColourAt(vec3 world) { return mix(fogColour, glow, fog.w * pow(max(dot(normalize(world - eye), toGlow), 0.0), 4.0)); }
)"

constexpr const char* Vertex = LAND_CORNER CLOUD_LIGHT R"(
out vec3 fromEye, shadowPosition, hazeColour;
out vec2 pixel, slope;
out float haze, cloudLight;
flat out float isPainted;
float GroundAt(vec2 texel) { return dot(texelFetch(_LandHeights, ivec2(texel + 0.5), 0).rg, vec2(256.0, 1.0)) * 2.55; } // 255 / 100, as in HeightsAt
vec2 SlopeAt(vec2 cell) // along x and y, from one neighbour of the vertex to the other
{
    vec2 texel = row1.xy + cell * row1.z, low = max(texel - row1.z, region.xy), high = min(texel + row1.z, region.zw);
    float riseX = GroundAt(vec2(high.x, texel.y)) - GroundAt(vec2(low.x, texel.y));
    float riseY = GroundAt(vec2(texel.x, high.y)) - GroundAt(vec2(texel.x, low.y));
    return vec2(riseX, riseY) * row1.z / ((high - low) * row0.z);
}
void main()
{
    vec2 landPosition = row0.xy + position.xz * row0.z, cornerHeights = CornerHeights(position.xz);
    bool isInside = all(greaterThan(position.xz, vec2(0.0))) && all(lessThan(position.xz, vec2(16.0))); // edges stay where neighbours have them
    isPainted = row0.w;
    if (row0.w > 0.5 && isInside) cornerHeights.x = max(cornerHeights.x, cornerHeights.y - 0.3);
    vec3 world = vec3(-landPosition.x, cornerHeights.x, landPosition.y);
    fromEye = world - eye;
    slope = SlopeAt(position.xz);
    pixel = landPosition / row1.w + row2.xy;
    haze = HazeAt(world);
    hazeColour = HazeColourAt(world);
    cloudLight = CloudLight(world.xz);
    shadowPosition = (toShadow * vec4(world + vec3(0.0, 0.06, 0.0), 1.0)).xyz * 0.5 + 0.5;
    gl_Position = toClip * vec4(world, 1.0);
}
)";

// Near the camera, each pixel of _LandColours is two flat triangles.
constexpr const char* Fragment = R"(#version 300 es
precision highp float;
)" MOON_LIGHT SHADOW_LIGHT WATER_COLOUR R"(
in vec3 fromEye, shadowPosition, hazeColour;
in vec2 pixel, slope;
in float haze, cloudLight;
flat in float isPainted; // 1: its rivers are painted
uniform vec3 toSun, sun, ambient, fill;
uniform highp sampler2D _LandColours;
uniform float _Snow;
out vec4 result;
void main()
{
    vec2 size = vec2(textureSize(_LandColours, 0)), inPixel = fract(pixel);
    float pixelSize = max(length(dFdx(pixel)), length(dFdy(pixel)));
    vec4 texel = texture(_LandColours, pixel / size);
    vec3 smoothColour = texel.rgb;
    vec2 halfCentre = inPixel.x > inPixel.y ? vec2(0.9, 0.1) : vec2(0.1, 0.9), centre = floor(pixel) + halfCentre;
    vec3 flatColour = textureLod(_LandColours, centre / size, 0.0).rgb;
    float facet = 0.95 + 0.1 * fract(sin(dot(centre, vec2(12.99, 78.23))) * 437.58);
    // Colours blend into each other, or a row of triangles would end in a straight line. Only the light shows the edges of triangles.
    vec3 albedo = mix(flatColour, smoothColour, clamp(0.8 + pixelSize * 1.2, 0.0, 1.0));
    albedo *= mix(facet, 1.0, clamp(0.25 + pixelSize * 1.2, 0.0, 1.0));

    vec3 normal = normalize(cross(dFdx(fromEye), dFdy(fromEye)));
    if (normal.y < 0.0) normal = -normal;
    // Triangles of hills are so large that each would look like a panel: they are smoothed. Distant mountains need theirs to have a shape.
    float eyeDistance = length(fromEye);
    float smoothness = smoothstep(20.0, 80.0, eyeDistance) * (0.9 - 0.6 * smoothstep(250.0, 700.0, eyeDistance));
    normal = normalize(mix(normal, normalize(vec3(slope.x, 1.0, -slope.y)), smoothness));
    float snowCover = dot(smoothColour, vec3(0.33)) + 0.9 * normal.y; // snow doesn't lie on steep and dark ground
    vec3 snow = mix(vec3(0.68, 0.69, 0.71), vec3(0.70, 0.77, 0.87), smoothstep(0.6, 0.8, sun.g)); // darker in the evening
    albedo = mix(albedo, snow, _Snow * smoothstep(0.95, 1.3, snowCover) * 0.84);
    albedo *= 1.0 - _Snow * 0.34 * smoothstep(0.98, 0.75, normal.y); // white on white: steep parts are darker
    float light = ShadowLight(shadowPosition) * cloudLight;
    vec3 shade = ambient * max(0.5 + 0.5 * normal.y, 0.2) + fill * max(-dot(normal.xz, normalize(toSun.xz)), 0.0);
    albedo = Moonlit(albedo, eyeDistance);
    albedo *= shade + sun * light * max(dot(normal, toSun), 0.0);
    if (isPainted * texel.a > 0.0)
    {
        vec4 water = WaterColour(texel.a, vec3(0.0, 1.0, 0.0), -fromEye / eyeDistance, ambient + sun * light * max(toSun.y, 0.0));
        albedo = mix(albedo, water.rgb, water.a);
    }
    result = vec4(mix(albedo, hazeColour, haze), 1.0);
}
)";

constexpr const char* WaterVertex = LAND_CORNER R"(
out vec3 world, shadowPosition, hazeColour;
out float depth, haze;
void main()
{
    vec2 landPosition = row0.xy + position.xz * row0.z, cornerHeights = CornerHeights(position.xz);
    float wave = 0.07 * sin(landPosition.x * 0.9 - landPosition.y * 0.4 - time * 1.3) + 0.06 * sin(landPosition.y * 1.1 + landPosition.x * 0.5 + time * 1.7) - 0.05;
    bool isDry = cornerHeights.y < 0.005; // the water's surface goes below the bank there
    world = vec3(-landPosition.x, isDry ? cornerHeights.x - 2.0 : cornerHeights.y + wave, landPosition.y);
    depth = isDry ? 0.0 : clamp((cornerHeights.y - cornerHeights.x) / 2.2, 0.0, 1.0);
    haze = HazeAt(world);
    hazeColour = HazeColourAt(world);
    shadowPosition = (toShadow * vec4(world, 1.0)).xyz * 0.5 + 0.5;
    gl_Position = toClip * vec4(world, 1.0);
}
)";
#undef LAND_CORNER
}
