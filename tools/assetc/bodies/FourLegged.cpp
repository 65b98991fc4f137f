// Animals on four legs.
#include "Creatures.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
const Colour Black = Colour::Hex(0x1B191C);
}

void AddWolf(CreatureSkin& skin, const Fur& look)
{
    const CreatureSkin::Coat& coat = look.coat;
    const Colour low = Mix(coat.side, coat.back, 0.5f);
    const CreatureSkin::Coat leg{coat.side, coat.side, Mix(coat.side, coat.belly, 0.4f)}, dark{Black, Black, Black};
    const float fur = look.isTame ? 0 : 0.018f + 0.02f * look.mane; // thicker about the neck
    skin.On({"Hips", "Body", "Chest", "Neck", "Head"}, 0.12f);
    skin.Limb({{{0, 0.775f, -0.5f}, 0.05f, 0.05f, 0.06f},
               {{0, 0.775f, -0.44f}, 0.12f, 0.095f, 0.13f},
               {{0, 0.785f, -0.32f}, 0.16f, 0.11f, 0.15f},
               {{0, 0.795f, -0.16f}, 0.15f, 0.11f, 0.14f},
               {{0, 0.785f, 0.0f}, 0.165f, 0.125f, 0.185f},
               {{0, 0.775f, 0.16f}, 0.185f + fur, 0.155f + fur, 0.225f + fur},
               {{0, 0.79f, 0.3f}, 0.18f + fur, 0.175f + fur, 0.22f + fur},
               {{0, 0.86f, 0.42f}, 0.165f + fur * 1.5f, 0.165f + fur, 0.19f + fur * 1.5f},
               {{0, 0.95f, 0.5f}, 0.145f + fur * 1.5f, 0.145f + fur, 0.15f + fur * 1.5f},
               {{0, 1.03f, 0.56f}, 0.11f, 0.105f, 0.11f}},
              coat, 8);
    skin.On({"Head"});
    skin.Limb({{{0, 1.055f, 0.5f}, 0.075f, 0.06f, 0.06f},
               {{0, 1.075f, 0.56f}, 0.125f, 0.1f, 0.095f},
               {{0, 1.07f, 0.645f}, 0.12f, 0.092f, 0.085f},
               {{0, 1.05f, 0.72f}, 0.085f, 0.06f, 0.066f},
               {{0, 1.022f, 0.78f}, 0.06f, 0.045f, 0.044f},
               {{0, 1.005f, 0.865f}, 0.048f, 0.042f, 0.034f},
               {{0, 0.998f, 0.915f}, 0.033f, 0.028f, 0.026f}},
              coat, 8);
    skin.Ball({0, 1.018f, 0.918f}, {0.031f, 0.024f, 0.026f}, dark, 6, 4);
    skin.On({"Jaw"}).Limb({{{0, 0.982f, 0.63f}, 0.07f, 0.022f, 0.035f},
                           {{0, 0.966f, 0.76f}, 0.043f, 0.014f, 0.027f},
                           {{0, 0.965f, 0.88f}, 0.026f, 0.01f, 0.016f}},
                          {Colour::Hex(0x6E3A3C), coat.belly, coat.belly}, 6);
    for (const float s : {-1.0f, 1.0f})
    {
        skin.On({Name("Ear", s)});
        if (look.isTame) // hangs over
        {
            skin.Spike({0.085f * s, 1.14f, 0.585f}, {0.15f * s, 1.19f, 0.585f}, {0, 0, 1}, 0.045f, 0.02f, coat.back,
                       coat.back);
            skin.Spike({0.115f * s, 1.18f, 0.59f}, {0.165f * s, 1.06f, 0.62f}, {0, 0.2f, 1}, 0.045f, 0.015f, coat.back,
                       Shade(coat.back, -0.3f));
        }
        else
        {
            skin.Spike({0.07f * s, 1.135f, 0.575f}, {0.1f * s, 1.275f, 0.56f}, {1, 0, 0.3f * s}, 0.055f, 0.022f,
                       coat.back, Shade(coat.back, -0.3f));
            skin.Spike({0.071f * s, 1.145f, 0.59f}, {0.096f * s, 1.235f, 0.575f}, {1, 0, 0.3f * s}, 0.032f, 0.012f,
                       Shade(coat.belly, -0.35f), coat.belly);
        }
        skin.On({"Head"});
        if (!look.isTame)
            for (int i = 0; i < 3; ++i) // the beard of its cheeks
                skin.Spike({0.09f * s, 1.06f - 0.035f * float(i), 0.6f - 0.012f * float(i)},
                           {(0.2f - 0.028f * float(i)) * s, 1.01f - 0.06f * float(i), 0.52f}, {0, 1, 0.4f}, 0.05f,
                           0.03f, coat.side, coat.belly);
        // Brows
        skin.Spike({0.06f * s, 1.095f, 0.75f}, {0.108f * s, 1.13f, 0.655f}, {0, 1, 0}, 0.018f, 0.025f, coat.back,
                   coat.back);
        skin.Of(look.isTame ? CreatureSkin::Alive : CreatureSkin::Glow)
            .Box({0.076f * s, 1.078f, 0.706f}, {0.026f, 0.022f, 0.028f}, look.eyes);
        skin.Of(CreatureSkin::Alive);

        const std::string arm = Name("Arm", s), elbow = Name("Elbow", s), hand = Name("Hand", s),
                          thigh = Name("Leg", s), knee = Name("Knee", s), foot = Name("Foot", s);
        skin.On({arm, elbow, hand}, 0.05f);
        skin.Limb({{{0.1f * s, 0.78f, 0.27f}, 0.055f, 0.08f, 0.08f},
                   {{0.13f * s, 0.66f, 0.27f}, 0.072f, 0.1f, 0.11f},
                   {{0.138f * s, 0.5f, 0.19f}, 0.056f, 0.06f, 0.07f},
                   {{0.133f * s, 0.36f, 0.205f}, 0.044f, 0.045f, 0.05f, -0.05f},
                   {{0.127f * s, 0.18f, 0.25f}, 0.038f, 0.037f, 0.04f, -0.1f},
                   {{0.125f * s, 0.05f, 0.265f}, 0.036f, 0.035f, 0.036f, -0.12f}},
                  leg, 7, {0, 0, 1});
        skin.On({hand});
        skin.Limb({{{0.125f * s, 0.04f, 0.22f}, 0.038f, 0.035f, 0.04f, -0.1f},
                   {{0.125f * s, 0.042f, 0.285f}, 0.056f, 0.042f, 0.042f, -0.1f},
                   {{0.125f * s, 0.03f, 0.365f}, 0.04f, 0.022f, 0.03f, -0.2f}},
                  leg, 6);
        skin.On({thigh, knee, foot}, 0.05f);
        skin.Limb({{{0.085f * s, 0.82f, -0.35f}, 0.055f, 0.09f, 0.09f},
                   {{0.118f * s, 0.7f, -0.34f}, 0.082f, 0.14f, 0.12f},
                   {{0.138f * s, 0.53f, -0.235f}, 0.068f, 0.08f, 0.1f},
                   {{0.132f * s, 0.41f, -0.305f}, 0.05f, 0.055f, 0.055f, -0.05f},
                   {{0.127f * s, 0.265f, -0.44f}, 0.037f, 0.032f, 0.044f, -0.08f},
                   {{0.125f * s, 0.13f, -0.43f}, 0.034f, 0.032f, 0.034f, -0.1f},
                   {{0.125f * s, 0.05f, -0.425f}, 0.034f, 0.034f, 0.036f, -0.12f}},
                  leg, 7, {0, 0, 1});
        skin.On({foot});
        skin.Limb({{{0.125f * s, 0.04f, -0.47f}, 0.038f, 0.035f, 0.04f, -0.1f},
                   {{0.125f * s, 0.042f, -0.405f}, 0.053f, 0.042f, 0.042f, -0.1f},
                   {{0.125f * s, 0.03f, -0.33f}, 0.038f, 0.022f, 0.03f, -0.2f}},
                  leg, 6);
    }
    const float bushy = look.isTame ? 0.5f : 1.15f;
    skin.On({"Tail1", "Tail2", "Tail3"}, 0.08f);
    skin.Limb({{{0, 0.815f, -0.44f}, 0.035f, 0.035f, 0.035f},
               {{0, 0.775f, -0.54f}, 0.052f * bushy, 0.045f * bushy, 0.05f * bushy},
               {{0, 0.69f, -0.65f}, 0.075f * bushy, 0.07f * bushy, 0.08f * bushy},
               {{0, 0.56f, -0.77f}, 0.068f * bushy, 0.06f * bushy, 0.072f * bushy, -0.1f},
               {{0, 0.4f, -0.86f}, 0.012f, 0.012f, 0.012f, -0.35f}},
              {low, coat.side, coat.belly}, 6);
    if (look.isTame) return;
    skin.On({"Body", "Chest", "Neck"}, 0.1f);
    for (int i = 0; i < 5; ++i) // hair that lies over the withers, and at the sides of the neck
    {
        const float t = float(i) / 4, far = 0.16f + 0.1f * look.mane;
        const glm::vec3 root(0, 0.925f + fur + 0.15f * t * t, 0.2f + 0.27f * t);
        skin.Spike(root, root + glm::normalize(glm::vec3(0, 0.12f - 0.5f * t + 0.2f * look.mane, -1)) * far, {1, 0, 0},
                   0.1f + 0.02f * look.mane, 0.035f, coat.back, coat.back);
        for (const float s : {-1.0f, 1.0f})
        {
            const glm::vec3 flank((0.13f + fur) * s, 0.78f + 0.2f * t, 0.36f + 0.13f * t);
            skin.Spike(flank, flank + glm::normalize(glm::vec3(0.42f * s, -0.75f, -0.6f)) * far, {0, 0.4f, 1},
                       0.07f + 0.03f * look.mane, 0.03f, coat.side, Mix(coat.side, coat.belly, 0.6f));
        }
    }
    for (int i = 0; i < 3; ++i) // the breast
        skin.Spike({0.07f * float(i - 1), 0.83f, 0.52f},
                   {0.08f * float(i - 1), 0.62f - 0.05f * look.mane, 0.5f - 0.02f * std::abs(float(i - 1))}, {1, 0, 0},
                   0.07f, 0.05f, coat.side, coat.belly);
}

