// Undead warriors, on the bones of a person.
#include "Creatures.h"
#include <cmath>

using namespace Platform;

namespace
{
const CreatureSkin::Coat Bone{Colour::Hex(0xC9BFA2), Colour::Hex(0xA89E84), Colour::Hex(0x7E7664)};
const CreatureSkin::Coat Hide{Colour::Hex(0x3C322C), Colour::Hex(0x2F2824), Colour::Hex(0x241F1E)};
const CreatureSkin::Coat Rusty{Colour::Hex(0x8A8F7E), Colour::Hex(0x6C7468), Colour::Hex(0x4C544E)};
const CreatureSkin::Coat DullBronze{Colour::Hex(0x6F7A68), Colour::Hex(0x56604F), Colour::Hex(0x3B443B)};
const CreatureSkin::Coat BrightBronze{Colour::Hex(0x9C8448), Colour::Hex(0x7C6638), Colour::Hex(0x55462C)};
const Colour Gold = Colour::Hex(0xC8A24A), Hollow = Colour::Hex(0x1A1716);

// Rings of a loft: {centre}, half width, height above and below the centre, shade (0 without it).
// Spikes: root, tip, direction of the width, half width, half thickness, colours of root and tip.
class WalkerBuilder
{
public:
    WalkerBuilder(CreatureSkin& skin, bool isKing)
        : _skin(skin), _isKing(isKing), _bronze(isKing ? BrightBronze : DullBronze),
          _cloth(Colour::Hex(isKing ? 0x4A3A66 : 0x4B4438)), _soul(Colour::Hex(isKing ? 0xC9A8FF : 0x8FE8D8))
    {
    }

    void Add()
    {
        AddSkull();
        if (_isKing)
            AddCrown();
        else
            AddHelmet();
        AddSpineAndHips();
        AddRibs();
        if (_isKing) AddBreastplate();
        for (const float side : BothSides)
        {
            AddShoulder(side);
            if (_isKing || side > 0) AddShoulderPlate(side); // only the king has both
            AddArm(side);
            AddLeg(side);
            AddRags(side);
        }
        AddCape();
        AddSword();
    }

private:
    void AddSkull()
    {
        _skin.SetBones({"Head"});
        _skin.Loft({{{0, 1.565f, 0.015f}, 0.06f, 0.065f, 0.07f},
                    {{0, 1.63f, 0.01f}, 0.082f, 0.092f, 0.095f},
                    {{0, 1.71f, 0}, 0.096f, 0.1f, 0.115f},
                    {{0, 1.78f, -0.01f}, 0.078f, 0.08f, 0.095f},
                    {{0, 1.815f, -0.015f}, 0.03f, 0.03f, 0.04f}},
                   Bone, 9, {0, 0, 1});
        // The jaw with its teeth, the nose and the eyes.
        _skin.Loft(
            {{{0, 1.56f, 0.05f}, 0.05f, 0.042f, 0.03f, -0.1f}, {{0, 1.525f, 0.055f}, 0.04f, 0.035f, 0.03f, -0.1f}},
            Bone, 7, {0, 0, 1});
        for (int i = -2; i <= 2; ++i)
            _skin.Box({0.015f * float(i), 1.562f, 0.1f - 0.003f * float(i * i)}, {0.011f, 0.022f, 0.012f},
                      Colour::Hex(0xE4DCC0));
        _skin.Spike({0, 1.64f, 0.1f}, {0, 1.605f, 0.112f}, {1, 0, 0}, 0.014f, 0.012f, Hollow, Hollow);
        for (const float side : BothSides)
        {
            _skin.Ball({0.038f * side, 1.672f, 0.083f}, {0.026f, 0.022f, 0.022f}, PlainCoat(Hollow), 7, 4);
            _skin.SetGlowing(true).Ball({0.037f * side, 1.67f, 0.102f}, {0.011f, 0.01f, 0.007f}, PlainCoat(_soul), 6,
                                        4);
            _skin.SetGlowing(false);
        }
    }

    void AddCrown() // with points of cold light
    {
        for (int i = 0; i < 9; ++i)
        {
            const float angle = float(i) / 9 * 6.2832f;
            const glm::vec3 out(std::sin(angle), 0, std::cos(angle)), across(out.z, 0, -out.x),
                root = glm::vec3(0, 1.745f, -0.005f) + out * glm::vec3(0.105f, 0, 0.118f);
            _skin.Spike(root, root + glm::vec3(0, i ? 0.11f : 0.17f, 0) + out * 0.025f, across, 0.036f, 0.014f, Gold,
                        Shade(Gold, 0.2f));
            _skin.Spike(root, root - glm::vec3(0, 0.04f, 0), across, 0.042f, 0.014f, Gold, Shade(Gold, -0.2f));
            if (i % 3 == 0)
            {
                _skin.SetGlowing(true).Ball(root + out * 0.016f + glm::vec3(0, 0.015f, 0), glm::vec3(0.013f),
                                            PlainCoat(_soul), 5, 3);
                _skin.SetGlowing(false);
            }
        }
    }

