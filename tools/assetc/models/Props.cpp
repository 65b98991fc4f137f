// Small objects that the code of screens and effects shows
#include "MeshShapes.h"

#include <glm/trigonometric.hpp>

using namespace Platform;

// `blob 0.6`: a soft round shadow of that radius. It stands upright: the code that shows it has to lay it down.
void AddBlob(ModelBuilder& model, const ShapeDescription& description)
{
    model[ModelBuilder::Transparent].Haze({0, 0, 0}, {description.At(0), 0, 0}, {0, description.At(0), 0},
                                          Colour(8, 12, 20, 150));
}

// `floor 1.8`: a round floor of that radius for a character in a window, bright in its middle
void AddFloor(ModelBuilder& model, const ShapeDescription& description)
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
    const auto pointAt = [&](const auto& ring, int i) {
        const float angle = glm::radians(360.0f / Sides * float(i));
        return glm::vec3(std::sin(angle) * ring.share * description.At(0), ring.y,
                         std::cos(angle) * ring.share * description.At(0));
    };
    for (size_t k = 0; k + 1 < std::size(rings); ++k)
        for (int i = 0; i < Sides; ++i)
            model[ModelBuilder::Lit].Quad(pointAt(rings[k], i), pointAt(rings[k], i + 1), pointAt(rings[k + 1], i + 1),
                                          pointAt(rings[k + 1], i), rings[k].colour, rings[k + 1].colour, FacingUp);
}

// `float 0.12`: a fishing float of that height, whose middle is at the surface of the water
void AddFloat(ModelBuilder& model, const ShapeDescription& description)
{
    const float height = description.At(0);
    LowPoly& mesh = model[ModelBuilder::Lit];
    mesh.Tube({0, -height * 0.5f, 0}, {0, 0, 0}, height * 0.08f, height * 0.3f, Colour::Hex(0xF2EDE0), 7);
    mesh.Tube({0, 0, 0}, {0, height * 0.4f, 0}, height * 0.3f, height * 0.1f, Colour::Hex(0xC8402E), 7);
    mesh.Tube({0, height * 0.4f, 0}, {0, height, 0}, height * 0.06f, height * 0.03f, Colour::Hex(0x3A2E22), 5);
}

// `thread`: 1 unit long and thick. The code that shows it scales it.
void AddThread(ModelBuilder& model, const ShapeDescription&)
{
    model[ModelBuilder::Unlit].Tube({0, 0, 0}, {0, 0, 1}, 0.5f, 0.5f, Colour::Hex(0xDCE4E8), 4);
}
