// Creatures that creep, float or fly.
#include "Creatures.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
const Colour Black = Colour::Hex(0x1B191C);
CreatureSkin::Coat Plain(uint32_t rgb) { return {Colour::Hex(rgb), Colour::Hex(rgb), Colour::Hex(rgb)}; }
float Chance(float n)
{
    const float s = std::sin(n * 127.1f) * 43758.5453f;
    return s - std::floor(s);
}
}

void AddSpider(CreatureSkin& skin)
{
    const CreatureSkin::Coat shell{Colour::Hex(0x2F3A30), Colour::Hex(0x465246), Colour::Hex(0x5B6450)},
        leg{Colour::Hex(0x39452F), Colour::Hex(0x4C5A40), Colour::Hex(0x3A4434)};
    const Colour moss = Colour::Hex(0x8FA05A), poison = Colour::Hex(0xB7F26A);
    skin.On({"Chest"}).Limb({{{0, 0.52f, -0.1f}, 0.09f, 0.07f, 0.07f},
                             {{0, 0.53f, 0.02f}, 0.18f, 0.12f, 0.11f},
                             {{0, 0.54f, 0.17f}, 0.2f, 0.13f, 0.11f},
                             {{0, 0.53f, 0.29f}, 0.14f, 0.1f, 0.09f}},
                            shell, 8);
    skin.On({"Head"}).Limb({{{0, 0.54f, 0.24f}, 0.12f, 0.1f, 0.08f},
                            {{0, 0.55f, 0.34f}, 0.12f, 0.1f, 0.08f},
                            {{0, 0.52f, 0.41f}, 0.075f, 0.055f, 0.05f}},
                           shell, 8);
    skin.Of(CreatureSkin::Glow);
    for (const float s : {-1.0f, 1.0f})
    {
        skin.Ball({0.035f * s, 0.595f, 0.4f}, {0.024f, 0.024f, 0.02f}, {poison, poison, poison}, 6, 4);
        skin.Ball({0.08f * s, 0.615f, 0.36f}, {0.017f, 0.017f, 0.015f}, {poison, poison, poison}, 5, 4);
        skin.Ball({0.072f * s, 0.56f, 0.395f}, {0.013f, 0.013f, 0.012f}, {poison, poison, poison}, 5, 4);
    }
    skin.Of(CreatureSkin::Alive);
    skin.On({"Back"}); // its hind part, with the sign of the marsh
    skin.Limb({{{0, 0.56f, -0.06f}, 0.05f, 0.05f, 0.05f},
               {{0, 0.62f, -0.16f}, 0.2f, 0.17f, 0.15f},
               {{0, 0.66f, -0.34f}, 0.3f, 0.26f, 0.23f},
               {{0, 0.66f, -0.54f}, 0.28f, 0.24f, 0.22f},
               {{0, 0.62f, -0.7f}, 0.16f, 0.14f, 0.14f},
               {{0, 0.58f, -0.8f}, 0.03f, 0.03f, 0.03f}},
              shell, 9);
    for (int i = 0; i < 4; ++i) // pale marks, one behind the other
    {
        const float z = -0.22f - 0.13f * float(i), y = 0.855f + 0.07f * std::sin(float(i) * 1.05f + 0.1f),
                    wide = 0.075f - 0.012f * float(i);
        skin.Spike({0, y - 0.015f, z}, {0, y - 0.01f, z - 0.14f}, {1, 0, 0}, wide, 0.025f, moss, Shade(moss, -0.2f));
    }
    for (int i = 0; i < 16; ++i) // bristles
    {
        const float turn = float(i) * 2.4f, z = -0.25f - 0.4f * Chance(float(i));
        const glm::vec3 out(std::sin(turn), std::abs(std::cos(turn)), 0),
            root = glm::vec3(0, 0.66f, z) + out * glm::vec3(0.27f, 0.23f, 0);
        skin.Spike(root, root + out * 0.07f + glm::vec3(0, 0, -0.07f), {0, 0, 1}, 0.02f, 0.02f, shell.back, moss);
    }
    for (const float s : {-1.0f, 1.0f})
    {
        skin.On({Name("Fang", s)})
            .Limb({{{0.05f * s, 0.49f, 0.37f}, 0.034f, 0.034f, 0.034f},
                   {{0.06f * s, 0.42f, 0.43f}, 0.03f, 0.03f, 0.03f},
                   {{0.045f * s, 0.33f, 0.42f}, 0.004f, 0.004f, 0.004f}},
                  Plain(0x241F1C), 5, {0, 0, 1});
        for (int i = 1; i <= 4; ++i)
        {
            const std::string n = std::to_string(i), thigh = Name(("Leg" + n).c_str(), s),
                              knee = Name(("Knee" + n).c_str(), s), foot = Name(("Foot" + n).c_str(), s);
            const glm::vec3 a = skin.At(thigh), b = skin.At(knee), c = skin.At(foot),
                            out = glm::normalize((c - a) * glm::vec3(1, 0, 1)),
                            tip = glm::vec3(c.x, 0, c.z) + out * 0.045f;
            skin.On({thigh, knee, foot}, 0.04f);
            skin.Limb({{a - out * 0.03f, 0.05f, 0.05f, 0.05f},
                       {glm::mix(a, b, 0.35f) + glm::vec3(0, 0.03f, 0), 0.058f, 0.058f, 0.055f},
                       {glm::mix(a, b, 0.93f), 0.04f, 0.04f, 0.04f, -0.1f},
                       {glm::mix(b, c, 0.06f), 0.043f, 0.043f, 0.043f, 0.12f},
                       {glm::mix(b, c, 0.4f), 0.04f, 0.04f, 0.04f},
                       {glm::mix(b, c, 0.96f), 0.022f, 0.022f, 0.022f, -0.12f}},
                      leg, 6, glm::vec3(0, 0.3f, 0) - out);
            skin.On({foot}).Spike(c + glm::vec3(0, 0.02f, 0), tip, {-out.z, 0, out.x}, 0.022f, 0.022f,
                                  Shade(leg.side, -0.3f), Black);
            skin.On({knee});
            for (const float t : {0.12f, 0.3f, 0.5f})
                skin.Spike(glm::mix(b, c, t) + out * 0.03f, glm::mix(b, c, t + 0.08f) + out * 0.095f, {0, 1, 0}, 0.016f,
                           0.012f, leg.back, moss);
        }
    }
}