    void AddHelmet() // what is left of it
    {
        _skin.Cover({{{0, 1.7f, -0.09f}, 0.1f, 0.1f, 0.1f},
                     {{0, 1.7f, 0.0f}, 0.11f, 0.128f, 0.1f},
                     {{0, 1.7f, 0.09f}, 0.095f, 0.11f, 0.1f}},
                    0.5f, _bronze, 6);
        _skin.Box({0, 1.7f, 0.118f}, {0.02f, 0.09f, 0.014f}, _bronze.back);
    }

    void AddSpineAndHips()
    {
        _skin.SetBones({"Hips", "Waist", "Ribs", "Chest", "Neck", "Head"}, 0.05f);
        _skin.Loft({{{0, 0.93f, -0.02f}, 0.035f, 0.035f, 0.04f},
                    {{0, 1.05f, -0.035f}, 0.032f, 0.03f, 0.04f},
                    {{0, 1.17f, -0.045f}, 0.03f, 0.03f, 0.04f},
                    {{0, 1.3f, -0.06f}, 0.03f, 0.03f, 0.04f},
                    {{0, 1.47f, -0.035f}, 0.028f, 0.028f, 0.034f},
                    {{0, 1.58f, -0.01f}, 0.03f, 0.03f, 0.03f}},
                   Bone, 6, {0, 0, 1});
        _skin.SetBones({"Hips"}).Loft({{{0, 0.86f, 0}, 0.07f, 0.05f, 0.05f},
                                       {{0, 0.93f, 0}, 0.135f, 0.08f, 0.08f},
                                       {{0, 0.99f, -0.01f}, 0.125f, 0.07f, 0.07f}},
                                      Hide, 8, {0, 0, 1});
        // The belt.
        _skin.Loft({{{0, 0.975f, 0}, 0.142f, 0.095f, 0.09f}, {{0, 1.02f, 0}, 0.138f, 0.092f, 0.09f}}, _bronze, 9,
                   {0, 0, 1});
    }

    void AddRibs() // with the breastbone, and the soul between them
    {
        for (int i = 0; i < 5; ++i)
            for (const float side : BothSides)
            {
                const float y = 1.16f + 0.058f * float(i),
                            halfWidth = 0.125f + 0.014f * std::min(i, 3) - (i == 4 ? 0.02f : 0);
                _skin.SetBones({i < 2 ? "Ribs" : "Chest"});
                std::vector<CreatureSkin::Ring> rib;
                for (int k = 0; k < 5; ++k)
                {
                    const float angle = 2.9f - 0.66f * float(k);
                    rib.push_back(
                        {{std::sin(angle) * halfWidth * side, y - 0.02f * float(k), -0.005f + std::cos(angle) * 0.1f},
                         0.011f,
                         0.015f,
                         0.015f});
                }
                _skin.Loft(rib, Bone, 4);
            }
        _skin.SetBones({"Chest"}).Loft(
            {{{0, 1.17f, 0.092f}, 0.018f, 0.012f, 0.01f}, {{0, 1.36f, 0.095f}, 0.022f, 0.014f, 0.012f}}, Bone, 5,
            {0, 0, 1});
        _skin.SetGlowing(true).Ball({0, 1.27f, 0.01f}, {0.04f, 0.055f, 0.035f}, {_soul, _soul, Shade(_soul, -0.3f)}, 6,
                                    4);
        _skin.SetGlowing(false);
    }

    void AddBreastplate() // open where the light comes out
    {
        for (const float side : BothSides)
            _skin.Loft({{{0.085f * side, 1.12f, 0.03f}, 0.06f, 0.075f, 0.08f},
                        {{0.095f * side, 1.26f, 0.025f}, 0.078f, 0.098f, 0.1f},
                        {{0.1f * side, 1.4f, 0.01f}, 0.085f, 0.09f, 0.1f},
                        {{0.075f * side, 1.46f, 0}, 0.05f, 0.05f, 0.06f}},
                       _bronze, 7, {0, 0, 1});
    }

    void AddShoulder(float side)
    {
        _skin.SetSideBones(side, {"Shoulder"})
            .Loft({{{0.03f * side, 1.43f, 0.06f}, 0.014f, 0.014f, 0.014f},
                   {{0.2f * side, 1.435f, 0}, 0.018f, 0.018f, 0.018f}},
                  Bone, 5);
        // The shoulder blade.
        _skin.Loft({{{0.06f * side, 1.43f, -0.075f}, 0.03f, 0.03f, 0.05f},
                    {{0.16f * side, 1.4f, -0.07f}, 0.02f, 0.03f, 0.07f}},
                   Bone, 5);
    }

