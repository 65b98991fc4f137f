// Small spirits of fire and ice.
#include "Creatures.h"
#include <cmath>

using namespace Platform;

namespace
{
// Rings of a loft: {centre}, half width, height above and below the centre, shade (0 without it).
// Spikes: root, tip, direction of the width, half width, half thickness, colours of root and tip.
class SpriteBuilder
{
public:
    SpriteBuilder(CreatureSkin& skin, bool isIce)
        : _skin(skin), _isIce(isIce), _deep(Colour::Hex(isIce ? 0x3E78B8 : 0xC23A1C)),
          _middle(Colour::Hex(isIce ? 0x7CC4F0 : 0xF07A28)), _hot(Colour::Hex(isIce ? 0xDDF6FF : 0xFFE48A)),
          _coat(isIce ? CreatureSkin::Coat{Colour::Hex(0xCDEBFA), Colour::Hex(0x86C3EA), Colour::Hex(0x5B95CE)}
                      : CreatureSkin::Coat{Colour::Hex(0x4A2C28), Colour::Hex(0x3A2324), Colour::Hex(0x2A1A1E)})
    {
    }

    void Add()
    {
        _skin.SetGrain(0.09f);
        AddChestAndHead();
        for (const float side : BothSides)
        {
            AddEye(side);
            AddArm(side);
        }
        _skin.SetGlowing(!_isIce); // flames glow, ice doesn't
        AddHair();
        AddTail();
        AddSparks();
        _skin.SetGlowing(false).SetGrain(CreatureSkin::UsualGrain);
    }

private:
    void AddChestAndHead()
    {
        _skin.SetBones({"Chest"}).Loft({{{0, 0.66f, 0}, 0.06f, 0.05f, 0.05f},
                                        {{0, 0.74f, 0}, 0.1f, 0.085f, 0.08f},
                                        {{0, 0.86f, 0}, 0.15f, 0.11f, 0.1f},
                                        {{0, 0.95f, 0}, 0.1f, 0.08f, 0.08f}},
                                       _coat, 6, {0, 0, 1});
        // The heart shines through the chest.
        _skin.SetGlowing(true).Spike({0, 0.88f, 0.085f}, {0, 0.73f, 0.1f}, {1, 0, 0}, 0.055f, 0.035f, _hot, _middle);
        _skin.Spike({0, 0.875f, 0.085f}, {0, 0.93f, 0.09f}, {1, 0, 0}, 0.055f, 0.03f, _hot, _middle).SetGlowing(false);
        _skin.SetBones({"Head"}).Loft({{{0, 0.97f, 0.01f}, 0.07f, 0.08f, 0.06f},
                                       {{0, 1.05f, 0.02f}, 0.135f, 0.125f, 0.12f},
                                       {{0, 1.15f, 0.01f}, 0.13f, 0.115f, 0.12f},
                                       {{0, 1.23f, 0}, 0.06f, 0.05f, 0.06f}},
                                      _coat, 7, {0, 0, 1});
    }

    void AddEye(float side)
    {
        _skin.SetBones({"Head"})
            .SetGlowing(true)
            .Spike({0.025f * side, 1.08f, 0.135f}, {0.095f * side, 1.12f, 0.115f}, {0, 1, 0}, 0.026f, 0.02f, _hot, _hot)
            .SetGlowing(false);
    }

