// Shaders for InstancedDraw. The values of an instance are:
//
//     values[0]    its colour; the other values are for particles only
//     values[1]    half its width and height, flags, its rotation in radians
//     values[2]    the direction in which it is stretched, and how much
//
// The flags are bits of an integer:
//
//     0           stretched
//     1 to 3      orientation: 0 = as its matrix says, 1 = towards the camera, 2 = the same but upright, 3 = lying,
//                 4 = two crossed quads, 5 = three
//     16 to 23    operation, what its colour does to the texture: 0 = multiplied, 1 = added, 2 = subtracted,
//                 3 = added minus a half, 4 = nothing
//     24 to 31    frame of the texture
//
// Of a draw's two numbers, the first is the opacity, the second the operation, as bits of an integer; for all but
// particles.
//
// Particles without a texture are soft spots, or the shape that the material's `_Shape` names: x is its number in
// ShapeOf, y the number of its parts.
//
// Of a PATH, the arrows that the character has passed are hidden, and those up to 2.5 steps ahead.
#pragma once

namespace Platform::EffectShaders
{
constexpr const char* Vertex = R"(
layout(location = 0) in vec3 position;
#ifdef PATH
layout(location = 1) in vec4 arrow; // x and z of its arrow's centre, and the slope along both
uniform vec4 _ActorCost;            // steps from the goal to the character on the path
#endif
layout(location = 2) in vec4 vertexColour;
layout(location = 3) in vec4 textureCoordinates;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
layout(location = 7) in uvec4 values0; // integers, because the graphics card may turn flags into 0 if it reads them as a tiny float
layout(location = 8) in uvec4 values1;
layout(location = 9) in uvec4 values2;
uniform mat4 toClip;
uniform vec3 eye, right, up;
uniform vec4 colour, fog;
uniform vec2 frames;
uniform uvec2 numbers;
out vec4 drawColour;
out vec4 uv;
out vec3 world;
flat out uint operation;

#ifdef PARTICLE
uniform float overBodies; // 1: this draw is only visible over bodies
float Size() { return length(vec3(row0.x, row1.x, row2.x)); }

// The mesh has three quads, numbered by z. Only crossed particles show more than the first.
vec3 CornerPosition(vec3 centre, uint flags, uint orientation)
{
    vec2 corner = position.xy * uintBitsToFloat(values1.xy);
    float angle = uintBitsToFloat(values1.w), size = Size();
    float near = 5.0; // units; a particle nearer than that doesn't look larger
    vec2 rotated = vec2(corner.x * cos(angle) - corner.y * sin(angle), corner.x * sin(angle) + corner.y * cos(angle));
    rotated *= size * min(distance(centre, eye) / near, 1.0);
    float quads = orientation == 4u ? 2.0 : orientation == 5u ? 3.0 : 1.0;
    if (position.z > quads - 0.5) return centre;

    vec3 toEye = normalize(eye - centre), x = right, y = up; // the axes of the quad
    if (orientation == 0u)
    {
        x = vec3(row0.x, row1.x, row2.x) / max(size, 1e-6);
        y = vec3(row0.y, row1.y, row2.y) / max(size, 1e-6);
    }
    else if (orientation == 2u)
    {
        y = vec3(0.0, 1.0, 0.0);
        x = normalize(cross(y, -toEye) + vec3(1e-5, 0.0, 0.0));
    }
    else if (orientation == 3u)
    {
        x = normalize(vec3(row0.x, 1e-6, row2.x));
        y = vec3(-x.z, 0.0, x.x);
    }
    else if (orientation >= 4u)
    {
        float faceAngle = position.z * 3.14159265 / quads;
        x = vec3(cos(faceAngle), 0.0, sin(faceAngle));
        y = vec3(0.0, 1.0, 0.0);
    }
    if ((flags & 1u) != 0u)
    {
        y = uintBitsToFloat(values2.xyz);
        x = normalize(cross(y, -toEye) + vec3(1e-5, 0.0, 0.0));
    }
    return centre + x * rotated.x + y * rotated.y;
}

// Moves the depth nearer by the particle's size, and a lower half in front of the ground that hides it, which would cut lights in two.
// Narrow ones, such as flames, stay behind bodies in front of them. Over bodies the real depth counts, because they may stand in a ring.
float NearerDepth(vec4 clip, float size, float below)
{
    if (overBodies > 0.0) return clip.z;
    vec3 toEye = eye - world;
    float eyeDistance = length(toEye), ground = min(below, size) / max(toEye.y / eyeDistance, 0.2);
    vec4 nearer = toClip * vec4(world + toEye * min(clamp(ground, min(size, 1.0), 4.5) / eyeDistance, 0.5), 1.0);
    return max(nearer.z / nearer.w, -1.0) * clip.w; // not beyond the near plane
}
#endif

void main()
{
    vec4 local = vec4(position, 1.0);
    uv = textureCoordinates;
#ifdef PARTICLE
    uint flags = values1.z, frame = flags >> 24u, columns = uint(frames.x);
    operation = flags >> 16u & 255u;
    world = CornerPosition(vec3(row0.w, row1.w, row2.w), flags, flags >> 1u & 7u);
    uv.xy = (vec2(frame % columns, frame / columns) + textureCoordinates.xy) / frames;
    uv.zw = position.xy;
    drawColour = uintBitsToFloat(values0) * colour;
    drawColour.a *= smoothstep(0.7, 2.0, distance(vec3(row0.w, row1.w, row2.w), eye) / max(uintBitsToFloat(values1.x) * Size(), 0.01)); // or it would fill the picture
#else
    operation = numbers.y;
    world = vec3(dot(row0, local), dot(row1, local), dot(row2, local));
    drawColour = vertexColour * colour * uintBitsToFloat(values0);
    drawColour.a *= uintBitsToFloat(numbers.x);
#endif
#ifdef PATH // each arrow lies on its slope: stretched away from a low camera, not larger near it, and shown completely or not at all
    vec2 offset = world.xz - arrow.xy;
    vec3 centre = vec3(arrow.x, world.y - dot(offset, arrow.zw), arrow.y), toEye = eye - centre;
    vec2 ahead = normalize(toEye.xz + 1e-5);
    offset += ahead * dot(offset, ahead) * (clamp(0.4 * length(toEye) / max(toEye.y, 0.1), 1.0, 2.0) - 1.0);
    offset *= min(length(toEye) / 12.0, 1.0);
    world = centre + vec3(offset.x, dot(offset, arrow.zw), offset.y);
    drawColour.a *= step(textureCoordinates.z + 2.5, _ActorCost.x) * smoothstep(5.0, 7.0, distance(centre, eye));
#endif
    drawColour.a *= 1.0 - (1.0 - exp(-pow(max(length(world - eye) - fog.x, 0.0) / fog.y, 1.25))) * fog.z;
    gl_Position = toClip * vec4(world, 1.0);
#ifdef PARTICLE
    gl_Position.z = NearerDepth(gl_Position, uintBitsToFloat(values1.x) * Size(), row1.w - world.y);
#endif
#ifdef PATH // distant ground is coarser: the path is drawn in front of it anyway, but below all feet near the camera
    float eyeDistance = length(eye - world);
    vec4 nearer = toClip * vec4(mix(world, eye, 0.03 * smoothstep(15.0, 60.0, eyeDistance) + min(0.1 / eyeDistance, 0.5)), 1.0);
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
#endif
}
)";

