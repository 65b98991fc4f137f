// Objects in old halls. The wall behind those that belong to one is at z = 0.
#include "BuildingBuilder.h"
#include "LandShapes.h"
#include <glm/common.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
const Colour Iron = Colour::Hex(0x4A4A56), Steel = Colour::Hex(0xC2C6D2), Bone = Colour::Hex(0xE0D8C0),
             Wax = Colour::Hex(0xF0E6CC);

// Adds a sword with its point at `tip`. The guard of a lying sword is flat on the surface below it.
void AddSword(BuildingBuilder& builder, glm::vec3 tip, glm::vec3 hilt, float size = 1)
{
    const glm::vec3 direction = glm::normalize(hilt - tip),
                    upward = std::abs(direction.y) < 0.5f ? glm::vec3(0, 1, 0) : glm::vec3(0.1f, 0.2f, 1),
                    side = glm::normalize(glm::cross(direction, upward)) * size, guard = tip + (hilt - tip) * 0.8f;
    Pipe(builder.mesh, guard, tip, 0.09f * size, 0.02f, Steel, Lighter(Steel, 0.4f), 3);
    if (builder.isFar) return;
    Beam(builder.mesh, guard - side * 0.32f, guard + side * 0.32f, glm::vec2(0.09f) * size, builder.style.trim);
    Beam(builder.mesh, guard, hilt, glm::vec2(0.07f) * size, builder.style.wood);
}

void AddShield(BuildingBuilder& builder, glm::vec3 centre, glm::vec3 front, float radius, Colour colour)
{
    const glm::vec3 outward = glm::normalize(front);
    Pipe(builder.mesh, centre - outward * 0.05f, centre + outward * 0.05f, radius, radius * 0.92f,
         Darker(builder.style.trim, 0.2f), builder.style.trim, 7);
    Pipe(builder.mesh, centre + outward * 0.05f, centre + outward * 0.2f, radius * 0.92f, 0.01f, colour,
         Lighter(colour, 0.3f), 7);
}

void AddCandle(BuildingBuilder& builder, glm::vec3 foot, float height)
{
    Block(builder.mesh, foot, {0.1f, height, 0.1f}, Darker(Wax, 0.2f), Wax);
    for (const float degrees : {0.0f, 90.0f})
        builder.At(foot + glm::vec3(0, height + 0.14f, 0), degrees,
                   [&] { builder.LitPane({0, 0, 0}, {0.11f, 0.28f}, 0, Colour::Hex(0xFFDC88)); });
}

// Adds the stone figure of a dead warrior: on the back, the head towards -x, both hands on a sword.
void AddSleeper(BuildingBuilder& builder, float bedHeight, Colour stone)
{
    const Colour shade = Darker(stone, 0.3f);
    const auto pointAt = [&](float x, float y, float z) { return glm::vec3(x, bedHeight + y, z); };
    Pipe(builder.mesh, pointAt(-0.62f, 0, 0), pointAt(1.2f, 0, 0), 0.42f, 0.3f, stone, shade, 6);
    Pipe(builder.mesh, pointAt(-0.62f, 0, 0), pointAt(-0.82f, 0, 0), 0.42f, 0.16f, stone, shade, 6);
    AddLumps(builder.mesh, std::array{Lump{pointAt(-0.98f, 0.27f, 0), {0.27f, 0.23f, 0.2f}, 0}}, {shade, stone},
             builder.random);
    Block(builder.mesh, pointAt(-1.08f, 0, 0), {0.56f, 0.14f, 0.8f}, shade, stone, {.taper = 0.85f}); // a pillow
    AddSword(builder, pointAt(1.15f, 0.36f, 0), pointAt(-0.5f, 0.47f, 0), 1.1f);
    if (builder.isFar) return;
    Block(builder.mesh, pointAt(1.26f, 0, 0), {0.2f, 0.5f, 0.44f}, shade, stone, {.taper = 0.8f}); // the feet
    for (const float side : {-1.0f, 1.0f})
        Pipe(builder.mesh, pointAt(-0.5f, 0.2f, side * 0.42f), pointAt(-0.28f, 0.47f, side * 0.06f), 0.13f, 0.09f,
             shade, stone, 4, Closed);
}

// Returns a point on the outline of a pointed arch: its left foot for 0, its point for 0.5, its right foot for 1.
glm::vec3 OnArch(float share, float width, float foot, float height)
{
    const float side = share < 0.5f ? -1 : 1, up = 1 - std::abs(share - 0.5f) * 2;
    return {side * width / 2 * std::cos(up * 1.5707f), foot + (height - foot) * std::pow(std::sin(up * 1.5707f), 1.25f),
            0};
}
}

