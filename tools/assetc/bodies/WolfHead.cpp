#include "ClothesBuilder.h"

using namespace Platform;

// Adds the neck and the head of a wolfman.
void ClothesBuilder::AddWolfHead(Colour fur)
{
    const glm::vec3 neck = BonePosition("Neck"), joint = BonePosition("Head");
    const BoneWeights head = WeightsOf("Head");
    const Colour light = Lighter(fur, 0.3f), dark = Darker(fur, 0.25f);
    const auto at = [&](float x, float y, float z) { return joint + glm::vec3(x, y, z); };
    _mesh.Loft({{neck + glm::vec3(0, -0.09f, -0.02f), 0.15f, 0.13f, dark, WeightsOf("Chest")},
                {neck + glm::vec3(0, 0.02f, 0), 0.125f, 0.12f, fur, WeightsOf("Neck")},
                {at(0, 0.06f, 0), 0.1f, 0.11f, fur, head}},
               8);
    _mesh.Ball(at(0, 0.1f, 0.02f), {0.105f, 0.105f, 0.125f}, fur, head, 8, 6);
    // The muzzle with the lower jaw and the nose.
    _mesh.Tube(at(0, 0.1f, 0.09f), at(0, 0.066f, 0.25f), 0.07f, 0.036f, fur, light, head, 6);
    _mesh.Tube(at(0, 0.056f, 0.08f), at(0, 0.032f, 0.225f), 0.052f, 0.026f, light, light, head, 6, 0.7f);
    _mesh.Ball(at(0, 0.082f, 0.255f), glm::vec3(0.02f, 0.017f, 0.016f), Colour::Hex(0x1C1A1C), head, 6, 4);
    for (const float side : {-1.0f, 1.0f})
        AddWolfCheek(side, fur, light, dark);
    for (int i = 0; i < 5; ++i) // the mane
        _mesh.Tube(at(0, 0.19f - 0.07f * float(i), -0.06f - 0.01f * float(i)),
                   at(0, 0.16f - 0.09f * float(i), -0.2f - 0.015f * float(i)), 0.06f, 0.006f, i & 1 ? dark : fur,
                   Darker(dark, 0.3f), i < 2 ? head : WeightsOf("Neck"), 5);
}

// Adds the ear, the eye, the tooth and the fur of one side.
void ClothesBuilder::AddWolfCheek(float side, Colour fur, Colour light, Colour dark)
{
    const Colour Eye = Colour::Hex(0xF0C060), Tooth = Colour::Hex(0xEFE8DA);
    const glm::vec3 joint = BonePosition("Head");
    const BoneWeights head = WeightsOf("Head");
    const auto at = [&](float x, float y, float z) { return joint + glm::vec3(x, y, z); };
    _mesh.Tube(at(0.066f * side, 0.17f, -0.005f), at(0.095f * side, 0.3f, -0.03f), 0.042f, 0.004f, fur,
               Darker(fur, 0.35f), head, 4, 0.5f);
    _mesh.Glows = true;
    _mesh.Box(at(0.05f * side, 0.122f, 0.125f), {0.028f, 0.013f, 0.016f}, Eye, head, {0, 26 * side, -16 * side});
    _mesh.Glows = false;
    _mesh.Box(at(0.05f * side, 0.139f, 0.126f), {0.046f, 0.014f, 0.026f}, dark, head, {0, 20 * side, -16 * side});
    _mesh.Tube(at(0.02f * side, 0.05f, 0.225f), at(0.022f * side, 0.022f, 0.228f), 0.006f, 0.001f, Tooth, Tooth, head,
               4);
    for (int i = 0; i < 4; ++i)
        _mesh.Tube(at(0.085f * side, 0.13f - 0.035f * float(i), 0.03f),
                   at((0.155f - 0.012f * float(i)) * side, 0.07f - 0.045f * float(i), -0.015f), 0.032f, 0.004f,
                   Platform::Mix(fur, light, 0.3f * float(i & 1)), dark, head, 4);
}
