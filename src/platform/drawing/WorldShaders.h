// Shader sources, which WorldPrograms.cpp puts together. If you change an input, change it there, too.
#pragma once
#include "drawing/CloudLight.h"
#include "drawing/MoonLight.h"
#include "drawing/ShadowLight.h"

namespace Platform::WorldShaders
{
// Places a corner: bones move it, wind bends it.
constexpr const char* Corner = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 paint;
layout(location = 3) in vec2 place;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
layout(location = 7) in vec4 tint;
layout(location = 8) in uint pose;
layout(location = 9) in vec4 look; // dissolves, fades, shines, since when
uniform float time;
#ifdef PLANT
uniform vec4 _Sway; // how much more than a tree it bends
#endif
#ifdef POSED
layout(location = 10) in uvec4 bones;
layout(location = 11) in vec4 weights;
uniform highp sampler2D poses;
vec4 Row(uint bone, uint row)
{
    uint at = (pose + bone) * 3u + row;
    return texelFetch(poses, ivec2(at & 1023u, at >> 10u), 0);
}
#endif
void Place(out vec3 world, out vec3 up)
{
    vec4 local = vec4(position, 1.0);
    vec3 way = normal;
#ifdef POSED
    vec4 r0 = Row(bones.x, 0u) * weights.x, r1 = Row(bones.x, 1u) * weights.x, r2 = Row(bones.x, 2u) * weights.x;
    for (int i = 1; i < 4 && weights[i] > 0.0; ++i)
        r0 += Row(bones[i], 0u) * weights[i], r1 += Row(bones[i], 1u) * weights[i], r2 += Row(bones[i], 2u) * weights[i];
    local.xyz = vec3(dot(r0, local), dot(r1, local), dot(r2, local));
    way = vec3(dot(r0.xyz, way), dot(r1.xyz, way), dot(r2.xyz, way));
#endif
    world = vec3(dot(row0, local), dot(row1, local), dot(row2, local));
    up = normalize(vec3(dot(row0.xyz, way), dot(row1.xyz, way), dot(row2.xyz, way)));
#ifdef PLANT
    float high = max(world.y - row1.w, 0.0), gust = 0.6 + 0.4 * sin(row0.w * 0.07 + time * 0.5);
    world.xz += vec2(sin(time * 1.7 + row0.w * 0.4 + row2.w * 0.3), cos(time * 1.3 + row2.w * 0.5)) * gust * min(high * 0.07 * (1.0 + _Sway.x), 0.25);
#endif
}
)";

// Light is computed at the corners, which makes no visible difference with flat triangles.
constexpr const char* Vertex = CLOUD_LIGHT MOON_LIGHT R"(
uniform mat4 toClip, toShadow;
uniform vec3 eye, toSun, sun, ambient, air, toGlow, glow, fill;
uniform vec4 fog; // start, reach, most, glow
uniform vec4 colour;
uniform float rim, glows, _Snow; // _Snow: 1 while snow lies on everything that faces up
out vec4 base;
out vec3 lit, shadowed, hazeColour;
out float haze;
out vec2 at;
#ifdef GLOWS
out vec3 toEye;
#endif
void main()
{
    vec3 world, up;
    Place(world, up);
    vec3 view = normalize(eye - world);
#ifdef GLOWS
    toEye = eye - world;
#endif
    vec4 own = paint * tint * colour;
#ifdef POSED // a tint changes the hue and keeps the brightness, or brown fur with a blue tint would be black
    const vec3 Bright = vec3(0.3, 0.6, 0.1);
    float most = max(tint.r, max(tint.g, tint.b)), strong = 1.0 - min(tint.r, min(tint.g, tint.b)) / max(most, 0.01);
    own.rgb *= clamp(dot(paint.rgb, Bright) * most / max(dot(paint.rgb * tint.rgb, Bright), 0.01), 1.0, 2.5);
    own.rgb = mix(own.rgb, tint.rgb * colour.rgb, 0.12 * strong);
#else
    own.rgb = mix(own.rgb, mix(vec3(0.68, 0.69, 0.71), vec3(0.74, 0.80, 0.89), smoothstep(0.6, 0.8, sun.g)), _Snow * (1.0 - glows) * smoothstep(0.2, 0.75, up.y) * 0.9);
#endif
#ifdef PLANT
    own.rgb = Moonlit(own.rgb, distance(world, eye));
#endif
    float edge = pow(1.0 - abs(dot(up, view)), 3.0) * rim;
    float shine = look.z <= 0.0 ? 0.0 : pow(max(dot(up, normalize(view + toSun)), 0.0), 12.0) * (look.z > 1.0 ? look.z - 0.4 : look.z);
    vec3 shade = ambient * max(0.5 + 0.5 * up.y, 0.35) + fill * max(-dot(up.xz, normalize(toSun.xz + 1e-5)), 0.0);
#ifdef POSED // people and animals stand out: they get light from the camera, and from the sky around their edges
    float dusk = 1.0 - smoothstep(0.5, 0.8, sun.g); // they need more of it at night
    shade += (ambient + sun * 0.25) * ((0.45 + 0.85 * dusk) * max(dot(up, view), 0.0));
    edge *= 1.0 + 1.2 * max(up.y, 0.0);
#endif
    vec3 embers = vec3(0.4, 0.18, 0.06) * look.x * clamp(time - look.w, 0.0, 1.0); // on bodies that dissolve
    base = vec4(mix(own.rgb * shade + sun * edge * 0.35, own.rgb, glows) + embers, own.a);
    float direct = max(1.06 * dot(up, toSun) - 0.06, 0.0); // none where light only grazes: the shadow map is too coarse there
    lit = sun * (own.rgb * direct + shine * (0.4 + 0.6 * own.rgb)) * (1.0 - glows) * CloudLight(world.xz);
    haze = (1.0 - exp(-pow(max(length(world - eye) - fog.x, 0.0) / fog.y, 1.25))) * (1.0 - glows) * fog.z;
    hazeColour = mix(air, glow, fog.w * pow(max(-dot(view, toGlow), 0.0), 4.0));
    at = place;
    gl_Position = toClip * vec4(world, 1.0);
    vec4 map = toShadow * vec4(world + up * 0.12, 1.0); // frames and beams on a wall are too thin for the shadow map
    shadowed = map.xyz * 0.5 + 0.5;
}
)";