// `carpet long=12 wide=5`: a worn runner; pieces meet without a gap.
void AddCarpet(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float length = description.Number("long", 12), halfWidth = description.Number("wide", 5) / 2,
                borderStart = halfWidth * 0.8f, step = 3;
    const Colour cloth = builder.style.cloth, trim = builder.style.trim;
    const auto addQuad = [&](glm::vec2 a, glm::vec2 b, glm::vec2 c, glm::vec2 d, Colour colour, float y) {
        builder.mesh.Quad({a.x, y, a.y}, {b.x, y, b.y}, {c.x, y, c.y}, {d.x, y, d.y}, colour, FacingUp);
    };
    for (float x = -length / 2; x < length / 2 - 0.1f; x += step)
    {
        const float end = std::min(x + step, length / 2), middle = (x + end) / 2;
        addQuad({x, -borderStart}, {end, -borderStart}, {end, borderStart}, {x, borderStart},
                builder.Varied(cloth, 0.22f), 0.06f);
        for (const float side : {-1.0f, 1.0f})
            addQuad({x, side * borderStart}, {end, side * borderStart}, {end, side * halfWidth}, {x, side * halfWidth},
                    Darker(trim, builder.random(0.05f, 0.4f)), 0.06f);
        if (builder.isFar || builder.random() < 0.15f) continue; // worn away
        addQuad({middle - 1.1f, 0}, {middle, -borderStart * 0.6f}, {middle + 1.1f, 0}, {middle, borderStart * 0.6f},
                Darker(trim, builder.random(0.1f, 0.45f)), 0.075f);
        addQuad({middle - 0.6f, 0}, {middle, -borderStart * 0.34f}, {middle + 0.6f, 0}, {middle, borderStart * 0.34f},
                builder.style.secondCloth, 0.09f);
    }
}

namespace
{
// Adds a niche in the wall behind a statue.
void AddNiche(BuildingBuilder& builder, float size)
{
    const Colour stone = builder.style.stone;
    const auto wallPoint = [size](float x, float y, float z) { return glm::vec3(x, y, z - 1.1f) * size; };
    const Colour frame = Lighter(stone, 0.08f);
    const int pieces = builder.isFar ? 4 : 8;
    const auto archPoint = [&](int i) {
        return OnArch(float(i) / float(pieces), 3.5f * size, 4.2f * size, 7.2f * size) - glm::vec3(0, 0, 0.25f);
    };
    builder.mesh.Quad(wallPoint(-1.7f, 0, 0.95f), wallPoint(1.7f, 0, 0.95f), wallPoint(1.5f, 5.6f, 0.95f),
                      wallPoint(-1.5f, 5.6f, 0.95f), Darker(stone, 0.75f), Darker(stone, 0.6f), {0, 3, 9});
    for (const float x : {-1.75f, 1.75f})
        Block(builder.mesh, {x * size, -0.5f, -0.3f}, glm::vec3(0.5f, 4.8f, 0.7f) * size, Darker(stone, 0.4f), frame);
    for (int i = 0; i < pieces; ++i)
        Beam(builder.mesh, archPoint(i), archPoint(i + 1), glm::vec2(0.6f, 0.45f) * size, builder.Varied(frame, 0.12f));
}
}

// `statue high=6`: a warrior on a plinth. niche: stands in one; colour: of the light on the sword
void AddStatue(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float size = description.Number("high", 6) / 6;
    const Colour stone = builder.style.stone, shine = description.Colour("colour", 0xF0A050);
    const int sides = builder.isFar ? 5 : 8;
    const auto pointAt = [&](float x, float y, float z) { return glm::vec3(x, y, z - 1.1f) * size; };
    Block(builder.mesh, pointAt(0, -0.5f, 0), glm::vec3(2.4f, 0.9f, 2.1f) * size, Darker(stone, 0.45f),
          Darker(stone, 0.15f));
    Block(builder.mesh, pointAt(0, 0.4f, 0), glm::vec3(1.8f, 0.8f, 1.6f) * size, Darker(stone, 0.25f), stone,
          {.taper = 0.92f});
    const auto ring = [&](float y, float z, float radius, float darkness) {
        return Ring{pointAt(0, y, z), radius * size, Darker(stone, darkness)};
    };
    const glm::mat4 before = builder.mesh.Transform;
    builder.mesh.Transform =
        // wider than deep
        glm::scale(glm::translate(before, {0, 0, -1.1f * size}), {1.2f, 1, 0.72f}) *
        glm::translate(glm::mat4(1), {0, 0, 1.1f * size});
    Column(builder.mesh,
           {ring(1.2f, 0, 0.9f, 0.4f), ring(2.4f, 0, 0.6f, 0.12f), ring(3.3f, 0, 0.46f, 0.08f),
            ring(4.35f, 0, 0.74f, 0), ring(4.8f, 0, 0.28f, 0.1f)},
           sides, {.variation = 0.3f});
    builder.mesh.Transform = before;
    Column(builder.mesh,
           {ring(4.6f, 0, 0.36f, 0.3f), ring(5.1f, -0.05f, 0.4f, 0), ring(5.5f, 0, 0.34f, 0),
            ring(5.95f, 0.12f, 0.01f, 0)},
           sides - 1); // a hood
    if (!builder.isFar)
    {
        builder.mesh.Quad(pointAt(-0.15f, 5.12f, -0.415f), pointAt(0.15f, 5.12f, -0.415f),
                          pointAt(0.1f, 5.47f, -0.325f), pointAt(-0.1f, 5.47f, -0.325f), Darker(stone, 0.85f),
                          Darker(stone, 0.7f), pointAt(0, 5.2f, 0));
        for (const float side : {-1.0f, 1.0f})
        {
            Pipe(builder.mesh, pointAt(side * 0.6f, 4.3f, 0), pointAt(side * 0.72f, 3.45f, -0.35f), 0.22f * size,
                 0.2f * size, stone, Darker(stone, 0.1f), 5);
            Pipe(builder.mesh, pointAt(side * 0.72f, 3.5f, -0.35f), pointAt(side * 0.06f, 3.5f, -0.85f), 0.24f * size,
                 0.13f * size, stone, Lighter(stone, 0.1f), 5, Closed);
        }
    }
    AddSword(builder, pointAt(0, 1.25f, -0.78f), pointAt(0, 4.0f, -0.88f), size * 1.8f);
    builder.GlowingLine(pointAt(-0.02f, 1.5f, -0.822f), pointAt(-0.07f, 3.2f, -0.98f), 0.07f * size,
                        uint32_t(shine.r) << 16 | uint32_t(shine.g) << 8 | shine.b);
    if (description.Has("niche")) AddNiche(builder, size);
}

