// Accessories that people wear over their clothes: belts, collars, emblems, scarves and fur.
#include "ClothesBuilder.h"
#include <cmath>
#include <glm/trigonometric.hpp>

using namespace Platform;

void ClothesBuilder::AddBelt(Colour colour, Colour buckle)
{
    constexpr float Height = 1.03f;
    _mesh.Loft({TorsoRing(0.995f, 0.044f, Darker(colour, 0.2f)), TorsoRing(1.055f, 0.044f, colour)}, 10);
    const Slice slice = SliceAt(Height);
    const float front = slice.centreZ + slice.halfDepth;
    _mesh.Box({0, 1.028f * _scale, front + 0.044f}, {0.07f, 0.056f, 0.02f}, buckle, SpineWeights(Height));
    _mesh.Box({0, 1.028f * _scale, front + 0.054f}, {0.036f, 0.026f, 0.012f}, Darker(buckle, 0.45f),
              SpineWeights(Height));
    // A bag at the hip.
    _mesh.Box({0.135f, 0.985f * _scale, 0.075f}, {0.07f, 0.08f, 0.045f}, Lighter(colour, 0.08f), WeightsOf("Hips"),
              {0, 40, 0}, 0.85f);
}

void ClothesBuilder::AddKneePads(Colour colour, float size)
{
    for (const BodySide side : BodySides)
        _mesh.Ball(BonePosition("Knee", side) + glm::vec3(0, 0.01f, 0.014f), glm::vec3(0.075f, 0.07f, 0.075f) * size,
                   Lighter(colour, 0.1f), WeightsOf("Kneecap", side), 6, 4);
}

// A stiff collar, open in front and higher at the back.
void ClothesBuilder::AddCollar(Colour colour, Colour trim, float size)
{
    constexpr int Sides = 10;
    constexpr float Bottom = 1.455f, TrimStart = 0.8f;
    const auto corner = [&](int i, float up, Colour at) { // up: 0 at the neck, 1 at the upper edge
        const float angle = glm::radians(40 + 280.0f * float(i) / Sides);
        const Slice slice = SliceAt(Bottom);
        const float back = 0.5f - 0.5f * std::cos(angle), outset = 0.012f + up * 0.07f * size;
        return SkinnedMesh::Corner{{std::sin(angle) * (slice.halfWidth * 0.9f + outset),
                                    (Bottom + up * size * (0.07f + 0.12f * back)) * _scale,
                                    slice.centreZ + std::cos(angle) * (slice.halfDepth + outset)},
                                   at,
                                   WeightsOf("Chest")};
    };
    const Colour lining = Darker(colour, 0.35f);
    const glm::vec3 inside(0, 1.5f * _scale, 0);
    for (int i = 0; i < Sides; ++i)
    {
        _mesh.Quad(corner(i, 0, colour), corner(i + 1, 0, colour), corner(i + 1, TrimStart, colour),
                   corner(i, TrimStart, colour), inside);
        _mesh.Quad(corner(i, TrimStart, trim), corner(i + 1, TrimStart, trim), corner(i + 1, 1, trim),
                   corner(i, 1, trim), inside);
        // The lining faces the neck, so the point behind it lies far outside of the collar.
        const SkinnedMesh::Corner first = corner(i, 0, lining);
        _mesh.Quad(first, corner(i + 1, 0, lining), corner(i + 1, 1, lining), corner(i, 1, lining),
                   inside + (first.position - inside) * 9.0f);
    }
}

// Adds an emblem on the breast: a raven's foot, a rune that glows, or a stone that glows.
void ClothesBuilder::AddEmblem(Colour colour, const std::string& kind)
{
    const Slice slice = SliceAt(1.32f);
    const float front = slice.centreZ + (kind == "stone" ? slice.halfDepth * 0.95f + 0.024f : slice.halfDepth + 0.043f);
    const auto stroke = [&](float x0, float y0, float x1, float y1) {
        _mesh.Tube({x0, y0 * _scale, front - (1.38f - y0) * 0.02f}, {x1, y1 * _scale, front - (y1 > 1.36f ? 0.02f : 0)},
                   0.011f, 0.006f, colour, colour, WeightsOf("Chest"), 4);
    };
    _mesh.Glows = kind == "rune" || kind == "stone";
    if (kind == "raven")
        for (const float x : {-0.045f, 0.0f, 0.045f})
            stroke(0, 1.26f, x, 1.36f);
    else if (kind == "rune")
    {
        stroke(-0.035f, 1.37f, 0, 1.3f);
        stroke(0.035f, 1.37f, 0, 1.3f);
        stroke(0, 1.36f, 0, 1.2f);
    }
    else
        _mesh.Ball({0, 1.31f * _scale, front}, {0.03f, 0.036f, 0.018f}, colour, WeightsOf("Chest"), 6, 4);
    _mesh.Glows = false;
}

void ClothesBuilder::AddScarf(Colour colour)
{
    SkinnedMesh::Ring upperEdge = TorsoRing(1.52f, 0.035f, Lighter(colour, 0.06f));
    upperEdge.weights = WeightsOf("Neck");
    _mesh.Loft({TorsoRing(1.42f, 0.03f, Darker(colour, 0.2f)), TorsoRing(1.47f, 0.045f, colour), upperEdge}, 9);
    // The end that hangs down the back.
    _mesh.Tube({0.05f, 1.44f * _scale, -0.12f}, {0.07f, 1.16f * _scale, -0.19f}, 0.04f, 0.05f, colour,
               Darker(colour, 0.2f), BoneWeights::Mix(WeightsOf("Chest"), WeightsOf("Cape1"), 0.7f), 5, 0.4f);
}

// Covers the chest with rows of tufts.
void ClothesBuilder::AddFur(Colour colour, float outset)
{
    constexpr float Bottom = 1.1f, Top = 1.46f, RowDistance = 0.06f;
    constexpr int TuftsPerRow = 9;
    uint32_t seed = 7;
    const auto random = [&seed] { // 0 to 1, the same numbers in every build
        seed = uint32_t(uint64_t(seed) * 16807 % 2147483647);
        return float(seed) / 2147483647.0f;
    };
    for (float height = Bottom; height < Top; height += RowDistance)
        for (int i = 0; i < TuftsPerRow; ++i)
        {
            const float angle = (float(i) + random()) / TuftsPerRow * 2 * glm::pi<float>();
            const Slice slice = SliceAt(height);
            const auto at = [&](float down, float outwards) {
                return glm::vec3(std::sin(angle) * (slice.halfWidth + outset + outwards), (height - down) * _scale,
                                 slice.centreZ + std::cos(angle) * (slice.halfDepth + outset + outwards));
            };
            const Colour root = Platform::Mix(colour, Lighter(colour, 0.2f), random());
            _mesh.Tube(at(-0.03f, -0.01f), at(0.07f, 0.02f), 0.034f, 0.006f, root, Darker(colour, 0.2f),
                       SpineWeights(height), 4);
        }
}
