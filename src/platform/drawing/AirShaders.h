// Shaders for water, clouds, the sky and the last pass over a view. WorldPrograms.cpp combines those for water and
// clouds, GraphicsWorld.cpp the others. `fog` contains Daylight's fogStart, fogReach, maxFog and fogGlow.
#pragma once
#include "drawing/WaterColour.h"

// The colour of the sky in a direction, with a wide glow and the small disc of the sun, but without stars and moon.
#define SKY_COLOUR                                                                                                     \
    R"(
uniform vec3 skyColours[6], toGlow, glow;
uniform vec2 skyHeights; // of the lowest colour and the highest
vec3 SkyColour(vec3 direction)
{
    float layer = clamp(5.0 * (skyHeights.y - direction.y) / (skyHeights.y - skyHeights.x), 0.0, 5.0);
    vec3 colour = skyColours[0];
    for (int i = 1; i < 6; ++i) colour = mix(colour, skyColours[i], clamp(layer - float(i - 1), 0.0, 1.0));
    float towardsGlow = max(dot(direction, toGlow), 0.0);
    float squared = towardsGlow * towardsGlow, power4 = squared * squared, power8 = power4 * power4; // pow is slower
    return colour + glow * (0.25 * power8 + 0.6 * exp2((towardsGlow - 1.0) * 1300.0));
}
)"

namespace Platform::AirShaders
{
// Water: moving facets that reflect the sky. Where it is shallow, the ground shows through.
constexpr const char* WaterVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 2) in vec4 vertexColour;
uniform mat4 toClip, toShadow;
uniform vec3 eye, fogColour, toGlow, glow;
uniform vec4 fog;
uniform float time;
out vec3 world, shadowPosition, hazeColour;
out float depth, haze;
void main()
{
    world = position;
    vec2 p = position.xz;
    world.y += 0.07 * sin(p.x * 0.9 + p.y * 0.4 + time * 1.3) + 0.06 * sin(p.y * 1.1 - p.x * 0.5 + time * 1.7) - 0.05;
    depth = vertexColour.a;
    haze = (1.0 - exp(-pow(max(length(world - eye) - fog.x, 0.0) / fog.y, 1.25))) * fog.z;
    hazeColour = mix(fogColour, glow, fog.w * pow(max(dot(normalize(world - eye), toGlow), 0.0), 4.0));
    gl_Position = toClip * vec4(world, 1.0);
    shadowPosition = (toShadow * vec4(world, 1.0)).xyz * 0.5 + 0.5;
}
)";
constexpr const char* WaterFragment = WATER_COLOUR R"(
in vec3 world, shadowPosition, hazeColour;
in float depth, haze;
uniform vec3 eye, toSun, sun, ambient;
uniform highp sampler2DShadow shadowMap;
uniform float shadowStrength, time;
out vec4 result;
void main()
{
    vec3 facet = normalize(cross(dFdx(world), dFdy(world)));
    if (facet.y < 0.0) facet = -facet;
    vec3 view = normalize(eye - world);
    vec2 border = smoothstep(0.42, 0.5, abs(shadowPosition.xy - 0.5));
    float light = mix(1.0, texture(shadowMap, shadowPosition), shadowStrength * (1.0 - max(border.x, border.y)));
    vec4 water = WaterColour(depth, facet, view, ambient + sun * light * max(dot(facet, toSun), 0.0));
    vec3 steeper = normalize(facet * vec3(3.0, 1.0, 3.0)); // or the sun would be reflected as one large disc
    float spark = smoothstep(0.97, 0.99, dot(reflect(-view, steeper), toSun)) * light;
    float edge = depth + 0.025 * sin(world.x * 1.3 + time) * sin(world.z * 1.1 - time * 0.7); // the shoreline moves back and forth
    float foam = (1.0 - smoothstep(0.07, 0.13, edge)) * 0.8 + spark * 0.15;
    result = vec4(mix(mix(water.rgb, sun, clamp(foam, 0.0, 1.0)), hazeColour, haze), water.a);
}
)";