namespace
{
// A pointed window of coloured glass in a wall, and its light on the floor.
class GlassWindow
{
public:
    GlassWindow(BuildingBuilder& builder, const ShapeDescription& description)
        : _builder(builder), _height(description.Number("high", 6)), _width(_height * 0.42f),
          _archFoot(Sill + _height * 0.6f), _top(Sill + _height),
          _glass{description.Colour("colour", 0xE8A040), description.Colour("second", 0x8E3038),
                 Lighter(description.Colour("colour", 0xE8A040), 0.5f)},
          _archPieces(builder.isFar ? 4 : 8)
    {
    }

    void AddFrame()
    {
        const Colour stone = Lighter(_builder.style.stone, 0.1f);
        for (int i = 0; i < _archPieces; ++i)
            Beam(_builder.mesh, ArchPoint(i, 1.12f), ArchPoint(i + 1, 1.12f), {0.4f, 0.35f},
                 _builder.Varied(stone, 0.1f));
        for (const float x : {-0.56f, 0.56f})
            Beam(_builder.mesh, {x * _width, Sill, -0.1f}, {x * _width, _archFoot, -0.1f}, {0.35f, 0.4f}, stone);
        Block(_builder.mesh, {0, Sill - 0.4f, -0.2f}, {_width * 1.35f, 0.4f, 0.7f}, Darker(stone, 0.3f), stone);
        if (_builder.isFar) return;
        Beam(_builder.mesh, {0, Sill, -0.14f}, {0, _top, -0.14f}, {0.1f, 0.1f}, Iron);
        for (const float share : {0.33f, 0.66f, 1.0f})
        {
            const float y = std::lerp(Sill, _archFoot, share);
            Beam(_builder.mesh, {-_width / 2, y, -0.14f}, {_width / 2, y, -0.14f}, {0.08f, 0.08f}, Iron);
        }
    }

    // Adds two columns of panes, each of four triangles, and those of the arch.
    void AddPanes(LowPoly& mesh)
    {
        const auto randomGlass = [&](size_t i) { return Darker(_glass[i % 3], _builder.random(0.05f, 0.4f)); };
        const int rows = _builder.isFar ? 1 : 4;
        for (int row = 0; row < rows; ++row)
            for (const float side : {-1.0f, 1.0f})
            {
                const float low = std::lerp(Sill, _archFoot, float(row) / float(rows)),
                            high = std::lerp(Sill, _archFoot, float(row + 1) / float(rows)), x = side * _width / 2;
                const glm::vec3 corners[] = {{0, low, -0.1f}, {x, low, -0.1f}, {x, high, -0.1f}, {0, high, -0.1f}},
                                centre(x / 2, (low + high) / 2, -0.1f);
                for (size_t i = 0; i < 4 && !_builder.isFar; ++i)
                    mesh.Triangle(corners[i], corners[(i + 1) % 4], centre, randomGlass(i + size_t(row)), FacingFront);
                if (_builder.isFar)
                    mesh.Quad(corners[0], corners[1], corners[2], corners[3], _glass[1], _glass[0], FacingFront);
            }
        for (int i = 0; i < _archPieces; ++i)
            mesh.Triangle(ArchPoint(i, 1), ArchPoint(i + 1, 1), {0, _archFoot, -0.1f}, randomGlass(size_t(i)),
                          FacingFront);
    }

