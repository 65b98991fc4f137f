#include "Creatures.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
const CreatureSkin::Coat Bark{Colour::Hex(0x5E4B38), Colour::Hex(0x4F3E30), Colour::Hex(0x3B2E26)};
const Colour Thorn = Colour::Hex(0xC9B48A), Leaf = Colour::Hex(0x4E6E3A), PaleLeaf = Colour::Hex(0x86A152);
const Colour Flower = Colour::Hex(0xB8455A);
constexpr float GoldenAngle = 2.39996f; // radians; distributes leaves evenly

// Rings of a loft: {centre}, half width, height above and below the centre, shade (0 without it).
// Spikes: root, tip, direction of the width, half width, half thickness, colours of root and tip.
void AddTrunk(CreatureSkin& skin)
{
    skin.SetBones({"Hips", "Chest", "Head"}, 0.12f);
    skin.Loft({{{0, 0.4f, 0}, 0.16f, 0.14f, 0.14f, -0.2f},
               {{0, 0.52f, 0}, 0.23f, 0.2f, 0.18f},
               {{0.01f, 0.72f, 0.01f}, 0.2f, 0.19f, 0.17f},
               {{-0.01f, 0.92f, 0.02f}, 0.23f, 0.21f, 0.19f},
               {{0, 1.1f, 0.01f}, 0.21f, 0.2f, 0.19f},
               {{0, 1.28f, 0}, 0.14f, 0.13f, 0.13f},
               {{0, 1.4f, -0.02f}, 0.05f, 0.05f, 0.05f}},
              Bark, 8, {0, 0, 1});
}

void AddFace(CreatureSkin& skin)
{
    skin.SetBones({"Head"});
    for (const float side : BothSides) // eyes and brows
    {
        skin.SetGlowing(true).Spike({0.05f * side, 1.09f, 0.2f}, {0.125f * side, 1.14f, 0.17f}, {0, 1, 0}, 0.026f,
                                    0.02f, Colour::Hex(0xFFD36B), Colour::Hex(0xE88A3A));
        skin.SetGlowing(false).Spike({0.03f * side, 1.125f, 0.215f}, {0.17f * side, 1.205f, 0.14f}, {0, 1, 0}, 0.035f,
                                     0.035f, Bark.belly, Bark.side);
    }
    // The nose.
    skin.Spike({0, 1.08f, 0.2f}, {0.01f, 0.99f, 0.27f}, {1, 0, 0}, 0.035f, 0.03f, Bark.side, Bark.back);
    // The throat, the lower jaw and its teeth.
    skin.SetBones({"Chest"}).Loft({{{0, 0.945f, 0.1f}, 0.11f, 0.12f, 0.02f}, {{0, 0.925f, 0.1f}, 0.1f, 0.115f, 0.02f}},
                                  PlainCoat(Colour::Hex(0x1E1512)), 7, {0, 0, 1});
    skin.SetBones({"Jaw"}).Loft({{{0, 0.92f, 0.1f}, 0.12f, 0.135f, 0.03f},
                                 {{0, 0.86f, 0.1f}, 0.125f, 0.14f, 0.03f},
                                 {{0, 0.8f, 0.1f}, 0.07f, 0.1f, 0.03f}},
                                Bark, 7, {0, 0, 1});
    for (int i = -2; i <= 2; ++i)
        skin.Spike({0.042f * float(i), 0.915f, 0.225f - 0.02f * std::abs(float(i))},
                   {0.042f * float(i), 0.965f, 0.225f - 0.02f * std::abs(float(i))}, {1, 0, 0}, 0.015f, 0.014f, Thorn,
                   Thorn);
}

void AddArm(CreatureSkin& skin, float side)
{
    skin.SetSideBones(side, {"Arm", "Elbow", "Hand", "Twig"}, 0.1f);
    skin.Loft({{{0.14f * side, 1.0f, 0.02f}, 0.075f, 0.075f, 0.075f},
               {{0.32f * side, 1.1f, 0.06f}, 0.065f, 0.065f, 0.065f},
               {{0.52f * side, 1.15f, 0.12f}, 0.055f, 0.055f, 0.055f},
               {{0.65f * side, 1.04f, 0.2f}, 0.046f, 0.046f, 0.046f},
               {{0.73f * side, 0.88f, 0.3f}, 0.04f, 0.04f, 0.04f},
               {{0.78f * side, 0.62f, 0.42f}, 0.028f, 0.028f, 0.028f},
               {{0.74f * side, 0.36f, 0.5f}, 0.004f, 0.004f, 0.004f}},
              Bark, 6);
}