    void AddShoulderPlate(float side)
    {
        _skin.SetSideBones(side, {"Pad"})
            .Loft({{{0.215f * side, 1.33f, -0.005f}, 0.09f, 0.09f, 0.09f, -0.1f},
                   {{0.215f * side, 1.41f, -0.005f}, 0.105f, 0.1f, 0.1f},
                   {{0.2f * side, 1.475f, -0.005f}, 0.08f, 0.08f, 0.08f},
                   {{0.17f * side, 1.505f, -0.005f}, 0.025f, 0.025f, 0.025f}},
                  _bronze, 8, {0, 0, 1});
        if (_isKing)
            for (const float z : {-1.0f, 0.0f, 1.0f})
                AddShoulderSpike(side, z);
        else
            AddShoulderSpike(side, 0);
    }

    void AddShoulderSpike(float side, float z)
    {
        _skin.Spike({0.23f * side, 1.47f, 0.05f * z}, {0.31f * side, 1.58f, 0.07f * z}, {0, 0, 1}, 0.02f, 0.02f,
                    _bronze.back, Bone.back);
    }

    void AddArm(float side)
    {
        _skin.SetSideBones(side, {"Arm", "Elbow", "Hand"}, 0.03f);
        _skin.Loft({{{0.205f * side, 1.43f, -0.005f}, 0.034f, 0.034f, 0.034f},
                    {{0.212f * side, 1.37f, -0.007f}, 0.02f, 0.02f, 0.02f},
                    {{0.237f * side, 1.19f, -0.012f}, 0.018f, 0.018f, 0.018f},
                    {{0.245f * side, 1.135f, -0.015f}, 0.031f, 0.03f, 0.03f},
                    {{0.25f * side, 1.08f, -0.008f}, 0.023f, 0.02f, 0.02f},
                    {{0.264f * side, 0.9f, 0.015f}, 0.022f, 0.017f, 0.017f}},
                   Bone, 6, {0, 0, 1});
        _skin.SetSideBones(side, {"Elbow"})
            .Loft({{{0.249f * side, 1.07f, -0.006f}, 0.046f, 0.046f, 0.046f},
                   {{0.262f * side, 0.93f, 0.012f}, 0.035f, 0.035f, 0.035f}},
                  _isKing ? _bronze : Hide, 7, {0, 0, 1});
        _skin.SetSideBones(side, {"Hand"})
            .Loft({{{0.265f * side, 0.885f, 0.02f}, 0.022f, 0.03f, 0.03f},
                   {{0.268f * side, 0.82f, 0.028f}, 0.024f, 0.038f, 0.036f},
                   {{0.262f * side, 0.775f, 0.035f}, 0.018f, 0.03f, 0.028f}},
                  Bone, 6, {0, 0, 1});
        for (int i = 0; i < 3; ++i)
            _skin.SetSideBones(side, {"Fingers"})
                .Spike({0.262f * side, 0.8f, 0.005f + 0.025f * float(i)},
                       {0.235f * side, 0.735f, 0.025f + 0.025f * float(i)}, {0, 0, 1}, 0.01f, 0.01f, Bone.side,
                       Bone.back);
    }

    void AddLeg(float side)
    {
        _skin.SetSideBones(side, {"Leg", "Knee", "Foot"}, 0.03f);
        _skin.Loft({{{0.095f * side, 0.95f, 0}, 0.04f, 0.04f, 0.04f},
                    {{0.097f * side, 0.87f, 0.003f}, 0.026f, 0.026f, 0.026f},
                    {{0.104f * side, 0.58f, 0.012f}, 0.023f, 0.023f, 0.023f},
                    {{0.105f * side, 0.51f, 0.02f}, 0.04f, 0.042f, 0.036f},
                    {{0.106f * side, 0.44f, 0.01f}, 0.028f, 0.024f, 0.026f},
                    {{0.11f * side, 0.12f, -0.018f}, 0.022f, 0.022f, 0.022f}},
                   Bone, 6, {0, 0, 1});
        _skin.SetSideBones(side, {"Knee"})
            .Loft({{{0.106f * side, 0.4f, 0.005f}, 0.05f, 0.05f, 0.055f},
                   {{0.11f * side, 0.1f, -0.02f}, 0.044f, 0.046f, 0.046f}},
                  _isKing ? _bronze : Hide, 7, {0, 0, 1});
        _skin.SetSideBones(side, {"Foot"})
            .Loft({{{0.11f * side, 0.055f, -0.075f}, 0.036f, 0.04f, 0.045f},
                   {{0.112f * side, 0.055f, 0.02f}, 0.044f, 0.05f, 0.05f},
                   {{0.115f * side, 0.03f, 0.11f}, 0.045f, 0.028f, 0.03f}},
                  Hide, 6);
        _skin.SetSideBones(side, {"Toes"})
            .Loft({{{0.115f * side, 0.03f, 0.1f}, 0.045f, 0.028f, 0.03f},
                   {{0.118f * side, 0.02f, 0.19f}, 0.03f, 0.014f, 0.02f}},
                  Hide, 6);
    }

