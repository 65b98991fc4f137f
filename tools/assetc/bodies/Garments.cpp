// Skin and clothes that cover the body: torso, arms, legs, hands and feet.
#include "ClothesBuilder.h"
#include <cmath>
#include <glm/trigonometric.hpp>
#include <span>

using namespace Platform;

namespace
{
struct LimbRadius
{
    float along; // the limb, as in ClothesBuilder::ArmRing()
    float radius;
};
constexpr LimbRadius ArmShape[] = {{0, 0.07f},      {0.2f, 0.072f}, {0.5f, 0.064f}, {0.84f, 0.052f}, {1, 0.052f},
                                   {1.16f, 0.056f}, {1.4f, 0.054f}, {1.7f, 0.042f}, {2, 0.035f}};
constexpr LimbRadius LegShape[] = {{0, 0.094f},    {0.2f, 0.094f},  {0.5f, 0.081f}, {0.84f, 0.064f}, {1, 0.061f},
                                   {1.16f, 0.06f}, {1.38f, 0.063f}, {1.7f, 0.047f}, {2, 0.042f}};

float RadiusAt(std::span<const LimbRadius> shape, float along)
{
    size_t i = 1;
    while (i + 1 < shape.size() && shape[i].along < along)
        ++i;
    const LimbRadius &a = shape[i - 1], &b = shape[i];
    return std::lerp(a.radius, b.radius, (along - a.along) / (b.along - a.along));
}

// Returns the value for the kind of body.
float Choose(ClothesBuilder::Kind kind, float man, float woman, float wolfman)
{
    return kind == ClothesBuilder::Kind::Woman ? woman : kind == ClothesBuilder::Kind::Wolfman ? wolfman : man;
}
}

// ---- torso
void ClothesBuilder::AddTorso(Colour colour, float outset, float from, float to, Colour trim, bool isPlate)
{
    std::vector<SkinnedMesh::Ring> rings;
    for (const float height : {0.84f, 0.9f, 0.98f, 1.07f, 1.14f, 1.21f, 1.32f, 1.41f, 1.465f, 1.5f})
        if (height >= from - 0.005f && height <= to + 0.005f)
        {
            const Colour shaded =
                Platform::Mix(Darker(colour, 0.22f), Lighter(colour, 0.06f), std::min(1.0f, (height - 0.84f) / 0.6f));
            rings.push_back(TorsoRing(height, outset * (height > 1.45f ? 0.6f : 1), shaded)); // closer at the neck
        }
    _mesh.Loft(rings, 10);
    if (isPlate)
        AddPlateEdges(colour, outset, trim);
    else if (trim != colour)
        AddSeam(outset, trim);
}

// Adds a ridge down the breast of a cuirass, and a rim at the neck.
void ClothesBuilder::AddPlateEdges(Colour colour, float outset, Colour trim)
{
    const auto front = [&](float x, float height, float ahead) {
        const Slice slice = SliceAt(height);
        return SkinnedMesh::Corner{{x, height * _scale, slice.centreZ + slice.halfDepth + outset + ahead},
                                   Lighter(colour, 0.12f),
                                   SpineWeights(height)};
    };
    const float bust = _kind == Kind::Woman ? 0.016f : 0.006f;
    for (const float side : {-1.0f, 1.0f})
    {
        _mesh.Quad(front(0, 1.4f, 0.008f), front(0.095f * side, 1.39f, -0.02f), front(0.1f * side, 1.28f, -0.01f),
                   front(0, 1.27f, 0.02f + bust), {0, 1.3f, -1});
        _mesh.Quad(front(0, 1.27f, 0.02f + bust), front(0.1f * side, 1.28f, -0.01f),
                   front(0.06f * side, 1.12f, -0.008f), front(0, 1.1f, 0.01f), {0, 1.2f, -1});
    }
    _mesh.Loft({TorsoRing(1.445f, outset + 0.012f, trim), TorsoRing(1.47f, outset + 0.012f, Lighter(trim, 0.15f))}, 10);
}

// Adds a seam around the neck and, except on women, down the breast.
void ClothesBuilder::AddSeam(float outset, Colour colour)
{
    _mesh.Loft({TorsoRing(1.455f, outset + 0.006f, colour), TorsoRing(1.478f, outset + 0.006f, colour)}, 10);
    if (_kind == Kind::Woman) return;
    const auto front = [&](float x, float height) {
        const Slice slice = SliceAt(height);
        return SkinnedMesh::Corner{{x, height * _scale, slice.centreZ + slice.halfDepth * 0.975f + outset + 0.007f},
                                   colour,
                                   SpineWeights(height)};
    };
    constexpr float Heights[] = {1.44f, 1.32f, 1.21f, 1.07f}, HalfWidth = 0.018f;
    for (int i = 0; i < 3; ++i)
        _mesh.Quad(front(-HalfWidth, Heights[i]), front(HalfWidth, Heights[i]), front(HalfWidth, Heights[i + 1]),
                   front(-HalfWidth, Heights[i + 1]), {0, 1.2f, -1});
}

