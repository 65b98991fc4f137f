// Heads with faces. All positions are relative to the joint of the head.
#include "ClothesBuilder.h"
#include <glm/trigonometric.hpp>

using namespace Platform;

// Reads `hair=#4A3023 eyes=#2B3A4A beard`, all of it optional.
void ClothesBuilder::AddHead(WordReader& line)
{
    const Colour hair = ParseColour(line.TakeOption("hair"), Colour::Hex(0x4A3023));
    const Colour eyes = ParseColour(line.TakeOption("eyes"), Colour::Hex(0x2B3A4A));
    const bool isBearded = line.Accept("beard");
    if (_kind == Kind::Wolfman) return AddWolfHead(_skin);
    AddNeckAndSkull();
    AddNose();
    AddFace(hair, eyes);
    if (isBearded) AddBeard(hair);
}

void ClothesBuilder::AddNeckAndSkull()
{
    const glm::vec3 neck = BonePosition("Neck"), joint = BonePosition("Head");
    const BoneWeights head = WeightsOf("Head");
    const bool isWoman = _kind == Kind::Woman;
    const float width = isWoman ? 0.92f : 1;
    const Colour shaded = Darker(_skin, 0.14f);
    _mesh.Loft({{neck + glm::vec3(0, -0.05f, 0.002f), 0.064f * width, 0.064f * width, shaded, WeightsOf("Chest")},
                {neck + glm::vec3(0, 0.02f, 0.004f), 0.056f * width, 0.057f * width, shaded, WeightsOf("Neck")},
                {joint + glm::vec3(0, 0.03f, 0.006f), 0.055f * width, 0.058f * width, shaded, head}},
               8);

    struct Section
    {
        float height, halfWidth, front, back;
    };
    const Section sections[] = {{0.0f, isWoman ? 0.026f : 0.036f, 0.088f, 0.0f}, // the chin
                                {0.022f, isWoman ? 0.052f : 0.064f, 0.096f, -0.05f},
                                {0.058f, isWoman ? 0.076f : 0.082f, 0.1f, -0.085f},
                                {0.1f, isWoman ? 0.086f : 0.088f, 0.1f, -0.1f},
                                {0.145f, isWoman ? 0.087f : 0.089f, 0.098f, -0.105f},
                                {0.19f, 0.08f, 0.082f, -0.095f},
                                {0.225f, 0.05f, 0.045f, -0.06f}}; // the crown
    std::vector<SkinnedMesh::Ring> rings;
    for (const Section& section : sections)
        rings.push_back({joint + glm::vec3(0, section.height, (section.front + section.back) / 2), section.halfWidth,
                         (section.front - section.back) / 2, _skin, head});
    _mesh.NormalBias = {0, 0.5f, 0.7f}; // otherwise the shade below the cheeks looks like a beard
    _mesh.Loft(rings, 10);
    _mesh.NormalBias = glm::vec3(0);
}

void ClothesBuilder::AddNose()
{
    const glm::vec3 joint = BonePosition("Head");
    const BoneWeights head = WeightsOf("Head");
    const auto at = [&](float x, float y, float z) { return joint + glm::vec3(x, y, z); };
    const glm::vec3 tip = at(0, 0.075f, _kind == Kind::Woman ? 0.119f : 0.125f);
    const Colour ridge = Lighter(_skin, 0.1f), below = Darker(_skin, 0.14f);
    _mesh.NormalBias = {0, 0.2f, 0.3f};
    for (const float side : {-1.0f, 1.0f})
        _mesh.Triangle({at(0, 0.118f, 0.097f), ridge, head},
                       {at(0.017f * side, 0.072f, 0.096f), Darker(_skin, 0.05f), head}, {tip, ridge, head}, joint);
    _mesh.Triangle({at(-0.017f, 0.072f, 0.096f), below, head}, {at(0.017f, 0.072f, 0.096f), below, head},
                   {tip, below, head}, at(0, 0.2f, 0));
    _mesh.NormalBias = glm::vec3(0);
}

// Adds eyes, brows, ears and the mouth.
void ClothesBuilder::AddFace(Colour hair, Colour eyes)
{
    const Colour White = Colour::Hex(0xE8E0D4), Lashes = Colour::Hex(0x231C1C), Lips = Colour::Hex(0x9A3A38);
    const glm::vec3 joint = BonePosition("Head");
    const BoneWeights head = WeightsOf("Head");
    const bool isWoman = _kind == Kind::Woman;
    const auto at = [&](float x, float y, float z) { return joint + glm::vec3(x, y, z); };
    for (const float side : {-1.0f, 1.0f})
    {
        _mesh.Box(at(0.036f * side, 0.113f, 0.092f), {0.034f, isWoman ? 0.02f : 0.016f, 0.012f}, White, head,
                  {0, 12 * side, 0});
        _mesh.Box(at(0.034f * side, 0.113f, 0.095f), {0.015f, isWoman ? 0.021f : 0.017f, 0.012f}, eyes, head,
                  {0, 12 * side, 0});
        _mesh.Box(at(0.037f * side, isWoman ? 0.126f : 0.123f, 0.094f), {0.04f, 0.007f, 0.014f}, Lashes, head,
                  {0, 12 * side, 3 * side});
        _mesh.Box(at(0.039f * side, 0.143f, 0.092f), {0.042f, isWoman ? 0.007f : 0.012f, 0.014f}, Darker(hair, 0.25f),
                  head, {0, 14 * side, (isWoman ? 5 : -5) * side}); // the brow
        _mesh.Box(at(0.09f * side * (isWoman ? 0.97f : 1), 0.1f, -0.004f), {0.014f, 0.046f, 0.03f},
                  Darker(_skin, 0.14f), head, {0, -12 * side, 0}); // the ear
    }
    _mesh.Box(at(0, 0.043f, 0.097f), {isWoman ? 0.034f : 0.042f, isWoman ? 0.012f : 0.008f, 0.01f},
              Platform::Mix(_skin, Lips, isWoman ? 0.6f : 0.35f), head);
}

void ClothesBuilder::AddBeard(Colour colour)
{
    const glm::vec3 joint = BonePosition("Head");
    const BoneWeights head = WeightsOf("Head");
    const auto at = [&](float x, float y, float z) { return joint + glm::vec3(x, y, z); };
    _mesh.Loft({{at(0, -0.05f, 0.085f), 0.02f, 0.018f, Darker(colour, 0.2f), head},
                {at(0, -0.005f, 0.06f), 0.052f, 0.05f, colour, head},
                {at(0, 0.04f, 0.03f), 0.083f, 0.073f, Lighter(colour, 0.05f), head}},
               8);
    _mesh.Box(at(0, 0.058f, 0.102f), {0.058f, 0.014f, 0.014f}, Lighter(colour, 0.08f), head); // the moustache
}