void AddThornbush(CreatureSkin& skin)
{
    const CreatureSkin::Coat bark{Colour::Hex(0x5E4B38), Colour::Hex(0x4F3E30), Colour::Hex(0x3B2E26)};
    const Colour thorn = Colour::Hex(0xC9B48A), leaf = Colour::Hex(0x4E6E3A), pale = Colour::Hex(0x86A152),
                 flower = Colour::Hex(0xB8455A);
    skin.On({"Hips", "Chest", "Head"}, 0.12f);
    skin.Limb({{{0, 0.4f, 0}, 0.16f, 0.14f, 0.14f, -0.2f},
               {{0, 0.52f, 0}, 0.23f, 0.2f, 0.18f},
               {{0.01f, 0.72f, 0.01f}, 0.2f, 0.19f, 0.17f},
               {{-0.01f, 0.92f, 0.02f}, 0.23f, 0.21f, 0.19f},
               {{0, 1.1f, 0.01f}, 0.21f, 0.2f, 0.19f},
               {{0, 1.28f, 0}, 0.14f, 0.13f, 0.13f},
               {{0, 1.4f, -0.02f}, 0.05f, 0.05f, 0.05f}},
              bark, 8, {0, 0, 1});
    skin.On({"Head"}); // a face that the bark has grown into
    for (const float s : {-1.0f, 1.0f})
    {
        skin.Of(CreatureSkin::Glow)
            .Spike({0.05f * s, 1.09f, 0.2f}, {0.125f * s, 1.14f, 0.17f}, {0, 1, 0}, 0.026f, 0.02f,
                   Colour::Hex(0xFFD36B), Colour::Hex(0xE88A3A));
        skin.Of(CreatureSkin::Alive)
            .Spike({0.03f * s, 1.125f, 0.215f}, {0.17f * s, 1.205f, 0.14f}, {0, 1, 0}, 0.035f, 0.035f, bark.belly,
                   bark.side);
    }
    skin.Spike({0, 1.08f, 0.2f}, {0.01f, 0.99f, 0.27f}, {1, 0, 0}, 0.035f, 0.03f, bark.side, bark.back);
    // Its throat
    skin.On({"Chest"}).Limb({{{0, 0.945f, 0.1f}, 0.11f, 0.12f, 0.02f}, {{0, 0.925f, 0.1f}, 0.1f, 0.115f, 0.02f}},
                            Plain(0x1E1512), 7, {0, 0, 1});
    skin.On({"Jaw"}).Limb({{{0, 0.92f, 0.1f}, 0.12f, 0.135f, 0.03f},
                           {{0, 0.86f, 0.1f}, 0.125f, 0.14f, 0.03f},
                           {{0, 0.8f, 0.1f}, 0.07f, 0.1f, 0.03f}},
                          bark, 7, {0, 0, 1});
    for (int i = -2; i <= 2; ++i)
        skin.Spike({0.042f * float(i), 0.915f, 0.225f - 0.02f * std::abs(float(i))},
                   {0.042f * float(i), 0.965f, 0.225f - 0.02f * std::abs(float(i))}, {1, 0, 0}, 0.015f, 0.014f, thorn,
                   thorn);
    for (const float s : {-1.0f, 1.0f})
    {
        const std::string arm = Name("Arm", s), elbow = Name("Elbow", s), hand = Name("Hand", s),
                          twig = Name("Twig", s), leg = Name("Leg", s), knee = Name("Knee", s), foot = Name("Foot", s);
        skin.On({arm, elbow, hand, twig}, 0.1f);
        skin.Limb({{{0.14f * s, 1.0f, 0.02f}, 0.075f, 0.075f, 0.075f},
                   {{0.32f * s, 1.1f, 0.06f}, 0.065f, 0.065f, 0.065f},
                   {{0.52f * s, 1.15f, 0.12f}, 0.055f, 0.055f, 0.055f},
                   {{0.65f * s, 1.04f, 0.2f}, 0.046f, 0.046f, 0.046f},
                   {{0.73f * s, 0.88f, 0.3f}, 0.04f, 0.04f, 0.04f},
                   {{0.78f * s, 0.62f, 0.42f}, 0.028f, 0.028f, 0.028f},
                   {{0.74f * s, 0.36f, 0.5f}, 0.004f, 0.004f, 0.004f}},
                  bark, 6);
        const glm::vec3 way[] = {{0.24f * s, 1.05f, 0.04f},
                                 {0.52f * s, 1.15f, 0.12f},
                                 {0.73f * s, 0.88f, 0.3f},
                                 {0.78f * s, 0.62f, 0.42f},
                                 {0.75f * s, 0.4f, 0.49f}};
        for (int i = 0; i < 14; ++i)
        {
            const float t = float(i) / 14 * 4, f = t - std::floor(t), turn = float(i) * 2.2f;
            const glm::vec3 at = glm::mix(way[int(t)], way[int(t) + 1], f),
                            out =
                                glm::normalize(glm::vec3(0.4f * std::sin(turn), std::cos(turn), 0.8f * std::sin(turn)));
            skin.Spike(at, at + out * 0.13f, {0.7f, 0.3f, 0.2f}, 0.018f, 0.018f, bark.side, thorn);
            if (i % 3 == 1)
                skin.Spike(at - out * 0.03f, at - out * 0.16f + glm::vec3(0, 0.02f, 0), {0.5f, 0, 0.8f}, 0.05f, 0.012f,
                           leaf, pale);
        }
        skin.On({leg, knee, foot}, 0.06f);
        skin.Limb({{{0.1f * s, 0.52f, 0}, 0.1f, 0.1f, 0.1f},
                   {{0.2f * s, 0.42f, 0.03f}, 0.09f, 0.09f, 0.09f},
                   {{0.28f * s, 0.33f, 0.06f}, 0.082f, 0.082f, 0.082f},
                   {{0.265f * s, 0.2f, 0.03f}, 0.078f, 0.078f, 0.078f},
                   {{0.24f * s, 0.07f, 0}, 0.1f, 0.1f, 0.1f, -0.1f}},
                  bark, 7, {0, 0, 1});
        skin.On({foot});
        for (int i = 0; i < 6; ++i) // roots for toes
        {
            const float turn = float(i) * 1.05f + 0.3f;
            const glm::vec3 out(std::sin(turn), 0, std::cos(turn));
            skin.Spike(glm::vec3(0.24f * s, 0.08f, 0) + out * 0.05f,
                       glm::vec3(0.24f * s, 0.006f, 0) + out * (0.19f + 0.05f * Chance(turn)), {out.z, 0, -out.x},
                       0.042f, 0.045f, bark.side, bark.back);
        }
    }
    for (int i = 0; i < 90; ++i) // leaves and boughs: a mane of hedge
    {
        const float turn = float(i) * 2.39996f, up = 0.85f * Chance(float(i) + 0.3f);
        const glm::vec3 out = glm::normalize(glm::vec3(std::sin(turn), up * 1.1f, std::cos(turn) * 0.9f - 0.45f));
        if (out.z > 0.25f && out.y < 0.7f) continue; // the face stays free
        const glm::vec3 root = glm::vec3(0, 1.06f + 0.2f * up, -0.02f) + out * 0.15f,
                        tip = root + out * (0.22f + 0.16f * Chance(float(i)));
        skin.On({up > 0.6f ? "Crown" : "Head"});
        if (i % 5 == 0)
        {
            skin.Spike(root, tip + out * 0.07f, {out.z, 0, -out.x}, 0.026f, 0.026f, bark.side, thorn);
            if (i % 10 == 0)
                skin.Ball(root + out * 0.3f, {0.045f, 0.04f, 0.045f}, {flower, flower, Shade(flower, -0.2f)}, 6, 4);
        }
        else
            skin.Spike(root, tip, {out.z, 0.2f, -out.x}, 0.1f, 0.045f, Shade(leaf, -0.25f),
                       Mix(leaf, pale, Chance(float(i) + 7)));
    }
    skin.On({"Chest", "Hips"}, 0.1f);
    for (int i = 0; i < 18; ++i) // more of it on the back
    {
        const float turn = 3.14f + (Chance(float(i) + 40) - 0.5f) * 3.2f, y = 0.5f + 0.55f * Chance(float(i) + 80);
        const glm::vec3 out(std::sin(turn), 0.25f, std::cos(turn)), root = glm::vec3(0, y, 0) + out * 0.15f;
        skin.Spike(root, root + out * 0.24f, {out.z, 0.4f, -out.x}, 0.08f, 0.04f, Shade(leaf, -0.3f),
                   Mix(leaf, pale, Chance(float(i) + 9)));
    }
}

