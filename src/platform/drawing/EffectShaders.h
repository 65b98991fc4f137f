// What InstancedDraw is drawn with. An instance's values are:
//
//     values[0]    its colour; the others are for particles
//     values[1]    half its width and height, flags, its turn in radians
//     values[2]    which way it is stretched, and how much
//
// Flags are an integer's bits: 0 stretched; 1 to 3 how it faces us (0 as it is turned, 1 the camera, 2 the camera but upright,
// 3 lying, 4 two and 5 three crossed quads); 16 to 23 what its colour does to the texture (0 times, 1 plus, 2 minus, 3 plus
// less a half, 4 nothing); 24 to 31 the texture's frame. Of a draw's numbers the first is how visible it is, the second what
// its colour does, as an integer's bits.
#pragma once

namespace Platform::EffectShaders
{
constexpr const char* Vertex = R"(
layout(location = 0) in vec3 position;
layout(location = 2) in vec4 paint;
layout(location = 3) in vec4 place;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
layout(location = 7) in uvec4 first; // integers: the card would take the flags for a tiny number, and that for 0
layout(location = 8) in uvec4 second;
layout(location = 9) in uvec4 third;
uniform mat4 toClip;
uniform vec3 eye, right, up;
uniform vec4 colour, fog;
uniform vec2 frames;
uniform uvec2 numbers;
out vec4 own;
out vec4 at;
out vec3 world;
flat out uint operation;

#ifdef PARTICLE
// The quad has three faces, its z; only crossed ones show the others.
vec3 Corner(vec3 middle, uint flags, uint kind)
{
    vec2 side = position.xy * uintBitsToFloat(second.xy);
    float turn = uintBitsToFloat(second.w), size = length(vec3(row0.x, row1.x, row2.x));
    vec2 turned = vec2(side.x * cos(turn) - side.y * sin(turn), side.x * sin(turn) + side.y * cos(turn)) * size;
    if (position.z > (kind == 4u ? 1.5 : kind == 5u ? 2.5 : 0.5)) return middle;
    vec3 toEye = normalize(eye - middle), x = right, y = up;
    if (kind == 0u) x = vec3(row0.x, row1.x, row2.x) / max(size, 1e-6), y = vec3(row0.y, row1.y, row2.y) / max(size, 1e-6);
    else if (kind == 2u) y = vec3(0.0, 1.0, 0.0), x = normalize(cross(y, -toEye) + vec3(1e-5, 0.0, 0.0));
    else if (kind == 3u) x = vec3(1.0, 0.0, 0.0), y = vec3(0.0, 0.0, 1.0);
    else if (kind >= 4u)
    {
        float face = position.z * 3.14159265 / (kind == 4u ? 2.0 : 3.0);
        x = vec3(cos(face), 0.0, sin(face)), y = vec3(0.0, 1.0, 0.0);
    }
    if ((flags & 1u) != 0u)
    {
        y = uintBitsToFloat(third.xyz);
        x = normalize(cross(y, -toEye) + vec3(1e-5, 0.0, 0.0));
    }
    return middle + x * turned.x + y * turned.y;
}
#endif

void main()
{
    vec4 local = vec4(position, 1.0);
    at = place;
#ifdef PARTICLE
    uint flags = second.z, frame = flags >> 24u, columns = uint(frames.x);
    operation = flags >> 16u & 255u;
    world = Corner(vec3(row0.w, row1.w, row2.w), flags, flags >> 1u & 7u);
    at.xy = (vec2(frame % columns, frame / columns) + place.xy) / frames;
    at.zw = position.xy;
    own = uintBitsToFloat(first) * colour;
#else
    operation = numbers.y;
    world = vec3(dot(row0, local), dot(row1, local), dot(row2, local));
    own = paint * colour * uintBitsToFloat(first);
    own.a *= uintBitsToFloat(numbers.x);
#endif
    own.a *= 1.0 - (1.0 - exp(-pow(max(length(world - eye) - fog.x, 0.0) / fog.y, 1.25))) * fog.z;
    gl_Position = toClip * vec4(world, 1.0);
}
)";

constexpr const char* Fragment = R"(
in vec4 own, at;
in vec3 world;
flat in uint operation;
uniform sampler2D picture;
uniform vec3 eye;
uniform vec4 _ActorCost; // steps from the goal to who follows the path
uniform float time;
out vec4 result;
void main()
{
    vec4 shape = vec4(1.0);
#ifdef TEXTURED
    shape = texture(picture, at.xy);
#elif defined(PARTICLE)
    float away = length(at.zw); // a soft spot
    shape.a = pow(max(1.0 - away, 0.0), 1.5);
#endif
#ifdef PATH
    float left = at.z - at.y, side = abs(at.x - 0.5) * 2.0; // steps to the goal
    float arrow = fract((left - side * 1.2 + time * 2.0) / 2.0); // flows there
    shape.a = smoothstep(0.72, 0.5, side) * (0.18 + 0.82 * smoothstep(0.5, 0.56, arrow) * smoothstep(0.95, 0.89, arrow));
    shape.a *= smoothstep(_ActorCost.x + 1.0, _ActorCost.x - 1.0, left);
#endif
#ifdef SHIMMER
    shape.a = 0.35 + 0.65 * pow(0.5 + 0.5 * sin(dot(world, vec3(31.0, 43.0, 29.0)) + time * 21.0), 3.0);
#endif
    vec3 mixed = operation == 1u ? shape.rgb + own.rgb
               : operation == 2u ? shape.rgb - own.rgb
               : operation == 3u ? shape.rgb + own.rgb - 0.5
               : operation == 4u ? shape.rgb : shape.rgb * own.rgb;
    result = vec4(clamp(mixed, 0.0, 1.0), shape.a * own.a);
}
)";
}
