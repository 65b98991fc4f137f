// Distant things: stars, mountains, mist. They aren't lit; their colours include the light.
#include "ModelBuilder.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

// `stars 200`
void AddStars(ModelBuilder& sketch, const ShapeDescription& line)
{
    constexpr float Away = 440;
    for (int i = 0; i < int(line.At(0)); ++i)
    {
        const float turn = sketch.Roll(-1.3f, 1.3f), up = std::asin(sketch.Roll(0.16f, 0.75f)),
                    size = 0.25f + 0.75f * std::pow(sketch.Roll(), 3.0f);
        const glm::vec3 way(std::sin(turn) * std::cos(up), std::sin(up), std::cos(turn) * std::cos(up));
        const glm::vec3 right = glm::normalize(glm::cross(glm::vec3(0, 1, 0), way)) * size,
                        above = glm::normalize(glm::cross(way, right)) * size;
        const Colour colour = Mix(Colour::Hex(0xCFE0FF), Colour::Hex(0xFFF0D8), sketch.Roll());
        sketch[ModelBuilder::Air].Quad(way * Away - right, way * Away + above, way * Away + right, way * Away - above,
                                       Colour(colour.r, colour.g, colour.b, uint8_t(sketch.Roll(50, 220))),
                                       way * (Away + 9));
    }
}

// `ridge 300 -20 90`: mountains around the camera: distance, foot and top. colour, mist (at their foot), light (on
// slopes that look to the right), wave (how many peaks), seed.
void AddRidge(ModelBuilder& sketch, const ShapeDescription& line)
{
    constexpr int Columns = 110, Rows = 12;
    const float away = line.At(0), foot = line.At(1), top = line.At(2), wave = line.Number("wave", 2.4f),
                seed = line.Number("seed", 1);
    const Colour colour = line.Colour("colour", 0x6B6F86), mist = line.Colour("mist", 0x8A8797),
                 light = line.Colour("light", 0xE0A473);
    const auto at = [&](int i, int k) {
        const float inner = k && k < Rows ? 1.0f : 0.0f,
                    shift = inner * (Hash(float(i) * 1.3f, float(k) + seed) - 0.5f) * 0.9f;
        const float turn = ((float(i) + shift) / Columns * 2 - 1) * 1.5f,
                    down = (float(k) + inner * (Hash(float(k), float(i) + seed) - 0.5f) * 0.7f) / Rows;
        const float crest = std::pow(1 - std::abs(2 * Hills(turn * wave + seed, seed) - 1), 1.6f) *
                            (0.9f + 0.2f * Noise(turn * wave * 9, seed));
        const float spurs =
            Noise(turn * wave * 4 + seed, down * 2.5f) * 0.7f + Noise(turn * wave * 11, down * 6 + seed) * 0.3f;
        const float radius = away * (1 - 0.3f * down + 0.22f * (spurs - 0.5f) * std::min(1.0f, down * 5));
        return glm::vec3(std::sin(turn) * radius, std::lerp(foot + (top - foot) * crest, foot, down),
                         std::cos(turn) * radius);
    };
    const auto shade = [&](glm::vec3 p, glm::vec3 normal) {
        const float lit = std::clamp(normal.x * 0.9f + normal.y * 0.25f, -0.6f, 1.0f);
        const Colour own = lit > 0 ? Mix(colour, light, lit * line.Number("shine", 0.3f))
                                   : Mix(colour, Colour::Hex(0x1A2438), -lit * 0.3f);
        return Mix(own, mist, std::pow(std::clamp(1 - (p.y - foot) / (top - foot) * 1.5f, 0.0f, 1.0f), 1.5f));
    };
    for (int i = 0; i < Columns; ++i)
        for (int k = 0; k < Rows; ++k)
        {
            const glm::vec3 corners[] = {at(i, k), at(i + 1, k), at(i + 1, k + 1), at(i, k + 1)};
            for (const auto& [a, b, c] : {std::array{0, 1, 2}, {0, 2, 3}})
            {
                glm::vec3 normal = glm::cross(corners[c] - corners[a], corners[b] - corners[a]);
                normal = glm::dot(normal, normal) > 0 ? glm::normalize(normal) : glm::vec3(0, 1, 0);
                if (glm::dot(normal, corners[a]) > 0) normal = -normal; // towards the camera
                sketch[ModelBuilder::Glow].Triangle(
                    {corners[a], corners[b], corners[c]},
                    {shade(corners[a], normal), shade(corners[b], normal), shade(corners[c], normal)},
                    corners[a] * 2.0f);
            }
        }
}

// `sea -30`: how deep the mist lies that hides the land around. near, far: its colours.
void AddSea(ModelBuilder& sketch, const ShapeDescription& line)
{
    constexpr int Rings = 8, Sides = 24;
    const Colour close = line.Colour("near", 0x3A4864), distant = line.Colour("far", 0x9C8D93);
    const auto at = [&](int i, int ring) {
        const float turn = (float(i) / Sides * 2 - 1) * 1.9f, away = 15 + 430 * std::pow(float(ring) / Rings, 2.0f);
        return glm::vec3(std::sin(turn) * away, line.At(0), std::cos(turn) * away - 10);
    };
    const auto shade = [&](int ring) { return Mix(close, distant, std::pow(float(ring) / Rings, 1.3f)); };
    for (int i = 0; i < Sides; ++i)
        for (int ring = 0; ring < Rings; ++ring)
            sketch[ModelBuilder::Glow].Quad(at(i, ring), at(i + 1, ring), at(i + 1, ring + 1), at(i, ring + 1),
                                            shade(ring), shade(ring + 1), {0, -999, 0});
}