void AddSprite(CreatureSkin& skin, bool isIce)
{
    const Colour deep = Colour::Hex(isIce ? 0x3E78B8 : 0xC23A1C), mid = Colour::Hex(isIce ? 0x7CC4F0 : 0xF07A28),
                 hot = Colour::Hex(isIce ? 0xDDF6FF : 0xFFE48A);
    const CreatureSkin::Coat body =
        isIce ? CreatureSkin::Coat{Colour::Hex(0xCDEBFA), Colour::Hex(0x86C3EA), Colour::Hex(0x5B95CE)}
              : CreatureSkin::Coat{Colour::Hex(0x4A2C28), Colour::Hex(0x3A2324), Colour::Hex(0x2A1A1E)};
    const CreatureSkin::Matter soul = isIce ? CreatureSkin::Alive : CreatureSkin::Glow;
    skin.Grain = 0.09f;
    skin.On({"Chest"}).Limb({{{0, 0.66f, 0}, 0.06f, 0.05f, 0.05f},
                             {{0, 0.74f, 0}, 0.1f, 0.085f, 0.08f},
                             {{0, 0.86f, 0}, 0.15f, 0.11f, 0.1f},
                             {{0, 0.95f, 0}, 0.1f, 0.08f, 0.08f}},
                            body, 6, {0, 0, 1});
    // The heart shines through.
    skin.Of(CreatureSkin::Glow).Spike({0, 0.88f, 0.085f}, {0, 0.73f, 0.1f}, {1, 0, 0}, 0.055f, 0.035f, hot, mid);
    skin.Spike({0, 0.875f, 0.085f}, {0, 0.93f, 0.09f}, {1, 0, 0}, 0.055f, 0.03f, hot, mid).Of(CreatureSkin::Alive);
    skin.On({"Head"}).Limb({{{0, 0.97f, 0.01f}, 0.07f, 0.08f, 0.06f},
                            {{0, 1.05f, 0.02f}, 0.135f, 0.125f, 0.12f},
                            {{0, 1.15f, 0.01f}, 0.13f, 0.115f, 0.12f},
                            {{0, 1.23f, 0}, 0.06f, 0.05f, 0.06f}},
                           body, 7, {0, 0, 1});
    for (const float s : {-1.0f, 1.0f})
    {
        skin.On({"Head"})
            .Of(CreatureSkin::Glow)
            .Spike({0.025f * s, 1.08f, 0.135f}, {0.095f * s, 1.12f, 0.115f}, {0, 1, 0}, 0.026f, 0.02f, hot, hot)
            .Of(CreatureSkin::Alive);
        const std::string arm = Name("Arm", s), elbow = Name("Elbow", s), hand = Name("Hand", s);
        skin.On({arm, elbow, hand}, 0.05f);
        skin.Limb({{{0.11f * s, 0.92f, 0}, 0.05f, 0.05f, 0.05f},
                   {{0.21f * s, 0.86f, 0.015f}, 0.042f, 0.042f, 0.042f},
                   {{0.29f * s, 0.8f, 0.03f}, 0.045f, 0.045f, 0.045f},
                   {{0.35f * s, 0.67f, 0.12f}, 0.06f, 0.06f, 0.06f}},
                  body, 6, {0, 0, 1});
        skin.On({hand}).Of(soul);
        for (int i = 0; i < 4; ++i) // fingers of fire or ice
        {
            const float turn = float(i) * 1.571f + 0.5f;
            const glm::vec3 root = skin.At(hand), out(std::sin(turn) * 0.045f, std::cos(turn) * 0.045f, 0);
            skin.Spike(root + out * 0.6f, root + out + glm::vec3(0.025f * s, -0.1f, 0.11f), {1, 0, 0}, 0.028f, 0.028f,
                       mid, hot);
        }
        skin.Of(CreatureSkin::Alive);
    }
    skin.Of(soul);
    for (int i = 0; i < 13; ++i) // hair: flames, or a crown of ice
    {
        const float turn = float(i) * 2.39996f, out = i < 5 ? 0.045f : 0.105f;
        const glm::vec3 root(std::sin(turn) * out, (i < 5 ? 1.2f : 1.13f), std::cos(turn) * out - 0.02f);
        if (root.z > 0.06f && i >= 5) continue;
        const float high = (i < 5 ? 0.28f : 0.2f) + 0.1f * Chance(float(i));
        skin.On({i < 5 ? "Crown" : "Head"})
            .Spike(root, root + glm::vec3(std::sin(turn) * 0.07f, high, std::cos(turn) * 0.05f - 0.06f),
                   {std::cos(turn), 0, -std::sin(turn)}, 0.06f, 0.045f, i < 5 ? mid : deep, hot);
    }
    skin.On({"Body", "Tail1", "Tail2", "Tail3"}, 0.08f);
    const CreatureSkin::Coat flame = isIce ? body : CreatureSkin::Coat{mid, mid, deep};
    skin.Limb({{{0, 0.74f, 0}, 0.085f, 0.075f, 0.075f},
               {{0, 0.64f, -0.02f}, 0.12f, 0.105f, 0.105f},
               {{0, 0.5f, -0.05f}, 0.09f, 0.08f, 0.08f},
               {{0, 0.34f, -0.03f}, 0.045f, 0.045f, 0.045f},
               {{0, 0.14f, 0.03f}, 0.002f, 0.002f, 0.002f}},
              flame, 6, {0, 0, 1});
    for (int i = 0; i < 8; ++i) // a skirt of tongues
    {
        const float turn = float(i) * 0.785f;
        const glm::vec3 out(std::sin(turn), 0, std::cos(turn));
        skin.Spike(glm::vec3(0, 0.68f, -0.01f) + out * 0.09f,
                   glm::vec3(0, 0.42f + 0.07f * Chance(float(i)), -0.04f) + out * 0.19f, {out.z, 0, -out.x}, 0.06f,
                   0.03f, i & 1 ? deep : mid, i & 1 ? mid : hot);
    }
    for (int i = 1; i <= 3; ++i)
    {
        const std::string bone = "Spark" + std::to_string(i);
        const glm::vec3 at = skin.At(bone);
        skin.On({bone})
            .Spike(at, at + glm::vec3(0, 0.07f, 0), {1, 0, 0}, 0.026f, 0.026f, mid, hot)
            .Spike(at, at - glm::vec3(0, 0.05f, 0), {1, 0, 0}, 0.026f, 0.026f, mid, hot);
    }
    skin.Of(CreatureSkin::Light).On({"Chest"}).Haze({0, 0.86f, 0}, 0.55f, Colour(mid.r, mid.g, mid.b, isIce ? 50 : 85));
    skin.Of(CreatureSkin::Alive).Grain = 0.05f;
}

