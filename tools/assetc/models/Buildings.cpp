// Buildings, standing stones and fires of backgrounds
#include "MeshShapes.h"

#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
constexpr uint32_t Candle = 0xFFD27A;

Colour Shade(Colour colour, float share) { return Mix(colour, Colour::Hex(0x0C1018), share); }

// A lit window in a wall that faces -z.
void AddLitWindow(ModelBuilder& model, glm::vec3 centre, glm::vec2 size, float angle)
{
    model[ModelBuilder::Lit].Box(centre, {size.x * 1.5f, size.y * 1.22f, size.x * 0.5f}, Colour::Hex(0x4A4852), angle);
    model[ModelBuilder::Unlit].Box(centre, {size.x, size.y, size.x * 0.8f}, Colour::Hex(Candle), angle);
    model[ModelBuilder::Additive].Haze(centre - glm::vec3(0, 0, size.x), {size.y * 2, 0, 0}, {0, size.y * 2, 0},
                                       Colour::Hex(0xFFA04E, 45));
}

// Adds the battlements of a round tower.
void AddBattlements(LowPoly& mesh, glm::vec3 centre, float radius, Colour colour)
{
    constexpr int Count = 10;
    for (int i = 0; i < Count; ++i)
    {
        const float angle = float(i) / Count * FullTurn;
        mesh.Box(centre + glm::vec3(std::sin(angle), 0, std::cos(angle)) * radius,
                 glm::vec3(0.34f, 0.34f, 0.16f) * radius, colour, angle);
    }
}
}

// `tower 13 38 3.2 17`: position, radius, height up to the roof. stone, roof: colours; spire: its height in radii;
// windows: how many
void AddTower(ModelBuilder& model, const ShapeDescription& description)
{
    constexpr int Sides = 10, Floors = 5;
    const float x = description.At(0), z = description.At(1), radius = description.At(2), height = description.At(3);
    const Colour stone = description.Colour("stone", 0x8A8791), roof = description.Colour("roof", 0x2D4056);
    const glm::vec3 foot(x, model.GroundHeight(x, z), z), top = foot + glm::vec3(0, height, 0);
    LowPoly& mesh = model[ModelBuilder::Lit];
    for (int i = 0; i < Floors; ++i)
    {
        const auto floorAt = [&](int k) { return foot + glm::vec3(0, k ? height * float(k) / Floors : -3, 0); };
        const Colour floorStone = Shade(stone, 0.1f * Hash(float(i), x));
        mesh.Tube(floorAt(i), floorAt(i + 1), radius * (1.09f - 0.018f * float(i)),
                  radius * (1.072f - 0.018f * float(i)), Shade(floorStone, i ? 0.06f : 0.4f), floorStone, Sides);
        if (i == 2)
            mesh.Tube(floorAt(i) - glm::vec3(0, radius * 0.06f, 0), floorAt(i) + glm::vec3(0, radius * 0.06f, 0),
                      radius * 1.13f, radius * 1.13f, Shade(stone, 0.12f), Sides);
    }
    mesh.Tube(top - glm::vec3(0, radius * 0.35f, 0), top, radius, radius * 1.22f, Shade(stone, 0.3f), stone, Sides);
    mesh.Tube(top, top + glm::vec3(0, radius * 0.28f, 0), radius * 1.22f, radius * 1.22f, stone, Sides);
    AddBattlements(mesh, top + glm::vec3(0, radius * 0.36f, 0), radius * 1.14f, stone);
    const glm::vec3 eaves = top + glm::vec3(0, radius * 0.42f, 0),
                    spire = eaves + glm::vec3(0, radius * description.Number("spire", 2.7f), 0);
    mesh.Tube(eaves, eaves + (spire - eaves) * 0.28f, radius * 1.16f, radius * 0.76f, Shade(roof, 0.2f), roof, Sides);
    mesh.Tube(eaves + (spire - eaves) * 0.28f, spire, radius * 0.76f, 0.02f, roof,
              Mix(roof, Colour::Hex(0x8896A8), 0.25f), Sides);
    mesh.Tube(spire - glm::vec3(0, 0.1f, 0), spire + glm::vec3(0, radius * 0.45f, 0), radius * 0.03f, radius * 0.02f,
              Colour::Hex(0xB8935A), 5);
    for (int i = 0; i < int(description.Number("windows", 3)); ++i)
    {
        const float angle = -0.6f + 0.5f * float(i), outward = radius * 1.02f;
        AddLitWindow(
            model,
            foot + glm::vec3(std::sin(angle) * outward, height * (0.5f + 0.16f * float(i)), -std::cos(angle) * outward),
            glm::vec2(0.17f, 0.46f) * radius, -angle);
    }
}