// Shapes of light in a square from -1 to 1. Each function returns how dense and how white the shape is at the position
// p, whose distance from the centre is r. For lying shapes, ahead is -y.
constexpr const char* LightShapes = R"(
uniform float time;
#ifdef PARTICLE
uniform vec4 _Shape;

float Line(float offset, float width) { return exp(-offset * offset / (width * width)); } // light beside a thin line

vec2 Ring(float r)
{
    float edge = Line(r - 0.86, 0.05);
    return vec2(edge + 0.6 * smoothstep(0.3, 0.86, r) * smoothstep(1.0, 0.86, r), edge * 0.8);
}

vec2 Mark(vec2 p, float r, float parts) // a ring with gaps
{
    float edge = Line(r - 0.86, 0.06) * smoothstep(-0.75, -0.55, cos(atan(p.y, p.x) * parts));
    return vec2(edge * 1.3 + 0.25 * smoothstep(0.45, 0.86, r) * smoothstep(1.0, 0.86, r), edge * edge * 0.5);
}

vec2 Sweep(vec2 p, float r) // the path of a blade, brightest at its front
{
    float s = atan(p.x, -p.y) / 2.8 + 0.5, inner = mix(0.88, 0.4, s);
    float band = smoothstep(inner, 0.9, r) * smoothstep(1.0, 0.92, r) * smoothstep(0.0, 0.7, s) * smoothstep(1.0, 0.94, s);
    return vec2(band * 1.3, band * smoothstep(0.75, 0.93, r) * s);
}