void AddBoar(CreatureSkin& skin)
{
    const CreatureSkin::Coat coat{Colour::Hex(0x3F3026), Colour::Hex(0x6E5443), Colour::Hex(0x8E745C)},
        leg{coat.side, Colour::Hex(0x574236), coat.side}, dark{Black, Black, Black};
    const CreatureSkin::Coat snout{Colour::Hex(0x8C6256), Colour::Hex(0x7A5349), Colour::Hex(0x6A463E)};
    const Colour bone = Colour::Hex(0xE9DDBE);
    skin.On({"Hips", "Body", "Chest", "Neck"}, 0.12f);
    skin.Limb({{{0, 0.63f, -0.58f}, 0.07f, 0.06f, 0.08f},
               {{0, 0.63f, -0.5f}, 0.15f, 0.13f, 0.16f},
               {{0, 0.63f, -0.34f}, 0.2f, 0.17f, 0.2f},
               {{0, 0.62f, -0.12f}, 0.215f, 0.19f, 0.23f},
               {{0, 0.63f, 0.1f}, 0.225f, 0.25f, 0.25f},
               {{0, 0.65f, 0.26f}, 0.22f, 0.29f, 0.26f},
               {{0, 0.66f, 0.4f}, 0.19f, 0.24f, 0.22f},
               {{0, 0.66f, 0.5f}, 0.15f, 0.17f, 0.17f}},
              coat, 8);
    skin.On({"Head"});
    skin.Limb({{{0, 0.68f, 0.42f}, 0.12f, 0.11f, 0.12f},
               {{0, 0.68f, 0.5f}, 0.155f, 0.14f, 0.15f},
               {{0, 0.65f, 0.6f}, 0.14f, 0.12f, 0.12f},
               {{0, 0.6f, 0.71f}, 0.1f, 0.085f, 0.075f},
               {{0, 0.56f, 0.83f}, 0.07f, 0.065f, 0.05f},
               {{0, 0.535f, 0.93f}, 0.06f, 0.06f, 0.045f}},
              coat, 8);
    skin.Limb({{{0, 0.53f, 0.92f}, 0.062f, 0.062f, 0.05f}, {{0, 0.52f, 0.965f}, 0.066f, 0.068f, 0.052f}}, snout, 8);
    for (const float s : {-1.0f, 1.0f})
        skin.Box({0.024f * s, 0.527f, 0.967f}, {0.018f, 0.028f, 0.008f}, Black);
    skin.On({"Jaw"}).Limb({{{0, 0.555f, 0.56f}, 0.09f, 0.03f, 0.06f},
                           {{0, 0.51f, 0.74f}, 0.06f, 0.02f, 0.035f},
                           {{0, 0.495f, 0.88f}, 0.04f, 0.015f, 0.02f}},
                          {Colour::Hex(0x6E3A3C), coat.side, coat.belly}, 6);
    for (const float s : {-1.0f, 1.0f})
    {
        skin.On({"Jaw"}); // tusks
        skin.Limb({{{0.058f * s, 0.51f, 0.8f}, 0.022f, 0.022f, 0.022f},
                   {{0.105f * s, 0.545f, 0.84f}, 0.019f, 0.019f, 0.019f},
                   {{0.125f * s, 0.61f, 0.85f}, 0.013f, 0.013f, 0.013f},
                   {{0.115f * s, 0.67f, 0.83f}, 0.002f, 0.002f, 0.002f}},
                  {bone, bone, bone}, 5, {0, 0.2f, 1});
        skin.On({Name("Ear", s)})
            .Spike({0.09f * s, 0.79f, 0.49f}, {0.165f * s, 0.91f, 0.44f}, {1, 0, 0.8f * s}, 0.06f, 0.02f, coat.back,
                   Shade(coat.back, -0.2f));
        skin.On({"Head"})
            .Of(CreatureSkin::Glow)
            .Box({0.118f * s, 0.69f, 0.625f}, {0.02f, 0.02f, 0.024f}, Colour::Hex(0xE8763A));
        skin.Of(CreatureSkin::Alive)
            .Spike({0.09f * s, 0.735f, 0.665f}, {0.145f * s, 0.74f, 0.57f}, {0, 1, 0}, 0.02f, 0.025f, coat.back,
                   coat.back);
        const std::string arm = Name("Arm", s), elbow = Name("Elbow", s), hand = Name("Hand", s),
                          thigh = Name("Leg", s), knee = Name("Knee", s), foot = Name("Foot", s);
        skin.On({arm, elbow, hand}, 0.05f);
        skin.Limb({{{0.13f * s, 0.66f, 0.25f}, 0.08f, 0.11f, 0.11f},
                   {{0.16f * s, 0.53f, 0.23f}, 0.09f, 0.12f, 0.12f},
                   {{0.165f * s, 0.38f, 0.17f}, 0.065f, 0.07f, 0.08f},
                   {{0.155f * s, 0.25f, 0.185f}, 0.045f, 0.045f, 0.05f, -0.08f},
                   {{0.15f * s, 0.1f, 0.21f}, 0.036f, 0.038f, 0.04f, -0.15f},
                   {{0.15f * s, 0.07f, 0.215f}, 0.04f, 0.04f, 0.04f, -0.2f}},
                  leg, 7, {0, 0, 1});
        skin.On({hand}).Limb(
            {{{0.15f * s, 0.08f, 0.21f}, 0.038f, 0.045f, 0.04f}, {{0.15f * s, 0, 0.23f}, 0.05f, 0.06f, 0.045f}}, dark,
            6, {0, 0, 1});
        skin.On({thigh, knee, foot}, 0.05f);
        skin.Limb({{{0.11f * s, 0.68f, -0.36f}, 0.08f, 0.13f, 0.12f},
                   {{0.145f * s, 0.53f, -0.34f}, 0.09f, 0.15f, 0.13f},
                   {{0.155f * s, 0.38f, -0.26f}, 0.065f, 0.085f, 0.09f},
                   {{0.145f * s, 0.28f, -0.33f}, 0.045f, 0.05f, 0.055f, -0.05f},
                   {{0.14f * s, 0.18f, -0.395f}, 0.036f, 0.036f, 0.042f, -0.12f},
                   {{0.14f * s, 0.06f, -0.385f}, 0.038f, 0.038f, 0.038f, -0.2f}},
                  leg, 7, {0, 0, 1});
        skin.On({foot}).Limb(
            {{{0.14f * s, 0.08f, -0.39f}, 0.038f, 0.045f, 0.04f}, {{0.14f * s, 0, -0.37f}, 0.05f, 0.06f, 0.045f}}, dark,
            6, {0, 0, 1});
    }
    skin.On({"Tail1", "Tail2", "Tail3"}, 0.05f)
        .Limb({{{0, 0.7f, -0.53f}, 0.022f, 0.022f, 0.022f},
               {{0, 0.6f, -0.59f}, 0.014f, 0.014f, 0.014f},
               {{0, 0.5f, -0.6f}, 0.014f, 0.014f, 0.014f},
               {{0, 0.42f, -0.6f}, 0.03f, 0.02f, 0.02f},
               {{0, 0.36f, -0.6f}, 0.004f, 0.004f, 0.004f}},
              {coat.back, coat.back, coat.back}, 5, {0, 0, 1});
    skin.On({"Hips", "Body", "Chest", "Neck"}, 0.1f);
    for (int i = 0; i < 9; ++i) // bristles along its back
    {
        const float t = float(i) / 8, z = -0.3f + 0.74f * t,
                    y = 0.79f + 0.15f * std::sin(std::min(1.0f, t * 1.2f) * 1.9f) -
                        0.07f * std::max(0.0f, t - 0.8f) * 5;
        skin.Spike({0, y - 0.02f, z}, {0, y + 0.06f + 0.05f * std::sin(t * 3.1f), z - 0.14f}, {0, 0, 1}, 0.075f, 0.03f,
                   coat.back, Colour::Hex(0x8A6B4C));
    }
}

