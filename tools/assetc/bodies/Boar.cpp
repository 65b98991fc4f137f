#include "Creatures.h"
#include <cmath>

using namespace Platform;

namespace
{
const CreatureSkin::Coat Fur{Colour::Hex(0x3F3026), Colour::Hex(0x6E5443), Colour::Hex(0x8E745C)};
const CreatureSkin::Coat LegFur{Fur.side, Colour::Hex(0x574236), Fur.side};
const CreatureSkin::Coat Snout{Colour::Hex(0x8C6256), Colour::Hex(0x7A5349), Colour::Hex(0x6A463E)};
const Colour Tusk = Colour::Hex(0xE9DDBE);

// Rings of a loft: {centre}, half width, height above and below the centre, shade (0 without it).
// Spikes: root, tip, direction of the width, half width, half thickness, colours of root and tip.
void AddTrunk(CreatureSkin& skin)
{
    skin.SetBones({"Hips", "Body", "Chest", "Neck"}, 0.12f);
    skin.Loft({{{0, 0.63f, -0.58f}, 0.07f, 0.06f, 0.08f},
               {{0, 0.63f, -0.5f}, 0.15f, 0.13f, 0.16f},
               {{0, 0.63f, -0.34f}, 0.2f, 0.17f, 0.2f},
               {{0, 0.62f, -0.12f}, 0.215f, 0.19f, 0.23f},
               {{0, 0.63f, 0.1f}, 0.225f, 0.25f, 0.25f},
               {{0, 0.65f, 0.26f}, 0.22f, 0.29f, 0.26f},
               {{0, 0.66f, 0.4f}, 0.19f, 0.24f, 0.22f},
               {{0, 0.66f, 0.5f}, 0.15f, 0.17f, 0.17f}},
              Fur, 8);
}

void AddHead(CreatureSkin& skin)
{
    skin.SetBones({"Head"});
    skin.Loft({{{0, 0.68f, 0.42f}, 0.12f, 0.11f, 0.12f},
               {{0, 0.68f, 0.5f}, 0.155f, 0.14f, 0.15f},
               {{0, 0.65f, 0.6f}, 0.14f, 0.12f, 0.12f},
               {{0, 0.6f, 0.71f}, 0.1f, 0.085f, 0.075f},
               {{0, 0.56f, 0.83f}, 0.07f, 0.065f, 0.05f},
               {{0, 0.535f, 0.93f}, 0.06f, 0.06f, 0.045f}},
              Fur, 8);
    skin.Loft({{{0, 0.53f, 0.92f}, 0.062f, 0.062f, 0.05f}, {{0, 0.52f, 0.965f}, 0.066f, 0.068f, 0.052f}}, Snout, 8);
    for (const float side : BothSides)
        skin.Box({0.024f * side, 0.527f, 0.967f}, {0.018f, 0.028f, 0.008f}, AlmostBlack);
    skin.SetBones({"Jaw"}).Loft({{{0, 0.555f, 0.56f}, 0.09f, 0.03f, 0.06f},
                                 {{0, 0.51f, 0.74f}, 0.06f, 0.02f, 0.035f},
                                 {{0, 0.495f, 0.88f}, 0.04f, 0.015f, 0.02f}},
                                {Colour::Hex(0x6E3A3C), Fur.side, Fur.belly}, 6);
}

void AddTusk(CreatureSkin& skin, float side)
{
    skin.SetBones({"Jaw"});
    skin.Loft({{{0.058f * side, 0.51f, 0.8f}, 0.022f, 0.022f, 0.022f},
               {{0.105f * side, 0.545f, 0.84f}, 0.019f, 0.019f, 0.019f},
               {{0.125f * side, 0.61f, 0.85f}, 0.013f, 0.013f, 0.013f},
               {{0.115f * side, 0.67f, 0.83f}, 0.002f, 0.002f, 0.002f}},
              PlainCoat(Tusk), 5, {0, 0.2f, 1});
}

void AddEarAndEye(CreatureSkin& skin, float side)
{
    skin.SetSideBones(side, {"Ear"})
        .Spike({0.09f * side, 0.79f, 0.49f}, {0.165f * side, 0.91f, 0.44f}, {1, 0, 0.8f * side}, 0.06f, 0.02f, Fur.back,
               Shade(Fur.back, -0.2f));
    skin.SetBones({"Head"}).SetGlowing(true).Box({0.118f * side, 0.69f, 0.625f}, {0.02f, 0.02f, 0.024f},
                                                 Colour::Hex(0xE8763A));
    skin.SetGlowing(false).Spike({0.09f * side, 0.735f, 0.665f}, {0.145f * side, 0.74f, 0.57f}, {0, 1, 0}, 0.02f,
                                 0.025f, Fur.back, Fur.back);
}

void AddFrontLeg(CreatureSkin& skin, float side)
{
    skin.SetSideBones(side, {"Arm", "Elbow", "Hand"}, 0.05f);
    skin.Loft({{{0.13f * side, 0.66f, 0.25f}, 0.08f, 0.11f, 0.11f},
               {{0.16f * side, 0.53f, 0.23f}, 0.09f, 0.12f, 0.12f},
               {{0.165f * side, 0.38f, 0.17f}, 0.065f, 0.07f, 0.08f},
               {{0.155f * side, 0.25f, 0.185f}, 0.045f, 0.045f, 0.05f, -0.08f},
               {{0.15f * side, 0.1f, 0.21f}, 0.036f, 0.038f, 0.04f, -0.15f},
               {{0.15f * side, 0.07f, 0.215f}, 0.04f, 0.04f, 0.04f, -0.2f}},
              LegFur, 7, {0, 0, 1});
    skin.SetSideBones(side, {"Hand"})
        .Loft({{{0.15f * side, 0.08f, 0.21f}, 0.038f, 0.045f, 0.04f}, {{0.15f * side, 0, 0.23f}, 0.05f, 0.06f, 0.045f}},
              PlainCoat(AlmostBlack), 6, {0, 0, 1});
}

void AddHindLeg(CreatureSkin& skin, float side)
{
    skin.SetSideBones(side, {"Leg", "Knee", "Foot"}, 0.05f);
    skin.Loft({{{0.11f * side, 0.68f, -0.36f}, 0.08f, 0.13f, 0.12f},
               {{0.145f * side, 0.53f, -0.34f}, 0.09f, 0.15f, 0.13f},
               {{0.155f * side, 0.38f, -0.26f}, 0.065f, 0.085f, 0.09f},
               {{0.145f * side, 0.28f, -0.33f}, 0.045f, 0.05f, 0.055f, -0.05f},
               {{0.14f * side, 0.18f, -0.395f}, 0.036f, 0.036f, 0.042f, -0.12f},
               {{0.14f * side, 0.06f, -0.385f}, 0.038f, 0.038f, 0.038f, -0.2f}},
              LegFur, 7, {0, 0, 1});
    skin.SetSideBones(side, {"Foot"})
        .Loft(
            {{{0.14f * side, 0.08f, -0.39f}, 0.038f, 0.045f, 0.04f}, {{0.14f * side, 0, -0.37f}, 0.05f, 0.06f, 0.045f}},
            PlainCoat(AlmostBlack), 6, {0, 0, 1});
}

void AddTail(CreatureSkin& skin)
{
    skin.SetBones({"Tail1", "Tail2", "Tail3"}, 0.05f)
        .Loft({{{0, 0.7f, -0.53f}, 0.022f, 0.022f, 0.022f},
               {{0, 0.6f, -0.59f}, 0.014f, 0.014f, 0.014f},
               {{0, 0.5f, -0.6f}, 0.014f, 0.014f, 0.014f},
               {{0, 0.42f, -0.6f}, 0.03f, 0.02f, 0.02f},
               {{0, 0.36f, -0.6f}, 0.004f, 0.004f, 0.004f}},
              {Fur.back, Fur.back, Fur.back}, 5, {0, 0, 1});
}

void AddBristles(CreatureSkin& skin)
{
    skin.SetBones({"Hips", "Body", "Chest", "Neck"}, 0.1f);
    for (int i = 0; i < 9; ++i) // from the hips to the head
    {
        const float t = float(i) / 8, z = -0.3f + 0.74f * t,
                    y = 0.79f + 0.15f * std::sin(std::min(1.0f, t * 1.2f) * 1.9f) -
                        0.07f * std::max(0.0f, t - 0.8f) * 5;
        skin.Spike({0, y - 0.02f, z}, {0, y + 0.06f + 0.05f * std::sin(t * 3.1f), z - 0.14f}, {0, 0, 1}, 0.075f, 0.03f,
                   Fur.back, Colour::Hex(0x8A6B4C));
    }
}
}

void AddBoar(CreatureSkin& skin)
{
    AddTrunk(skin);
    AddHead(skin);
    for (const float side : BothSides)
    {
        AddTusk(skin, side);
        AddEarAndEye(skin, side);
        AddFrontLeg(skin, side);
        AddHindLeg(skin, side);
    }
    AddTail(skin);
    AddBristles(skin);
}