// ---- arms and hands
void ClothesBuilder::AddArms(Colour colour, float from, float to, float outset, Colour cuff)
{
    constexpr int Sides = 7;
    const float thickness = Choose(_kind, 1, 0.82f, 1.3f);
    const auto radius = [&](float along) { return RadiusAt(ArmShape, along) * thickness + outset; };
    for (const BodySide side : BodySides)
    {
        std::vector<SkinnedMesh::Ring> rings;
        const auto add = [&](float along, Colour at) { rings.push_back(ArmRing(side, along, radius(along), at)); };
        add(from, colour);
        for (const auto& [along, unused] : ArmShape)
            if (along > from + 0.05f && along < to - 0.05f)
                add(along, Platform::Mix(colour, Darker(colour, 0.2f), along / 2));
        add(to, Darker(colour, 0.2f));
        if (from <= 0) // the shoulder's curve
            _mesh.Ball(BonePosition("Arm", side) + glm::vec3(0, 0.003f, 0),
                       glm::vec3(0.078f, 0.066f, 0.076f) * thickness + outset, Lighter(colour, 0.03f),
                       WeightsOf("Pad", side), Sides, 5);
        _mesh.Loft(rings, Sides);
        if (from <= 0 && to < 1.88f && !(colour == _skin)) // the bare arm below a short sleeve
        {
            std::vector<SkinnedMesh::Ring> bare;
            const auto addBare = [&](float along) {
                bare.push_back(ArmRing(side, along, radius(along) - outset,
                                       Platform::Mix(_skin, Darker(_skin, 0.12f), along / 2)));
            };
            addBare(to - 0.06f);
            for (const auto& [along, unused] : ArmShape)
                if (along > to) addBare(along);
            _mesh.Loft(bare, Sides);
        }
        if (cuff != colour)
            _mesh.Loft({ArmRing(side, to - 0.14f, radius(to - 0.14f) + 0.008f, cuff),
                        ArmRing(side, to + 0.015f, radius(to) + 0.01f, Lighter(cuff, 0.1f))},
                       Sides);
    }
}

void ClothesBuilder::AddHands(Colour colour)
{
    const float size = Choose(_kind, 1, 0.88f, 1.3f);
    for (const BodySide side : BodySides)
    {
        const float s = side.sign;
        const BoneWeights hand = WeightsOf("Hand", side), fingers = WeightsOf("Fingers", side);
        const glm::vec3 wrist = BonePosition("Hand", side);
        const auto at = [&](float x, float y, float z) { return wrist + glm::vec3(x * s, y, z) * size; };
        _mesh.Loft({{at(0.002f, -0.078f, 0.012f), 0.021f * size, 0.041f * size, colour, hand},
                    {at(0.002f, -0.04f, 0.01f), 0.023f * size, 0.042f * size, colour, hand},
                    {at(0, 0.012f, 0), 0.026f * size, 0.03f * size, Darker(colour, 0.08f), hand},
                    // Inside the sleeve.
                    {at(-0.002f, 0.045f, -0.003f), 0.03f * size, 0.034f * size, Darker(colour, 0.1f),
                     WeightsOf("Elbow", side)}},
                   6);
        // The fingers in two parts, then the thumb.
        _mesh.Box(at(-0.008f, -0.092f, 0.012f), glm::vec3(0.036f, 0.034f, 0.074f) * size, Darker(colour, 0.04f),
                  fingers, {0, 0, -24 * s});
        _mesh.Box(at(-0.033f, -0.088f, 0.012f), glm::vec3(0.02f, 0.036f, 0.07f) * size, Darker(colour, 0.12f), fingers,
                  {0, 0, 20 * s});
        _mesh.Tube(at(-0.004f, -0.03f, 0.036f), at(-0.03f, -0.07f, 0.052f), 0.016f * size, 0.012f * size, colour,
                   Lighter(colour, 0.04f), hand, 5);
    }
}

// ---- legs and feet
void ClothesBuilder::AddLegs(Colour colour, float from, float to, float outset, Colour cuff)
{
    constexpr int Sides = 8;
    const float thickness = Choose(_kind, 1, 0.96f, 1.12f);
    const auto radius = [&](float along) { return RadiusAt(LegShape, along) * thickness + outset; };
    for (const BodySide side : BodySides)
    {
        std::vector<SkinnedMesh::Ring> rings;
        const auto add = [&](float along, Colour at) {
            SkinnedMesh::Ring ring = LegRing(side, along, radius(along), at);
            if (along > 1.1f && along < 1.8f) ring.centre.z -= 0.012f; // the calf
            rings.push_back(ring);
        };
        add(from, Darker(colour, 0.08f));
        for (const auto& [along, unused] : LegShape)
            if (along > from + 0.05f && along < to - 0.05f)
                add(along, Platform::Mix(colour, Darker(colour, 0.25f), along / 2));
        add(to, Darker(colour, 0.25f));
        _mesh.Loft(rings, Sides);
        if (cuff != colour)
            _mesh.Loft({LegRing(side, to - 0.1f, radius(to - 0.1f) + 0.008f, cuff),
                        LegRing(side, to + 0.015f, radius(to) + 0.01f, Lighter(cuff, 0.1f))},
                       Sides);
    }
}

