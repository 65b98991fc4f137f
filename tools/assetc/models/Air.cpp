// Backgrounds: stars, mountains, mist. They aren't lit: their colours include the light. The camera stands at the
// origin and looks towards z.
#include "MeshShapes.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

// `stars 200`: the number of stars.
void AddStars(ModelBuilder& model, const ShapeDescription& description)
{
    constexpr float Distance = 440;
    for (int i = 0; i < int(description.At(0)); ++i)
    {
        const float angle = model.Random(-1.3f, 1.3f), elevation = std::asin(model.Random(0.16f, 0.75f)),
                    size = 0.25f + 0.75f * std::pow(model.Random(), 3.0f);
        const glm::vec3 direction(std::sin(angle) * std::cos(elevation), std::sin(elevation),
                                  std::cos(angle) * std::cos(elevation));
        const glm::vec3 right = glm::normalize(glm::cross(glm::vec3(0, 1, 0), direction)) * size,
                        up = glm::normalize(glm::cross(direction, right)) * size, centre = direction * Distance;
        const Colour colour = Mix(Colour::Hex(0xCFE0FF), Colour::Hex(0xFFF0D8), model.Random());
        model[ModelBuilder::Transparent].Quad(centre - right, centre + up, centre + right, centre - up,
                                              WithAlpha(colour, uint8_t(model.Random(50, 220))),
                                              direction * (Distance + 9));
    }
}

// `ridge 300 -20 90`: mountains around the camera, with their distance and the heights of their foot and top.
//   colour, mist (the colour at their foot), light (the colour of slopes that face right), shine (its share)
//   wave: how many peaks; seed: other mountains
void AddRidge(ModelBuilder& model, const ShapeDescription& description)
{
    constexpr int Columns = 110, Rows = 12;
    const float distance = description.At(0), foot = description.At(1), top = description.At(2),
                wave = description.Number("wave", 2.4f), seed = description.Number("seed", 1);
    const Colour colour = description.Colour("colour", 0x6B6F86), mist = description.Colour("mist", 0x8A8797),
                 light = description.Colour("light", 0xE0A473);
    const auto pointAt = [&](int column, int row) {
        const float unevenness = row > 0 && row < Rows ? 1.0f : 0.0f; // hides the grid
        const float shift = unevenness * (Hash(float(column) * 1.3f, float(row) + seed) - 0.5f) * 0.9f,
                    drop = unevenness * (Hash(float(row), float(column) + seed) - 0.5f) * 0.7f;
        const float angle = ((float(column) + shift) / Columns * 2 - 1) * 1.5f;
        const float down = (float(row) + drop) / Rows; // 0 at the crest, 1 at the foot
        const float crest = std::pow(1 - std::abs(2 * Hills(angle * wave + seed, seed) - 1), 1.6f) *
                            (0.9f + 0.2f * Noise(angle * wave * 9, seed));
        const float spurs =
            Noise(angle * wave * 4 + seed, down * 2.5f) * 0.7f + Noise(angle * wave * 11, down * 6 + seed) * 0.3f;
        const float radius = distance * (1 - 0.3f * down + 0.22f * (spurs - 0.5f) * std::min(1.0f, down * 5));
        return glm::vec3(std::sin(angle) * radius, std::lerp(foot + (top - foot) * crest, foot, down),
                         std::cos(angle) * radius);
    };
    const auto colourAt = [&](glm::vec3 position, glm::vec3 normal) {
        const float brightness = std::clamp(normal.x * 0.9f + normal.y * 0.25f, -0.6f, 1.0f);
        const Colour lit = brightness > 0 ? Mix(colour, light, brightness * description.Number("shine", 0.3f))
                                          : Mix(colour, Colour::Hex(0x1A2438), -brightness * 0.3f);
        const float depth = std::clamp(1 - (position.y - foot) / (top - foot) * 1.5f, 0.0f, 1.0f);
        return Mix(lit, mist, std::pow(depth, 1.5f));
    };
    for (int column = 0; column < Columns; ++column)
        for (int row = 0; row < Rows; ++row)
        {
            const glm::vec3 corners[] = {pointAt(column, row), pointAt(column + 1, row), pointAt(column + 1, row + 1),
                                         pointAt(column, row + 1)};
            for (const auto& [i, j, k] : {std::array{0, 1, 2}, {0, 2, 3}})
            {
                const glm::vec3 a = corners[i], b = corners[j], c = corners[k];
                glm::vec3 normal = glm::cross(c - a, b - a);
                normal = glm::dot(normal, normal) > 0 ? glm::normalize(normal) : glm::vec3(0, 1, 0);
                if (glm::dot(normal, a) > 0) normal = -normal; // towards the camera
                model[ModelBuilder::Unlit].Triangle(
                    {a, b, c}, {colourAt(a, normal), colourAt(b, normal), colourAt(c, normal)}, a * 2.0f);
            }
        }
}

