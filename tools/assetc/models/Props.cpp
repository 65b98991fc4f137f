#include "models/ModelBuilder.h"
#include <glm/trigonometric.hpp>

using namespace Platform;

// `blob 0.6`: a soft shadow of that radius, upright; the screen that shows it lays it down.
void AddBlob(ModelBuilder& sketch, const ShapeDescription& line)
{
    sketch[ModelBuilder::Air].Haze({0, 0, 0}, {line.At(0), 0, 0}, {0, line.At(0), 0}, Colour(8, 12, 20, 150));
}

// `floor 1.8`: a lit round of that radius for a figure in a window, whose light ends at its edge.
void AddFloor(ModelBuilder& sketch, const ShapeDescription& line)
{
    constexpr int Sides = 20;
    const Colour lit = Colour::Hex(0x5A6474), edge = Colour::Hex(0x232C39);
    const struct
    {
        float share, y;
        Colour colour;
    } rings[] = {{0, -0.01f, lit},
                 {0.45f, -0.01f, Mix(lit, edge, 0.35f)},
                 {1, -0.01f, edge},
                 {1.03f, -0.18f, Mix(edge, Colour::Hex(0x0C1018), 0.3f)}};
    const auto at = [&](const auto& ring, int i) {
        const float turn = glm::radians(360.0f / Sides * float(i));
        return glm::vec3(std::sin(turn) * ring.share * line.At(0), ring.y, std::cos(turn) * ring.share * line.At(0));
    };
    for (size_t k = 0; k + 1 < std::size(rings); ++k)
        for (int i = 0; i < Sides; ++i)
            sketch[ModelBuilder::Stone].Quad(at(rings[k], i), at(rings[k], i + 1), at(rings[k + 1], i + 1),
                                             at(rings[k + 1], i), rings[k].colour, rings[k + 1].colour, {0, -5, 0});
}

// `float 0.12`: a fishing float of that height; its middle lies on the water.
void AddFloat(ModelBuilder& sketch, const ShapeDescription& line)
{
    const float high = line.At(0);
    LowPoly& mesh = sketch[ModelBuilder::Stone];
    mesh.Tube({0, -high * 0.5f, 0}, {0, 0, 0}, high * 0.08f, high * 0.3f, Colour::Hex(0xF2EDE0), 7);
    mesh.Tube({0, 0, 0}, {0, high * 0.4f, 0}, high * 0.3f, high * 0.1f, Colour::Hex(0xC8402E), 7);
    mesh.Tube({0, high * 0.4f, 0}, {0, high, 0}, high * 0.06f, high * 0.03f, Colour::Hex(0x3A2E22), 5);
}

// `thread`: one unit long and thick; the code that shows it stretches it.
void AddThread(ModelBuilder& sketch, const ShapeDescription&)
{
    sketch[ModelBuilder::Glow].Tube({0, 0, 0}, {0, 0, 1}, 0.5f, 0.5f, Colour::Hex(0xDCE4E8), 4);
}