    void AddLightOnFloor(LowPoly& mesh)
    {
        const float near = -1.2f, far = -2 - _height * 1.25f; // z
        const int rows = _builder.isFar ? 1 : 3;
        for (const float side : {-1.0f, 1.0f})
        {
            const float inner = side * 0.12f, outer = side * _width * 0.62f, farOuter = side * _width * 1.05f; // x
            for (int i = 0; i < rows; ++i)
            {
                const float start = _builder.isFar ? 0 : float(i) / 3 + 0.02f,
                            end = _builder.isFar ? 1 : float(i + 1) / 3 - 0.03f;
                const auto pointAt = [&](float nearX, float farX, float share) {
                    return glm::vec3(std::lerp(nearX, farX, share), 0.1f, std::lerp(near, far, share));
                };
                const Colour light = _glass[size_t(i + (side > 0)) % 2];
                mesh.Quad(pointAt(inner, inner, start), pointAt(outer, farOuter, start), pointAt(outer, farOuter, end),
                          pointAt(inner, inner, end), WithAlpha(light, uint8_t(105 - int(start * 60))),
                          WithAlpha(light, uint8_t(105 - int(end * 80))), FacingUp);
            }
            if (!_builder.isFar) // the light in the air
                mesh.Quad({0, _top, -0.2f}, {0, 0.1f, far}, {farOuter, 0.1f, far},
                          {side * _width / 2, _archFoot, -0.2f}, WithAlpha(_glass[0], 15), WithAlpha(_glass[0], 0),
                          FacingFront);
        }
    }

private:
    static constexpr float Sill = 1.5f; // its height

    glm::vec3 ArchPoint(int i, float size) const
    {
        return OnArch(float(i) / float(_archPieces), _width * size, _archFoot, _top + (size - 1) * 2) -
               glm::vec3(0, 0, 0.1f);
    }

    BuildingBuilder& _builder;
    const float _height, _width, _archFoot, _top;
    const Colour _glass[3];
    const int _archPieces;
};
}

// `window high=6 colour=#E8A040 second=#8E3038`: coloured glass in a wall, and its light on the floor
void AddWindow(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    GlassWindow window(builder, description);
    window.AddFrame();
    model.BeginPart("LightOfGlass", {0, 0, 0});
    window.AddPanes(model[ModelBuilder::Unlit]);
    window.AddLightOnFloor(model[ModelBuilder::Additive]);
}

// `tapestry high=4 wide=2.6`: on a wall, with a ragged hem
void AddTapestry(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float height = description.Number("high", 4), halfWidth = description.Number("wide", 2.6f) / 2,
                hem = height * 0.2f, z = -0.16f;
    const Colour cloth = builder.style.cloth, trim = builder.style.trim;
    Beam(builder.mesh, {-halfWidth - 0.3f, height, z}, {halfWidth + 0.3f, height, z}, {0.12f, 0.12f}, trim);
    for (int i = 0; i < 3; ++i) // three lengths, the middle one brighter
    {
        const float from = std::lerp(-halfWidth, halfWidth, float(i) / 3),
                    to = std::lerp(-halfWidth, halfWidth, float(i + 1) / 3);
        const Colour tint = i == 1 ? cloth : Darker(cloth, 0.35f);
        builder.mesh.Quad({from, height, z}, {to, height, z}, {to, hem + builder.random(-0.3f, 0.3f), z - 0.1f},
                          {from, hem + builder.random(-0.3f, 0.3f), z - 0.1f}, tint, Darker(tint, 0.35f),
                          {0, height / 2, 9});
    }
    if (builder.isFar) return;
    const glm::vec3 starCentre(0, height * 0.64f, z - 0.14f), x(halfWidth * 0.85f, 0, 0), y(0, halfWidth * 1.1f, 0),
        inFront(0, 0, -0.04f);
    const auto addRay = [&](glm::vec3 position, glm::vec3 tip, glm::vec3 side, Colour tint) {
        builder.mesh.Quad(position - tip, position - side, position + tip, position + side, tint, {0, starCentre.y, 9});
    };
    // a star of four rays
    addRay(starCentre, x, y * 0.17f, builder.style.secondCloth);
    addRay(starCentre + inFront, y, x * 0.22f, trim);
}

// `cage high=6.5`: hangs from a beam in the wall, above the players, with a skeleton in it
void AddCage(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float height = description.Number("high", 6.5f), z = -2.3f, top = height - builder.random(0.8f, 1.5f),
                low = top - 2.1f;
    const Colour rust = Mix(Iron, Colour::Hex(0x8A5A3A), 0.45f);
    Beam(builder.mesh, {0, height, 0}, {0, height, z - 0.4f}, {0.2f, 0.24f}, builder.style.wood, Closed);
    Beam(builder.mesh, {0, height - 1.6f, 0}, {0, height, z * 0.6f}, {0.16f, 0.16f}, builder.style.wood);
    Beam(builder.mesh, {0, top, z}, {0, height, z}, {0.06f, 0.06f}, Lighter(Iron, 0.25f));
    const int bars = builder.isFar ? 4 : 7;
    const glm::vec3 axis(0, 0, z);
    Column(
        builder.mesh,
        {{axis + glm::vec3(0, low - 0.12f, 0), 0.3f, Darker(rust, 0.3f)}, {axis + glm::vec3(0, low, 0), 0.75f, rust}},
        bars, {.isClosed = true});
    for (int i = 0; i < bars; ++i)
    {
        const auto barPoint = [&](float y, float radius) {
            return axis + OnCircle(float(i) / float(bars) * FullTurn, radius, y);
        };
        Beam(builder.mesh, barPoint(low, 0.7f), barPoint(top - 0.5f, 0.7f), {0.07f, 0.07f}, rust);
        if (!builder.isFar)
            Beam(builder.mesh, barPoint(top - 0.5f, 0.7f), axis + glm::vec3(0, top, 0), {0.07f, 0.07f}, rust);
    }
    if (builder.isFar) return;
    AddLumps(builder.mesh, std::array{Lump{axis + glm::vec3(0.2f, low + 1.0f, -0.1f), glm::vec3(0.22f)}},
             {Darker(Bone, 0.2f), Bone}, builder.random);
    for (int i = 0; i < 3; ++i)
        Beam(builder.mesh, axis + glm::vec3(-0.25f, low + 0.3f + 0.18f * float(i), -0.2f),
             axis + glm::vec3(0.4f, low + 0.34f + 0.18f * float(i), 0), {0.06f, 0.06f}, Bone);
    // An arm hangs out of it.
    Beam(builder.mesh, axis + glm::vec3(0.35f, low, 0.1f), axis + glm::vec3(0.6f, low - 0.8f, -0.5f), {0.08f, 0.08f},
         Bone);
}

