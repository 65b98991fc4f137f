// Shaders for water, clouds, the sky and the last pass over a view. WorldPrograms.cpp combines those for water and
// clouds, GraphicsWorld.cpp the others.
#pragma once
#include "drawing/WaterLook.h"

// The colour of the sky in a direction, without stars and moon.
#define SKY_COLOUR                                                                                                     \
    R"(
uniform vec3 colours[6], toGlow, glow;
uniform vec2 heights; // of the lowest colour and the highest
vec3 Sky(vec3 look)
{
    float low = clamp(5.0 * (heights.y - look.y) / (heights.y - heights.x), 0.0, 5.0);
    vec3 air = colours[0];
    for (int i = 1; i < 6; ++i) air = mix(air, colours[i], clamp(low - float(i - 1), 0.0, 1.0));
    float near = max(dot(look, toGlow), 0.0), near2 = near * near, near4 = near2 * near2;
    return air + glow * (0.25 * near4 * near4 + 0.6 * exp2((near - 1.0) * 1300.0));
}
)"

namespace Platform::AirShaders
{
// Water: moving facets that reflect the sky. Where it is shallow, the ground shows through.
constexpr const char* WaterVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 2) in vec4 paint;
uniform mat4 toClip, toShadow;
uniform vec3 eye, air, toGlow, glow;
uniform vec4 fog;
uniform float time;
out vec3 world, shadowed, hazeColour;
out float deep, haze;
void main()
{
    world = position;
    vec2 p = position.xz;
    world.y += 0.07 * sin(p.x * 0.9 + p.y * 0.4 + time * 1.3) + 0.06 * sin(p.y * 1.1 - p.x * 0.5 + time * 1.7) - 0.05;
    deep = paint.a;
    haze = (1.0 - exp(-pow(max(length(world - eye) - fog.x, 0.0) / fog.y, 1.25))) * fog.z;
    hazeColour = mix(air, glow, fog.w * pow(max(dot(normalize(world - eye), toGlow), 0.0), 4.0));
    gl_Position = toClip * vec4(world, 1.0);
    shadowed = (toShadow * vec4(world, 1.0)).xyz * 0.5 + 0.5;
}
)";
constexpr const char* WaterFragment = WATER_LOOK R"(
in vec3 world, shadowed, hazeColour;
in float deep, haze;
uniform vec3 eye, toSun, sun, ambient;
uniform highp sampler2DShadow shadows;
uniform float dark, time;
out vec4 result;
void main()
{
    vec3 facet = normalize(cross(dFdx(world), dFdy(world)));
    if (facet.y < 0.0) facet = -facet;
    vec3 view = normalize(eye - world);
    vec2 side = smoothstep(0.42, 0.5, abs(shadowed.xy - 0.5));
    float light = mix(1.0, texture(shadows, shadowed), dark * (1.0 - max(side.x, side.y)));
    vec4 water = WaterLook(deep, facet, view, ambient + sun * light * max(dot(facet, toSun), 0.0));
    vec3 steeper = normalize(facet * vec3(3.0, 1.0, 3.0)); // or the sun would be reflected as one large disc
    float spark = smoothstep(0.97, 0.99, dot(reflect(-view, steeper), toSun)) * light;
    float edge = deep + 0.025 * sin(world.x * 1.3 + time) * sin(world.z * 1.1 - time * 0.7); // the shoreline moves back and forth
    float foam = (1.0 - smoothstep(0.07, 0.13, edge)) * 0.8 + spark * 0.15;
    result = vec4(mix(mix(water.rgb, sun, clamp(foam, 0.0, 1.0)), hazeColour, haze), water.a);
}
)";

