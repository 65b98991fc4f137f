// Undead warriors, on the bones of a person.
#include "Creatures.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

void AddBarrowWalker(CreatureSkin& skin, bool isKing)
{
    const CreatureSkin::Coat bone{Colour::Hex(0xC9BFA2), Colour::Hex(0xA89E84), Colour::Hex(0x7E7664)},
        old{Colour::Hex(0x8A8F7E), Colour::Hex(0x6C7468), Colour::Hex(0x4C544E)};
    const CreatureSkin::Coat bronze =
        isKing ? CreatureSkin::Coat{Colour::Hex(0x9C8448), Colour::Hex(0x7C6638), Colour::Hex(0x55462C)}
               : CreatureSkin::Coat{Colour::Hex(0x6F7A68), Colour::Hex(0x56604F), Colour::Hex(0x3B443B)};
    const CreatureSkin::Coat hide{Colour::Hex(0x3C322C), Colour::Hex(0x2F2824), Colour::Hex(0x241F1E)};
    const Colour cloth = Colour::Hex(isKing ? 0x4A3A66 : 0x4B4438), rag = Shade(cloth, -0.35f),
                 soul = Colour::Hex(isKing ? 0xC9A8FF : 0x8FE8D8), gold = Colour::Hex(0xC8A24A);
    skin.On({"Head"}); // a skull
    skin.Limb({{{0, 1.565f, 0.015f}, 0.06f, 0.065f, 0.07f},
               {{0, 1.63f, 0.01f}, 0.082f, 0.092f, 0.095f},
               {{0, 1.71f, 0}, 0.096f, 0.1f, 0.115f},
               {{0, 1.78f, -0.01f}, 0.078f, 0.08f, 0.095f},
               {{0, 1.815f, -0.015f}, 0.03f, 0.03f, 0.04f}},
              bone, 9, {0, 0, 1});
    // Its jaw
    skin.Limb({{{0, 1.56f, 0.05f}, 0.05f, 0.042f, 0.03f, -0.1f}, {{0, 1.525f, 0.055f}, 0.04f, 0.035f, 0.03f, -0.1f}},
              bone, 7, {0, 0, 1});
    for (int i = -2; i <= 2; ++i)
        skin.Box({0.015f * float(i), 1.562f, 0.1f - 0.003f * float(i * i)}, {0.011f, 0.022f, 0.012f},
                 Colour::Hex(0xE4DCC0));
    skin.Spike({0, 1.64f, 0.1f}, {0, 1.605f, 0.112f}, {1, 0, 0}, 0.014f, 0.012f, Colour::Hex(0x1A1716),
               Colour::Hex(0x1A1716));
    for (const float s : {-1.0f, 1.0f})
    {
        skin.Ball({0.038f * s, 1.672f, 0.083f}, {0.026f, 0.022f, 0.022f},
                  {Colour::Hex(0x1A1716), Colour::Hex(0x1A1716), Colour::Hex(0x1A1716)}, 7, 4);
        skin.Of(CreatureSkin::Glow)
            .Ball({0.037f * s, 1.67f, 0.102f}, {0.011f, 0.01f, 0.007f}, {soul, soul, soul}, 6, 4);
        skin.Of(CreatureSkin::Alive);
    }
    if (isKing) // a golden crown with points of cold light
        for (int i = 0; i < 9; ++i)
        {
            const float turn = float(i) / 9 * 6.2832f;
            const glm::vec3 out(std::sin(turn), 0, std::cos(turn)), side(out.z, 0, -out.x),
                root = glm::vec3(0, 1.745f, -0.005f) + out * glm::vec3(0.105f, 0, 0.118f);
            skin.Spike(root, root + glm::vec3(0, i ? 0.11f : 0.17f, 0) + out * 0.025f, side, 0.036f, 0.014f, gold,
                       Shade(gold, 0.2f));
            skin.Spike(root, root - glm::vec3(0, 0.04f, 0), side, 0.042f, 0.014f, gold, Shade(gold, -0.2f));
            if (i % 3 == 0)
            {
                skin.Of(CreatureSkin::Glow)
                    .Ball(root + out * 0.016f + glm::vec3(0, 0.015f, 0), glm::vec3(0.013f), {soul, soul, soul}, 5, 3);
                skin.Of(CreatureSkin::Alive);
            }
        }
    else // the rest of a helmet
    {
        skin.Cover({{{0, 1.7f, -0.09f}, 0.1f, 0.1f, 0.1f},
                    {{0, 1.7f, 0.0f}, 0.11f, 0.128f, 0.1f},
                    {{0, 1.7f, 0.09f}, 0.095f, 0.11f, 0.1f}},
                   0.5f, bronze, 6);
        skin.Box({0, 1.7f, 0.118f}, {0.02f, 0.09f, 0.014f}, bronze.back);
    }
    skin.On({"Hips", "Waist", "Ribs", "Chest", "Neck", "Head"}, 0.05f); // the spine
    skin.Limb({{{0, 0.93f, -0.02f}, 0.035f, 0.035f, 0.04f},
               {{0, 1.05f, -0.035f}, 0.032f, 0.03f, 0.04f},
               {{0, 1.17f, -0.045f}, 0.03f, 0.03f, 0.04f},
               {{0, 1.3f, -0.06f}, 0.03f, 0.03f, 0.04f},
               {{0, 1.47f, -0.035f}, 0.028f, 0.028f, 0.034f},
               {{0, 1.58f, -0.01f}, 0.03f, 0.03f, 0.03f}},
              bone, 6, {0, 0, 1});
    skin.On({"Hips"}).Limb({{{0, 0.86f, 0}, 0.07f, 0.05f, 0.05f},
                            {{0, 0.93f, 0}, 0.135f, 0.08f, 0.08f},
                            {{0, 0.99f, -0.01f}, 0.125f, 0.07f, 0.07f}},
                           hide, 8, {0, 0, 1});
    // The belt
    skin.Limb({{{0, 0.975f, 0}, 0.142f, 0.095f, 0.09f}, {{0, 1.02f, 0}, 0.138f, 0.092f, 0.09f}}, bronze, 9, {0, 0, 1});
    for (int i = 0; i < 5; ++i) // ribs
        for (const float s : {-1.0f, 1.0f})
        {
            const float y = 1.16f + 0.058f * float(i), wide = 0.125f + 0.014f * std::min(i, 3) - (i == 4 ? 0.02f : 0);
            skin.On({i < 2 ? "Ribs" : "Chest"});
            std::vector<CreatureSkin::Ring> rib;
            for (int k = 0; k < 5; ++k)
            {
                const float turn = 2.9f - 0.66f * float(k);
                rib.push_back({{std::sin(turn) * wide * s, y - 0.02f * float(k), -0.005f + std::cos(turn) * 0.1f},
                               0.011f,
                               0.015f,
                               0.015f});
            }
            skin.Limb(rib, bone, 4);
        }
    skin.On({"Chest"}).Limb({{{0, 1.17f, 0.092f}, 0.018f, 0.012f, 0.01f}, {{0, 1.36f, 0.095f}, 0.022f, 0.014f, 0.012f}},
                            bone, 5, {0, 0, 1});
    // Its soul
    skin.Of(CreatureSkin::Glow)
        .Ball({0, 1.27f, 0.01f}, {0.04f, 0.055f, 0.035f}, {soul, soul, Shade(soul, -0.3f)}, 6, 4);
    skin.Of(CreatureSkin::Light).Haze({0, 1.27f, 0.01f}, 0.24f, Colour(soul.r, soul.g, soul.b, 110));
    skin.Of(CreatureSkin::Alive);
    if (isKing) // a breastplate, open where the light comes out
        for (const float s : {-1.0f, 1.0f})
            skin.Limb({{{0.085f * s, 1.12f, 0.03f}, 0.06f, 0.075f, 0.08f},
                       {{0.095f * s, 1.26f, 0.025f}, 0.078f, 0.098f, 0.1f},
                       {{0.1f * s, 1.4f, 0.01f}, 0.085f, 0.09f, 0.1f},
                       {{0.075f * s, 1.46f, 0}, 0.05f, 0.05f, 0.06f}},
                      bronze, 7, {0, 0, 1});
    for (const float s : {-1.0f, 1.0f})
    {
        const std::string shoulder = Name("Shoulder", s), arm = Name("Arm", s), elbow = Name("Elbow", s),
                          hand = Name("Hand", s), leg = Name("Leg", s), knee = Name("Knee", s), foot = Name("Foot", s);
        skin.On({shoulder})
            .Limb(
                {{{0.03f * s, 1.43f, 0.06f}, 0.014f, 0.014f, 0.014f}, {{0.2f * s, 1.435f, 0}, 0.018f, 0.018f, 0.018f}},
                bone, 5);
        // The shoulder blade.
        skin.Limb(
            {{{0.06f * s, 1.43f, -0.075f}, 0.03f, 0.03f, 0.05f}, {{0.16f * s, 1.4f, -0.07f}, 0.02f, 0.03f, 0.07f}},
            bone, 5);
        if (isKing || s > 0) // only the king has both shoulder plates
        {
            skin.On({Name("Pad", s)})
                .Limb({{{0.215f * s, 1.33f, -0.005f}, 0.09f, 0.09f, 0.09f, -0.1f},
                       {{0.215f * s, 1.41f, -0.005f}, 0.105f, 0.1f, 0.1f},
                       {{0.2f * s, 1.475f, -0.005f}, 0.08f, 0.08f, 0.08f},
                       {{0.17f * s, 1.505f, -0.005f}, 0.025f, 0.025f, 0.025f}},
                      bronze, 8, {0, 0, 1});
            for (int i = 0; i < (isKing ? 3 : 1); ++i)
                skin.Spike({0.23f * s, 1.47f, 0.05f * float(i - 1) * (isKing ? 1 : 0)},
                           {0.31f * s, 1.58f, 0.07f * float(i - 1) * (isKing ? 1 : 0)}, {0, 0, 1}, 0.02f, 0.02f,
                           bronze.back, bone.back);
        }
        skin.On({arm, elbow, hand}, 0.03f);
        skin.Limb({{{0.205f * s, 1.43f, -0.005f}, 0.034f, 0.034f, 0.034f},
                   {{0.212f * s, 1.37f, -0.007f}, 0.02f, 0.02f, 0.02f},
                   {{0.237f * s, 1.19f, -0.012f}, 0.018f, 0.018f, 0.018f},
                   {{0.245f * s, 1.135f, -0.015f}, 0.031f, 0.03f, 0.03f},
                   {{0.25f * s, 1.08f, -0.008f}, 0.023f, 0.02f, 0.02f},
                   {{0.264f * s, 0.9f, 0.015f}, 0.022f, 0.017f, 0.017f}},
                  bone, 6, {0, 0, 1});
        skin.On({elbow}).Limb({{{0.249f * s, 1.07f, -0.006f}, 0.046f, 0.046f, 0.046f},
                               {{0.262f * s, 0.93f, 0.012f}, 0.035f, 0.035f, 0.035f}},
                              isKing ? bronze : hide, 7, {0, 0, 1});
        skin.On({hand}).Limb({{{0.265f * s, 0.885f, 0.02f}, 0.022f, 0.03f, 0.03f},
                              {{0.268f * s, 0.82f, 0.028f}, 0.024f, 0.038f, 0.036f},
                              {{0.262f * s, 0.775f, 0.035f}, 0.018f, 0.03f, 0.028f}},
                             bone, 6, {0, 0, 1});
        for (int i = 0; i < 3; ++i)
            skin.On({Name("Fingers", s)})
                .Spike({0.262f * s, 0.8f, 0.005f + 0.025f * float(i)}, {0.235f * s, 0.735f, 0.025f + 0.025f * float(i)},
                       {0, 0, 1}, 0.01f, 0.01f, bone.side, bone.back);
        skin.On({leg, knee, foot}, 0.03f);
        skin.Limb({{{0.095f * s, 0.95f, 0}, 0.04f, 0.04f, 0.04f},
                   {{0.097f * s, 0.87f, 0.003f}, 0.026f, 0.026f, 0.026f},
                   {{0.104f * s, 0.58f, 0.012f}, 0.023f, 0.023f, 0.023f},
                   {{0.105f * s, 0.51f, 0.02f}, 0.04f, 0.042f, 0.036f},
                   {{0.106f * s, 0.44f, 0.01f}, 0.028f, 0.024f, 0.026f},
                   {{0.11f * s, 0.12f, -0.018f}, 0.022f, 0.022f, 0.022f}},
                  bone, 6, {0, 0, 1});
        skin.On({knee}).Limb(
            {{{0.106f * s, 0.4f, 0.005f}, 0.05f, 0.05f, 0.055f}, {{0.11f * s, 0.1f, -0.02f}, 0.044f, 0.046f, 0.046f}},
            isKing ? bronze : hide, 7, {0, 0, 1});
        skin.On({foot}).Limb({{{0.11f * s, 0.055f, -0.075f}, 0.036f, 0.04f, 0.045f},
                              {{0.112f * s, 0.055f, 0.02f}, 0.044f, 0.05f, 0.05f},
                              {{0.115f * s, 0.03f, 0.11f}, 0.045f, 0.028f, 0.03f}},
                             hide, 6);
        skin.On({Name("Toes", s)})
            .Limb({{{0.115f * s, 0.03f, 0.1f}, 0.045f, 0.028f, 0.03f},
                   {{0.118f * s, 0.02f, 0.19f}, 0.03f, 0.014f, 0.02f}},
                  hide, 6);
        for (int i = 0; i < 4; ++i) // rags that hang over the thighs
        {
            const float turn = (0.35f + 0.72f * float(i)) * s;
            const glm::vec3 out(std::sin(turn), 0, std::cos(turn)), side(out.z, 0, -out.x),
                root = glm::vec3(0, 0.985f, 0) + out * glm::vec3(0.135f, 0, 0.09f);
            skin.On({Name("Hip", s)})
                .Spike(root, root + out * 0.07f - glm::vec3(0, 0.3f + 0.11f * float((i * 2) % 3), 0), side, 0.068f,
                       0.014f, cloth, rag);
        }
    }
    skin.On({"Cape1", "Cape2", "Cape3"}, 0.1f); // torn at its end
    const float end = isKing ? 0.4f : 0.62f;
    constexpr int Folds = 6, Rows = 5;
    const auto at = [&](int i, int k) {
        const float u = float(i) / Folds * 2 - 1, v = float(k) / Rows, torn = k == Rows ? (i & 1 ? 0.13f : -0.03f) : 0;
        return glm::vec3(u * (0.17f + (isKing ? 0.03f : 0.11f) * v), 1.45f - (1.45f - end) * v + torn,
                         -0.125f - (isKing ? 0.08f : 0.12f) * v + (i & 1 ? 0.04f : -0.01f) * v);
    };
    for (int i = 0; i < Folds; ++i)
        for (int k = 0; k < Rows; ++k)
            for (const float inside : {2.0f, -2.0f})
            {
                const Colour colour = Shade(cloth, (inside < 0 ? -0.35f : 0) - 0.07f * float(k));
                const glm::vec3 away(0, 1, inside);
                skin.Triangle(at(i, k), at(i + 1, k), at(i + 1, k + 1), colour, away);
                skin.Triangle(at(i, k), at(i + 1, k + 1), at(i, k + 1), colour, away);
            }
    const glm::vec3 grip = skin.At("WeaponR"); // its sword points along +z of the hand
    const float longer = isKing ? 1.12f : 1;
    skin.On({"WeaponR"})
        .Limb({{grip - glm::vec3(0, 0, 0.12f), 0.016f, 0.016f, 0.016f},
               {grip + glm::vec3(0, 0, 0.07f), 0.016f, 0.016f, 0.016f}},
              hide, 5);
    skin.Ball(grip - glm::vec3(0, 0, 0.135f), glm::vec3(0.026f), bronze, 6, 4);
    skin.Limb({{grip + glm::vec3(0, -0.11f, 0.075f), 0.018f, 0.022f, 0.022f},
               {grip + glm::vec3(0, 0.11f, 0.075f), 0.018f, 0.022f, 0.022f}},
              bronze, 5, {0, 0, 1});
    skin.Limb({{grip + glm::vec3(0, 0, 0.08f), 0.009f, 0.04f, 0.04f},
               {grip + glm::vec3(0, 0, 0.5f * longer), 0.009f, 0.046f, 0.046f},
               {grip + glm::vec3(0, 0, 0.78f * longer), 0.008f, 0.038f, 0.038f},
               {grip + glm::vec3(0, 0, 0.93f * longer), 0.001f, 0.002f, 0.002f}},
              old, 4);
    if (isKing)
        for (int i = 0; i < 4; ++i)
        {
            skin.Of(CreatureSkin::Glow)
                .Box(grip + glm::vec3(0, 0, 0.2f + 0.17f * float(i)), {0.021f, 0.014f, 0.07f}, soul);
            skin.Of(CreatureSkin::Alive);
        }
}