void AddRaven(CreatureSkin& skin)
{
    const CreatureSkin::Coat coat{Colour::Hex(0x2C3145), Colour::Hex(0x23273A), Colour::Hex(0x343A52)},
        beak{Colour::Hex(0x4A4A52), Colour::Hex(0x3A3A42), Colour::Hex(0x2E2E36)};
    const Colour feather = Colour::Hex(0x2A2F48), sheen = Colour::Hex(0x373C5C);
    skin.On({"Body", "Chest", "Neck", "Head"}, 0.04f);
    skin.Limb({{{0, 0.225f, -0.15f}, 0.02f, 0.015f, 0.02f},
               {{0, 0.235f, -0.1f}, 0.055f, 0.045f, 0.045f},
               {{0, 0.245f, -0.02f}, 0.082f, 0.07f, 0.07f},
               {{0, 0.255f, 0.05f}, 0.085f, 0.075f, 0.075f},
               {{0, 0.295f, 0.105f}, 0.066f, 0.06f, 0.06f},
               {{0, 0.345f, 0.125f}, 0.052f, 0.05f, 0.05f}},
              coat, 8);
    skin.On({"Head"}).Limb({{{0, 0.365f, 0.085f}, 0.04f, 0.035f, 0.035f},
                            {{0, 0.385f, 0.125f}, 0.06f, 0.052f, 0.05f},
                            {{0, 0.385f, 0.165f}, 0.052f, 0.045f, 0.04f},
                            {{0, 0.38f, 0.19f}, 0.03f, 0.026f, 0.02f}},
                           coat, 8);
    skin.Limb({{{0, 0.383f, 0.18f}, 0.026f, 0.022f, 0.01f},
               {{0, 0.38f, 0.23f}, 0.018f, 0.017f, 0.008f},
               {{0, 0.366f, 0.272f}, 0.003f, 0.003f, 0.003f}},
              beak, 6);
    skin.On({"Jaw"}).Limb({{{0, 0.368f, 0.18f}, 0.022f, 0.006f, 0.012f},
                           {{0, 0.364f, 0.225f}, 0.014f, 0.005f, 0.008f},
                           {{0, 0.362f, 0.255f}, 0.003f, 0.003f, 0.003f}},
                          beak, 6);
    skin.On({"Head"});
    for (const float s : {-1.0f, 1.0f})
    {
        // Young ones have pale eyes.
        skin.Ball({0.046f * s, 0.395f, 0.165f}, {0.01f, 0.014f, 0.013f}, Plain(0xD8DEE8), 6, 4);
        skin.Box({0.055f * s, 0.395f, 0.168f}, {0.004f, 0.013f, 0.012f}, Black);
    }
    for (int i = 0; i < 3; ++i) // a tuft that won't lie down
        skin.Spike({0.012f * float(i - 1), 0.425f, 0.12f},
                   {0.022f * float(i - 1), 0.47f + 0.012f * float(i & 1), 0.085f}, {1, 0, 0}, 0.013f, 0.01f, feather,
                   sheen);
    for (int i = 0; i < 3; ++i) // the beard of its throat
        skin.On({"Neck"}).Spike({0.025f * float(i - 1), 0.33f, 0.165f}, {0.026f * float(i - 1), 0.285f, 0.172f},
                                {1, 0, 0}, 0.018f, 0.012f, feather, sheen);
    skin.On({"Tail1"});
    for (int i = -2; i <= 2; ++i)
    {
        const float x = float(i);
        skin.Blade({{0.008f * x - 0.012f, 0.232f, -0.11f},
                    {0.008f * x + 0.012f, 0.232f, -0.11f},
                    {0.024f * x + 0.02f, 0.2f, -0.27f + 0.012f * std::abs(x)},
                    {0.025f * x, 0.197f, -0.3f + 0.012f * std::abs(x)},
                    {0.024f * x - 0.02f, 0.2f, -0.27f + 0.012f * std::abs(x)}},
                   {0, 0.004f, 0}, i & 1 ? feather : sheen);
    }
    for (const float s : {-1.0f, 1.0f})
    {
        const std::string wing = Name("Wing", s), elbow = Name("Elbow", s), hand = Name("Hand", s),
                          leg = Name("Leg", s), knee = Name("Knee", s), foot = Name("Foot", s);
        skin.On({wing, elbow, hand}, 0.03f);
        skin.Limb({{{0.045f * s, 0.29f, 0.055f}, 0.024f, 0.024f, 0.024f},
                   {{0.14f * s, 0.293f, 0.045f}, 0.022f, 0.02f, 0.018f},
                   {{0.22f * s, 0.293f, 0.035f}, 0.018f, 0.017f, 0.014f},
                   {{0.4f * s, 0.291f, 0.065f}, 0.013f, 0.012f, 0.01f},
                   {{0.47f * s, 0.29f, 0.05f}, 0.004f, 0.004f, 0.004f}},
                  coat, 6);
        const auto quill = [&](const std::string& bone, glm::vec3 root, glm::vec3 tip, float wide, Colour colour) {
            const glm::vec3 way = tip - root, side = glm::normalize(glm::vec3(way.z, 0, -way.x)) * wide;
            skin.On({bone}).Blade(
                {root - side * 0.8f, root + side * 0.8f, root + way * 0.8f + side, tip, root + way * 0.8f - side},
                {0, 0.004f, 0}, colour);
        };
        for (int i = 0; i < 3; ++i)
            quill(wing, {(0.07f + 0.055f * float(i)) * s, 0.288f - 0.002f * float(i), 0.05f},
                  {(0.075f + 0.06f * float(i)) * s, 0.282f, -0.11f}, 0.034f, i & 1 ? feather : sheen);
        for (int i = 0; i < 4; ++i)
            quill(elbow, {(0.235f + 0.045f * float(i)) * s, 0.286f - 0.002f * float(i), 0.04f + 0.006f * float(i)},
                  {(0.25f + 0.06f * float(i)) * s, 0.28f, -0.13f + 0.008f * float(i)}, 0.032f, i & 1 ? sheen : feather);
        for (int i = 0; i < 5; ++i)
        {
            const float turn = 0.35f + 0.26f * float(i), far = 0.22f - 0.012f * float(i);
            quill(hand, {(0.4f + 0.012f * float(i)) * s, 0.284f - 0.002f * float(i), 0.05f},
                  {(0.41f + std::sin(turn) * far) * s, 0.278f, 0.05f - std::cos(turn) * far}, 0.024f,
                  i & 1 ? sheen : feather);
        }
        skin.On({leg, knee, foot}, 0.015f);
        skin.Limb({{{0.04f * s, 0.21f, 0}, 0.03f, 0.035f, 0.035f},
                   {{0.046f * s, 0.15f, -0.02f}, 0.024f, 0.026f, 0.026f},
                   {{0.048f * s, 0.1f, -0.042f}, 0.01f, 0.01f, 0.01f},
                   {{0.05f * s, 0.02f, 0.01f}, 0.008f, 0.008f, 0.008f}},
                  {feather, feather, beak.side}, 5, {0, 0, 1});
        skin.On({foot});
        for (const float turn : {-0.5f, 0.0f, 0.5f, 3.14f})
            skin.Spike({0.05f * s, 0.013f, 0.015f},
                       {0.05f * s + std::sin(turn) * 0.05f, 0.003f,
                        0.015f + std::cos(turn) * (std::abs(turn) > 1 ? 0.035f : 0.055f)},
                       {std::cos(turn), 0, -std::sin(turn)}, 0.008f, 0.008f, beak.side, Black);
    }
}