constexpr const char* SkyVertex = R"(
uniform mat3 view; // right and up scaled to the edges, ahead
out vec3 way;
void main()
{
    vec2 corner = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
    way = view * vec3(corner, 1.0);
    gl_Position = vec4(corner, 1.0, 1.0);
}
)";
constexpr const char* SkyFragment = R"(
precision highp float;
precision highp sampler2D;
)" SKY_COLOUR R"(
in vec3 way;
uniform vec3 skyHigh, skyLow;
uniform float stars; // 1 in a clear night
uniform sampler2D _DitherPattern;
uniform vec4 _DitherPattern_TexelSize;
out vec4 result;
vec3 Night(vec3 look) // the sky at night: stars, and a moon that is low enough to be seen
{
    vec3 at = look * 70.0, cell = floor(at), spread = fract(sin(cell * 12.9898 + cell.yzx * 78.233 + cell.zxy * 37.719) * 43758.5453);
    float size = spread.x * spread.y, star = smoothstep(0.22 * size + 0.06, 0.0, length(at - cell - 0.3 - 0.4 * spread)) * step(0.72, spread.z);
    float moon = dot(look, normalize(vec3(toGlow.x, 0.3 * length(toGlow.xz), toGlow.z)));
    vec3 air = mix(skyLow, skyHigh, clamp(look.y * 2.2, 0.0, 1.0));
    return air + star * vec3(0.8, 0.9, 1.0) * smoothstep(0.02, 0.25, look.y) + vec3(0.9, 0.94, 1.0) * smoothstep(0.9990, 0.9993, moon) +
           vec3(0.2, 0.28, 0.42) * pow(max(moon, 0.0), 60.0);
}
void main()
{
    vec3 look = normalize(way), air = Sky(look);
    if (stars > 0.0) air += Night(look);
    vec2 tile = max(_DitherPattern_TexelSize.zw, 1.0);
    float grain = texelFetch(_DitherPattern, ivec2(mod(gl_FragCoord.xy, tile)), 0).r - 0.5; // hides steps in dark skies
    result = vec4(air + grain / 255.0, 1.0);
}
)";

// Clouds have their own colours by day. In the evening, the sun only lights their rims, and low ones blend into the
// haze.
constexpr const char* CloudVertex = R"(
uniform mat4 toClip;
uniform vec3 eye;
out vec3 own, facing, way;
void main()
{
    vec3 world;
    Place(world, facing);
    own = paint.rgb;
    way = world - eye;
    gl_Position = toClip * vec4(world, 1.0);
}
)";
constexpr const char* CloudFragment = SKY_COLOUR R"(
in vec3 own, facing, way;
uniform vec3 sun;
out vec4 result;
void main()
{
    vec3 look = normalize(way), air = Sky(look);
    float rim = pow(1.0 - abs(dot(facing, look)), 1.5), lit = max(dot(facing, toGlow), 0.0);
    vec3 late = mix(colours[2] * own, glow, min(0.1 + 0.6 * rim + 0.4 * lit, 0.9));
    late = mix(air, late, smoothstep(0.08, 0.25, look.y));
    result = vec4(mix(late, own, smoothstep(0.5, 0.8, sun.g)), 1.0);
}
)";

// The last pass over the whole picture: light from bright places spills over, with the help of a blurred copy that has
// one pixel for 16 x 16.
constexpr const char* FinishVertex = R"(
out vec2 place;
void main()
{
    place = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(place * 2.0 - 1.0, 0.0, 1.0);
}
)";
constexpr const char* ShrinkFragment = R"(
precision highp float;
precision highp sampler2D;
uniform sampler2D picture;
uniform float looks, reach; // samples in a row, and how many pixels of the target they cover
in vec2 place;
out vec4 result;
void main()
{
    vec2 part = vec2(dFdx(place.x), dFdy(place.y)) * reach / looks;
    vec3 sum = vec3(0.0);
    for (float y = 0.5; y < looks; ++y)
        for (float x = 0.5; x < looks; ++x) sum += textureLod(picture, place + part * (vec2(x, y) - looks * 0.5), 0.0).rgb;
    result = vec4(sum / (looks * looks), 1.0);
}
)";
constexpr const char* FinishFragment = R"(
precision highp float; // mediump would be three times as slow without a graphics card
precision highp sampler2D;
uniform sampler2D picture, small;
in vec2 place;
out vec4 result;
void main()
{
    vec3 colour = texelFetch(picture, ivec2(gl_FragCoord.xy), 0).rgb, wide = textureLod(small, place, 0.0).rgb;
    float bright = smoothstep(0.55, 1.0, max(wide.r, max(wide.g, wide.b)));
    colour += (1.0 - colour) * wide * bright * 0.3;
    colour = mix(colour, colour * colour * (3.0 - 2.0 * colour), 0.4) * vec3(1.04, 1.03, 1.02); // more contrast
    float grey = dot(colour, vec3(0.3, 0.59, 0.11));
    float own = max(colour.r, max(colour.g, colour.b)) - min(colour.r, min(colour.g, colour.b)); // strong colours don't get stronger
    result = vec4(mix(vec3(grey), colour, 1.26 - 0.32 * own), 1.0);
}
)";
}
