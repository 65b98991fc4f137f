// Lights of buildings: lit windows, lanterns and fires.
#include "BuildingBuilder.h"
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
constexpr int Sides = 6; // of halos and of light on the ground

// Adds a round spot that fades out to its edge. `pointAt` returns the point at a corner's index and share of the
// radius.
void AddFadingDisc(LowPoly& mesh, const auto& pointAt, Colour centre, Colour middle, Colour edge, glm::vec3 inside)
{
    constexpr float Middle = 0.45f;
    for (int i = 0; i < Sides; ++i)
    {
        mesh.Triangle({pointAt(i, 0.0f), pointAt(i, Middle), pointAt(i + 1, Middle)}, {centre, middle, middle}, inside);
        mesh.Quad(pointAt(i, Middle), pointAt(i + 1, Middle), pointAt(i + 1, 1.0f), pointAt(i, 1.0f), middle, edge,
                  inside);
    }
}

// Adds the glow around a pane that faces -z.
void AddPaneHalo(LowPoly& mesh, float radius, Colour centre, Colour middle, Colour edge)
{
    const auto pointAt = [&](int i, float share) {
        const float angle = float(i) / Sides * FullTurn;
        return glm::vec3(std::cos(angle), std::sin(angle), 0) * radius * share - glm::vec3(0, 0, 0.12f);
    };
    AddFadingDisc(mesh, pointAt, centre, middle, edge, FacingFront);
}

// Adds upright discs that cross: a single one would be a mere line from its side.
void AddFireHalo(LowPoly& mesh, float radius, Colour centre, Colour edge)
{
    constexpr int Discs = 5;
    for (int disc = 0; disc < Discs; ++disc)
    {
        const float direction = float(disc) / (2 * Discs) * FullTurn;
        const glm::vec3 across = OnCircle(direction, radius);
        const auto rim = [&](int i) {
            const float angle = float(i) / Sides * FullTurn;
            return across * std::cos(angle) + glm::vec3(0, std::sin(angle) * radius, 0);
        };
        // Once around. Beginning at 0 each time would only change the rounding.
        for (int i = disc * Sides; i < (disc + 1) * Sides; ++i)
            mesh.Triangle({glm::vec3(0), rim(i), rim(i + 1)}, {centre, edge, edge},
                          OnCircle(direction + QuarterTurn, 9));
    }
}
}

Colour BuildingBuilder::Light::WithAlpha(uint8_t alpha) const
{
    const Colour shown = colour == Candlelight ? Colour::Hex(0xFFA04E) : colour; // candles look redder in the air
    return {shown.r, shown.g, shown.b, alpha};
}

void BuildingBuilder::LitPane(glm::vec3 centre, glm::vec2 size, float haloRadius, Colour colour)
{
    _lights.push_back({glm::translate(mesh.Transform, centre), size, haloRadius, colour});
}

void BuildingBuilder::Halo(glm::vec3 centre, float radius, Colour colour, float aboveGround)
{
    _lights.push_back({glm::translate(mesh.Transform, centre), {0, 0}, radius, colour, aboveGround});
}

void BuildingBuilder::GlowingLine(glm::vec3 a, glm::vec3 b, float width, uint32_t colour)
{
    const float length = glm::length(b - a);
    const glm::mat4 centre = glm::translate(mesh.Transform, (a + b) * 0.5f);
    const glm::mat4 inWall = glm::rotate(centre, std::atan2(a.x - b.x, b.y - a.y), {0, 0, 1});
    const glm::mat4 leaning = glm::rotate(inWall, std::asin((b.z - a.z) / length), {1, 0, 0});
    _lights.push_back({leaning, {width, length}, 0, Colour::Hex(colour)});
}

void BuildingBuilder::Lantern(glm::vec3 top, float size, float aboveGround)
{
    const auto below = [&](float distance) { return top - glm::vec3(0, distance * size, 0); };
    // Also from far away: near objects may be shown with the lights of their distant form.
    for (const float degrees : {0.0f, 90.0f, 180.0f, 270.0f})
        At(below(0.34f), degrees, [&] { LitPane({0, 0, -0.14f * size}, glm::vec2(0.17f, 0.3f) * size, 0); });
    Halo(below(0.34f), 1.5f * size, Candlelight, aboveGround);
    if (isFar) return;
    const Colour iron = Colour::Hex(0x34343C);
    Column(mesh, {{below(0.16f), 0.2f * size, iron}, {below(0.06f), 0.07f * size, iron}, {below(-0.05f), 0.01f, iron}},
           4);
    Column(mesh,
           {{below(0.52f), 0.11f * size, Colour::Hex(0xB88A4C)}, {below(0.16f), 0.15f * size, Colour::Hex(0xE8CE94)}},
           4);
    Block(mesh, below(0.58f), glm::vec3(0.22f, 0.07f, 0.22f) * size, iron, iron);
}

void BuildingBuilder::BeginPiece()
{
    EndPiece();
    model.BeginPart("Piece", {0, 0, 0});
}

void BuildingBuilder::EndPiece()
{
    if (_lights.empty()) return;
    AddLights();
    AddLightsOnGround();
    _lights.clear();
    model.BeginStaticPart();
}

void BuildingBuilder::AddLights()
{
    model.BeginPart("Lights", {0, 0, 0});
    LowPoly &panes = model[ModelBuilder::Unlit], &halos = model[ModelBuilder::Additive];
    const glm::mat4 before = panes.Transform;
    for (const Light& light : _lights)
    {
        panes.Transform = halos.Transform = before * light.transform;
        const bool isFire = light.paneSize.x == 0;
        if (!isFire)
        {
            const glm::vec3 x(light.paneSize.x / 2, 0, 0), y(0, light.paneSize.y / 2, 0);
            const Colour low =
                light.colour == Candlelight ? Mix(light.colour, Colour::Hex(0xE8803A), 0.45f) : light.colour;
            panes.Quad(-x - y, x - y, x + y, y - x, low, light.colour, FacingFront);
        }
        if (light.haloRadius <= 0 || isFar) continue;
        if (isFire)
            AddFireHalo(halos, light.haloRadius, light.WithAlpha(32), light.WithAlpha(0));
        else
            AddPaneHalo(halos, light.haloRadius, light.WithAlpha(70), light.WithAlpha(22), light.WithAlpha(0));
    }
    panes.Transform = halos.Transform = before;
}

// Adds the light on the ground below lanterns and fires, wide enough to stand in.
void BuildingBuilder::AddLightsOnGround()
{
    if (isFar || std::ranges::none_of(_lights, [](const Light& light) { return light.aboveGround > 0; })) return;
    model.BeginPart("Lights on the ground", {0, 0, 0});
    LowPoly& ground = model[ModelBuilder::Additive];
    const glm::mat4 before = ground.Transform;
    for (const Light& light : _lights)
    {
        if (light.aboveGround <= 0) continue;
        ground.Transform = before * light.transform;
        const auto pointAt = [&](int i, float share) {
            const float angle = float(i) / Sides * FullTurn;
            return glm::vec3(std::cos(angle) * share, 0, std::sin(angle) * share) * light.haloRadius * 2.6f +
                   glm::vec3(0, 0.12f - light.aboveGround, 0);
        };
        AddFadingDisc(ground, pointAt, light.WithAlpha(125), light.WithAlpha(52), light.WithAlpha(0), FacingUp);
    }
    ground.Transform = before;
}
