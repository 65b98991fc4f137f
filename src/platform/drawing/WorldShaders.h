// Shader sources, which WorldPrograms.cpp puts together. If you change an input, change it there, too.
#pragma once
#include "drawing/CloudLight.h"
#include "drawing/MoonLight.h"
#include "drawing/ShadowLight.h"

namespace Platform::WorldShaders
{
// Moves a vertex to its position in the world: by bones, by the matrix of its instance, and by the wind.
constexpr const char* TransformVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 vertexColour;
layout(location = 3) in vec2 textureCoordinates;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
layout(location = 7) in vec4 tint;
layout(location = 8) in uint firstBone;
layout(location = 9) in vec4 appearance; // MeshAppearance: isDissolving, visibility, shine, changeTime
uniform float time;
#ifdef PLANT
uniform vec4 _Sway; // x: how much more than a tree it bends
#endif
#ifdef SKINNED
layout(location = 10) in uvec4 bones;
layout(location = 11) in vec4 weights;
uniform highp sampler2D boneMatrices;
vec4 BoneRow(uint bone, uint row)
{
    uint texel = (firstBone + bone) * 3u + row;
    return texelFetch(boneMatrices, ivec2(texel & 1023u, texel >> 10u), 0);
}
#endif
void TransformVertex(out vec3 world, out vec3 worldNormal)
{
    vec4 local = vec4(position, 1.0);
    vec3 direction = normal;
#ifdef SKINNED
    vec4 r0 = BoneRow(bones.x, 0u) * weights.x, r1 = BoneRow(bones.x, 1u) * weights.x, r2 = BoneRow(bones.x, 2u) * weights.x;
    for (int i = 1; i < 4 && weights[i] > 0.0; ++i)
        r0 += BoneRow(bones[i], 0u) * weights[i], r1 += BoneRow(bones[i], 1u) * weights[i], r2 += BoneRow(bones[i], 2u) * weights[i];
    local.xyz = vec3(dot(r0, local), dot(r1, local), dot(r2, local));
    direction = vec3(dot(r0.xyz, direction), dot(r1.xyz, direction), dot(r2.xyz, direction));
#endif
    world = vec3(dot(row0, local), dot(row1, local), dot(row2, local));
    worldNormal = normalize(vec3(dot(row0.xyz, direction), dot(row1.xyz, direction), dot(row2.xyz, direction)));
#ifdef PLANT
    float height = max(world.y - row1.w, 0.0), gust = 0.6 + 0.4 * sin(row0.w * 0.07 + time * 0.5);
    world.xz += vec2(sin(time * 1.7 + row0.w * 0.4 + row2.w * 0.3), cos(time * 1.3 + row2.w * 0.5)) * gust * min(height * 0.07 * (1.0 + _Sway.x), 0.25);
#endif
}
)";

