#include "MeshShapes.h"
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
constexpr uint32_t Candle = 0xFFD27A;

Colour Shade(Colour colour, float darker) { return Mix(colour, Colour::Hex(0x0C1018), darker); }

// A lit window in a wall that faces -z.
void AddWindow(ModelBuilder& sketch, glm::vec3 at, glm::vec2 size, float turn)
{
    sketch[ModelBuilder::Stone].Box(at, {size.x * 1.5f, size.y * 1.22f, size.x * 0.5f}, Colour::Hex(0x4A4852), turn);
    sketch[ModelBuilder::Glow].Box(at, {size.x, size.y, size.x * 0.8f}, Colour::Hex(Candle), turn);
    sketch[ModelBuilder::Light].Haze(at - glm::vec3(0, 0, size.x), {size.y * 2, 0, 0}, {0, size.y * 2, 0},
                                     Colour::Hex(0xFFA04E, 45));
}

// Stones of a wall's upper edge, along a ring.
void AddTeeth(LowPoly& mesh, glm::vec3 centre, float radius, Colour colour)
{
    constexpr int Count = 10;
    for (int i = 0; i < Count; ++i)
    {
        const float turn = float(i) / Count * 6.2831853f;
        mesh.Box(centre + glm::vec3(std::sin(turn), 0, std::cos(turn)) * radius,
                 glm::vec3(0.34f, 0.34f, 0.16f) * radius, colour, turn);
    }
}
}

// `tower 13 38 3.2 17`: position, radius, height up to the roof.
void AddTower(ModelBuilder& sketch, const ShapeDescription& line)
{
    constexpr int Sides = 10, Floors = 5;
    const float x = line.At(0), z = line.At(1), radius = line.At(2), high = line.At(3);
    const Colour stone = line.Colour("stone", 0x8A8791), roof = line.Colour("roof", 0x2D4056);
    const glm::vec3 foot(x, sketch.Ground(x, z), z), top = foot + glm::vec3(0, high, 0);
    LowPoly& mesh = sketch[ModelBuilder::Stone];
    for (int i = 0; i < Floors; ++i)
    {
        const auto at = [&](int k) { return foot + glm::vec3(0, k ? high * float(k) / Floors : -3, 0); };
        const Colour own = Shade(stone, 0.1f * Hash(float(i), x));
        mesh.Tube(at(i), at(i + 1), radius * (1.09f - 0.018f * float(i)), radius * (1.072f - 0.018f * float(i)),
                  Shade(own, i ? 0.06f : 0.4f), own, Sides);
        if (i == 2)
            mesh.Tube(at(i) - glm::vec3(0, radius * 0.06f, 0), at(i) + glm::vec3(0, radius * 0.06f, 0), radius * 1.13f,
                      radius * 1.13f, Shade(stone, 0.12f), Sides);
    }
    mesh.Tube(top - glm::vec3(0, radius * 0.35f, 0), top, radius, radius * 1.22f, Shade(stone, 0.3f), stone, Sides);
    mesh.Tube(top, top + glm::vec3(0, radius * 0.28f, 0), radius * 1.22f, radius * 1.22f, stone, Sides);
    AddTeeth(mesh, top + glm::vec3(0, radius * 0.36f, 0), radius * 1.14f, stone);
    const glm::vec3 eaves = top + glm::vec3(0, radius * 0.42f, 0),
                    spire = eaves + glm::vec3(0, radius * line.Number("spire", 2.7f), 0);
    mesh.Tube(eaves, eaves + (spire - eaves) * 0.28f, radius * 1.16f, radius * 0.76f, Shade(roof, 0.2f), roof, Sides);
    mesh.Tube(eaves + (spire - eaves) * 0.28f, spire, radius * 0.76f, 0.02f, roof,
              Mix(roof, Colour::Hex(0x8896A8), 0.25f), Sides);
    mesh.Tube(spire - glm::vec3(0, 0.1f, 0), spire + glm::vec3(0, radius * 0.45f, 0), radius * 0.03f, radius * 0.02f,
              Colour::Hex(0xB8935A), 5);
    for (int i = 0; i < int(line.Number("windows", 3)); ++i)
    {
        const float turn = -0.6f + 0.5f * float(i), out = radius * 1.02f;
        AddWindow(sketch,
                  foot + glm::vec3(std::sin(turn) * out, high * (0.5f + 0.16f * float(i)), -std::cos(turn) * out),
                  glm::vec2(0.17f, 0.46f) * radius, -turn);
    }
}

// `wall 13 36.6 15 8`: its middle, length and height; in it the gate.
void AddWall(ModelBuilder& sketch, const ShapeDescription& line)
{
    const float x = line.At(0), z = line.At(1), length = line.At(2), high = line.At(3);
    const Colour stone = line.Colour("stone", 0x7D7B86);
    const glm::vec3 foot(x, sketch.Ground(x, z) - 1, z);
    LowPoly& mesh = sketch[ModelBuilder::Stone];
    mesh.Box(foot + glm::vec3(0, high / 2 - 3, 0), {length, high + 6, 2}, stone);
    for (float at = -length / 2 + 0.4f; at < length / 2; at += 1.1f)
        mesh.Box(foot + glm::vec3(at, high + 0.3f, -0.8f), {0.6f, 0.7f, 0.4f}, stone);
    const glm::vec3 gate = foot + glm::vec3(line.Number("gate", 0), 0, -1.05f);
    mesh.Box(gate + glm::vec3(0, 2.3f, 0), {3.4f, 4.6f, 0.5f}, Shade(stone, 0.15f));
    sketch[ModelBuilder::Glow].Box(gate + glm::vec3(0, 1.95f, -0.1f), {2, 3.3f, 0.5f}, Colour::Hex(0xE89A4A));
    mesh.Box(gate + glm::vec3(0, 2.9f, -0.22f), {2.2f, 0.12f, 0.4f}, Colour::Hex(0x2A2420));
    // Half down
    for (int i = -2; i <= 2; ++i)
        mesh.Box(gate + glm::vec3(float(i) * 0.42f, 2.7f, -0.22f), {0.09f, 2, 0.36f}, Colour::Hex(0x2A2420));
    sketch[ModelBuilder::Light].Haze(gate + glm::vec3(0, 1.6f, -0.6f), {4.5f, 0, 0}, {0, 4, 0},
                                     Colour::Hex(0xFF9C4A, 110));
}