// `wall 13 36.6 15 8`: its centre, length and height. gate: how far the gate is from the centre
void AddWall(ModelBuilder& model, const ShapeDescription& description)
{
    const float x = description.At(0), z = description.At(1), length = description.At(2), height = description.At(3);
    const Colour stone = description.Colour("stone", 0x7D7B86);
    const glm::vec3 foot(x, model.GroundHeight(x, z) - 1, z);
    LowPoly& mesh = model[ModelBuilder::Lit];
    mesh.Box(foot + glm::vec3(0, height / 2 - 3, 0), {length, height + 6, 2}, stone);
    for (float along = -length / 2 + 0.4f; along < length / 2; along += 1.1f)
        mesh.Box(foot + glm::vec3(along, height + 0.3f, -0.8f), {0.6f, 0.7f, 0.4f}, stone);
    const glm::vec3 gate = foot + glm::vec3(description.Number("gate", 0), 0, -1.05f);
    mesh.Box(gate + glm::vec3(0, 2.3f, 0), {3.4f, 4.6f, 0.5f}, Shade(stone, 0.15f));
    model[ModelBuilder::Unlit].Box(gate + glm::vec3(0, 1.95f, -0.1f), {2, 3.3f, 0.5f}, Colour::Hex(0xE89A4A));
    mesh.Box(gate + glm::vec3(0, 2.9f, -0.22f), {2.2f, 0.12f, 0.4f}, Colour::Hex(0x2A2420));
    // a portcullis, half down
    for (int i = -2; i <= 2; ++i)
        mesh.Box(gate + glm::vec3(float(i) * 0.42f, 2.7f, -0.22f), {0.09f, 2, 0.36f}, Colour::Hex(0x2A2420));
    model[ModelBuilder::Additive].Haze(gate + glm::vec3(0, 1.6f, -0.6f), {4.5f, 0, 0}, {0, 4, 0},
                                       Colour::Hex(0xFF9C4A, 110));
}