// Light is computed at the vertices, which makes no visible difference with flat triangles.
constexpr const char* Vertex = CLOUD_LIGHT MOON_LIGHT R"(
uniform mat4 toClip, toShadow;
uniform vec3 eye, toSun, sun, ambient, fogColour, toGlow, glow, fill;
uniform vec4 fog; // start, reach, maximum, glow
uniform vec4 colour;
uniform float rim, glows, _Snow; // _Snow: 1 while snow lies on everything that faces up
out vec4 base;
out vec3 lit, shadowPosition, hazeColour;
out float haze;
out vec2 uv;
#ifdef GLOWS
out vec3 toEye;
#endif
void main()
{
    vec3 world, worldNormal;
    TransformVertex(world, worldNormal);
    vec3 view = normalize(eye - world);
#ifdef GLOWS
    toEye = eye - world;
#endif

    // The colour of the surface.
    vec4 albedo = vertexColour * tint * colour;
#ifdef SKINNED // a tint changes the hue and keeps the brightness, or brown fur with a blue tint would be black
    const vec3 Luminance = vec3(0.3, 0.6, 0.1);
    float maxTint = max(tint.r, max(tint.g, tint.b)), minTint = min(tint.r, min(tint.g, tint.b));
    float brightness = dot(vertexColour.rgb, Luminance), tintedBrightness = dot(vertexColour.rgb * tint.rgb, Luminance);
    albedo.rgb *= clamp(brightness * maxTint / max(tintedBrightness, 0.01), 1.0, 2.5);
    float saturation = 1.0 - minTint / max(maxTint, 0.01);
    albedo.rgb = mix(albedo.rgb, tint.rgb * colour.rgb, 0.12 * saturation);
#else
    vec3 snow = mix(vec3(0.68, 0.69, 0.71), vec3(0.74, 0.80, 0.89), smoothstep(0.6, 0.8, sun.g)); // darker in the evening
    albedo.rgb = mix(albedo.rgb, snow, _Snow * (1.0 - glows) * smoothstep(0.2, 0.75, worldNormal.y) * 0.9);
#endif
#ifdef PLANT
    albedo.rgb = Moonlit(albedo.rgb, distance(world, eye));
#endif

    // Light that shadows don't take away: from the sky, from the other side, and around the edges.
    float edge = pow(1.0 - abs(dot(worldNormal, view)), 3.0) * rim;
    vec3 shade = ambient * max(0.5 + 0.5 * worldNormal.y, 0.35) + fill * max(-dot(worldNormal.xz, normalize(toSun.xz + 1e-5)), 0.0);
#ifdef SKINNED // people and animals stand out: they get light from the camera, and from the sky around their edges
    float dusk = 1.0 - smoothstep(0.5, 0.8, sun.g); // they need more of it at night
    shade += (ambient + sun * 0.25) * ((0.45 + 0.85 * dusk) * max(dot(worldNormal, view), 0.0));
    edge *= 1.0 + 1.2 * max(worldNormal.y, 0.0);
#endif
    vec3 embers = vec3(0.4, 0.18, 0.06) * appearance.x * clamp(time - appearance.w, 0.0, 1.0); // on bodies that dissolve
    base = vec4(mix(albedo.rgb * shade + sun * edge * 0.35, albedo.rgb, glows) + embers, albedo.a);

    // Sunlight, which shadows take away.
    float direct = max(1.06 * dot(worldNormal, toSun) - 0.06, 0.0); // none where light only grazes: the shadow map is too coarse there
    float gloss = appearance.z > 1.0 ? appearance.z - 0.4 : appearance.z; // weapons have 1 more than their material, and shine more
    float shine = gloss <= 0.0 ? 0.0 : pow(max(dot(worldNormal, normalize(view + toSun)), 0.0), 12.0) * gloss;
    lit = sun * (albedo.rgb * direct + shine * (0.4 + 0.6 * albedo.rgb)) * (1.0 - glows) * CloudLight(world.xz);

    haze = (1.0 - exp(-pow(max(length(world - eye) - fog.x, 0.0) / fog.y, 1.25))) * (1.0 - glows) * fog.z;
    hazeColour = mix(fogColour, glow, fog.w * pow(max(-dot(view, toGlow), 0.0), 4.0));
    uv = textureCoordinates;
    gl_Position = toClip * vec4(world, 1.0);
    vec4 shadowClip = toShadow * vec4(world + worldNormal * 0.12, 1.0); // frames and beams on a wall are too thin for the shadow map
    shadowPosition = shadowClip.xyz * 0.5 + 0.5;
}
)";

constexpr const char* Fragment = SHADOW_LIGHT R"(
in vec4 base; // without direct sunlight
in vec3 lit, shadowPosition, hazeColour;
in float haze;
in vec2 uv;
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
    result = vec4(base.rgb + lit * ShadowLight(shadowPosition), base.a);
#endif
#ifdef TEXTURED
    result *= texture(picture, uv);
#endif
    result.rgb = mix(result.rgb, hazeColour, haze);
}
)";

// Draws only the shape of a mesh: for shadows, and for outlines in one colour.
constexpr const char* ShadowVertex = R"(
uniform mat4 toClip;
#ifdef OUTLINE
uniform vec2 offset; // to the side, in clip space: 2 = the whole picture
#endif
#ifdef FADES
flat out float opacity;
#endif
void main()
{
    vec3 world, worldNormal;
    TransformVertex(world, worldNormal);
#ifdef FADES
    opacity = tint.a;
#endif
#if defined(SKINNED) && !defined(OUTLINE)
    world += worldNormal * 0.08; // legs are too thin for the shadow map, and a character without their shadow seems to hover
#endif
    gl_Position = toClip * vec4(world, 1.0);
#ifdef OUTLINE
    float angle = float(gl_InstanceID & 3) * 1.570796; // four copies, a quarter turn apart
    gl_Position.xy += vec2(cos(angle), sin(angle)) * offset * gl_Position.w;
    gl_Position.z -= 0.001 * gl_Position.w; // or the ground would hide the outline around the feet
#endif
}
)";
constexpr const char* ShadowFragment = R"(
#ifdef OUTLINE
uniform vec4 colour;
out vec4 result;
void main() { result = colour; }
#elif defined(FADES) // leaves out pixels; the shadow still looks smooth, because each sample of the map is a mean of several
flat in float opacity;
const float Thresholds[16] = float[16](0.0, 8.0, 2.0, 10.0, 12.0, 4.0, 14.0, 6.0, 3.0, 11.0, 1.0, 9.0, 15.0, 7.0, 13.0, 5.0);
void main()
{
    ivec2 cell = ivec2(gl_FragCoord.xy) & 3;
    if (opacity * 16.0 <= Thresholds[cell.y * 4 + cell.x]) discard;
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
    vec3 world, worldNormal;
    TransformVertex(world, worldNormal);
    float edge = 1.0 - abs(dot(worldNormal, normalize(eye - world)));
    float brightness = dot(vertexColour.rgb * tint.rgb, vec3(0.3, 0.6, 0.1)) * (0.7 + 0.6 * dot(worldNormal, toSun));
    light = vec4(mix(colour.rgb, vec3(1.0), clamp(brightness * 0.9 + edge * edge * 0.6, 0.0, 1.0)), colour.a);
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