// `pillar 20 6.4`: a standing stone: its direction from the middle of the court, in degrees, and its distance.
void AddPillar(ModelBuilder& sketch, const ShapeDescription& line)
{
    const float turn = line.At(0) / 57.29578f, away = line.At(1),
                high = line.Number("high", 3.3f) + sketch.Roll(-0.3f, 0.5f);
    LowPoly& mesh = sketch[ModelBuilder::Stone];
    const glm::mat4 before = mesh.Transform;
    mesh.Transform = glm::rotate(glm::translate(before, {std::sin(turn) * away, -0.15f, 1.6f + std::cos(turn) * away}),
                                 turn, {0, 1, 0});
    const Colour stone = Shade(line.Colour("stone", 0x7C828A), sketch.Roll(0, 0.15f));
    const auto ring = [&](float y, float size) {
        return std::array{glm::vec3(-0.52f * size, y, -0.3f * size),
                          glm::vec3(0.52f * size, y + (y > 1 ? 0.05f : 0), -0.3f * size),
                          glm::vec3(0.52f * size, y, 0.3f * size), glm::vec3(-0.52f * size, y, 0.3f * size)};
    };
    const std::array<glm::vec3, 4> rings[] = {
        ring(0, 1.2f),    ring(0.35f, 1.12f), ring(0.42f, 1), ring(high * 0.62f, 0.93f), ring(high - 0.12f, 0.87f),
        ring(high, 0.74f)};
    const Colour moss = Colour::Hex(0x55694A);
    for (size_t k = 0; k + 1 < std::size(rings); ++k)
        for (size_t i = 0; i < 4; ++i)
            mesh.Quad(rings[k][i], rings[k][(i + 1) % 4], rings[k + 1][(i + 1) % 4], rings[k + 1][i],
                      k < 2    ? Mix(stone, moss, 0.55f)
                      : k == 2 ? Shade(stone, 0.12f)
                               : stone,
                      k < 1 ? Mix(stone, moss, 0.4f) : stone, {0, k < 2 ? 0 : high / 2, 0});
    mesh.Quad(rings[5][0], rings[5][1], rings[5][2], rings[5][3], Mix(stone, moss, 0.5f), {0, 0, 0});
    sketch[ModelBuilder::Glow].Transform = mesh.Transform;
    if (line.Has("rune")) // a raven's track, cut into the side that looks to the middle
    {
        const Colour rune = line.Colour("rune", 0x8FE0D0);
        const float y = high * 0.8f, front = -0.295f;
        for (const auto& [from, to] : {std::pair<glm::vec2, glm::vec2>{{0, -0.34f}, {0, 0.3f}},
                                       {{0, -0.05f}, {0.19f, 0.2f}},
                                       {{0, -0.05f}, {-0.19f, 0.2f}}})
            sketch[ModelBuilder::Glow].Tube({from.x, y + from.y, front}, {to.x, y + to.y, front}, 0.02f, 0.012f, rune,
                                            4);
    }
    sketch[ModelBuilder::Glow].Transform = before;
    mesh.Transform = before;
}

// `fire 2 6`: a bowl on three legs.
void AddFire(ModelBuilder& sketch, const ShapeDescription& line)
{
    const float size = line.Number("size", 1);
    const glm::vec3 foot(line.At(0), sketch.Ground(line.At(0), line.At(1)), line.At(1));
    LowPoly& mesh = sketch[ModelBuilder::Stone];
    const auto up = [&](float x, float y, float z) { return foot + glm::vec3(x, y, z) * size; };
    const Colour iron = Colour::Hex(0x3A3A42);
    for (int i = 0; i < 3; ++i)
    {
        const float turn = float(i) * 2.0944f + 0.5f;
        mesh.Tube(up(std::sin(turn) * 0.24f, 0, std::cos(turn) * 0.24f),
                  up(std::sin(turn) * 0.12f, 0.62f, std::cos(turn) * 0.12f), 0.022f * size, 0.022f * size, iron, 5);
    }
    mesh.Tube(up(0, 0.55f, 0), up(0, 0.74f, 0), 0.1f * size, 0.25f * size, Colour::Hex(0x2C2C33), iron, 9);
    sketch.Begin("Flame", up(0, 0.72f, 0), 0, {.Turn = {4, 12, 4}, .Grow = 0.07f, .Period = 0.9f});
    Flames(sketch[ModelBuilder::Glow], up(0, 0.7f, 0), 0.2f * size, 0.46f * size, Colour::Hex(0xF08A3A));
    sketch[ModelBuilder::Light].Haze(up(0, 0.9f, -0.15f), {1.5f * size, 0, 0}, {0, 1.5f * size, 0},
                                     Colour::Hex(0xFFA04E, 110));
    sketch[ModelBuilder::Light].Haze(up(0, 0.035f, 0), {1.7f * size, 0, 0}, {0, 0, 1.7f * size},
                                     Colour::Hex(0xFF9C4A, 80));
    sketch.Begin("More", {0, 0, 0});
}
