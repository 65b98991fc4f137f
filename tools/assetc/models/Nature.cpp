// Grounds and their plants.
#include "ModelBuilder.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
constexpr float FullTurn = 6.2831853f;

Colour Grey(Colour colour, float brighter)
{
    return brighter > 0 ? Mix(colour, Colour::Hex(0xFFFFFF), brighter) : Mix(colour, Colour::Hex(0x0A0E18), -brighter);
}

// Rows of triangles that grow with the distance from the camera at the near end.
template<class Height, class Paint>
void AddGround(LowPoly& mesh, Height height, Paint paint, float from, float spread, int rows, float step)
{
    constexpr int Columns = 96;
    const auto point = [&](int i, float z, bool odd) {
        const float x = (float(i) / Columns * 2 - 1) * (spread + std::max(0.0f, z - from) * 1.15f) +
                        (odd ? 0.25f * (z - from) * 0.03f : 0);
        return glm::vec3(x, height(x, z), z);
    };
    const auto triangle = [&](glm::vec3 a, glm::vec3 b, glm::vec3 c) {
        const glm::vec3 middle = (a + b + c) / 3.0f;
        mesh.Triangle(a, b, c, paint(middle, std::abs(glm::normalize(glm::cross(c - a, b - a)).y)),
                      middle - glm::vec3(0, 100, 0));
    };
    float z = from;
    for (int row = 0; row < rows; ++row, step *= 1.035f)
    {
        const float next = z + step;
        for (int i = 0; i < Columns; ++i)
        {
            const glm::vec3 a = point(i, z, row & 1), b = point(i + 1, z, row & 1), c = point(i + 1, next, !(row & 1)),
                            d = point(i, next, !(row & 1));
            triangle(a, b, c);
            triangle(a, c, d);
        }
        z = next;
    }
}

// A few blades of grass.
void AddTuft(LowPoly& mesh, glm::vec3 at, float high, Colour colour, float turn)
{
    mesh.NormalOffset = {0, 9, 0};
    for (int i = 0; i < 4; ++i)
    {
        const float way = turn + float(i) * 1.7f, lean = 0.35f * high;
        const glm::vec3 side = glm::vec3(std::cos(way + 1.57f), 0, std::sin(way + 1.57f)) * 0.035f,
                        tip =
                            at + glm::vec3(std::cos(way) * lean, high * (0.8f + 0.1f * float(i)), std::sin(way) * lean);
        mesh.Triangle({at - side, at + side, tip}, {Grey(colour, -0.35f), Grey(colour, -0.35f), Grey(colour, 0.12f)},
                      at + glm::vec3(0, 0, 5));
    }
    mesh.NormalOffset = {0, 0, 0};
}

// The hill of the keep and the way up to it.
float WayAt(float z) { return 4.6f + (z - 2.5f) * 0.245f + 1.3f * std::sin((z - 2.5f) * 0.16f); }
constexpr float Centre = 1.6f; // of the court, along z
float CourtHeight(float x, float z)
{
    const float away = std::hypot(x, z - Centre);
    return -0.06f + std::max(0.0f, away - 7) * 0.1f +
           Hills(x * 0.3f, z * 0.3f) * 0.5f * std::clamp((away - 5.9f) / 3, 0.0f, 1.0f);
}

float HillHeight(float x, float z)
{
    const float side = std::abs(x - 6 - z * 0.1f) / 15;
    const float rough = Hills(x * 0.12f, z * 0.12f) * 3.2f, onWay = std::exp(-std::pow((x - WayAt(z)) / 1.6f, 2.0f));
    return 5.4f - side * side * 7 + std::lerp(rough, Hills(WayAt(z) * 0.12f, z * 0.12f) * 3.2f - 0.12f, onWay) -
           std::max(0.0f, 12 - z) * 0.12f + std::max(0.0f, 34 - std::abs(z - 38)) * 0.1f;
}
}