// `spoils`: a heap with weapons and shields of earlier visitors
void AddSpoils(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const Colour dust = Darker(builder.style.stone, 0.35f);
    const Lump heap{{0, -0.1f, 0}, {1.7f, 0.75f, 1.3f}, 0.2f};
    AddLumps(builder.mesh, std::array{heap}, {Darker(dust, 0.3f), Lighter(dust, 0.1f), 0.2f}, builder.random, -0.2f);
    for (int i = 0; i < (builder.isFar ? 3 : 5); ++i)
    {
        const float angle = float(i) * GoldenAngle + builder.random(), distance = builder.random(0.1f, 0.55f);
        const glm::vec3 foot = OnCircle(angle, distance) * heap.radii; // on its surface
        AddSword(builder, foot,
                 foot + OnCircle(angle + builder.random(-1, 1), builder.random(0.1f, 0.7f), builder.random(1.5f, 2.1f)),
                 1.25f);
    }
    const Colour paints[] = {builder.style.cloth, builder.style.secondCloth, Steel};
    for (size_t i = 0; i < (builder.isFar ? 1u : 3u); ++i)
    {
        // The shields lie on the side of the heap, which is a stretched ball, with their lower rims on the ground.
        const glm::vec3 outward = OnCircle(float(i) * 2.1f + builder.random(), 0.8f, 0.6f);
        AddShield(builder, heap.centre + outward * heap.radii * 0.84f, outward / heap.radii,
                  builder.random(0.5f, 0.68f), paints[i]);
    }
    if (builder.isFar) return;
    for (const float angle : {1.55f, 3.65f}) // helmets, between the shields
    {
        const glm::vec3 position = OnCircle(angle, 1.9f, 0);
        Column(builder.mesh,
               {{position, 0.25f, Iron},
                {position + glm::vec3(0, 0.25f, 0), 0.24f, Steel},
                {position + glm::vec3(0.05f, 0.5f, 0), 0.01f, builder.style.trim}},
               6);
    }
}

// `feast long=6`: a table that was left in a hurry, with burning candles
void AddFeast(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float halfLength = description.Number("long", 6) / 2;
    const Colour wood = Lighter(builder.style.wood, 0.15f);
    Block(builder.mesh, {0, 0.92f, 0}, {halfLength * 2, 0.14f, 1.5f}, Darker(wood, 0.3f), wood);
    Block(builder.mesh, {0, 1.05f, 0}, {halfLength * 2 - 0.5f, 0.03f, 0.7f}, builder.style.cloth, builder.style.cloth);
    for (const float side : {-1.0f, 1.0f})
    {
        Block(builder.mesh, {side * halfLength * 0.75f, -0.2f, 0}, {0.25f, 1.15f, 1.1f}, Darker(wood, 0.5f),
              Darker(wood, 0.2f));
        Block(builder.mesh, {0, 0.45f, side * 1.25f}, {halfLength * 1.8f, 0.1f, 0.4f}, Darker(wood, 0.3f), wood,
              {.rotation = side > 0 ? 0 : builder.random(-0.12f, 0.12f)});
        for (const float x : {-halfLength * 0.7f, halfLength * 0.7f})
            Block(builder.mesh, {x, -0.2f, side * 1.25f}, {0.15f, 0.65f, 0.3f}, Darker(wood, 0.5f), wood);
    }
    if (builder.isFar) return;
    for (int i = 0; i < 3; ++i)
        AddCandle(
            builder,
            {(float(i) - 1) * halfLength * 0.62f + builder.random(-0.2f, 0.2f), 1.08f, builder.random(-0.15f, 0.15f)},
            builder.random(0.25f, 0.5f));
    for (int i = 0; i < 6; ++i)
    {
        const glm::vec3 position((float(i) - 2.5f) * halfLength * 0.33f, 1.06f, i & 1 ? 0.5f : -0.5f);
        Column(builder.mesh,
               {{position, 0.1f, Darker(builder.style.trim, 0.2f)},
                {position + glm::vec3(0, i % 3 ? 0.06f : 0.3f, 0), i % 3 ? 0.24f : 0.13f, builder.style.trim}},
               5, {.isClosed = true});
    }
    builder.Halo({0, 1.5f, 0}, 1.9f, Colour::Hex(0xFFB860), 1.5f);
}

