// The grounds of backgrounds, and their plants
#include "MeshShapes.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
// Returns a lighter colour, or a darker one if the share is negative.
Colour Shade(Colour colour, float share)
{
    return share > 0 ? Mix(colour, Colour::Hex(0xFFFFFF), share) : Mix(colour, Colour::Hex(0x0A0E18), -share);
}

struct GroundShape
{
    float start;     // z of the first row
    float halfWidth; // of the first row; the others get wider with their distance from the camera
    int rows;
    float rowDepth; // of the first row; each is a little deeper than the one before
};

// Adds the ground of a background. `height` returns the height at x and z, `paint` the colour at a position for a
// flatness from 0 (upright) to 1 (level).
void AddGround(LowPoly& mesh, const GroundShape& shape, const auto& height, const auto& paint)
{
    constexpr int Columns = 96;
    // Odd rows are shifted by a part of a column, so that the triangles look less regular.
    const auto pointAt = [&](int i, float z, bool isOdd) {
        const float x = (float(i) / Columns * 2 - 1) * (shape.halfWidth + std::max(0.0f, z - shape.start) * 1.15f) +
                        (isOdd ? 0.25f * (z - shape.start) * 0.03f : 0);
        return glm::vec3(x, height(x, z), z);
    };
    const auto addTriangle = [&](glm::vec3 a, glm::vec3 b, glm::vec3 c) {
        const glm::vec3 middle = (a + b + c) / 3.0f;
        mesh.Triangle(a, b, c, paint(middle, std::abs(glm::normalize(glm::cross(c - a, b - a)).y)),
                      middle - glm::vec3(0, 100, 0));
    };
    float z = shape.start, depth = shape.rowDepth;
    for (int row = 0; row < shape.rows; ++row, depth *= 1.035f)
    {
        const float next = z + depth;
        for (int i = 0; i < Columns; ++i)
        {
            const glm::vec3 a = pointAt(i, z, row & 1), b = pointAt(i + 1, z, row & 1),
                            c = pointAt(i + 1, next, !(row & 1)), d = pointAt(i, next, !(row & 1));
            addTriangle(a, b, c);
            addTriangle(a, c, d);
        }
        z = next;
    }
}

// Adds a few blades of grass.
void AddTuft(LowPoly& mesh, glm::vec3 position, float height, Colour colour, float angle)
{
    mesh.NormalOffset = {0, 9, 0};
    for (int i = 0; i < 4; ++i)
    {
        const float direction = angle + float(i) * 1.7f, lean = 0.35f * height;
        const glm::vec3 side =
                            glm::vec3(std::cos(direction + QuarterTurn), 0, std::sin(direction + QuarterTurn)) * 0.035f,
                        tip = position + glm::vec3(std::cos(direction) * lean, height * (0.8f + 0.1f * float(i)),
                                                   std::sin(direction) * lean);
        mesh.Triangle({position - side, position + side, tip},
                      {Shade(colour, -0.35f), Shade(colour, -0.35f), Shade(colour, 0.12f)},
                      position + glm::vec3(0, 0, 5));
    }
    mesh.NormalOffset = {0, 0, 0};
}

// The hill of the keep. A path leads up to it, whose middle is at this x.
float PathX(float z) { return 4.6f + (z - 2.5f) * 0.245f + 1.3f * std::sin((z - 2.5f) * 0.16f); }

constexpr float CourtZ = 1.6f; // of its centre

float CourtHeight(float x, float z)
{
    const float distance = std::hypot(x, z - CourtZ);
    return -0.06f + std::max(0.0f, distance - 7) * 0.1f +
           Hills(x * 0.3f, z * 0.3f) * 0.5f * std::clamp((distance - 5.9f) / 3, 0.0f, 1.0f);
}

float HillHeight(float x, float z)
{
    const auto bumps = [](float atX, float atZ) { return Hills(atX * 0.12f, atZ * 0.12f) * 3.2f; };
    const float fromRidge = std::abs(x - 6 - z * 0.1f) / 15;
    const float onPath = std::exp(-std::pow((x - PathX(z)) / 1.6f, 2.0f)); // 1 in its middle, 0 far from it
    const float surface =
        std::lerp(bumps(x, z), bumps(PathX(z), z) - 0.12f, onPath); // the path is level from side to side
    const float towardsCamera = std::max(0.0f, 12 - z) * 0.12f,
                towardsKeep = std::max(0.0f, 34 - std::abs(z - 38)) * 0.1f;
    return 5.4f - fromRidge * fromRidge * 7 + surface - towardsCamera + towardsKeep;
}