vec2 Pillar(vec2 p) // of light, with rays
{
    float height = smoothstep(1.0, -0.7, p.y) * smoothstep(-1.0, -0.9, p.y), rays = 0.75 + 0.25 * sin(p.x * 19.0 + time * 3.0) * sin(p.x * 7.0);
    return vec2(smoothstep(1.0, 0.1, abs(p.x)) * rays, Line(p.x, 0.25) * 0.8) * height;
}

vec2 Star(vec2 p, float r, float rays) // every second ray is shorter
{
    float part = 6.2831853 / rays, turn = atan(p.y, p.x) + 6.2831853 + part * 0.5, index = floor(turn / part);
    float reach = mod(index, 2.0) < 0.5 ? 1.0 : 0.6, left = max(reach - r, 0.0) / reach;
    float ray = Line(r * sin(mod(turn, part) - part * 0.5), 0.09 * left + 0.001) * left, middle = exp(-r * r * 16.0);
    return vec2(ray * 1.5 + middle * 1.2 + 0.35 * max(1.0 - r, 0.0), middle * 1.1 + ray * 0.7);
}

float Sides(float a, float r, float corners, float reach) // the outline of a regular polygon
{
    float part = 6.2831853 / corners;
    return Line(r * cos(mod(a, part) - part * 0.5) - reach * cos(part * 0.5), 0.035);
}

vec2 Seal(vec2 p, float r, float corners) // two polygons within two rings
{
    float a = atan(p.y, p.x) + 6.2831853;
    float lines = (Sides(a, r, corners, 0.8) + Sides(a + 3.1415927 / corners, r, corners, 0.8)) * step(r, 0.82);
    lines = min(lines + Line(r - 0.92, 0.045) + 0.7 * Line(r - 0.78, 0.03), 1.0);
    return vec2(lines + 0.35 * smoothstep(0.2, 0.9, r) * smoothstep(1.0, 0.92, r), lines * 0.55);
}

vec2 Flame(vec2 p) // pointed, bright inside, and without an edge at its foot
{
    float height = p.y * 0.5 + 0.5, side = p.x + 0.3 * sin(height * 6.0 + time * 9.0) * height, width = 1.4 * sqrt(height) * (1.0 - height);
    float body = smoothstep(width, width * 0.3, abs(side)) * smoothstep(0.02, 0.5, height);
    return vec2(body, smoothstep(width * 0.5, 0.0, abs(side)) * smoothstep(0.8, 0.3, height) * 0.55);
}

vec2 Cuts(vec2 p, float count) // side by side, each thin at its ends
{
    float width = 0.2 * (1.0 - p.x * p.x) / sqrt(count), offset = 9.0;
    for (float i = 0.0; i < count; ++i) offset = min(offset, abs(p.y + 0.25 * p.x * p.x - 0.1 - (i - (count - 1.0) * 0.5) * 0.42));
    float fades = smoothstep(-1.0, 0.0, p.x);
    return vec2(smoothstep(width, width * 0.3, offset), smoothstep(width * 0.7, 0.0, offset)) * fades;
}