// `bookshelf high=4.5 wide=3.4`: at a wall, with some books on the floor
void AddBookshelf(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float height = description.Number("high", 4.5f), width = description.Number("wide", 3.4f);
    const Colour wood = builder.style.wood;
    const int rows = std::max(2, int(height / 0.9f));
    const Colour covers[] = {Colour::Hex(0xA84038), Colour::Hex(0x3E6E9A), Colour::Hex(0xC89A4A),
                             Colour::Hex(0x4E8A60), Colour::Hex(0x8A5A9A), Colour::Hex(0xD8CCAC)};
    Block(builder.mesh, {0, -0.3f, -0.15f}, {width, height + 0.3f, 0.3f}, Darker(wood, 0.6f), Darker(wood, 0.4f));
    for (const float x : {-0.5f, 0.5f})
        Block(builder.mesh, {x * width, -0.3f, -0.4f}, {0.18f, height + 0.45f, 0.85f}, Darker(wood, 0.2f),
              Lighter(wood, 0.15f));
    Block(builder.mesh, {0, height, -0.42f}, {width + 0.5f, 0.28f, 0.95f}, wood, Lighter(wood, 0.2f));
    for (int row = 0; row < rows; ++row)
    {
        const float y = height * float(row) / float(rows) + 0.08f, maxHeight = height / float(rows) - 0.2f;
        Beam(builder.mesh, {-width / 2, y, -0.42f}, {width / 2, y, -0.42f}, {0.8f, 0.1f}, Lighter(wood, 0.1f));
        if (builder.isFar)
            builder.mesh.Quad({-width * 0.45f, y, -0.6f}, {width * 0.4f, y, -0.6f},
                              {width * 0.4f, y + maxHeight * 0.8f, -0.6f},
                              {-width * 0.45f, y + maxHeight * 0.8f, -0.6f}, Darker(covers[row % 6], 0.3f),
                              covers[(row + 2) % 6], FacingFront);
        for (float x = -width / 2 + 0.12f; x < width / 2 - 0.4f && !builder.isFar;)
        {
            const float thickness = builder.random(0.2f, 0.48f), bookHeight = maxHeight * builder.random(0.65f, 0.98f),
                        lean = builder.random() < 0.15f ? 0.14f : 0, z = -builder.random(0.6f, 0.74f);
            const Colour tint = builder.Varied(covers[size_t(builder.random(0, 5.99f))], 0.2f);
            if (builder.random() < 0.88f)
                builder.mesh.Quad({x, y, z}, {x + thickness, y, z}, {x + thickness + lean, y + bookHeight, z},
                                  {x + lean, y + bookHeight, z}, Darker(tint, 0.25f), tint, FacingFront);
            x += thickness + 0.02f + lean;
        }
    }
    for (int i = 0; i < 4 && !builder.isFar; ++i)
        Block(builder.mesh, {builder.random(-1, 1) * width * 0.4f, 0, -1.1f - builder.random(0, 0.7f)},
              {0.5f, 0.14f, 0.38f}, Darker(covers[i], 0.2f), covers[i], {.rotation = builder.random(0, 3)});
}

// `tomb`: with the figure of a warrior on it. open: empty, with light inside; colour: of the light
void AddTomb(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const Colour stone = builder.style.stone;
    Block(builder.mesh, {0, -0.4f, 0}, {3.6f, 0.65f, 2.2f}, Darker(stone, 0.5f), Darker(stone, 0.2f));
    Block(builder.mesh, {0, 0.25f, 0}, {3.0f, 0.85f, 1.5f}, Darker(stone, 0.35f), stone);
    for (int i = 0; i < 4 && !builder.isFar; ++i)
        for (const float degrees : {0.0f, 180.0f})
            builder.At({0, 0, 0}, degrees, [&] {
                builder.Plank({-1.14f + 0.76f * float(i), 0.4f, -0.76f}, {-1.14f + 0.76f * float(i), 0.95f, -0.76f},
                              0.42f, Darker(stone, 0.55f), 0.02f);
            });
    const Colour lid = Lighter(stone, 0.1f);
    if (description.Has("open"))
    {
        const Colour shine = description.Colour("colour", 0x6FE0C0);
        Beam(builder.mesh, {-1.7f, 0.15f, -1.6f}, {1.5f, 0.35f, -1.2f}, {0.25f, 1.7f}, lid,
             Closed); // the lid, which leans at its side
        model.BeginPart("LightInside", {0, 0, 0});
        model[ModelBuilder::Unlit].Quad({-1.3f, 1.12f, -0.6f}, {1.3f, 1.12f, -0.6f}, {1.3f, 1.12f, 0.6f},
                                        {-1.3f, 1.12f, 0.6f}, Darker(shine, 0.3f), Lighter(shine, 0.4f), {0, 0, 0});
        return builder.Halo({0, 1.3f, 0}, 2.2f, shine, 1.3f);
    }
    Block(builder.mesh, {0, 1.1f, 0}, {3.3f, 0.25f, 1.8f}, Darker(stone, 0.15f), lid, {.taper = 0.96f});
    AddSleeper(builder, 1.35f, Lighter(stone, 0.25f));
    for (const float x : {-1.55f, 1.55f})
        if (!builder.isFar) AddCandle(builder, {x, 0.25f, -0.95f}, builder.random(0.2f, 0.5f));
}