void AddHill(ModelBuilder& sketch, const ShapeDescription&)
{
    sketch.Ground = &HillHeight;
    LowPoly& mesh = sketch[ModelBuilder::Stone];
    AddGround(
        mesh, &HillHeight,
        [](glm::vec3 at, float flat) {
            if (flat < 0.78f) return Mix(Colour::Hex(0x4C5260), Colour::Hex(0x6A6A70), Noise(at.x, at.z));
            const Colour grass = Mix(Colour::Hex(0x35553F), Colour::Hex(0x64744A),
                                     0.8f * Noise(at.x * 0.6f, at.z * 0.6f) + 0.2f * Hash(at.x, at.z));
            const float away = std::abs(at.x - WayAt(at.z)),
                        way = std::clamp((1.0f + 0.5f * Noise(at.x * 2, at.z * 2) - away) / 0.6f, 0.0f, 1.0f);
            return Mix(grass, Mix(Colour::Hex(0x7A6A55), Colour::Hex(0x94826A), Hash(at.z, at.x)), way * 0.85f);
        },
        -9, 16, 66, 0.5f);
    for (int i = 0; i < 900; ++i)
    {
        const float z = -8 + 24 * std::pow(sketch.Roll(), 1.4f), x = 4 + sketch.Roll(-1, 1) * (9 + z * 0.5f);
        if (std::abs(x - WayAt(z)) < 1.1f) continue;
        AddTuft(mesh, {x, HillHeight(x, z) - 0.02f, z}, sketch.Roll(0.12f, 0.3f),
                Mix(Colour::Hex(0x35553F), Colour::Hex(0x6F7C4C), sketch.Roll()), sketch.Roll(0, 6));
    }
}

// A round floor of old tiles among grass.
void AddCourt(ModelBuilder& sketch, const ShapeDescription& line)
{
    constexpr float Tile = 0.62f;
    constexpr int Rings = 10;
    const Colour stone = line.Colour("stone", 0x787B82), grass = line.Colour("grass", 0x4A6550);
    LowPoly& mesh = sketch[ModelBuilder::Stone];
    const auto height = &CourtHeight;
    sketch.Ground = height;
    AddGround(
        mesh, height,
        [&](glm::vec3 at, float) {
            if (std::hypot(at.x, at.z - Centre) < Tile * Rings - 0.4f)
                return Colour::Hex(0x2E3138); // between the tiles
            return Mix(Grey(grass, -0.15f), Colour::Hex(0x74825A), Noise(at.x, at.z));
        },
        -5, 7, 52, 0.4f);
    const auto at = [&](float radius, float turn, float y) {
        return glm::vec3(std::sin(turn) * radius, y, Centre + std::cos(turn) * radius);
    };
    for (int ring = 0; ring < Rings; ++ring)
    {
        const float inner = float(ring) * Tile, outer = inner + Tile - 0.03f;
        const int count = ring ? int(std::lround(FullTurn * inner / 0.8f)) + 2 : 1;
        for (int i = 0; i < count; ++i)
        {
            const float from = FullTurn * float(i) / float(count) + float(ring) * 0.37f, gap = ring ? 0.03f / inner : 0,
                        to = from + FullTurn / float(count) - gap;
            const float top = 0.022f * Hash(float(ring), float(i)), shade = Hash(float(i), float(ring) * 3.1f);
            if (ring == Rings - 1 && shade < 0.25f) continue; // broken away
            const Colour own = ring == 3 || ring == 7
                                   ? Mix(stone, Colour::Hex(0x4D6A74), 0.45f + 0.2f * shade)
                                   : Grey(Mix(stone, Colour::Hex(0x8F877C), shade * 0.5f), 0.16f * shade - 0.1f);
            const int pieces = ring ? 2 : 10;
            for (int k = 0; k < pieces; ++k)
            {
                const float a = std::lerp(from, to, float(k) / float(pieces)),
                            b = std::lerp(from, to, float(k + 1) / float(pieces));
                mesh.Quad(at(inner, a, top), at(inner, b, top), at(outer, b, top), at(outer, a, top), own,
                          at(inner, a, -9));
                mesh.Quad(at(inner, a, top), at(inner, b, top), at(inner, b, -0.06f), at(inner, a, -0.06f),
                          Grey(own, -0.3f), at(outer, a, 0));
            }
        }
    }
    for (int i = 0; i < 420; ++i)
    {
        const float turn = sketch.Roll(-1.9f, 1.9f), away = 6.1f + 5 * sketch.Roll() * sketch.Roll(),
                    x = std::sin(turn) * away, z = Centre + std::cos(turn) * away;
        AddTuft(mesh, {x, height(x, z) - 0.02f, z}, sketch.Roll(0.14f, 0.36f),
                Mix(grass, Colour::Hex(0x8B9A62), sketch.Roll(0, 0.8f)), sketch.Roll(0, 6));
    }
}