void AddBear(CreatureSkin& skin)
{
    const CreatureSkin::Coat coat{Colour::Hex(0x4B3527), Colour::Hex(0x74523A), Colour::Hex(0x5E4331)},
        leg{coat.side, Colour::Hex(0x634530), Colour::Hex(0x4F3729)}, dark{Black, Black, Black};
    const CreatureSkin::Coat muzzle{Colour::Hex(0x9C7A55), Colour::Hex(0xA98862), Colour::Hex(0x9A7A58)};
    const Colour claw = Colour::Hex(0x2A2422);
    skin.On({"Hips", "Body", "Chest", "Neck", "Head"}, 0.16f);
    skin.Limb({{{0, 0.86f, -0.82f}, 0.12f, 0.1f, 0.12f},
               {{0, 0.87f, -0.72f}, 0.25f, 0.2f, 0.24f},
               {{0, 0.88f, -0.5f}, 0.32f, 0.27f, 0.32f},
               {{0, 0.87f, -0.2f}, 0.335f, 0.27f, 0.35f},
               {{0, 0.88f, 0.08f}, 0.33f, 0.3f, 0.35f},
               {{0, 0.91f, 0.3f}, 0.32f, 0.36f, 0.35f},
               {{0, 0.95f, 0.47f}, 0.28f, 0.32f, 0.31f},
               {{0, 1.0f, 0.62f}, 0.225f, 0.23f, 0.25f},
               {{0, 1.04f, 0.72f}, 0.18f, 0.17f, 0.18f}},
              coat, 9);
    skin.On({"Head"});
    skin.Limb({{{0, 1.07f, 0.64f}, 0.14f, 0.12f, 0.12f},
               {{0, 1.08f, 0.72f}, 0.2f, 0.17f, 0.165f},
               {{0, 1.07f, 0.83f}, 0.19f, 0.155f, 0.15f},
               {{0, 1.03f, 0.93f}, 0.13f, 0.105f, 0.1f}},
              coat, 9);
    skin.Limb({{{0, 1.025f, 0.88f}, 0.1f, 0.075f, 0.07f},
               {{0, 1.0f, 0.98f}, 0.082f, 0.068f, 0.055f},
               {{0, 0.99f, 1.09f}, 0.066f, 0.058f, 0.042f},
               {{0, 0.985f, 1.12f}, 0.045f, 0.04f, 0.03f}},
              muzzle, 8);
    skin.Ball({0, 1.02f, 1.115f}, {0.045f, 0.032f, 0.035f}, dark, 7, 4);
    skin.On({"Jaw"}).Limb({{{0, 0.955f, 0.82f}, 0.1f, 0.03f, 0.05f},
                           {{0, 0.935f, 0.97f}, 0.066f, 0.02f, 0.035f},
                           {{0, 0.94f, 1.08f}, 0.042f, 0.012f, 0.022f}},
                          {Colour::Hex(0x6E3A3C), muzzle.belly, muzzle.belly}, 6);
    for (const float s : {-1.0f, 1.0f})
    {
        skin.Spike({0.035f * s, 0.942f, 1.055f}, {0.035f * s, 0.99f, 1.065f}, {1, 0, 0}, 0.012f, 0.012f,
                   Colour::Hex(0xEFE6CF), Colour::Hex(0xEFE6CF));
        skin.On({Name("Ear", s)}).Ball({0.14f * s, 1.22f, 0.73f}, {0.06f, 0.06f, 0.035f}, coat, 7, 5);
        skin.Ball({0.14f * s, 1.215f, 0.755f}, {0.036f, 0.038f, 0.02f}, muzzle, 6, 4);
        skin.On({"Head"}).Ball({0.088f * s, 1.095f, 0.935f}, {0.021f, 0.023f, 0.02f}, dark, 6, 4);
        skin.Spike({0.05f * s, 1.125f, 0.955f}, {0.14f * s, 1.13f, 0.88f}, {0, 1, 0}, 0.022f, 0.03f, coat.back,
                   coat.back);
        const std::string arm = Name("Arm", s), elbow = Name("Elbow", s), hand = Name("Hand", s),
                          thigh = Name("Leg", s), knee = Name("Knee", s), foot = Name("Foot", s);
        skin.On({arm, elbow, hand}, 0.09f);
        skin.Limb({{{0.17f * s, 1.0f, 0.34f}, 0.11f, 0.14f, 0.14f},
                   {{0.225f * s, 0.82f, 0.34f}, 0.13f, 0.165f, 0.17f},
                   {{0.25f * s, 0.62f, 0.28f}, 0.115f, 0.135f, 0.14f},
                   {{0.25f * s, 0.46f, 0.25f}, 0.1f, 0.11f, 0.115f},
                   {{0.235f * s, 0.28f, 0.3f}, 0.092f, 0.095f, 0.1f, -0.04f},
                   {{0.22f * s, 0.1f, 0.36f}, 0.085f, 0.085f, 0.09f, -0.08f}},
                  leg, 8, {0, 0, 1});
        skin.On({hand}).Limb({{{0.22f * s, 0.06f, 0.28f}, 0.08f, 0.06f, 0.06f, -0.1f},
                              {{0.22f * s, 0.07f, 0.38f}, 0.112f, 0.075f, 0.07f, -0.1f},
                              {{0.22f * s, 0.045f, 0.5f}, 0.095f, 0.045f, 0.045f, -0.15f}},
                             leg, 7);
        for (int i = 0; i < 4; ++i)
        {
            const float x = 0.22f * s + 0.045f * (float(i) - 1.5f);
            skin.Spike({x, 0.045f, 0.485f}, {x, 0.012f, 0.585f}, {1, 0, 0}, 0.014f, 0.016f, claw,
                       Colour::Hex(0x8F8272));
        }
        skin.On({thigh, knee, foot}, 0.09f);
        skin.Limb({{{0.14f * s, 0.96f, -0.48f}, 0.12f, 0.17f, 0.16f},
                   {{0.205f * s, 0.78f, -0.47f}, 0.14f, 0.2f, 0.18f},
                   {{0.235f * s, 0.58f, -0.39f}, 0.12f, 0.15f, 0.15f},
                   {{0.225f * s, 0.44f, -0.37f}, 0.1f, 0.115f, 0.115f},
                   {{0.21f * s, 0.26f, -0.46f}, 0.085f, 0.085f, 0.09f, -0.04f},
                   {{0.2f * s, 0.08f, -0.52f}, 0.078f, 0.08f, 0.08f, -0.08f}},
                  leg, 8, {0, 0, 1});
        skin.On({foot}).Limb({{{0.2f * s, 0.055f, -0.62f}, 0.065f, 0.055f, 0.055f, -0.1f},
                              {{0.2f * s, 0.06f, -0.5f}, 0.09f, 0.07f, 0.06f, -0.1f},
                              {{0.2f * s, 0.045f, -0.34f}, 0.095f, 0.045f, 0.045f, -0.15f}},
                             leg, 7);
        for (int i = 0; i < 4; ++i)
        {
            const float x = 0.2f * s + 0.043f * (float(i) - 1.5f);
            skin.Spike({x, 0.04f, -0.355f}, {x, 0.012f, -0.275f}, {1, 0, 0}, 0.012f, 0.014f, claw,
                       Colour::Hex(0x8F8272));
        }
        for (int i = 0; i < 3; ++i) // fur that hangs from its cheeks
            skin.On({"Head"}).Spike({0.165f * s, 1.07f - 0.05f * float(i), 0.75f},
                                    {(0.265f - 0.04f * float(i)) * s, 1.0f - 0.07f * float(i), 0.68f}, {0, 1, 0.4f},
                                    0.065f, 0.04f, coat.side, coat.belly);
    }
    skin.On({"Tail1"}).Ball({0, 0.94f, -0.8f}, {0.06f, 0.07f, 0.06f}, coat, 6, 4);
    skin.On({"Hips", "Body", "Chest", "Neck"}, 0.12f);
    for (int i = 0; i < 6; ++i) // the hump
    {
        const float t = float(i) / 5;
        skin.Spike({0, 1.21f + 0.045f * std::sin(t * 3.1f), 0.12f + 0.36f * t},
                   {0, 1.255f + 0.03f * std::sin(t * 3.1f), -0.06f + 0.36f * t}, {1, 0, 0}, 0.14f, 0.05f, coat.back,
                   coat.back);
    }
}