    void AddRags(float side) // over the thigh
    {
        const Colour darkCloth = Shade(_cloth, -0.35f);
        _skin.SetSideBones(side, {"Hip"});
        for (int i = 0; i < 4; ++i)
        {
            const float angle = (0.35f + 0.72f * float(i)) * side;
            const glm::vec3 out(std::sin(angle), 0, std::cos(angle)), across(out.z, 0, -out.x);
            const glm::vec3 root = glm::vec3(0, 0.985f, 0) + out * glm::vec3(0.135f, 0, 0.09f);
            const float length = 0.3f + 0.11f * float((i * 2) % 3);
            _skin.Spike(root, root + out * 0.07f - glm::vec3(0, length, 0), across, 0.068f, 0.014f, _cloth, darkCloth);
        }
    }

    void AddCape() // torn at its end
    {
        constexpr int Folds = 6, Rows = 5;
        constexpr float Top = 1.45f;
        const float bottom = _isKing ? 0.4f : 0.62f;
        const auto corner = [&](int fold, int row) {
            const float u = float(fold) / Folds * 2 - 1, v = float(row) / Rows; // -1 to 1; 0 above, 1 below
            const float torn = row == Rows ? (fold & 1 ? 0.13f : -0.03f) : 0;
            return glm::vec3(u * (0.17f + (_isKing ? 0.03f : 0.11f) * v), Top - (Top - bottom) * v + torn,
                             -0.125f - (_isKing ? 0.08f : 0.12f) * v + (fold & 1 ? 0.04f : -0.01f) * v);
        };
        _skin.SetBones({"Cape1", "Cape2", "Cape3"}, 0.1f);
        for (int i = 0; i < Folds; ++i)
            for (int k = 0; k < Rows; ++k)
                for (const bool isLining : {false, true})
                {
                    const Colour colour = Shade(_cloth, (isLining ? -0.35f : 0) - 0.07f * float(k));
                    const glm::vec3 inside(0, 1, isLining ? -2 : 2);
                    _skin.Triangle(corner(i, k), corner(i + 1, k), corner(i + 1, k + 1), colour, inside);
                    _skin.Triangle(corner(i, k), corner(i + 1, k + 1), corner(i, k + 1), colour, inside);
                }
    }

    void AddSword() // it points along +z of the hand
    {
        const glm::vec3 grip = _skin.BonePosition("WeaponR");
        const float length = _isKing ? 1.12f : 1;
        _skin.SetBones({"WeaponR"});
        const auto at = [&](float y, float z) { return grip + glm::vec3(0, y, z); };
        _skin.Loft({{at(0, -0.12f), 0.016f, 0.016f, 0.016f}, {at(0, 0.07f), 0.016f, 0.016f, 0.016f}}, Hide, 5);
        _skin.Ball(at(0, -0.135f), glm::vec3(0.026f), _bronze, 6, 4);
        _skin.Loft({{at(-0.11f, 0.075f), 0.018f, 0.022f, 0.022f}, {at(0.11f, 0.075f), 0.018f, 0.022f, 0.022f}}, _bronze,
                   5, {0, 0, 1});
        _skin.Loft({{at(0, 0.08f), 0.009f, 0.04f, 0.04f},
                    {at(0, 0.5f * length), 0.009f, 0.046f, 0.046f},
                    {at(0, 0.78f * length), 0.008f, 0.038f, 0.038f},
                    {at(0, 0.93f * length), 0.001f, 0.002f, 0.002f}},
                   Rusty, 4);
        if (!_isKing) return;
        _skin.SetGlowing(true);
        for (int i = 0; i < 4; ++i) // runes on the blade
            _skin.Box(at(0, 0.2f + 0.17f * float(i)), {0.021f, 0.014f, 0.07f}, _soul);
        _skin.SetGlowing(false);
    }

    CreatureSkin& _skin;
    const bool _isKing;
    const CreatureSkin::Coat& _bronze;
    const Colour _cloth, _soul;
};
}

void AddBarrowWalker(CreatureSkin& skin, bool isKing) { WalkerBuilder(skin, isKing).Add(); }
