#include "Creatures.h"
#include <cmath>

using namespace Platform;

namespace
{
const CreatureSkin::Coat Fur{Colour::Hex(0x4B3527), Colour::Hex(0x74523A), Colour::Hex(0x5E4331)};
const CreatureSkin::Coat LegFur{Fur.side, Colour::Hex(0x634530), Colour::Hex(0x4F3729)};
const CreatureSkin::Coat Muzzle{Colour::Hex(0x9C7A55), Colour::Hex(0xA98862), Colour::Hex(0x9A7A58)};
const Colour Claw = Colour::Hex(0x2A2422);

// Rings of a loft: {centre}, half width, height above and below the centre, shade (0 without it).
// Spikes: root, tip, direction of the width, half width, half thickness, colours of root and tip.
void AddTrunk(CreatureSkin& skin)
{
    skin.SetBones({"Hips", "Body", "Chest", "Neck", "Head"}, 0.16f);
    skin.Loft({{{0, 0.86f, -0.82f}, 0.12f, 0.1f, 0.12f},
               {{0, 0.87f, -0.72f}, 0.25f, 0.2f, 0.24f},
               {{0, 0.88f, -0.5f}, 0.32f, 0.27f, 0.32f},
               {{0, 0.87f, -0.2f}, 0.335f, 0.27f, 0.35f},
               {{0, 0.88f, 0.08f}, 0.33f, 0.3f, 0.35f},
               {{0, 0.91f, 0.3f}, 0.32f, 0.36f, 0.35f},
               {{0, 0.95f, 0.47f}, 0.28f, 0.32f, 0.31f},
               {{0, 1.0f, 0.62f}, 0.225f, 0.23f, 0.25f},
               {{0, 1.04f, 0.72f}, 0.18f, 0.17f, 0.18f}},
              Fur, 9);
}

void AddHead(CreatureSkin& skin)
{
    skin.SetBones({"Head"});
    skin.Loft({{{0, 1.07f, 0.64f}, 0.14f, 0.12f, 0.12f},
               {{0, 1.08f, 0.72f}, 0.2f, 0.17f, 0.165f},
               {{0, 1.07f, 0.83f}, 0.19f, 0.155f, 0.15f},
               {{0, 1.03f, 0.93f}, 0.13f, 0.105f, 0.1f}},
              Fur, 9);
    skin.Loft({{{0, 1.025f, 0.88f}, 0.1f, 0.075f, 0.07f},
               {{0, 1.0f, 0.98f}, 0.082f, 0.068f, 0.055f},
               {{0, 0.99f, 1.09f}, 0.066f, 0.058f, 0.042f},
               {{0, 0.985f, 1.12f}, 0.045f, 0.04f, 0.03f}},
              Muzzle, 8);
    skin.Ball({0, 1.02f, 1.115f}, {0.045f, 0.032f, 0.035f}, PlainCoat(AlmostBlack), 7, 4);
    skin.SetBones({"Jaw"}).Loft({{{0, 0.955f, 0.82f}, 0.1f, 0.03f, 0.05f},
                                 {{0, 0.935f, 0.97f}, 0.066f, 0.02f, 0.035f},
                                 {{0, 0.94f, 1.08f}, 0.042f, 0.012f, 0.022f}},
                                {Colour::Hex(0x6E3A3C), Muzzle.belly, Muzzle.belly}, 6);
}

void AddFace(CreatureSkin& skin, float side) // a tooth, the ear, the eye and the brow
{
    // Only the left tooth moves with the jaw. It stays so, because correcting it would change the look of bears.
    skin.SetBones({side < 0 ? "Jaw" : "Head"});
    skin.Spike({0.035f * side, 0.942f, 1.055f}, {0.035f * side, 0.99f, 1.065f}, {1, 0, 0}, 0.012f, 0.012f,
               Colour::Hex(0xEFE6CF), Colour::Hex(0xEFE6CF));
    skin.SetSideBones(side, {"Ear"}).Ball({0.14f * side, 1.22f, 0.73f}, {0.06f, 0.06f, 0.035f}, Fur, 7, 5);
    skin.Ball({0.14f * side, 1.215f, 0.755f}, {0.036f, 0.038f, 0.02f}, Muzzle, 6, 4);
    skin.SetBones({"Head"}).Ball({0.088f * side, 1.095f, 0.935f}, {0.021f, 0.023f, 0.02f}, PlainCoat(AlmostBlack), 6,
                                 4);
    skin.Spike({0.05f * side, 1.125f, 0.955f}, {0.14f * side, 1.13f, 0.88f}, {0, 1, 0}, 0.022f, 0.03f, Fur.back,
               Fur.back);
}

void AddFrontLeg(CreatureSkin& skin, float side)
{
    skin.SetSideBones(side, {"Arm", "Elbow", "Hand"}, 0.09f);
    skin.Loft({{{0.17f * side, 1.0f, 0.34f}, 0.11f, 0.14f, 0.14f},
               {{0.225f * side, 0.82f, 0.34f}, 0.13f, 0.165f, 0.17f},
               {{0.25f * side, 0.62f, 0.28f}, 0.115f, 0.135f, 0.14f},
               {{0.25f * side, 0.46f, 0.25f}, 0.1f, 0.11f, 0.115f},
               {{0.235f * side, 0.28f, 0.3f}, 0.092f, 0.095f, 0.1f, -0.04f},
               {{0.22f * side, 0.1f, 0.36f}, 0.085f, 0.085f, 0.09f, -0.08f}},
              LegFur, 8, {0, 0, 1});
    skin.SetSideBones(side, {"Hand"})
        .Loft({{{0.22f * side, 0.06f, 0.28f}, 0.08f, 0.06f, 0.06f, -0.1f},
               {{0.22f * side, 0.07f, 0.38f}, 0.112f, 0.075f, 0.07f, -0.1f},
               {{0.22f * side, 0.045f, 0.5f}, 0.095f, 0.045f, 0.045f, -0.15f}},
              LegFur, 7);
    for (int i = 0; i < 4; ++i)
    {
        const float x = 0.22f * side + 0.045f * (float(i) - 1.5f);
        skin.Spike({x, 0.045f, 0.485f}, {x, 0.012f, 0.585f}, {1, 0, 0}, 0.014f, 0.016f, Claw, Colour::Hex(0x8F8272));
    }
}

void AddHindLeg(CreatureSkin& skin, float side)
{
    skin.SetSideBones(side, {"Leg", "Knee", "Foot"}, 0.09f);
    skin.Loft({{{0.14f * side, 0.96f, -0.48f}, 0.12f, 0.17f, 0.16f},
               {{0.205f * side, 0.78f, -0.47f}, 0.14f, 0.2f, 0.18f},
               {{0.235f * side, 0.58f, -0.39f}, 0.12f, 0.15f, 0.15f},
               {{0.225f * side, 0.44f, -0.37f}, 0.1f, 0.115f, 0.115f},
               {{0.21f * side, 0.26f, -0.46f}, 0.085f, 0.085f, 0.09f, -0.04f},
               {{0.2f * side, 0.08f, -0.52f}, 0.078f, 0.08f, 0.08f, -0.08f}},
              LegFur, 8, {0, 0, 1});
    skin.SetSideBones(side, {"Foot"})
        .Loft({{{0.2f * side, 0.055f, -0.62f}, 0.065f, 0.055f, 0.055f, -0.1f},
               {{0.2f * side, 0.06f, -0.5f}, 0.09f, 0.07f, 0.06f, -0.1f},
               {{0.2f * side, 0.045f, -0.34f}, 0.095f, 0.045f, 0.045f, -0.15f}},
              LegFur, 7);
    for (int i = 0; i < 4; ++i)
    {
        const float x = 0.2f * side + 0.043f * (float(i) - 1.5f);
        skin.Spike({x, 0.04f, -0.355f}, {x, 0.012f, -0.275f}, {1, 0, 0}, 0.012f, 0.014f, Claw, Colour::Hex(0x8F8272));
    }
}

void AddCheekFur(CreatureSkin& skin, float side)
{
    for (int i = 0; i < 3; ++i)
        skin.SetBones({"Head"}).Spike({0.165f * side, 1.07f - 0.05f * float(i), 0.75f},
                                      {(0.265f - 0.04f * float(i)) * side, 1.0f - 0.07f * float(i), 0.68f},
                                      {0, 1, 0.4f}, 0.065f, 0.04f, Fur.side, Fur.belly);
}

void AddHump(CreatureSkin& skin)
{
    skin.SetBones({"Hips", "Body", "Chest", "Neck"}, 0.12f);
    for (int i = 0; i < 6; ++i)
    {
        const float t = float(i) / 5;
        skin.Spike({0, 1.21f + 0.045f * std::sin(t * 3.1f), 0.12f + 0.36f * t},
                   {0, 1.255f + 0.03f * std::sin(t * 3.1f), -0.06f + 0.36f * t}, {1, 0, 0}, 0.14f, 0.05f, Fur.back,
                   Fur.back);
    }
}
}

void AddBear(CreatureSkin& skin)
{
    AddTrunk(skin);
    AddHead(skin);
    for (const float side : BothSides)
    {
        AddFace(skin, side);
        AddFrontLeg(skin, side);
        AddHindLeg(skin, side);
        AddCheekFur(skin, side);
    }
    skin.SetBones({"Tail1"}).Ball({0, 0.94f, -0.8f}, {0.06f, 0.07f, 0.06f}, Fur, 6, 4);
    AddHump(skin);
}