// `pillar 20 6.4`: a standing stone, with its direction from the centre of the court in degrees, and its distance.
// high: its height; rune: with a shining rune
void AddPillar(ModelBuilder& model, const ShapeDescription& description)
{
    const float angle = description.At(0) / DegreesPerRadian, distance = description.At(1),
                height = description.Number("high", 3.3f) + model.Random(-0.3f, 0.5f);
    LowPoly& mesh = model[ModelBuilder::Lit];
    const glm::mat4 before = mesh.Transform;
    mesh.Transform = // 1.6f: z of the court's centre, as CourtZ in Nature.cpp
        glm::rotate(glm::translate(before, {std::sin(angle) * distance, -0.15f, 1.6f + std::cos(angle) * distance}),
                    angle, {0, 1, 0});
    const Colour stone = Shade(description.Colour("stone", 0x7C828A), model.Random(0, 0.15f));
    const auto ring = [&](float y, float size) {
        return std::array{glm::vec3(-0.52f * size, y, -0.3f * size),
                          glm::vec3(0.52f * size, y + (y > 1 ? 0.05f : 0), -0.3f * size),
                          glm::vec3(0.52f * size, y, 0.3f * size), glm::vec3(-0.52f * size, y, 0.3f * size)};
    };
    const std::array<glm::vec3, 4> rings[] = {ring(0, 1.2f),
                                              ring(0.35f, 1.12f),
                                              ring(0.42f, 1),
                                              ring(height * 0.62f, 0.93f),
                                              ring(height - 0.12f, 0.87f),
                                              ring(height, 0.74f)};
    const Colour moss = Colour::Hex(0x55694A);
    for (size_t course = 0; course + 1 < std::size(rings); ++course)
        for (size_t i = 0; i < 4; ++i)
            mesh.Quad(rings[course][i], rings[course][(i + 1) % 4], rings[course + 1][(i + 1) % 4],
                      rings[course + 1][i],
                      course < 2    ? Mix(stone, moss, 0.55f)
                      : course == 2 ? Shade(stone, 0.12f)
                                    : stone,
                      course < 1 ? Mix(stone, moss, 0.4f) : stone, {0, course < 2 ? 0 : height / 2, 0});
    mesh.Quad(rings[5][0], rings[5][1], rings[5][2], rings[5][3], Mix(stone, moss, 0.5f), {0, 0, 0});
    model[ModelBuilder::Unlit].Transform = mesh.Transform;
    if (description.Has("rune")) // a raven's footprint, cut into the side that faces the centre
    {
        const Colour rune = description.Colour("rune", 0x8FE0D0);
        const float y = height * 0.8f, front = -0.295f;
        for (const auto& [from, to] : {std::pair<glm::vec2, glm::vec2>{{0, -0.34f}, {0, 0.3f}},
                                       {{0, -0.05f}, {0.19f, 0.2f}},
                                       {{0, -0.05f}, {-0.19f, 0.2f}}})
            model[ModelBuilder::Unlit].Tube({from.x, y + from.y, front}, {to.x, y + to.y, front}, 0.02f, 0.012f, rune,
                                            4);
    }
    model[ModelBuilder::Unlit].Transform = before;
    mesh.Transform = before;
}

// `fire 2 6`: a fire in a bowl on three legs, at that position
void AddFire(ModelBuilder& model, const ShapeDescription& description)
{
    const float size = description.Number("size", 1);
    const glm::vec3 foot(description.At(0), model.GroundHeight(description.At(0), description.At(1)),
                         description.At(1));
    LowPoly& mesh = model[ModelBuilder::Lit];
    const auto pointAt = [&](float x, float y, float z) { return foot + glm::vec3(x, y, z) * size; };
    const Colour iron = Colour::Hex(0x3A3A42);
    for (int i = 0; i < 3; ++i)
    {
        const float angle = float(i) * 2.0944f + 0.5f;
        mesh.Tube(pointAt(std::sin(angle) * 0.24f, 0, std::cos(angle) * 0.24f),
                  pointAt(std::sin(angle) * 0.12f, 0.62f, std::cos(angle) * 0.12f), 0.022f * size, 0.022f * size, iron,
                  5);
    }
    mesh.Tube(pointAt(0, 0.55f, 0), pointAt(0, 0.74f, 0), 0.1f * size, 0.25f * size, Colour::Hex(0x2C2C33), iron, 9);
    model.BeginPart("Flame", pointAt(0, 0.72f, 0), {.Turn = {4, 12, 4}, .Grow = 0.07f, .Period = 0.9f});
    Flames(model[ModelBuilder::Unlit], pointAt(0, 0.7f, 0), 0.2f * size, 0.46f * size, Colour::Hex(0xF08A3A));
    model[ModelBuilder::Additive].Haze(pointAt(0, 0.9f, -0.15f), {1.5f * size, 0, 0}, {0, 1.5f * size, 0},
                                       Colour::Hex(0xFFA04E, 110));
    model[ModelBuilder::Additive].Haze(pointAt(0, 0.035f, 0), {1.7f * size, 0, 0}, {0, 0, 1.7f * size},
                                       Colour::Hex(0xFF9C4A, 80));
    model.BeginStaticPart();
}
