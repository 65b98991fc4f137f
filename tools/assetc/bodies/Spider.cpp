#include "Creatures.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
const CreatureSkin::Coat Shell{Colour::Hex(0x2F3A30), Colour::Hex(0x465246), Colour::Hex(0x5B6450)};
const CreatureSkin::Coat LegShell{Colour::Hex(0x39452F), Colour::Hex(0x4C5A40), Colour::Hex(0x3A4434)};
const Colour Moss = Colour::Hex(0x8FA05A), Poison = Colour::Hex(0xB7F26A);

// Rings of a loft: {centre}, half width, height above and below the centre, shade (0 without it).
// Spikes: root, tip, direction of the width, half width, half thickness, colours of root and tip.
void AddChestAndHead(CreatureSkin& skin)
{
    skin.SetBones({"Chest"}).Loft({{{0, 0.52f, -0.1f}, 0.09f, 0.07f, 0.07f},
                                   {{0, 0.53f, 0.02f}, 0.18f, 0.12f, 0.11f},
                                   {{0, 0.54f, 0.17f}, 0.2f, 0.13f, 0.11f},
                                   {{0, 0.53f, 0.29f}, 0.14f, 0.1f, 0.09f}},
                                  Shell, 8);
    skin.SetBones({"Head"}).Loft({{{0, 0.54f, 0.24f}, 0.12f, 0.1f, 0.08f},
                                  {{0, 0.55f, 0.34f}, 0.12f, 0.1f, 0.08f},
                                  {{0, 0.52f, 0.41f}, 0.075f, 0.055f, 0.05f}},
                                 Shell, 8);
    skin.SetGlowing(true);
    for (const float side : BothSides) // three eyes on each side
    {
        skin.Ball({0.035f * side, 0.595f, 0.4f}, {0.024f, 0.024f, 0.02f}, PlainCoat(Poison), 6, 4);
        skin.Ball({0.08f * side, 0.615f, 0.36f}, {0.017f, 0.017f, 0.015f}, PlainCoat(Poison), 5, 4);
        skin.Ball({0.072f * side, 0.56f, 0.395f}, {0.013f, 0.013f, 0.012f}, PlainCoat(Poison), 5, 4);
    }
    skin.SetGlowing(false);
}

void AddAbdomen(CreatureSkin& skin)
{
    skin.SetBones({"Back"});
    skin.Loft({{{0, 0.56f, -0.06f}, 0.05f, 0.05f, 0.05f},
               {{0, 0.62f, -0.16f}, 0.2f, 0.17f, 0.15f},
               {{0, 0.66f, -0.34f}, 0.3f, 0.26f, 0.23f},
               {{0, 0.66f, -0.54f}, 0.28f, 0.24f, 0.22f},
               {{0, 0.62f, -0.7f}, 0.16f, 0.14f, 0.14f},
               {{0, 0.58f, -0.8f}, 0.03f, 0.03f, 0.03f}},
              Shell, 9);
    for (int i = 0; i < 4; ++i) // pale marks, one behind the other
    {
        const float z = -0.22f - 0.13f * float(i), y = 0.855f + 0.07f * std::sin(float(i) * 1.05f + 0.1f),
                    halfWidth = 0.075f - 0.012f * float(i);
        skin.Spike({0, y - 0.015f, z}, {0, y - 0.01f, z - 0.14f}, {1, 0, 0}, halfWidth, 0.025f, Moss,
                   Shade(Moss, -0.2f));
    }
    for (int i = 0; i < 16; ++i) // bristles
    {
        const float angle = float(i) * 2.4f, z = -0.25f - 0.4f * RandomShare(float(i)); // golden angle
        const glm::vec3 out(std::sin(angle), std::abs(std::cos(angle)), 0),
            root = glm::vec3(0, 0.66f, z) + out * glm::vec3(0.27f, 0.23f, 0);
        skin.Spike(root, root + out * 0.07f + glm::vec3(0, 0, -0.07f), {0, 0, 1}, 0.02f, 0.02f, Shell.back, Moss);
    }
}

void AddFang(CreatureSkin& skin, float side)
{
    skin.SetSideBones(side, {"Fang"})
        .Loft({{{0.05f * side, 0.49f, 0.37f}, 0.034f, 0.034f, 0.034f},
               {{0.06f * side, 0.42f, 0.43f}, 0.03f, 0.03f, 0.03f},
               {{0.045f * side, 0.33f, 0.42f}, 0.004f, 0.004f, 0.004f}},
              PlainCoat(Colour::Hex(0x241F1C)), 5, {0, 0, 1});
}

// `number`: 1 to 4, from front to back.
void AddLeg(CreatureSkin& skin, float side, int number)
{
    const auto bone = [&](const char* name) { return OnSide((name + std::to_string(number)).c_str(), side); };
    const std::string thigh = bone("Leg"), knee = bone("Knee"), foot = bone("Foot");
    const glm::vec3 a = skin.BonePosition(thigh), b = skin.BonePosition(knee), c = skin.BonePosition(foot);
    const glm::vec3 out = glm::normalize((c - a) * glm::vec3(1, 0, 1)), tip = glm::vec3(c.x, 0, c.z) + out * 0.045f;
    skin.SetBones({thigh, knee, foot}, 0.04f);
    skin.Loft({{a - out * 0.03f, 0.05f, 0.05f, 0.05f},
               {glm::mix(a, b, 0.35f) + glm::vec3(0, 0.03f, 0), 0.058f, 0.058f, 0.055f},
               {glm::mix(a, b, 0.93f), 0.04f, 0.04f, 0.04f, -0.1f},
               {glm::mix(b, c, 0.06f), 0.043f, 0.043f, 0.043f, 0.12f},
               {glm::mix(b, c, 0.4f), 0.04f, 0.04f, 0.04f},
               {glm::mix(b, c, 0.96f), 0.022f, 0.022f, 0.022f, -0.12f}},
              LegShell, 6, glm::vec3(0, 0.3f, 0) - out);
    skin.SetBones({foot}).Spike(c + glm::vec3(0, 0.02f, 0), tip, {-out.z, 0, out.x}, 0.022f, 0.022f,
                                Shade(LegShell.side, -0.3f), AlmostBlack);
    skin.SetBones({knee});
    for (const float t : {0.12f, 0.3f, 0.5f}) // bristles
        skin.Spike(glm::mix(b, c, t) + out * 0.03f, glm::mix(b, c, t + 0.08f) + out * 0.095f, {0, 1, 0}, 0.016f, 0.012f,
                   LegShell.back, Moss);
}
}

void AddSpider(CreatureSkin& skin)
{
    AddChestAndHead(skin);
    AddAbdomen(skin);
    for (const float side : BothSides)
    {
        AddFang(skin, side);
        for (int number = 1; number <= 4; ++number)
            AddLeg(skin, side, number);
    }
}