// `archway wide=14 high=8`: over a passage along z, with a banner at its point
void AddArchway(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float width = description.Number("wide", 14), height = description.Number("high", 8),
                archFoot = height * 0.5f;
    const Colour stone = builder.style.stone;
    const int pieces = builder.isFar ? 6 : 12;
    for (const float x : {-0.5f, 0.5f})
    {
        Block(builder.mesh, {x * width, -0.8f, 0}, {2.0f, 1.7f, 2.0f}, Darker(stone, 0.45f), Darker(stone, 0.1f),
              {.taper = 0.9f});
        Block(builder.mesh, {x * width, 0.9f, 0}, {1.4f, archFoot - 0.9f, 1.4f}, Darker(stone, 0.3f), stone);
        Block(builder.mesh, {x * width, archFoot, 0}, {1.9f, 0.4f, 1.9f}, Darker(stone, 0.1f), Lighter(stone, 0.12f));
    }
    const auto archPoint = [&](int i) { return OnArch(float(i) / float(pieces), width, archFoot + 0.3f, height); };
    for (int i = 0; i < pieces; ++i)
        Beam(builder.mesh, archPoint(i), archPoint(i + 1), {1.2f, 0.9f}, builder.Varied(stone, 0.2f));
    const float y = height - 0.4f, half = 1.1f;
    const Colour cloth = builder.style.cloth;
    Sheet(builder.mesh, {-half, y, 0}, {half, y, 0}, {half, y - 2.0f, 0.1f}, {-half, y - 2.0f, 0.1f}, cloth,
          Darker(cloth, 0.15f));
    for (const float side : {-1.0f, 1.0f}) // its two ragged tails
        Sheet(builder.mesh, {0, y - 2.0f, 0.1f}, {side * half, y - 2.0f, 0.1f}, {side * half, y - 2.9f, 0},
              {side * half * 0.6f, y - 2.6f, 0}, Darker(cloth, 0.15f), Darker(cloth, 0.3f));
    for (const float z : {-0.08f, 0.16f})
        Column(builder.mesh,
               {{{0, y - 1.7f, z}, 0.01f, builder.style.trim},
                {{0, y - 1.1f, z}, 0.4f, builder.style.trim},
                {{0, y - 0.5f, z}, 0.01f, builder.style.trim}},
               4);
}

// `vault wide=34 high=15 foot=9.6`: a rib between the tops of two columns, with banners and a chandelier. foot: height
// of these tops; colour: of the candles
void AddVault(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float width = description.Number("wide", 34), height = description.Number("high", 15),
                archFoot = description.Number("foot", 9.6f), low = archFoot - 1.2f;
    const Colour stone = builder.style.stone, cloth = builder.style.cloth,
                 light = description.Colour("colour", 0xFFD27A);
    const int pieces = builder.isFar ? 6 : 10;
    const auto archPoint = [&](int i) { return OnArch(float(i) / float(pieces), width, archFoot, height); };
    for (int i = 0; i < pieces; ++i)
        Beam(builder.mesh, archPoint(i), archPoint(i + 1), {0.9f, 0.8f}, builder.Varied(stone, 0.2f));
    for (const float side : {-1.0f, 1.0f}) // on both sides of each column
        for (const float out : {-0.85f, 0.85f})
        {
            const float x = side * width / 2 + out;
            Sheet(builder.mesh, {x, low, -0.7f}, {x, low, 0.7f}, {x, low - 3.6f, 0.6f}, {x, low - 3.1f, -0.6f}, cloth,
                  Darker(cloth, 0.3f));
            // A diamond on the cloth, whose upper corner hangs a little farther out.
            Sheet(builder.mesh, {x * 1.002f + out * 0.08f, low - 0.5f, 0}, {x + out * 0.08f, low - 1.2f, 0.45f},
                  {x + out * 0.08f, low - 1.9f, 0}, {x + out * 0.08f, low - 1.2f, -0.45f}, builder.style.trim,
                  builder.style.secondCloth);
        }
    Beam(builder.mesh, {0, low, 0}, {0, height, 0}, {0.09f, 0.09f}, Lighter(Iron, 0.2f));
    const int sides = builder.isFar ? 5 : 8;
    Column(builder.mesh, {{{0, low - 0.7f, 0}, 1.7f, Iron}, {{0, low - 0.45f, 0}, 1.75f, Lighter(Iron, 0.25f)}}, sides);
    for (int i = 0; i < sides; ++i)
    {
        const glm::vec3 rim = OnCircle((float(i) + 0.5f) / float(sides) * FullTurn, 1.7f, low - 0.45f);
        if (i % 2 == 0) Beam(builder.mesh, rim, {0, low + 0.9f, 0}, {0.06f, 0.06f}, Iron);
        for (const float degrees : {0.0f, 90.0f})
            builder.At(rim + glm::vec3(0, 0.3f, 0), degrees,
                       [&] { builder.LitPane({0, 0, 0}, {0.2f, 0.55f}, 0, Lighter(light, 0.5f)); });
    }
    builder.Halo({0, low, 0}, 3, light, low);
}