// `sea -30`: a sea of mist at that height, which hides the land around. near, far: its colours.
void AddSea(ModelBuilder& model, const ShapeDescription& description)
{
    constexpr int Rings = 8, Sides = 24;
    const Colour nearColour = description.Colour("near", 0x3A4864), farColour = description.Colour("far", 0x9C8D93);
    const auto pointAt = [&](int i, int ring) {
        const float angle = (float(i) / Sides * 2 - 1) * 1.9f, radius = 15 + 430 * std::pow(float(ring) / Rings, 2.0f);
        return glm::vec3(std::sin(angle) * radius, description.At(0), std::cos(angle) * radius - 10);
    };
    const auto colourOf = [&](int ring) { return Mix(nearColour, farColour, std::pow(float(ring) / Rings, 1.3f)); };
    for (int i = 0; i < Sides; ++i)
        for (int ring = 0; ring < Rings; ++ring)
            model[ModelBuilder::Unlit].Quad(pointAt(i, ring), pointAt(i + 1, ring), pointAt(i + 1, ring + 1),
                                            pointAt(i, ring + 1), colourOf(ring), colourOf(ring + 1), FacingUp);
}

// `mist 0 -4 120 80 6`: a cloud of mist: its centre, half its width and half its height.
//   colour; thick: opacity in percent; count, spread: so many clouds, up to so far to both sides
void AddMist(ModelBuilder& model, const ShapeDescription& description)
{
    const Colour colour = description.Colour("colour", 0xC8B8B4);
    const glm::vec3 centre(description.At(0), description.At(1), description.At(2));
    const float spread = description.Number("spread", 0);
    for (int i = 0; i < int(description.Number("count", 1)); ++i)
    {
        const glm::vec3 position =
            centre + glm::vec3(model.Random(-1, 1) * spread, model.Random(-0.6f, 0.6f) * description.At(4), 0);
        const float size = spread > 0 ? model.Random(0.6f, 1.2f) : 1;
        model[ModelBuilder::Transparent].Haze(position, {description.At(3) * size, 0, 0},
                                              {0, description.At(4) * size, 0},
                                              WithAlpha(colour, uint8_t(description.Number("thick", 25) * 2.55f)));
    }
}

// `beam 0.9 3.4`: light that falls from above: its radius and height.
void AddBeam(ModelBuilder& model, const ShapeDescription& description)
{
    const Colour colour = description.Colour("colour", 0xFFDCA0);
    const float radius = description.At(0), height = description.At(1);
    model[ModelBuilder::Additive].Haze({0, 0.03f, 0}, {radius * 1.7f, 0, 0}, {0, 0, radius * 1.7f},
                                       WithAlpha(colour, 110));
    model[ModelBuilder::Additive].Haze({0, 1.2f, 0.5f}, {radius * 1.3f, 0, 0}, {0, height * 0.62f, 0},
                                       WithAlpha(colour, 34));
    for (int i = 0; i < 4; ++i) // dust that floats in it
    {
        model.BeginPart("Dust", {0, 1.2f, 0},
                        {.Move = {0.12f, 0.3f, 0.1f}, .Turn = {0, 40, 0}, .Period = 7 + 1.7f * float(i)});
        for (int k = 0; k < 5; ++k)
        {
            const glm::vec3 position(model.Random(-0.8f, 0.8f) * radius, model.Random(0.2f, 2.6f),
                                     model.Random(-0.8f, 0.8f) * radius);
            model[ModelBuilder::Additive].Haze(position, {0.022f, 0, 0}, {0, 0.022f, 0}, WithAlpha(colour, 150));
        }
    }
}