void AddThorns(CreatureSkin& skin, float side) // on the arm, with some leaves
{
    const glm::vec3 path[] = {{0.24f * side, 1.05f, 0.04f},
                              {0.52f * side, 1.15f, 0.12f},
                              {0.73f * side, 0.88f, 0.3f},
                              {0.78f * side, 0.62f, 0.42f},
                              {0.75f * side, 0.4f, 0.49f}};
    constexpr int Count = 14;
    for (int i = 0; i < Count; ++i)
    {
        const float along = float(i) / Count * 4, share = along - std::floor(along); // of the next point of the path
        const float angle = float(i) * 2.2f;
        const glm::vec3 root = glm::mix(path[int(along)], path[int(along) + 1], share);
        const glm::vec3 out =
            glm::normalize(glm::vec3(0.4f * std::sin(angle), std::cos(angle), 0.8f * std::sin(angle)));
        skin.Spike(root, root + out * 0.13f, {0.7f, 0.3f, 0.2f}, 0.018f, 0.018f, Bark.side, Thorn);
        if (i % 3 == 1)
            skin.Spike(root - out * 0.03f, root - out * 0.16f + glm::vec3(0, 0.02f, 0), {0.5f, 0, 0.8f}, 0.05f, 0.012f,
                       Leaf, PaleLeaf);
    }
}

void AddLeg(CreatureSkin& skin, float side)
{
    skin.SetSideBones(side, {"Leg", "Knee", "Foot"}, 0.06f);
    skin.Loft({{{0.1f * side, 0.52f, 0}, 0.1f, 0.1f, 0.1f},
               {{0.2f * side, 0.42f, 0.03f}, 0.09f, 0.09f, 0.09f},
               {{0.28f * side, 0.33f, 0.06f}, 0.082f, 0.082f, 0.082f},
               {{0.265f * side, 0.2f, 0.03f}, 0.078f, 0.078f, 0.078f},
               {{0.24f * side, 0.07f, 0}, 0.1f, 0.1f, 0.1f, -0.1f}},
              Bark, 7, {0, 0, 1});
    skin.SetSideBones(side, {"Foot"});
    for (int i = 0; i < 6; ++i) // toes like roots
    {
        const float angle = float(i) * 1.05f + 0.3f;
        const glm::vec3 out(std::sin(angle), 0, std::cos(angle));
        skin.Spike(glm::vec3(0.24f * side, 0.08f, 0) + out * 0.05f,
                   glm::vec3(0.24f * side, 0.006f, 0) + out * (0.19f + 0.05f * RandomShare(angle)), {out.z, 0, -out.x},
                   0.042f, 0.045f, Bark.side, Bark.back);
    }
}

// Adds leaves, boughs and flowers around the head, like a hedge.
void AddCrown(CreatureSkin& skin)
{
    for (int i = 0; i < 90; ++i)
    {
        const float angle = float(i) * GoldenAngle, up = 0.85f * RandomShare(float(i) + 0.3f);
        const glm::vec3 out = glm::normalize(glm::vec3(std::sin(angle), up * 1.1f, std::cos(angle) * 0.9f - 0.45f));
        if (out.z > 0.25f && out.y < 0.7f) continue; // the face stays free
        const glm::vec3 root = glm::vec3(0, 1.06f + 0.2f * up, -0.02f) + out * 0.15f,
                        tip = root + out * (0.22f + 0.16f * RandomShare(float(i)));
        skin.SetBones({up > 0.6f ? "Crown" : "Head"});
        if (i % 5 == 0)
        {
            skin.Spike(root, tip + out * 0.07f, {out.z, 0, -out.x}, 0.026f, 0.026f, Bark.side, Thorn);
            if (i % 10 == 0)
                skin.Ball(root + out * 0.3f, {0.045f, 0.04f, 0.045f}, {Flower, Flower, Shade(Flower, -0.2f)}, 6, 4);
        }
        else
            skin.Spike(root, tip, {out.z, 0.2f, -out.x}, 0.1f, 0.045f, Shade(Leaf, -0.25f),
                       Mix(Leaf, PaleLeaf, RandomShare(float(i) + 7)));
    }
}

void AddBackLeaves(CreatureSkin& skin)
{
    skin.SetBones({"Chest", "Hips"}, 0.1f);
    for (int i = 0; i < 18; ++i)
    {
        const float angle = 3.14f + (RandomShare(float(i) + 40) - 0.5f) * 3.2f,
                    y = 0.5f + 0.55f * RandomShare(float(i) + 80);
        const glm::vec3 out(std::sin(angle), 0.25f, std::cos(angle)), root = glm::vec3(0, y, 0) + out * 0.15f;
        skin.Spike(root, root + out * 0.24f, {out.z, 0.4f, -out.x}, 0.08f, 0.04f, Shade(Leaf, -0.3f),
                   Mix(Leaf, PaleLeaf, RandomShare(float(i) + 9)));
    }
}
}

void AddThornbush(CreatureSkin& skin)
{
    AddTrunk(skin);
    AddFace(skin);
    for (const float side : BothSides)
    {
        AddArm(skin, side);
        AddThorns(skin, side);
        AddLeg(skin, side);
    }
    AddCrown(skin);
    AddBackLeaves(skin);
}
