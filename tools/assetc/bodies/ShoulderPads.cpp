#include "ClothesBuilder.h"
#include <cmath>
#include <glm/trigonometric.hpp>

using namespace Platform;

namespace
{
struct Dome // half a ball that hangs over the arm
{
    glm::vec3 centre;
    float radius, height;
    Colour colour;
    float tilt; // degrees, outwards
};

void AddDome(SkinnedMesh& mesh, const Dome& dome, Colour trim, BodySide side, const BoneWeights& weights)
{
    constexpr int Sides = 9;
    const glm::mat3 rotation = glm::mat3_cast(glm::angleAxis(glm::radians(-dome.tilt * side.sign), glm::vec3(0, 0, 1)));
    // `ring` and `up` are shares of the radius and the height.
    const auto corner = [&](int i, float ring, float up, Colour colour) {
        const float angle = (float(i) + 0.5f) / Sides * 2 * glm::pi<float>();
        const glm::vec3 offset(std::sin(angle) * dome.radius * ring, up * dome.height,
                               std::cos(angle) * dome.radius * ring);
        return SkinnedMesh::Corner{dome.centre + rotation * offset, colour, weights};
    };
    const Colour colour = dome.colour, low = Darker(colour, 0.16f), inner = Darker(colour, 0.5f);
    for (int i = 0; i < Sides; ++i)
    {
        mesh.Quad(corner(i, 1, 0, trim), corner(i + 1, 1, 0, trim), corner(i + 1, 1, 0.18f, trim),
                  corner(i, 1, 0.18f, trim), dome.centre);
        mesh.Quad(corner(i, 0.97f, 0.18f, low), corner(i + 1, 0.97f, 0.18f, low), corner(i + 1, 0.72f, 0.72f, colour),
                  corner(i, 0.72f, 0.72f, colour), dome.centre);
        mesh.Triangle(corner(i, 0.72f, 0.72f, colour), corner(i + 1, 0.72f, 0.72f, colour),
                      corner(0, 0, 1, Lighter(colour, 0.1f)), dome.centre);
        mesh.Triangle(corner(i, 1, 0, inner), corner(i + 1, 1, 0, inner), corner(0, 0, 0.3f, Darker(colour, 0.6f)),
                      dome.centre + glm::vec3(0, 3, 0));
    }
}

void AddHorn(SkinnedMesh& mesh, glm::vec3 shoulder, Colour colour, float size, float side, const BoneWeights& weights)
{
    const glm::vec3 root = shoulder + glm::vec3(0.05f * side, 0.06f, 0) * size;
    const glm::vec3 bend = shoulder + glm::vec3(0.125f * side, 0.105f, 0) * size;
    const glm::vec3 tip = shoulder + glm::vec3(0.15f * side, 0.2f, -0.02f) * size;
    mesh.Tube(root, bend, 0.034f * size, 0.024f * size, Darker(colour, 0.2f), colour, weights, 5);
    mesh.Tube(bend, tip, 0.024f * size, 0.003f, colour, Lighter(colour, 0.25f), weights, 5);
}

void AddTufts(SkinnedMesh& mesh, glm::vec3 shoulder, Colour colour, float size, float side, const BoneWeights& weights)
{
    constexpr int Count = 9;
    for (int i = 0; i < Count; ++i)
    {
        const float angle = float(i) / Count * 6.283f;
        const glm::vec3 outwards(std::sin(angle) * 0.085f, 0, std::cos(angle) * 0.085f);
        const glm::vec3 root = shoulder + outwards * 0.4f * size + glm::vec3(0, 0.045f * size, 0);
        const glm::vec3 tip = shoulder + (outwards * 1.4f + glm::vec3(0.03f * side, -0.075f, 0)) * size;
        mesh.Tube(root, tip, 0.05f * size, 0.01f, i & 1 ? colour : Lighter(colour, 0.12f), Darker(colour, 0.2f),
                  weights, 5);
    }
}
}

// `kind`: "plate", "horned" or "fur"; others are plain domes.
void ClothesBuilder::AddShoulderPads(Colour colour, Colour trim, float size, const std::string& kind)
{
    if (_kind == Kind::Woman) size *= 0.84f;
    if (_kind == Kind::Wolfman) size *= 1.2f;
    for (const BodySide side : BodySides)
    {
        const BoneWeights pad = WeightsOf("Pad", side);
        const glm::vec3 shoulder = BonePosition("Arm", side) + glm::vec3(0.018f * side.sign, 0.012f, 0) * size;
        const auto addDome = [&](const Dome& dome) { AddDome(_mesh, dome, trim, side, pad); };
        if (kind == "plate") // two, one above the other
        {
            addDome({.centre = shoulder + glm::vec3(0.025f * side.sign, -0.055f, 0) * size,
                     .radius = 0.115f * size,
                     .height = 0.09f * size,
                     .colour = Darker(colour, 0.12f),
                     .tilt = 30});
            addDome({.centre = shoulder + glm::vec3(0.004f * side.sign, -0.005f, 0) * size,
                     .radius = 0.128f * size,
                     .height = 0.095f * size,
                     .colour = colour,
                     .tilt = 14});
        }
        else if (kind == "horned")
        {
            addDome(
                {.centre = shoulder, .radius = 0.12f * size, .height = 0.095f * size, .colour = colour, .tilt = 16});
            AddHorn(_mesh, shoulder, trim, size, side.sign, pad);
        }
        else if (kind == "fur")
            AddTufts(_mesh, shoulder, colour, size, side.sign, pad);
        else
            addDome(
                {.centre = shoulder, .radius = 0.108f * size, .height = 0.08f * size, .colour = colour, .tilt = 18});
    }
}