void AddHorse(CreatureSkin& skin, bool isCharger)
{
    const CreatureSkin::Coat chestnut{Colour::Hex(0x6E3A20), Colour::Hex(0x94532D), Colour::Hex(0xA8663B)},
        black{Colour::Hex(0x23242B), Colour::Hex(0x34353F), Colour::Hex(0x44444E)},
        coat = isCharger ? black : chestnut, hair{Colour::Hex(0x17171C), Colour::Hex(0x212127), Colour::Hex(0x17171C)};
    const CreatureSkin::Coat hoof{Colour::Hex(0x3B332E), Colour::Hex(0x3B332E), Colour::Hex(0x2A2522)},
        white{Colour::Hex(0xD9D2C4), Colour::Hex(0xD9D2C4), Colour::Hex(0xC9C0B0)};
    const CreatureSkin::Coat blue{Colour::Hex(0x2F4A66), Colour::Hex(0x2F4A66), Colour::Hex(0x24384F)},
        red{Colour::Hex(0x7A2A2E), Colour::Hex(0x7A2A2E), Colour::Hex(0x5A1F24)},
        cloth = isCharger ? red : blue, trim{Colour::Hex(0xB8935A), Colour::Hex(0xB8935A), Colour::Hex(0x94733F)};
    const CreatureSkin::Coat leather{Colour::Hex(0x5E3B26), Colour::Hex(0x4A2E1F), Colour::Hex(0x3A2419)},
        dark{Black, Black, Black};
    const std::vector<CreatureSkin::Ring> trunk{
        {{0, 1.3f, -0.86f}, 0.08f, 0.08f, 0.1f},   {{0, 1.31f, -0.77f}, 0.22f, 0.18f, 0.2f},
        {{0, 1.31f, -0.58f}, 0.32f, 0.23f, 0.26f}, {{0, 1.3f, -0.34f}, 0.3f, 0.215f, 0.26f},
        {{0, 1.27f, -0.1f}, 0.265f, 0.2f, 0.285f}, {{0, 1.25f, 0.14f}, 0.27f, 0.235f, 0.3f},
        {{0, 1.25f, 0.34f}, 0.255f, 0.3f, 0.28f},  {{0, 1.29f, 0.5f}, 0.22f, 0.255f, 0.24f},
        {{0, 1.43f, 0.62f}, 0.155f, 0.2f, 0.215f}, {{0, 1.61f, 0.72f}, 0.118f, 0.17f, 0.165f},
        {{0, 1.8f, 0.81f}, 0.097f, 0.14f, 0.13f},  {{0, 1.97f, 0.885f}, 0.08f, 0.095f, 0.1f}};
    skin.On({"Hips", "Body", "Chest", "Neck", "Crest", "Head"}, 0.16f);
    skin.Limb(trunk, coat, 10);
    skin.On({"Head"});
    skin.Limb({{{0, 2.05f, 0.83f}, 0.055f, 0.05f, 0.06f},
               {{0, 2.04f, 0.92f}, 0.088f, 0.075f, 0.13f},
               {{0, 1.97f, 1.02f}, 0.086f, 0.072f, 0.115f},
               {{0, 1.87f, 1.14f}, 0.062f, 0.058f, 0.065f},
               {{0, 1.775f, 1.255f}, 0.055f, 0.055f, 0.05f},
               {{0, 1.725f, 1.315f}, 0.04f, 0.04f, 0.04f}},
              coat, 8);
    skin.Limb({{{0, 2.065f, 1.005f}, 0.022f, 0.012f, 0.01f},
               {{0, 1.97f, 1.1f}, 0.028f, 0.016f, 0.01f},
               {{0, 1.83f, 1.235f}, 0.018f, 0.02f, 0.01f}},
              white,
              6); // its blaze
    skin.On({"Jaw"}).Limb({{{0, 1.88f, 1.02f}, 0.055f, 0.02f, 0.05f},
                           {{0, 1.775f, 1.15f}, 0.04f, 0.015f, 0.03f},
                           {{0, 1.7f, 1.25f}, 0.034f, 0.015f, 0.025f}},
                          {coat.back, coat.back, hair.side}, 6);
    for (const float s : {-1.0f, 1.0f})
    {
        skin.On({Name("Ear", s)})
            .Spike({0.045f * s, 2.1f, 0.875f}, {0.065f * s, 2.255f, 0.885f}, {1, 0, 0.5f * s}, 0.034f, 0.02f, coat.side,
                   hair.side);
        skin.On({"Head"}).Ball({0.082f * s, 2.015f, 1.0f}, {0.014f, 0.022f, 0.024f}, dark, 6, 4);
        skin.Box({0.038f * s, 1.765f, 1.305f}, {0.02f, 0.02f, 0.02f}, Black);
        const std::string shoulder = Name("Shoulder", s), arm = Name("Arm", s), elbow = Name("Elbow", s),
                          hand = Name("Hand", s);
        skin.On({shoulder, arm, elbow, hand}, 0.06f);
        skin.Limb({{{0.13f * s, 1.32f, 0.4f}, 0.1f, 0.14f, 0.15f},
                   {{0.175f * s, 1.12f, 0.43f}, 0.1f, 0.14f, 0.16f},
                   {{0.18f * s, 0.92f, 0.37f}, 0.085f, 0.1f, 0.12f},
                   {{0.172f * s, 0.74f, 0.385f}, 0.062f, 0.068f, 0.072f},
                   {{0.165f * s, 0.6f, 0.4f}, 0.047f, 0.05f, 0.048f},
                   {{0.165f * s, 0.54f, 0.405f}, 0.052f, 0.056f, 0.05f, -0.05f},
                   {{0.163f * s, 0.46f, 0.4f}, 0.038f, 0.038f, 0.04f, -0.1f},
                   {{0.16f * s, 0.25f, 0.39f}, 0.034f, 0.034f, 0.037f, -0.12f},
                   {{0.16f * s, 0.16f, 0.395f}, 0.042f, 0.042f, 0.044f, -0.15f}},
                  coat, 7, {0, 0, 1});
        const std::string thigh = Name("Thigh", s), leg = Name("Leg", s), knee = Name("Knee", s),
                          foot = Name("Foot", s);
        skin.On({thigh, leg, knee, foot}, 0.06f);
        skin.Limb({{{0.16f * s, 1.36f, -0.56f}, 0.13f, 0.18f, 0.18f},
                   {{0.205f * s, 1.16f, -0.53f}, 0.145f, 0.2f, 0.2f},
                   {{0.205f * s, 0.97f, -0.45f}, 0.115f, 0.14f, 0.16f},
                   {{0.18f * s, 0.8f, -0.51f}, 0.068f, 0.085f, 0.095f},
                   {{0.168f * s, 0.63f, -0.615f}, 0.047f, 0.05f, 0.058f},
                   {{0.165f * s, 0.56f, -0.64f}, 0.045f, 0.05f, 0.058f, -0.05f},
                   {{0.162f * s, 0.45f, -0.625f}, 0.037f, 0.036f, 0.042f, -0.1f},
                   {{0.16f * s, 0.26f, -0.595f}, 0.034f, 0.034f, 0.038f, -0.12f},
                   {{0.16f * s, 0.17f, -0.58f}, 0.042f, 0.042f, 0.044f, -0.15f}},
                  coat, 7, {0, 0, 1});
        for (const bool front : {true, false})
        {
            const glm::vec3 fetlock = skin.At(front ? hand : foot);
            skin.On({front ? hand : foot});
            skin.Limb({{fetlock + glm::vec3(0, 0.08f, 0), 0.041f, 0.041f, 0.044f},
                       {fetlock, 0.046f, 0.046f, 0.05f},
                       {fetlock + glm::vec3(0, -0.08f, 0.03f), 0.042f, 0.042f, 0.042f}},
                      front ? white : coat, 7, {0, 0, 1});
            skin.Limb({{fetlock + glm::vec3(0, -0.075f, 0.03f), 0.046f, 0.046f, 0.046f},
                       {{fetlock.x, 0, fetlock.z + 0.05f}, 0.06f, 0.07f, 0.06f}},
                      hoof, 7, {0, 0, 1});
        }
    }
    skin.On({"Tail1", "Tail2", "Tail3"}, 0.1f);
    skin.Limb({{{0, 1.46f, -0.76f}, 0.04f, 0.04f, 0.04f},
               {{0, 1.42f, -0.87f}, 0.055f, 0.05f, 0.05f},
               {{0, 1.22f, -0.96f}, 0.085f, 0.065f, 0.07f},
               {{0, 0.95f, -0.99f}, 0.1f, 0.07f, 0.07f},
               {{0, 0.7f, -0.99f}, 0.075f, 0.055f, 0.055f},
               {{0, 0.48f, -0.97f}, 0.01f, 0.01f, 0.01f}},
              hair, 7, {0, 0.3f, 1});
    skin.On({"Neck", "Crest", "Head"}, 0.12f);
    for (int i = 0; i < 8; ++i) // the mane falls to the right
    {
        const float t = float(i) / 7;
        const glm::vec3 root(0.0f, 1.56f + 0.53f * t, 0.4f + 0.42f * t);
        skin.Spike(root, root + glm::vec3(0.17f - 0.03f * t, -0.24f + 0.04f * t, -0.02f), {0, 0.6f, 0.5f}, 0.1f, 0.05f,
                   hair.side, hair.back);
        skin.Spike(root + glm::vec3(0.01f, -0.02f, 0.03f), root + glm::vec3(-0.03f, -0.01f, -0.1f), {0, 0.6f, 0.5f},
                   0.08f, 0.035f, hair.back, hair.side);
    }
    skin.On({"Head"}).Spike({0, 2.12f, 0.9f}, {0.02f, 1.98f, 1.075f}, {1, 0, 0}, 0.045f, 0.03f, hair.side, hair.back);

    skin.On({"saddle"}); // all of it stays level with the rider
    skin.Grain = 0.025f;
    const auto over = [&](float z, float more) { // the trunk there, a little wider
        size_t i = 0;
        while (trunk[i + 1].at.z < z)
            ++i;
        const CreatureSkin::Ring &a = trunk[i], &b = trunk[i + 1];
        const float t = (z - a.at.z) / (b.at.z - a.at.z);
        return CreatureSkin::Ring{{0, std::lerp(a.at.y, b.at.y, t), z},
                                  std::lerp(a.wide, b.wide, t) + more,
                                  std::lerp(a.up, b.up, t) + more,
                                  std::lerp(a.down, b.down, t) + more};
    };
    if (isCharger)
    {
        skin.Cover({over(-0.78f, 0.03f), over(-0.58f, 0.03f), over(-0.36f, 0.02f)}, 0.54f, trim, 8);
        skin.Cover({over(-0.75f, 0.045f), over(-0.58f, 0.045f), over(-0.36f, 0.03f)}, 0.48f, cloth, 8);
    }
    skin.Cover({over(-0.36f, 0.016f), over(-0.1f, 0.018f), over(0.14f, 0.018f), over(0.22f, 0.016f)}, 0.56f, trim, 8);
    skin.Cover({over(-0.33f, 0.025f), over(-0.1f, 0.027f), over(0.14f, 0.027f), over(0.19f, 0.025f)}, 0.52f, cloth, 8);
    skin.Cover({over(-0.02f, 0.02f), over(0.05f, 0.02f)}, 0.999f, leather, 10); // the girth
    skin.Cover({over(-0.2f, 0.045f), over(-0.08f, 0.05f), over(0.06f, 0.05f), over(0.13f, 0.04f)}, 0.44f, leather, 6);
    skin.Limb({{{0, 1.5f, -0.3f}, 0.14f, 0.1f, 0.04f},
               {{0, 1.5f, -0.24f}, 0.15f, 0.1f, 0.04f},
               {{0, 1.49f, -0.14f}, 0.13f, 0.045f, 0.03f},
               {{0, 1.5f, 0.02f}, 0.1f, 0.04f, 0.03f},
               {{0, 1.52f, 0.13f}, 0.07f, 0.075f, 0.03f},
               {{0, 1.53f, 0.18f}, 0.05f, 0.085f, 0.03f}},
              leather, 8);
    for (const float s : {-1.0f, 1.0f}) // stirrups
    {
        skin.Spike({0.27f * s, 1.3f, -0.03f}, {0.335f * s, 0.97f, -0.01f}, {0, 0, 1}, 0.02f, 0.012f, leather.back,
                   leather.back);
        skin.Limb({{{0.335f * s, 0.985f, -0.06f}, 0.012f, 0.012f, 0.012f},
                   {{0.335f * s, 0.985f, 0.05f}, 0.012f, 0.012f, 0.012f}},
                  trim, 4);
        skin.Box({0.335f * s, 0.885f, -0.005f}, {0.1f, 0.018f, 0.13f}, trim.belly);
        for (const float z : {-0.06f, 0.05f})
            skin.Box({0.335f * s, 0.935f, z}, {0.02f, 0.1f, 0.014f}, trim.side);
    }
    skin.On({"Head"}); // the bridle
    skin.Limb({{{0, 1.905f, 1.1f}, 0.074f, 0.07f, 0.08f}, {{0, 1.885f, 1.125f}, 0.072f, 0.068f, 0.078f}}, leather, 8);
    skin.Limb({{{0, 2.04f, 0.9f}, 0.095f, 0.085f, 0.137f}, {{0, 2.025f, 0.925f}, 0.095f, 0.084f, 0.137f}}, leather, 8);
    skin.Grain = 0.05f;
}