// `pine 3 12 4`: position and height.
void AddPine(ModelBuilder& sketch, const ShapeDescription& line)
{
    constexpr int Points = 7, Tiers = 5;
    const float x = line.At(0), z = line.At(1), high = line.At(2), turn = sketch.Roll(0, 6);
    const glm::vec3 foot(x, sketch.Ground(x, z), z);
    const Colour green = Mix(line.Colour("colour", 0x24463F), Colour::Hex(0x4F6B43), sketch.Roll(0, 0.45f));
    LowPoly& mesh = sketch[ModelBuilder::Stone];
    mesh.Tube(foot - glm::vec3(0, 0.3f, 0), foot + glm::vec3(0, high * 0.3f, 0), high * 0.034f, high * 0.026f,
              Colour::Hex(0x3D2E27), Colour::Hex(0x5A4334), 6);
    for (int tier = 0; tier < Tiers; ++tier)
    {
        const float share = float(tier) / Tiers, low = high * (0.15f + 0.8f * share * (1 - 0.1f * share)),
                    top = low + high * (0.3f - 0.09f * share);
        const float radius = high * (0.235f - 0.185f * share);
        const glm::vec3 tip = foot + glm::vec3(0, std::min(top, high), 0),
                        hollow = foot + glm::vec3(0, low + high * 0.05f, 0);
        const auto edge = [&](int i) { // every second one hangs lower and further out
            const float way = turn + float(tier) * 0.5f + float(i) / (Points * 2) * FullTurn,
                        out = radius * (i & 1 ? 0.72f : 1.05f);
            return foot + glm::vec3(std::cos(way) * out, low + (i & 1 ? 0.035f : 0) * high, std::sin(way) * out);
        };
        for (int i = 0; i < Points * 2; ++i)
        {
            const auto needle = [&](int k) { return k & 1 ? Grey(green, -0.3f) : Grey(green, 0.07f); };
            const auto corner = [&](int k) { return edge(k % (Points * 2)); };
            mesh.Triangle({corner(i), corner(i + 1), tip}, {needle(i), needle(i + 1), Grey(green, -0.12f)}, hollow);
            mesh.Triangle(corner(i), corner(i + 1), hollow, Grey(green, -0.6f), tip);
        }
    }
}

// `pines 60 6 46 10`: how many, from which z to which, how far to both sides there. The way and the keep stay free.
void AddPines(ModelBuilder& sketch, const ShapeDescription& line)
{
    for (int i = 0; i < int(line.At(0)); ++i)
    {
        const float z = sketch.Roll(line.At(1), line.At(2)), side = sketch.Roll(-1, 1),
                    x = side * (line.At(3) + z * 0.7f) + 6, high = sketch.Roll(2.2f, 5);
        if ((std::abs(x - 13) < 10 && z > 27) || std::abs(x - WayAt(z)) < 2.6f + high * 0.3f) continue;
        ShapeDescription one = line;
        one.numbers = {x, z, high};
        AddPine(sketch, one);
    }
}

// `wood 60 12 26`: how many pines around the court, from how far to how far.
void AddWood(ModelBuilder& sketch, const ShapeDescription& line)
{
    for (int i = 0; i < int(line.At(0)); ++i)
    {
        const float turn = sketch.Roll(-1.7f, 1.7f), away = sketch.Roll(line.At(1), line.At(2));
        ShapeDescription one = line;
        one.numbers = {std::sin(turn) * away, Centre + std::cos(turn) * away, sketch.Roll(3.5f, 6.5f)};
        AddPine(sketch, one);
    }
}

void AddRock(ModelBuilder& sketch, const ShapeDescription& line)
{
    const float x = line.At(0), z = line.At(1), size = line.At(2), turn = sketch.Roll(0, 6);
    for (int i = 0; i < 3; ++i)
        sketch[ModelBuilder::Stone].Ball({x + std::cos(turn + float(i) * 2) * size * 0.5f,
                                          sketch.Ground(x, z) + size * 0.12f,
                                          z + std::sin(turn + float(i) * 2) * size * 0.4f},
                                         glm::vec3(sketch.Roll(0.5f, 0.8f), sketch.Roll(0.35f, 0.7f), 0.5f) * size,
                                         Grey(line.Colour("colour", 0x7B7D82), sketch.Roll(-0.12f, 0.06f)), 6, 5);
}