constexpr const char* Fragment = SHADOW_LIGHT R"(
in vec4 base;
in vec3 lit, shadowed, hazeColour;
in float haze;
in vec2 at;
uniform sampler2D picture;
out vec4 result;
#ifdef GLOWS
in vec3 toEye;
uniform vec4 _Clears; // distance from the camera at which it begins to fade, or it would fill the picture; 0 = never
#endif
void main()
{
#ifdef GLOWS
    result = base;
    if (_Clears.x > 0.0) result.a *= smoothstep(0.3, 1.0, length(toEye) / _Clears.x);
#else
    result = vec4(base.rgb + lit * ShadowLight(shadowed), base.a);
#endif
#ifdef TEXTURED
    result *= texture(picture, at);
#endif
    result.rgb = mix(result.rgb, hazeColour, haze);
}
)";

// Draws only the shape of a mesh: for shadows, and for outlines in one colour.
constexpr const char* ShadowVertex = R"(
uniform mat4 toClip;
#ifdef OUTLINE
uniform vec2 aside; // offset to the side, as a share of half the picture
#endif
#ifdef FADES
flat out float seen;
#endif
void main()
{
    vec3 world, up;
    Place(world, up);
#ifdef FADES
    seen = tint.a;
#endif
#if defined(POSED) && !defined(OUTLINE)
    world += up * 0.08; // legs are too thin for the shadow map, and a character without their shadow seems to hover
#endif
    gl_Position = toClip * vec4(world, 1.0);
#ifdef OUTLINE
    float side = float(gl_InstanceID & 3) * 1.570796;
    gl_Position.xy += vec2(cos(side), sin(side)) * aside * gl_Position.w;
    gl_Position.z -= 0.001 * gl_Position.w; // or the ground would hide the outline around the feet
#endif
}
)";
constexpr const char* ShadowFragment = R"(
#ifdef OUTLINE
uniform vec4 colour;
out vec4 result;
void main() { result = colour; }
#elif defined(FADES) // in dots, because each sample of the map is a mean of several
flat in float seen;
const float Order[16] = float[16](0.0, 8.0, 2.0, 10.0, 12.0, 4.0, 14.0, 6.0, 3.0, 11.0, 1.0, 9.0, 15.0, 7.0, 13.0, 5.0);
void main()
{
    ivec2 at = ivec2(gl_FragCoord.xy) & 3;
    if (seen * 16.0 <= Order[at.y * 4 + at.x]) discard;
}
#else
void main() {}
#endif
)";

// Ghosts are white at their edges and where the body was bright. They use the nearest tenth of the depth range, in
// front of everything else.
constexpr const char* GhostVertex = R"(
uniform mat4 toClip;
uniform vec3 eye, toSun;
uniform vec4 colour;
out vec4 light;
void main()
{
    vec3 world, up;
    Place(world, up);
    float edge = 1.0 - abs(dot(up, normalize(eye - world)));
    float own = dot(paint.rgb * tint.rgb, vec3(0.3, 0.6, 0.1)) * (0.7 + 0.6 * dot(up, toSun));
    light = vec4(mix(colour.rgb, vec3(1.0), clamp(own * 0.9 + edge * edge * 0.6, 0.0, 1.0)), colour.a);
    gl_Position = toClip * vec4(world, 1.0);
    gl_Position.z = mix(-gl_Position.w, gl_Position.z, 0.1);
}
)";
constexpr const char* GhostFragment = R"(
in vec4 light;
out vec4 result;
void main() { result = light; }
)";
}