void AddStarStone(CreatureSkin& skin, Colour glow)
{
    const CreatureSkin::Coat rock{Colour::Hex(0x5C6070), Colour::Hex(0x474A5A), Colour::Hex(0x34364A)};
    const Colour bright = Shade(glow, 0.55f), deep = Shade(glow, -0.25f);
    skin.Grain = 0.1f;
    skin.On({"Core"}).Of(CreatureSkin::Glow).Ball({0, 1.15f, 0}, {0.36f, 0.56f, 0.36f}, {bright, glow, deep}, 8, 6);
    skin.Of(CreatureSkin::Alive);
    for (int i = 0; i < 10; ++i) // pieces of its crust, with light in the cracks between them
    {
        const std::string bone = "Piece" + std::to_string(i + 1);
        const glm::vec3 at = skin.At(bone), out = glm::normalize((at - glm::vec3(0, 1.15f, 0)) * glm::vec3(2, 1, 2)),
                        side = glm::normalize(
                            glm::cross(out, std::abs(out.y) > 0.9f ? glm::vec3(1, 0, 0) : glm::vec3(0, 1, 0)));
        const glm::vec3 other = glm::cross(side, out);
        skin.On({bone});
        constexpr int Sides = 6;
        glm::vec3 low[Sides], high[Sides];
        for (int k = 0; k < Sides; ++k)
        {
            const float turn = (float(k) + 0.35f * (Chance(float(i * 7 + k)) - 0.5f)) / Sides * 6.2832f,
                        far = 0.25f + 0.08f * Chance(float(i * 5 + k) + 0.5f);
            const glm::vec3 way = side * std::cos(turn) * far + other * std::sin(turn) * far * 1.15f;
            low[k] = at + way * 0.93f - out * 0.13f;
            high[k] = at + way * 0.72f + out * (0.07f + 0.07f * Chance(float(i * 3 + k)));
        }
        const glm::vec3 peak = at + out * (0.2f + 0.2f * Chance(float(i))) + glm::vec3(0, 0.08f, 0),
                        inside = at - out * 0.1f;
        for (int k = 0; k < Sides; ++k)
        {
            const int n = (k + 1) % Sides;
            const Colour face = Shade(k & 1 ? rock.back : rock.side, 0.16f * (Chance(float(i * 11 + k)) - 0.5f));
            skin.Triangle(low[k], low[n], high[n], Mix(face, deep, 0.25f), inside);
            skin.Triangle(low[k], high[n], high[k], Mix(face, deep, 0.12f), inside);
            skin.Triangle(high[k], high[n], peak, face, inside);
            skin.Triangle(low[k], low[n], at - out * 0.15f, Mix(rock.belly, glow, 0.4f), at + out);
        }
    }
    for (int i = 1; i <= 4; ++i)
    {
        const std::string bone = "Crumb" + std::to_string(i);
        skin.On({bone}).Ball(skin.At(bone), {0.06f + 0.012f * float(i), 0.08f, 0.06f}, rock, 5, 3);
        skin.Of(CreatureSkin::Glow)
            .Ball(skin.At(bone) + glm::vec3(0, 0.05f, 0), {0.03f, 0.045f, 0.03f}, {bright, glow, glow}, 4, 3);
        skin.Of(CreatureSkin::Alive);
    }
    skin.Of(CreatureSkin::Light).On({"Core"}).Haze({0, 1.15f, 0}, 1.25f, Colour(glow.r, glow.g, glow.b, 90));
    skin.Of(CreatureSkin::Alive).Grain = 0.05f;
}