Colour HillColour(glm::vec3 position, float flatness)
{
    if (flatness < 0.78f) // rock
        return Mix(Colour::Hex(0x4C5260), Colour::Hex(0x6A6A70), Noise(position.x, position.z));
    const Colour grass = Mix(Colour::Hex(0x35553F), Colour::Hex(0x64744A),
                             0.8f * Noise(position.x * 0.6f, position.z * 0.6f) + 0.2f * Hash(position.x, position.z));
    const Colour earth = Mix(Colour::Hex(0x7A6A55), Colour::Hex(0x94826A), Hash(position.z, position.x));
    const float fromPath = std::abs(position.x - PathX(position.z));
    const float halfWidth = 1.0f + 0.5f * Noise(position.x * 2, position.z * 2); // of the path, uneven
    return Mix(grass, earth, std::clamp((halfWidth - fromPath) / 0.6f, 0.0f, 1.0f) * 0.85f);
}
}

// `hill`: the hill of the keep
void AddHill(ModelBuilder& model, const ShapeDescription&)
{
    model.GroundHeight = &HillHeight;
    LowPoly& mesh = model[ModelBuilder::Lit];
    AddGround(mesh, {.start = -9, .halfWidth = 16, .rows = 66, .rowDepth = 0.5f}, HillHeight, HillColour);
    for (int i = 0; i < 900; ++i) // grass beside the path
    {
        const float z = -8 + 24 * std::pow(model.Random(), 1.4f), x = 4 + model.Random(-1, 1) * (9 + z * 0.5f);
        if (std::abs(x - PathX(z)) < 1.1f) continue;
        AddTuft(mesh, {x, HillHeight(x, z) - 0.02f, z}, model.Random(0.12f, 0.3f),
                Mix(Colour::Hex(0x35553F), Colour::Hex(0x6F7C4C), model.Random()), model.Random(0, 6));
    }
}

namespace
{
constexpr float TileDepth = 0.62f;
constexpr int TileRings = 10;

// Adds the round floor of the court.
void AddTiles(LowPoly& mesh, Colour stone)
{
    const auto pointAt = [&](float radius, float angle, float y) {
        return glm::vec3(std::sin(angle) * radius, y, CourtZ + std::cos(angle) * radius);
    };
    for (int ring = 0; ring < TileRings; ++ring)
    {
        const float inner = float(ring) * TileDepth, outer = inner + TileDepth - 0.03f;
        const int count = ring ? int(std::lround(FullTurn * inner / 0.8f)) + 2 : 1;
        for (int i = 0; i < count; ++i)
        {
            const float start = FullTurn * float(i) / float(count) + float(ring) * 0.37f,
                        gap = ring ? 0.03f / inner : 0, end = start + FullTurn / float(count) - gap;
            const float top = 0.022f * Hash(float(ring), float(i)), shade = Hash(float(i), float(ring) * 3.1f);
            if (ring == TileRings - 1 && shade < 0.25f) continue; // missing
            const bool isDarkRing = ring == 3 || ring == 7;
            const Colour colour = isDarkRing
                                      ? Mix(stone, Colour::Hex(0x4D6A74), 0.45f + 0.2f * shade)
                                      : Shade(Mix(stone, Colour::Hex(0x8F877C), shade * 0.5f), 0.16f * shade - 0.1f);
            const int pieces = ring ? 2 : 10;
            for (int piece = 0; piece < pieces; ++piece)
            {
                const float pieceStart = std::lerp(start, end, float(piece) / float(pieces)),
                            pieceEnd = std::lerp(start, end, float(piece + 1) / float(pieces));
                mesh.Quad(pointAt(inner, pieceStart, top), pointAt(inner, pieceEnd, top), pointAt(outer, pieceEnd, top),
                          pointAt(outer, pieceStart, top), colour, pointAt(inner, pieceStart, -9));
                mesh.Quad(pointAt(inner, pieceStart, top), pointAt(inner, pieceEnd, top),
                          pointAt(inner, pieceEnd, -0.06f), pointAt(inner, pieceStart, -0.06f), Shade(colour, -0.3f),
                          pointAt(outer, pieceStart, 0));
            }
        }
    }
}
}

// `court`: a round floor of old tiles among grass. stone, grass: colours
void AddCourt(ModelBuilder& model, const ShapeDescription& description)
{
    const Colour stone = description.Colour("stone", 0x787B82), grass = description.Colour("grass", 0x4A6550);
    LowPoly& mesh = model[ModelBuilder::Lit];
    model.GroundHeight = &CourtHeight;
    AddGround(mesh, {.start = -5, .halfWidth = 7, .rows = 52, .rowDepth = 0.4f}, CourtHeight,
              [&](glm::vec3 position, float) {
                  if (std::hypot(position.x, position.z - CourtZ) < TileDepth * TileRings - 0.4f)
                      return Colour::Hex(0x2E3138); // between the tiles
                  return Mix(Shade(grass, -0.15f), Colour::Hex(0x74825A), Noise(position.x, position.z));
              });
    AddTiles(mesh, stone);
    for (int i = 0; i < 420; ++i) // grass around the tiles
    {
        const float angle = model.Random(-1.9f, 1.9f), distance = 6.1f + 5 * model.Random() * model.Random(),
                    x = std::sin(angle) * distance, z = CourtZ + std::cos(angle) * distance;
        AddTuft(mesh, {x, CourtHeight(x, z) - 0.02f, z}, model.Random(0.14f, 0.36f),
                Mix(grass, Colour::Hex(0x8B9A62), model.Random(0, 0.8f)), model.Random(0, 6));
    }
}