float Jag(float i) // offset of a corner of the lightning, new 18 times a second
{
    return fract(sin(i * 91.7 + floor(time * 18.0) * 7.3) * 4375.5) - 0.5;
}
vec2 Bolt(vec2 p) // a flash of lightning
{
    float y = p.y * 4.0, offset = abs(p.x - mix(Jag(floor(y)), Jag(floor(y) + 1.0), fract(y)) * 0.9), ends = smoothstep(1.0, 0.93, p.y);
    return vec2(Line(offset, 0.12) + 0.45 * Line(offset, 0.4) * smoothstep(1.0, 0.6, abs(p.x)), Line(offset, 0.09)) * ends;
}

vec2 Whirl(vec2 p, float r, float arms) // a spiral
{
    float wave = cos(atan(p.y, p.x) * arms - r * 7.0), band = smoothstep(0.15, 0.6, r) * smoothstep(1.0, 0.85, r);
    return vec2(smoothstep(-0.1, 1.0, wave), smoothstep(0.75, 1.0, wave) * 0.8) * band;
}

vec2 Halo(vec2 p, float r) // around a blade, which stays visible in the middle
{
    return vec2(smoothstep(1.0, 0.45, r) * mix(0.1, 1.0, smoothstep(0.15, 0.5, abs(p.x))), 0.0);
}

vec2 ShapeOf(int number, vec2 p, float r, float parts)
{
    if (number == 1) return Ring(r);
    if (number == 2) return Sweep(p, r);
    if (number == 3) return Pillar(p);
    if (number == 4) return Star(p, r, parts);
    if (number == 5) return Seal(p, r, parts);
    if (number == 6) return Cuts(p, parts);
    if (number == 7) return Bolt(p);
    if (number == 8) return Whirl(p, r, parts);
    if (number == 9) return Flame(p);
    if (number == 10) return Mark(p, r, parts);
    if (number == 11) return Halo(p, r);
    return vec2(pow(max(1.0 - r, 0.0), 1.5), 0.0); // a soft spot
}

vec2 Shape(vec2 p)
{
    p = clamp(p, -0.999, 0.999); // at the very edge, shapes of no width would shine
    return clamp(ShapeOf(int(_Shape.x), p, length(p), _Shape.y), 0.0, 1.0);
}
#endif
)";

constexpr const char* Fragment = R"(
in vec4 drawColour, uv;
in vec3 world;
flat in uint operation;
uniform sampler2D picture;
uniform vec3 eye;
out vec4 result;
vec3 Combine(vec3 shape, vec3 colour)
{
    if (operation == 1u) return shape + colour;
    if (operation == 2u) return shape - colour;
    if (operation == 3u) return shape + colour - 0.5;
    if (operation == 4u) return shape;
    return shape * colour;
}
void main()
{
    vec4 shape = vec4(1.0);
#ifdef TEXTURED
    shape = texture(picture, uv.xy);
#elif defined(PARTICLE)
    vec2 light = Shape(uv.zw);
    shape.a = light.x;
#endif
#ifdef PATH
    float side = abs(uv.x - 0.5) * 2.0, bent = uv.y + side * 0.5; // the arrow's arms sweep back
    float gold = smoothstep(0.86, 0.8, side) * smoothstep(0.56, 0.59, bent) * smoothstep(0.92, 0.89, bent);
    shape.a = smoothstep(1.0, 0.96, side) * smoothstep(0.47, 0.5, bent) * smoothstep(1.0, 0.98, bent);
    vec3 light = shape.rgb * (1.2 + 0.12 * cos(uv.z * 0.3 + time * 3.0)); // waves of light run to the goal, brighter than wheat
    shape.rgb = mix(vec3(0.25, 0.13, 0.07), light, gold);                  // the dark edge makes it visible on snow and sand
#endif
#ifdef SHIMMER
    shape.a = 0.35 + 0.65 * pow(0.5 + 0.5 * sin(dot(world, vec3(31.0, 43.0, 29.0)) + time * 21.0), 3.0);
#endif
    vec3 mixed = Combine(shape.rgb, drawColour.rgb);
#if defined(PARTICLE) && !defined(TEXTURED)
    mixed = mix(mixed, vec3(1.0), light.y);
#endif
    result = vec4(clamp(mixed, 0.0, 1.0), shape.a * drawColour.a);
}
)";
}
