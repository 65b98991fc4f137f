// Clothes and armour that hang from the belt: skirts, robes and plates.
#include "ClothesBuilder.h"
#include <cmath>
#include <glm/trigonometric.hpp>

using namespace Platform;

namespace
{
// Returns the corner between two others. `t` is 0 at the first and 1 at the second one.
SkinnedMesh::Corner CornerBetween(const SkinnedMesh::Corner& from, const SkinnedMesh::Corner& to, float t,
                                  Colour colour)
{
    return {glm::mix(from.position, to.position, t), colour, BoneWeights::Mix(from.weights, to.weights, t)};
}
}

// `split`: the share of the length that is open in front.
void ClothesBuilder::AddSkirt(Colour colour, Colour trim, float length, float outset, float split)
{
    constexpr int Sides = 14;
    constexpr float Belt = 1.02f, TrimHeight = 0.045f;
    const bool isLong = length > 0.6f;
    const int rows = isLong ? 6 : 3;
    const Slice belt = SliceAt(Belt);
    const auto corner = [&](int side, int row) {
        const float t = float(row) / float(rows), height = Belt - length * t;
        float angle = std::remainder((float(side) + 0.5f) / Sides * 2 * glm::pi<float>(), 2 * glm::pi<float>());
        if (split > 0) // the opening is wide below, to show both legs
            angle += std::copysign(0.65f * t * std::max(0.0f, 1 - std::abs(angle) / glm::half_pi<float>()), angle);
        const float fold = isLong ? (side & 1 ? 0.018f : -0.008f) * t : 0;
        const float halfWidth = std::lerp(belt.halfWidth + 0.022f, 0.2f + outset, std::sqrt(t)) + fold;
        const float halfDepth = std::lerp(belt.halfDepth + 0.022f, 0.17f + outset, std::sqrt(t)) + fold;
        const glm::vec3 position(std::sin(angle) * halfWidth, height * _scale, std::cos(angle) * halfDepth);
        return SkinnedMesh::Corner{position, Platform::Mix(colour, Darker(colour, 0.35f), t), SkirtWeights(position)};
    };
    for (int i = 0; i < Sides; ++i)
        for (int k = 0; k < rows; ++k)
        {
            const bool isFront = i == Sides - 1; // corner 0 is half a side to the right of the middle
            if (isFront && split > 0 && float(k) / float(rows) >= 1 - split) continue;
            SkinnedMesh::Corner a = corner(i, k), b = corner(i + 1, k), c = corner(i + 1, k + 1), d = corner(i, k + 1);
            const glm::vec3 inside(0, a.position.y, 0);
            if (k == rows - 1 && trim != colour)
            {
                const float edge = 1 - TrimHeight / (length / float(rows));
                _mesh.Quad(a, b, CornerBetween(b, c, edge, c.colour), CornerBetween(a, d, edge, d.colour), inside);
                _mesh.Quad(CornerBetween(a, d, edge, trim), CornerBetween(b, c, edge, trim),
                           CornerBetween(b, c, 1, trim), CornerBetween(a, d, 1, trim), inside);
            }
            else
                _mesh.Quad(a, b, c, d, inside);
            for (SkinnedMesh::Corner* lining : {&a, &b, &c, &d})
                lining->colour = Darker(lining->colour, 0.45f);
            _mesh.Quad(a, b, c, d, inside + glm::normalize(a.position - inside) * 5.0f);
        }
    // Dark cloth behind the legs, which closes the gap between them.
    for (int k = int(std::ceil((1 - split) * float(rows))); k < rows; ++k)
    {
        constexpr int Left = Sides - 5, Right = 4;
        SkinnedMesh::Corner a = corner(Left, k), b = corner(Right, k), c = corner(Right, k + 1),
                            d = corner(Left, k + 1);
        for (SkinnedMesh::Corner* back : {&a, &b, &c, &d})
            back->colour = Darker(back->colour, 0.7f);
        _mesh.Quad(a, b, c, d, a.position - glm::vec3(0, 0, 5));
    }
}

void ClothesBuilder::AddHipPlates(Colour colour, Colour trim, float length)
{
    constexpr int Count = 7;
    for (int i = 0; i < Count; ++i)
    {
        const float angle = (float(i) + 0.5f) / float(Count) * 2 * glm::pi<float>(); // 0: in front
        const float half = 0.46f * 2 * glm::pi<float>() / float(Count);              // of a plate's width
        const Slice belt = SliceAt(1.0f);
        // `down`: 0 at the belt, 1 at the end of the plate.
        const auto corner = [&](float cornerAngle, float down, Colour cornerColour) {
            const float outwards = std::sqrt(down); // stays outside of a skirt
            const glm::vec3 position(std::sin(cornerAngle) * std::lerp(belt.halfWidth + 0.036f, 0.284f, outwards),
                                     (1.015f - length * down) * _scale,
                                     std::cos(cornerAngle) * std::lerp(belt.halfDepth + 0.036f, 0.258f, outwards));
            return SkinnedMesh::Corner{position, cornerColour, SkirtWeights({std::sin(angle) * 0.2f, position.y, 0})};
        };
        const float left = angle - half, right = angle + half;
        const float lowLeft = angle - half * 0.6f, lowRight = angle + half * 0.6f; // the lower end is pointed
        const Colour low = Darker(colour, 0.18f), back = Darker(low, 0.4f);
        const glm::vec3 inside(0, 0.9f * _scale, 0);
        _mesh.Quad(corner(left, 0, colour), corner(right, 0, colour), corner(right, 0.82f, low),
                   corner(left, 0.82f, low), inside);
        _mesh.Quad(corner(left, 0.82f, trim), corner(right, 0.82f, trim), corner(lowRight, 1, trim),
                   corner(lowLeft, 1, trim), inside);
        const glm::vec3 outside = inside + glm::vec3(std::sin(angle), 0, std::cos(angle)) * 5.0f;
        _mesh.Quad(corner(left, 0, back), corner(right, 0, back), corner(lowRight, 1, back), corner(lowLeft, 1, back),
                   outside);
    }
}