    void AddArm(float side)
    {
        _skin.SetSideBones(side, {"Arm", "Elbow", "Hand"}, 0.05f);
        _skin.Loft({{{0.11f * side, 0.92f, 0}, 0.05f, 0.05f, 0.05f},
                    {{0.21f * side, 0.86f, 0.015f}, 0.042f, 0.042f, 0.042f},
                    {{0.29f * side, 0.8f, 0.03f}, 0.045f, 0.045f, 0.045f},
                    {{0.35f * side, 0.67f, 0.12f}, 0.06f, 0.06f, 0.06f}},
                   _coat, 6, {0, 0, 1});
        const std::string bone = OnSide("Hand", side);
        const glm::vec3 hand = _skin.BonePosition(bone);
        _skin.SetBones({bone}).SetGlowing(!_isIce);
        for (int i = 0; i < 4; ++i) // fingers of fire or ice
        {
            const float angle = float(i) * 1.571f + 0.5f;
            const glm::vec3 out(std::sin(angle) * 0.045f, std::cos(angle) * 0.045f, 0);
            _skin.Spike(hand + out * 0.6f, hand + out + glm::vec3(0.025f * side, -0.1f, 0.11f), {1, 0, 0}, 0.028f,
                        0.028f, _middle, _hot);
        }
        _skin.SetGlowing(false);
    }

    void AddHair() // flames, or a crown of ice
    {
        for (int i = 0; i < 13; ++i)
        {
            const bool isInner = i < 5; // on top of the head; the others are around it
            const float angle = float(i) * 2.39996f, radius = isInner ? 0.045f : 0.105f; // golden angle
            const glm::vec3 root(std::sin(angle) * radius, isInner ? 1.2f : 1.13f, std::cos(angle) * radius - 0.02f);
            if (root.z > 0.06f && !isInner) continue; // not over the face
            const float height = (isInner ? 0.28f : 0.2f) + 0.1f * RandomShare(float(i));
            const glm::vec3 tip = root + glm::vec3(std::sin(angle) * 0.07f, height, std::cos(angle) * 0.05f - 0.06f);
            _skin.SetBones({isInner ? "Crown" : "Head"})
                .Spike(root, tip, {std::cos(angle), 0, -std::sin(angle)}, 0.06f, 0.045f, isInner ? _middle : _deep,
                       _hot);
        }
    }

    void AddTail() // instead of legs, with a skirt of flames
    {
        _skin.SetBones({"Body", "Tail1", "Tail2", "Tail3"}, 0.08f);
        const CreatureSkin::Coat flame{_middle, _middle, _deep};
        _skin.Loft({{{0, 0.74f, 0}, 0.085f, 0.075f, 0.075f},
                    {{0, 0.64f, -0.02f}, 0.12f, 0.105f, 0.105f},
                    {{0, 0.5f, -0.05f}, 0.09f, 0.08f, 0.08f},
                    {{0, 0.34f, -0.03f}, 0.045f, 0.045f, 0.045f},
                    {{0, 0.14f, 0.03f}, 0.002f, 0.002f, 0.002f}},
                   _isIce ? _coat : flame, 6, {0, 0, 1});
        for (int i = 0; i < 8; ++i)
        {
            const float angle = float(i) * 0.785f;
            const glm::vec3 out(std::sin(angle), 0, std::cos(angle));
            _skin.Spike(glm::vec3(0, 0.68f, -0.01f) + out * 0.09f,
                        glm::vec3(0, 0.42f + 0.07f * RandomShare(float(i)), -0.04f) + out * 0.19f, {out.z, 0, -out.x},
                        0.06f, 0.03f, i & 1 ? _deep : _middle, i & 1 ? _middle : _hot);
        }
    }

    void AddSparks() // which float around it
    {
        for (int i = 1; i <= 3; ++i)
        {
            const std::string bone = "Spark" + std::to_string(i);
            const glm::vec3 at = _skin.BonePosition(bone);
            _skin.SetBones({bone})
                .Spike(at, at + glm::vec3(0, 0.07f, 0), {1, 0, 0}, 0.026f, 0.026f, _middle, _hot)
                .Spike(at, at - glm::vec3(0, 0.05f, 0), {1, 0, 0}, 0.026f, 0.026f, _middle, _hot);
        }
    }

    CreatureSkin& _skin;
    const bool _isIce;
    const Colour _deep, _middle, _hot; // of flames and crystals, from the root to the tip
    const CreatureSkin::Coat _coat;
};
}

void AddSprite(CreatureSkin& skin, bool isIce) { SpriteBuilder(skin, isIce).Add(); }