constexpr const char* SkyVertex = R"(
uniform mat3 view; // columns: right and up, scaled to the edges of the picture; ahead
out vec3 viewRay;
void main()
{
    vec2 corner = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
    viewRay = view * vec3(corner, 1.0);
    gl_Position = vec4(corner, 1.0, 1.0);
}
)";
constexpr const char* SkyFragment = R"(
precision highp float;
precision highp sampler2D;
)" SKY_COLOUR R"(
in vec3 viewRay;
uniform vec3 skyHigh, skyLow;
uniform float stars; // 1 in a clear night
uniform sampler2D _DitherPattern;
uniform vec4 _DitherPattern_TexelSize;
out vec4 result;
vec3 NightSky(vec3 direction) // stars, and a moon that is low enough to be seen
{
    // Each cell of a grid may have a star, at a random position in it.
    vec3 grid = direction * 70.0, cell = floor(grid);
    vec3 random = fract(sin(cell * 12.9898 + cell.yzx * 78.233 + cell.zxy * 37.719) * 43758.5453);
    float size = random.x * random.y, distanceToStar = length(grid - cell - 0.3 - 0.4 * random);
    float star = smoothstep(0.22 * size + 0.06, 0.0, distanceToStar) * step(0.72, random.z);
    float moon = dot(direction, normalize(vec3(toGlow.x, 0.3 * length(toGlow.xz), toGlow.z)));
    vec3 sky = mix(skyLow, skyHigh, clamp(direction.y * 2.2, 0.0, 1.0));
    sky += star * vec3(0.8, 0.9, 1.0) * smoothstep(0.02, 0.25, direction.y);
    sky += vec3(0.9, 0.94, 1.0) * smoothstep(0.9990, 0.9993, moon); // its disc
    return sky + vec3(0.2, 0.28, 0.42) * pow(max(moon, 0.0), 60.0); // the light around it
}
void main()
{
    vec3 direction = normalize(viewRay), sky = SkyColour(direction);
    if (stars > 0.0) sky += NightSky(direction);
    vec2 tile = max(_DitherPattern_TexelSize.zw, 1.0);
    float grain = texelFetch(_DitherPattern, ivec2(mod(gl_FragCoord.xy, tile)), 0).r - 0.5; // hides steps in dark skies
    result = vec4(sky + grain / 255.0, 1.0);
}
)";

// Clouds have their own colours by day. In the evening, the sun only lights their rims, and low ones blend into the
// haze.
constexpr const char* CloudVertex = R"(
uniform mat4 toClip;
uniform vec3 eye;
out vec3 albedo, facing, viewRay;
void main()
{
    vec3 world;
    TransformVertex(world, facing);
    albedo = vertexColour.rgb;
    viewRay = world - eye;
    gl_Position = toClip * vec4(world, 1.0);
}
)";
constexpr const char* CloudFragment = SKY_COLOUR R"(
in vec3 albedo, facing, viewRay;
uniform vec3 sun;
out vec4 result;
void main()
{
    vec3 direction = normalize(viewRay), sky = SkyColour(direction);
    float rim = pow(1.0 - abs(dot(facing, direction)), 1.5), lit = max(dot(facing, toGlow), 0.0);
    vec3 evening = mix(skyColours[2] * albedo, glow, min(0.1 + 0.6 * rim + 0.4 * lit, 0.9));
    evening = mix(sky, evening, smoothstep(0.08, 0.25, direction.y));
    result = vec4(mix(evening, albedo, smoothstep(0.5, 0.8, sun.g)), 1.0);
}
)";

// The last pass over the whole picture: light from bright places spills over, with the help of a blurred copy that has
// one pixel for 16 x 16.
constexpr const char* FinishVertex = R"(
out vec2 uv;
void main()
{
    uv = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(uv * 2.0 - 1.0, 0.0, 1.0);
}
)";
constexpr const char* ShrinkFragment = R"(
precision highp float;
precision highp sampler2D;
uniform sampler2D picture;
uniform float samples, reach; // samples in a row, and how many pixels of the target they cover
in vec2 uv;
out vec4 result;
void main()
{
    vec2 stepSize = vec2(dFdx(uv.x), dFdy(uv.y)) * reach / samples;
    vec3 sum = vec3(0.0);
    for (float y = 0.5; y < samples; ++y)
        for (float x = 0.5; x < samples; ++x) sum += textureLod(picture, uv + stepSize * (vec2(x, y) - samples * 0.5), 0.0).rgb;
    result = vec4(sum / (samples * samples), 1.0);
}
)";
constexpr const char* FinishFragment = R"(
precision highp float; // mediump would be three times as slow without a graphics card
precision highp sampler2D;
uniform sampler2D picture, blurred;
in vec2 uv;
out vec4 result;
void main()
{
    vec3 colour = texelFetch(picture, ivec2(gl_FragCoord.xy), 0).rgb, halo = textureLod(blurred, uv, 0.0).rgb;
    float bright = smoothstep(0.55, 1.0, max(halo.r, max(halo.g, halo.b)));
    colour += (1.0 - colour) * halo * bright * 0.3;
    colour = mix(colour, colour * colour * (3.0 - 2.0 * colour), 0.4) * vec3(1.04, 1.03, 1.02); // more contrast
    float grey = dot(colour, vec3(0.3, 0.59, 0.11));
    float saturation = max(colour.r, max(colour.g, colour.b)) - min(colour.r, min(colour.g, colour.b)); // strong colours don't get stronger
    result = vec4(mix(vec3(grey), colour, 1.26 - 0.32 * saturation), 1.0);
}
)";
}