void ClothesBuilder::AddFeet(Colour colour, float shaftLength, Colour trim, bool isPlate)
{
    const float size = Choose(_kind, 1, 0.88f, 1.15f);
    for (const BodySide side : BodySides)
    {
        AddFoot(side, size, colour);
        if (isPlate)
            _mesh.Box(BonePosition("Foot", side) + glm::vec3(0.004f * side.sign, 0.0f, 0.075f * size),
                      glm::vec3(0.085f, 0.03f, 0.1f) * size, Lighter(colour, 0.14f), WeightsOf("Foot", side),
                      {16, 0, 0}, 0.8f);
        AddBootShaft(side, size, colour, shaftLength, trim);
    }
}

void ClothesBuilder::AddFoot(BodySide side, float size, Colour colour)
{
    const BoneWeights foot = WeightsOf("Foot", side), toes = WeightsOf("Toes", side);
    const glm::vec3 ankle = BonePosition("Foot", side);
    struct CrossSection // z is relative to the ankle
    {
        float z, halfWidth, height;
        BoneWeights weights;
    };
    const CrossSection sections[] = {{-0.07f, 0.03f, 0.07f, foot},
                                     {-0.045f, 0.04f, 0.1f, foot},
                                     {0.03f, 0.042f, 0.1f, foot},
                                     {0.1f, 0.049f, 0.068f, foot},
                                     {0.135f, 0.05f, 0.055f, BoneWeights::Mix(foot, toes, 0.6f)},
                                     {0.19f, 0.038f, 0.035f, toes}};
    constexpr int Corners = 6;
    const auto corner = [&](const CrossSection& section, int i) { // from one edge of the sole over the top to the other
        static constexpr float X[Corners] = {-1, -1, -0.55f, 0.55f, 1, 1}, Y[Corners] = {0, 0.45f, 1, 1, 0.45f, 0};
        const bool isSole = i == 0 || i == Corners - 1;
        const float outwards = 0.01f * side.sign * (section.z > 0.05f);
        const float y = isSole ? 0.0f : section.height * Y[i];
        return SkinnedMesh::Corner{
            {ankle.x + (X[i] * section.halfWidth + outwards) * size, y * size, ankle.z + section.z * size + 0.005f},
            isSole ? Darker(colour, 0.45f) : Platform::Mix(Darker(colour, 0.15f), colour, Y[i]),
            section.weights};
    };
    for (size_t k = 0; k + 1 < std::size(sections); ++k)
        for (int i = 0; i < Corners; ++i)
        {
            const int next = (i + 1) % Corners;
            _mesh.Quad(corner(sections[k], i), corner(sections[k], next), corner(sections[k + 1], next),
                       corner(sections[k + 1], i), ankle + glm::vec3(0, -0.05f, sections[k].z));
        }
    for (const CrossSection& end : {sections[0], sections[5]})
        for (int i = 1; i < Corners - 1; ++i)
            _mesh.Triangle(corner(end, 0), corner(end, i), corner(end, i + 1), {ankle.x, 0.04f, ankle.z + 0.05f});
}

// `length` 1 ends below the knee.
void ClothesBuilder::AddBootShaft(BodySide side, float size, Colour colour, float length, Colour trim)
{
    const float top = 2 - 0.8f * length; // along the leg
    const bool isHigh = length > 0.5f;
    const auto ring = [&](float along, float radius, Colour at) {
        SkinnedMesh::Ring result = LegRing(side, along, radius * size, at);
        result.centre.z -= 0.008f;
        return result;
    };
    const Colour low = Darker(colour, 0.12f);
    if (isHigh)
        _mesh.Loft({ring(2.05f, 0.05f, low), ring(1.8f, 0.056f, low), ring(std::lerp(1.8f, top, 0.6f), 0.074f, colour),
                    ring(top, 0.078f, colour)},
                   8);
    else
        _mesh.Loft({ring(2.05f, 0.05f, low), ring(top, 0.06f, colour)}, 8);
    if (trim == colour) return;
    const float narrower = isHigh ? 0 : 0.02f;
    _mesh.Loft({ring(top + 0.07f, 0.083f - narrower, trim), ring(top - 0.02f, 0.087f - narrower, Lighter(trim, 0.12f))},
               8);
}