// `mist 0 -4 120 80 6`: middle, half its width and height. colour, thick (percent), count and spread for a whole bank
// of it.
void AddMist(ModelBuilder& sketch, const ShapeDescription& line)
{
    const Colour colour = line.Colour("colour", 0xC8B8B4);
    const glm::vec3 middle(line.At(0), line.At(1), line.At(2));
    const float spread = line.Number("spread", 0);
    for (int i = 0; i < int(line.Number("count", 1)); ++i)
    {
        const glm::vec3 at = middle + glm::vec3(sketch.Roll(-1, 1) * spread, sketch.Roll(-0.6f, 0.6f) * line.At(4), 0);
        const float size = spread > 0 ? sketch.Roll(0.6f, 1.2f) : 1;
        sketch[ModelBuilder::Air].Haze(at, {line.At(3) * size, 0, 0}, {0, line.At(4) * size, 0},
                                       Colour(colour.r, colour.g, colour.b, uint8_t(line.Number("thick", 25) * 2.55f)));
    }
}

// `beam 0.9 3.4`: light that falls from above on a spot: its radius and height.
void AddBeam(ModelBuilder& sketch, const ShapeDescription& line)
{
    const Colour colour = line.Colour("colour", 0xFFDCA0);
    const float radius = line.At(0), high = line.At(1);
    const auto shade = [&](int alpha) { return Colour(colour.r, colour.g, colour.b, uint8_t(alpha)); };
    sketch[ModelBuilder::Light].Haze({0, 0.03f, 0}, {radius * 1.7f, 0, 0}, {0, 0, radius * 1.7f}, shade(110));
    sketch[ModelBuilder::Light].Haze({0, 1.2f, 0.5f}, {radius * 1.3f, 0, 0}, {0, high * 0.62f, 0}, shade(34));
    for (int i = 0; i < 4; ++i) // dust that dances in it
    {
        sketch.Begin("Dust", {0, 1.2f, 0}, 0,
                     {.Move = {0.12f, 0.3f, 0.1f}, .Turn = {0, 40, 0}, .Period = 7 + 1.7f * float(i)});
        for (int k = 0; k < 5; ++k)
        {
            const glm::vec3 place(sketch.Roll(-0.8f, 0.8f) * radius, sketch.Roll(0.2f, 2.6f),
                                  sketch.Roll(-0.8f, 0.8f) * radius);
            sketch[ModelBuilder::Light].Haze(place, {0.022f, 0, 0}, {0, 0.022f, 0}, shade(150));
        }
    }
}

// `vignette 42 60`: darkens the corners of a camera with that field of view, by that many percent.
void AddVignette(ModelBuilder& sketch, const ShapeDescription& line)
{
    constexpr int Sides = 24;
    const float half = std::tan(line.At(0) / 114.59f);
    const auto at = [&](int i, float size) {
        const float turn = float(i) / Sides * 6.2831853f;
        return glm::vec3(std::cos(turn) * 1.8f * half, std::sin(turn) * 1.15f * half, 1) * glm::vec3(size, size, 1);
    };
    constexpr float Sizes[] = {0.45f, 0.75f, 1.1f, 3}, Shares[] = {0, 0.35f, 1, 1};
    const auto shade = [&](size_t ring) { return Colour(5, 8, 14, uint8_t(line.At(1) * 2.55f * Shares[ring])); };
    for (int i = 0; i < Sides; ++i)
        for (size_t ring = 0; ring < 3; ++ring)
            sketch[ModelBuilder::Air].Quad(at(i, Sizes[ring]), at(i + 1, Sizes[ring]), at(i + 1, Sizes[ring + 1]),
                                           at(i, Sizes[ring + 1]), shade(ring), shade(ring + 1), {0, 0, 2});
}

// `ravens 13 34 36 6`: where they circle, and how many.
void AddRavens(ModelBuilder& sketch, const ShapeDescription& line)
{
    const Colour black = Colour::Hex(0x141A26);
    for (int i = 0; i < int(line.At(3)); ++i)
    {
        const glm::vec3 at = glm::vec3(line.At(0), line.At(1), line.At(2)) +
                             glm::vec3(sketch.Roll(-9, 9), sketch.Roll(-4, 4), sketch.Roll(-6, 6));
        sketch.Begin("Raven", at, 0,
                     {.Move = {sketch.Roll(1, 2.5f), 0.6f, 1.5f}, .Turn = {0, 14, 9}, .Period = sketch.Roll(9, 15)});
        LowPoly& mesh = sketch[ModelBuilder::Glow];
        const float wing = sketch.Roll(0.5f, 0.8f), lift = sketch.Roll(0.05f, 0.35f);
        for (const float s : {-1.0f, 1.0f})
        {
            const glm::vec3 elbow = at + glm::vec3(s * wing * 0.5f, lift, 0.05f),
                            tip = at + glm::vec3(s * wing, lift * 0.4f, -0.2f);
            mesh.Quad(at + glm::vec3(0, 0, 0.14f), elbow + glm::vec3(0, 0, 0.1f), elbow - glm::vec3(0, 0.03f, 0.22f),
                      at - glm::vec3(0, 0.02f, 0.2f), black, {at.x, -99, at.z});
            mesh.Triangle(elbow + glm::vec3(0, 0, 0.1f), tip, elbow - glm::vec3(0, 0.03f, 0.22f), black,
                          {at.x, -99, at.z});
        }
        mesh.Tube(at - glm::vec3(0, 0, 0.32f), at + glm::vec3(0, 0.02f, 0.3f), 0.09f, 0.03f, black, 5);
    }
    sketch.Begin("More", {0, 0, 0});
}