// `pine 3 12 4`: position and height. colour
void AddPine(ModelBuilder& model, const ShapeDescription& description)
{
    constexpr int Points = 7, Tiers = 5;
    const float x = description.At(0), z = description.At(1), height = description.At(2), start = model.Random(0, 6);
    const glm::vec3 foot(x, model.GroundHeight(x, z), z);
    const Colour green = Mix(description.Colour("colour", 0x24463F), Colour::Hex(0x4F6B43), model.Random(0, 0.45f));
    LowPoly& mesh = model[ModelBuilder::Lit];
    mesh.Tube(foot - glm::vec3(0, 0.3f, 0), foot + glm::vec3(0, height * 0.3f, 0), height * 0.034f, height * 0.026f,
              Colour::Hex(0x3D2E27), Colour::Hex(0x5A4334), 6);
    for (int tier = 0; tier < Tiers; ++tier)
    {
        const float share = float(tier) / Tiers, low = height * (0.15f + 0.8f * share * (1 - 0.1f * share)),
                    top = low + height * (0.3f - 0.09f * share);
        const float radius = height * (0.235f - 0.185f * share);
        const glm::vec3 tip = foot + glm::vec3(0, std::min(top, height), 0),
                        hollow = foot + glm::vec3(0, low + height * 0.05f, 0);
        const auto edge = [&](int i) { // every second corner sticks out and hangs lower
            const float direction = start + float(tier) * 0.5f + float(i) / (Points * 2) * FullTurn,
                        distance = radius * (i & 1 ? 0.72f : 1.05f);
            return foot + glm::vec3(std::cos(direction) * distance, low + (i & 1 ? 0.035f : 0) * height,
                                    std::sin(direction) * distance);
        };
        for (int i = 0; i < Points * 2; ++i)
        {
            const auto colourAt = [&](int k) { return k & 1 ? Shade(green, -0.3f) : Shade(green, 0.07f); };
            const auto corner = [&](int k) { return edge(k % (Points * 2)); };
            mesh.Triangle({corner(i), corner(i + 1), tip}, {colourAt(i), colourAt(i + 1), Shade(green, -0.12f)},
                          hollow);
            mesh.Triangle(corner(i), corner(i + 1), hollow, Shade(green, -0.6f), tip);
        }
    }
}

// `pines 60 6 46 10`: so many, from z = 6 to 46, up to 10 units to both sides and more further back. The path and the
// keep stay free.
void AddPines(ModelBuilder& model, const ShapeDescription& description)
{
    for (int i = 0; i < int(description.At(0)); ++i)
    {
        const float z = model.Random(description.At(1), description.At(2)), aside = model.Random(-1, 1),
                    x = aside * (description.At(3) + z * 0.7f) + 6, height = model.Random(2.2f, 5);
        if ((std::abs(x - 13) < 10 && z > 27) || std::abs(x - PathX(z)) < 2.6f + height * 0.3f) continue;
        ShapeDescription pine = description;
        pine.numbers = {x, z, height};
        AddPine(model, pine);
    }
}

// `wood 60 12 26`: so many pines around the court, at distances from 12 to 26
void AddWood(ModelBuilder& model, const ShapeDescription& description)
{
    for (int i = 0; i < int(description.At(0)); ++i)
    {
        const float angle = model.Random(-1.7f, 1.7f), distance = model.Random(description.At(1), description.At(2));
        ShapeDescription pine = description;
        pine.numbers = {std::sin(angle) * distance, CourtZ + std::cos(angle) * distance, model.Random(3.5f, 6.5f)};
        AddPine(model, pine);
    }
}

// `rock 3 9 1`: position and size. colour
void AddRock(ModelBuilder& model, const ShapeDescription& description)
{
    const float x = description.At(0), z = description.At(1), size = description.At(2), angle = model.Random(0, 6);
    for (int i = 0; i < 3; ++i)
        model[ModelBuilder::Lit].Ball({x + std::cos(angle + float(i) * 2) * size * 0.5f,
                                       model.GroundHeight(x, z) + size * 0.12f,
                                       z + std::sin(angle + float(i) * 2) * size * 0.4f},
                                      glm::vec3(model.Random(0.5f, 0.8f), model.Random(0.35f, 0.7f), 0.5f) * size,
                                      Shade(description.Colour("colour", 0x7B7D82), model.Random(-0.12f, 0.06f)), 6, 5);
}
