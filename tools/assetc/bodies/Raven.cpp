#include "Creatures.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
const CreatureSkin::Coat Plumage{Colour::Hex(0x2C3145), Colour::Hex(0x23273A), Colour::Hex(0x343A52)};
const CreatureSkin::Coat Beak{Colour::Hex(0x4A4A52), Colour::Hex(0x3A3A42), Colour::Hex(0x2E2E36)};
const Colour Feather = Colour::Hex(0x2A2F48), ShinyFeather = Colour::Hex(0x373C5C);

// Rings of a loft: {centre}, half width, height above and below the centre, shade (0 without it).
// Spikes: root, tip, direction of the width, half width, half thickness, colours of root and tip.
void AddBodyAndHead(CreatureSkin& skin)
{
    skin.SetBones({"Body", "Chest", "Neck", "Head"}, 0.04f);
    skin.Loft({{{0, 0.225f, -0.15f}, 0.02f, 0.015f, 0.02f},
               {{0, 0.235f, -0.1f}, 0.055f, 0.045f, 0.045f},
               {{0, 0.245f, -0.02f}, 0.082f, 0.07f, 0.07f},
               {{0, 0.255f, 0.05f}, 0.085f, 0.075f, 0.075f},
               {{0, 0.295f, 0.105f}, 0.066f, 0.06f, 0.06f},
               {{0, 0.345f, 0.125f}, 0.052f, 0.05f, 0.05f}},
              Plumage, 8);
    skin.SetBones({"Head"}).Loft({{{0, 0.365f, 0.085f}, 0.04f, 0.035f, 0.035f},
                                  {{0, 0.385f, 0.125f}, 0.06f, 0.052f, 0.05f},
                                  {{0, 0.385f, 0.165f}, 0.052f, 0.045f, 0.04f},
                                  {{0, 0.38f, 0.19f}, 0.03f, 0.026f, 0.02f}},
                                 Plumage, 8);
    skin.Loft({{{0, 0.383f, 0.18f}, 0.026f, 0.022f, 0.01f},
               {{0, 0.38f, 0.23f}, 0.018f, 0.017f, 0.008f},
               {{0, 0.366f, 0.272f}, 0.003f, 0.003f, 0.003f}},
              Beak, 6);
    skin.SetBones({"Jaw"}).Loft({{{0, 0.368f, 0.18f}, 0.022f, 0.006f, 0.012f},
                                 {{0, 0.364f, 0.225f}, 0.014f, 0.005f, 0.008f},
                                 {{0, 0.362f, 0.255f}, 0.003f, 0.003f, 0.003f}},
                                Beak, 6);
}

void AddEyesAndTufts(CreatureSkin& skin)
{
    skin.SetBones({"Head"});
    for (const float side : BothSides)
    {
        skin.Ball({0.046f * side, 0.395f, 0.165f}, {0.01f, 0.014f, 0.013f}, PlainCoat(Colour::Hex(0xD8DEE8)), 6, 4);
        skin.Box({0.055f * side, 0.395f, 0.168f}, {0.004f, 0.013f, 0.012f}, AlmostBlack);
    }
    for (int i = 0; i < 3; ++i) // a tuft on the head
        skin.Spike({0.012f * float(i - 1), 0.425f, 0.12f},
                   {0.022f * float(i - 1), 0.47f + 0.012f * float(i & 1), 0.085f}, {1, 0, 0}, 0.013f, 0.01f, Feather,
                   ShinyFeather);
    for (int i = 0; i < 3; ++i) // long feathers at the throat
        skin.SetBones({"Neck"}).Spike({0.025f * float(i - 1), 0.33f, 0.165f}, {0.026f * float(i - 1), 0.285f, 0.172f},
                                      {1, 0, 0}, 0.018f, 0.012f, Feather, ShinyFeather);
}

void AddTail(CreatureSkin& skin)
{
    skin.SetBones({"Tail1"});
    for (int i = -2; i <= 2; ++i)
    {
        const float x = float(i);
        skin.Blade({{0.008f * x - 0.012f, 0.232f, -0.11f},
                    {0.008f * x + 0.012f, 0.232f, -0.11f},
                    {0.024f * x + 0.02f, 0.2f, -0.27f + 0.012f * std::abs(x)},
                    {0.025f * x, 0.197f, -0.3f + 0.012f * std::abs(x)},
                    {0.024f * x - 0.02f, 0.2f, -0.27f + 0.012f * std::abs(x)}},
                   {0, 0.004f, 0}, i & 1 ? Feather : ShinyFeather);
    }
}