// `vignette 42 60`: darkens the corners of a camera with a field of view of 42 degrees, by 60%.
void AddVignette(ModelBuilder& model, const ShapeDescription& description)
{
    constexpr int Sides = 24;
    // Half the height of the picture at distance 1. A radian has 57.295 degrees.
    const float halfHeight = std::tan(description.At(0) / 2 / 57.295f);
    const auto pointAt = [&](int i, float size) {
        const float angle = float(i) / Sides * FullTurn;
        return glm::vec3(std::cos(angle) * 1.8f * halfHeight, std::sin(angle) * 1.15f * halfHeight, 1) *
               glm::vec3(size, size, 1);
    };
    constexpr float Sizes[] = {0.45f, 0.75f, 1.1f, 3}, Darkness[] = {0, 0.35f, 1, 1}; // of the rings
    const auto colourOf = [&](size_t ring) {
        return Colour(5, 8, 14, uint8_t(description.At(1) * 2.55f * Darkness[ring]));
    };
    for (int i = 0; i < Sides; ++i)
        for (size_t ring = 0; ring < 3; ++ring)
            model[ModelBuilder::Transparent].Quad(pointAt(i, Sizes[ring]), pointAt(i + 1, Sizes[ring]),
                                                  pointAt(i + 1, Sizes[ring + 1]), pointAt(i, Sizes[ring + 1]),
                                                  colourOf(ring), colourOf(ring + 1), {0, 0, 2});
}

// `ravens 13 34 36 6`: the position around which they circle, and how many.
void AddRavens(ModelBuilder& model, const ShapeDescription& description)
{
    const Colour black = Colour::Hex(0x141A26);
    for (int i = 0; i < int(description.At(3)); ++i)
    {
        const glm::vec3 position = glm::vec3(description.At(0), description.At(1), description.At(2)) +
                                   glm::vec3(model.Random(-9, 9), model.Random(-4, 4), model.Random(-6, 6));
        model.BeginPart(
            "Raven", position,
            {.Move = {model.Random(1, 2.5f), 0.6f, 1.5f}, .Turn = {0, 14, 9}, .Period = model.Random(9, 15)});
        LowPoly& mesh = model[ModelBuilder::Unlit];
        const glm::vec3 below(position.x, -99, position.z); // the wings are visible from above
        const float wing = model.Random(0.5f, 0.8f), lift = model.Random(0.05f, 0.35f);
        for (const float side : {-1.0f, 1.0f})
        {
            const glm::vec3 elbow = position + glm::vec3(side * wing * 0.5f, lift, 0.05f),
                            tip = position + glm::vec3(side * wing, lift * 0.4f, -0.2f);
            mesh.Quad(position + glm::vec3(0, 0, 0.14f), elbow + glm::vec3(0, 0, 0.1f),
                      elbow - glm::vec3(0, 0.03f, 0.22f), position - glm::vec3(0, 0.02f, 0.2f), black, below);
            mesh.Triangle(elbow + glm::vec3(0, 0, 0.1f), tip, elbow - glm::vec3(0, 0.03f, 0.22f), black, below);
        }
        mesh.Tube(position - glm::vec3(0, 0, 0.32f), position + glm::vec3(0, 0.02f, 0.3f), 0.09f, 0.03f, black, 5);
    }
    model.BeginStaticPart();
}