// `roots high=5 colour=#58D8B0`: roots that rise from the ground and go down again, with shining buds
void AddRoots(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float height = description.Number("high", 5);
    const Colour bark = Colour::Hex(0x7A6660), shine = description.Colour("colour", 0x58D8B0);
    const int pieces = builder.isFar ? 4 : 7;
    for (int i = 0; i < (builder.isFar ? 2 : 4); ++i)
    {
        const float angle = float(i) * GoldenAngle + builder.random(-0.3f, 0.3f),
                    rootHeight = height * (i ? builder.random(0.35f, 0.8f) : 1),
                    thickness = rootHeight * 0.055f + 0.06f;
        const glm::vec3 start = OnCircle(angle, height * builder.random(0.35f, 0.6f), -0.5f),
                        end = OnCircle(angle + builder.random(2.2f, 4), height * builder.random(0.4f, 0.75f), -0.5f),
                        aside = OnCircle(angle + QuarterTurn, height * builder.random(-0.2f, 0.2f));
        const auto pointAt = [&](int k) {
            const float share = float(k) / float(pieces), up = std::max(0.0f, std::sin(share * 3.1416f));
            return start + (end - start) * share + aside * std::sin(share * 6.2832f) +
                   glm::vec3(0, (rootHeight + 0.5f) * std::pow(up, 0.7f), 0);
        };
        const auto colourAt = [&](int k) {
            return Mix(bark, shine, 0.75f * std::pow(std::abs(float(k) / float(pieces) * 2 - 1), 3.0f));
        };
        for (int k = 0; k < pieces; ++k)
            Pipe(builder.mesh, pointAt(k), glm::mix(pointAt(k), pointAt(k + 1), 1.12f),
                 thickness * (1.3f - 0.8f * float(k) / float(pieces)),
                 thickness * (1.3f - 0.8f * float(k + 1) / float(pieces)), colourAt(k), colourAt(k + 1), 4);
        for (const int k : {2, 4, 5}) // buds hang from it
            for (const float degrees : {0.0f, 90.0f})
                if (!builder.isFar)
                    builder.At(pointAt(k) - glm::vec3(0, 0.2f, 0), degrees,
                               [&] { builder.LitPane({0, 0, 0}, {0.13f, 0.4f}, 0, Lighter(shine, 0.4f)); });
    }
    builder.Halo({0, 1.2f, 0}, height * 0.5f, shine, 1.2f);
}

// `pool radius=4 colour=#4FB8C0`: shallow water among stones, with shining flowers on it
void AddPool(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float radius = description.Number("radius", 4);
    const Colour water = description.Colour("colour", 0x4FB8C0);
    const int sides = builder.isFar ? 7 : 12;
    const auto rim = [&](int i, float share) {
        return OnCircle(float(i) / float(sides) * FullTurn,
                        radius * share * (0.82f + 0.18f * Hash(float(i % sides), 3)), 0.08f);
    };
    for (int i = 0; i < sides && !builder.isFar; ++i)
        if (builder.random() < 0.7f)
            Block(builder.mesh, rim(i, 1.06f) - glm::vec3(0, 0.3f, 0),
                  {builder.random(0.5f, 1.1f), builder.random(0.35f, 0.6f), 0.6f}, Darker(builder.style.stone, 0.4f),
                  builder.Varied(builder.style.stone, 0.2f), {.taper = 0.75f, .rotation = float(i)});
    model.BeginPart("LightOfWater", {0, 0, 0});
    LowPoly& glow = model[ModelBuilder::Unlit];
    const Colour depth = Darker(water, 0.88f), shallow = Darker(water, 0.66f);
    for (int i = 0; i < sides; ++i)
    {
        glow.Triangle({glm::vec3(0, 0.08f, 0), rim(i, 0.7f), rim(i + 1, 0.7f)}, {depth, shallow, shallow}, FacingUp);
        glow.Quad(rim(i, 0.7f), rim(i + 1, 0.7f), rim(i + 1, 1), rim(i, 1), shallow, Darker(water, 0.15f), FacingUp);
    }
    for (int i = 0; i < 4 && !builder.isFar; ++i)
    {
        const glm::vec3 centre =
            OnCircle(float(i) * 1.9f + builder.random(), radius * builder.random(0.2f, 0.6f), 0.1f);
        const Colour petal = Lighter(water, 0.6f);
        Column(glow,
               {{centre, 0.12f, water},
                {centre + glm::vec3(0, 0.12f, 0), 0.34f, petal},
                {centre + glm::vec3(0, 0.3f, 0), 0.01f, Lighter(petal, 0.6f)}},
               5);
    }
    builder.Halo({0, 0.5f, 0}, radius * 0.5f, water, 0.5f);
}
