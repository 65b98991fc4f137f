// Texts for the graphics card. Who changes an input changes it in GraphicsWorld.cpp, too.
#pragma once

namespace Platform::WorldShaders
{
constexpr const char* Version = "#version 300 es\n";

// Light is reckoned at the corners: with flat triangles nobody sees the difference.
constexpr const char* Vertex = R"(#version 300 es
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 paint;
layout(location = 3) in vec2 place;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
layout(location = 7) in vec4 tint;
uniform mat4 toClip, toShadow;
uniform vec3 eye, toSun, sun, ambient;
uniform vec2 fog; // start, reach
uniform vec4 colour;
uniform float rim, glows;
out vec4 base;
out vec3 lit, shadowed;
out float haze;
out vec2 at;
void main()
{
    vec4 local = vec4(position, 1.0);
    vec3 world = vec3(dot(row0, local), dot(row1, local), dot(row2, local));
    vec3 up = normalize(vec3(dot(row0.xyz, normal), dot(row1.xyz, normal), dot(row2.xyz, normal)));
    vec3 view = normalize(eye - world);
    vec4 own = paint * tint * colour;
    float edge = pow(1.0 - abs(dot(up, view)), 3.0) * rim;
    base = vec4(mix(own.rgb * ambient * (0.5 + 0.5 * up.y) + sun * edge * 0.35, own.rgb, glows), own.a);
    lit = own.rgb * sun * max(dot(up, toSun), 0.0) * (1.0 - glows);
    haze = (1.0 - exp(-pow(max(length(world - eye) - fog.x, 0.0) / fog.y, 1.25))) * (1.0 - glows);
    at = place;
    gl_Position = toClip * vec4(world, 1.0);
    vec4 map = toShadow * vec4(world + up * 0.06, 1.0);
    shadowed = map.xyz * 0.5 + 0.5;
}
)";

constexpr const char* Fragment = R"(
precision highp float;
in vec4 base;
in vec3 lit, shadowed;
in float haze;
in vec2 at;
uniform sampler2D picture;
uniform highp sampler2DShadow shadows;
uniform vec3 air;
uniform float dark;
out vec4 result;
void main()
{
#ifdef GLOWS
    result = base;
#else
    float light = 0.0;
    for (int i = 0; i < 4; ++i) // soft edges: four places, each a mean of four
        light += texture(shadows, shadowed + vec3(float(i & 1) - 0.5, float(i >> 1) - 0.5, 0.0) * (1.3 / 1024.0));
    vec2 side = smoothstep(0.42, 0.5, abs(shadowed.xy - 0.5)); // the map ends there
    light = mix(1.0, light * 0.25, dark * (1.0 - max(side.x, side.y)));
    result = vec4(base.rgb + lit * light, base.a);
#ifdef TEXTURED
    result *= texture(picture, at);
#endif
    result.rgb = mix(result.rgb, air, haze);
#endif
}
)";

constexpr const char* ShadowVertex = R"(#version 300 es
layout(location = 0) in vec3 position;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
uniform mat4 toClip;
void main()
{
    vec4 local = vec4(position, 1.0);
    gl_Position = toClip * vec4(dot(row0, local), dot(row1, local), dot(row2, local), 1.0);
}
)";
constexpr const char* ShadowFragment = "#version 300 es\nvoid main() {}\n";

constexpr const char* SkyVertex = R"(#version 300 es
uniform mat3 view; // right and up scaled to the edges, ahead
out vec3 way;
void main()
{
    vec2 corner = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
    way = view * vec3(corner, 1.0);
    gl_Position = vec4(corner, 1.0, 1.0);
}
)";
constexpr const char* SkyFragment = R"(#version 300 es
precision highp float;
in vec3 way;
uniform vec3 colours[5];
uniform vec3 toGlow, glow;
uniform vec2 heights; // of the lowest colour and the highest
uniform sampler2D _DitherPattern;
uniform vec4 _DitherPattern_TexelSize;
out vec4 result;
void main()
{
    vec3 look = normalize(way);
    float low = clamp(4.0 * (heights.y - look.y) / (heights.y - heights.x), 0.0, 4.0);
    vec3 air = colours[0];
    for (int i = 1; i < 5; ++i) air = mix(air, colours[i], clamp(low - float(i - 1), 0.0, 1.0));
    float near = max(dot(look, toGlow), 0.0);
    ivec2 tile = max(ivec2(_DitherPattern_TexelSize.zw), 1);
    float grain = texelFetch(_DitherPattern, ivec2(gl_FragCoord.xy) % tile, 0).r - 0.5; // against steps in dark skies
    result = vec4(air + glow * (0.25 * pow(near, 8.0) + 0.6 * pow(near, 900.0)) + grain / 255.0, 1.0);
}
)";
}