void AddQuill(CreatureSkin& skin, const std::string& bone, glm::vec3 root, glm::vec3 tip, float halfWidth,
              Colour colour)
{
    const glm::vec3 length = tip - root, side = glm::normalize(glm::vec3(length.z, 0, -length.x)) * halfWidth;
    skin.SetBones({bone}).Blade(
        {root - side * 0.8f, root + side * 0.8f, root + length * 0.8f + side, tip, root + length * 0.8f - side},
        {0, 0.004f, 0}, colour);
}

void AddWing(CreatureSkin& skin, float side)
{
    skin.SetSideBones(side, {"Wing", "Elbow", "Hand"}, 0.03f);
    skin.Loft({{{0.045f * side, 0.29f, 0.055f}, 0.024f, 0.024f, 0.024f},
               {{0.14f * side, 0.293f, 0.045f}, 0.022f, 0.02f, 0.018f},
               {{0.22f * side, 0.293f, 0.035f}, 0.018f, 0.017f, 0.014f},
               {{0.4f * side, 0.291f, 0.065f}, 0.013f, 0.012f, 0.01f},
               {{0.47f * side, 0.29f, 0.05f}, 0.004f, 0.004f, 0.004f}},
              Plumage, 6);
    // Feathers at the upper arm, the forearm and the hand.
    for (int i = 0; i < 3; ++i)
        AddQuill(skin, OnSide("Wing", side), {(0.07f + 0.055f * float(i)) * side, 0.288f - 0.002f * float(i), 0.05f},
                 {(0.075f + 0.06f * float(i)) * side, 0.282f, -0.11f}, 0.034f, i & 1 ? Feather : ShinyFeather);
    for (int i = 0; i < 4; ++i)
        AddQuill(skin, OnSide("Elbow", side),
                 {(0.235f + 0.045f * float(i)) * side, 0.286f - 0.002f * float(i), 0.04f + 0.006f * float(i)},
                 {(0.25f + 0.06f * float(i)) * side, 0.28f, -0.13f + 0.008f * float(i)}, 0.032f,
                 i & 1 ? ShinyFeather : Feather);
    for (int i = 0; i < 5; ++i)
    {
        const float angle = 0.35f + 0.26f * float(i), length = 0.22f - 0.012f * float(i);
        AddQuill(skin, OnSide("Hand", side), {(0.4f + 0.012f * float(i)) * side, 0.284f - 0.002f * float(i), 0.05f},
                 {(0.41f + std::sin(angle) * length) * side, 0.278f, 0.05f - std::cos(angle) * length}, 0.024f,
                 i & 1 ? ShinyFeather : Feather);
    }
}

void AddLeg(CreatureSkin& skin, float side)
{
    skin.SetSideBones(side, {"Leg", "Knee", "Foot"}, 0.015f);
    skin.Loft({{{0.04f * side, 0.21f, 0}, 0.03f, 0.035f, 0.035f},
               {{0.046f * side, 0.15f, -0.02f}, 0.024f, 0.026f, 0.026f},
               {{0.048f * side, 0.1f, -0.042f}, 0.01f, 0.01f, 0.01f},
               {{0.05f * side, 0.02f, 0.01f}, 0.008f, 0.008f, 0.008f}},
              {Feather, Feather, Beak.side}, 5, {0, 0, 1});
    skin.SetSideBones(side, {"Foot"});
    for (const float angle : {-0.5f, 0.0f, 0.5f, 3.14f}) // three toes ahead and a short one behind
        skin.Spike({0.05f * side, 0.013f, 0.015f},
                   {0.05f * side + std::sin(angle) * 0.05f, 0.003f,
                    0.015f + std::cos(angle) * (std::abs(angle) > 1 ? 0.035f : 0.055f)},
                   {std::cos(angle), 0, -std::sin(angle)}, 0.008f, 0.008f, Beak.side, AlmostBlack);
}
}

void AddRaven(CreatureSkin& skin)
{
    AddBodyAndHead(skin);
    AddEyesAndTufts(skin);
    AddTail(skin);
    for (const float side : BothSides)
    {
        AddWing(skin, side);
        AddLeg(skin, side);
    }
}
