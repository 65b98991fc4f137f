// Wolves and dogs.
#include "Creatures.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
// Rings of a loft: {centre}, half width, height above and below the centre, shade (0 without it).
// Spikes: root, tip, direction of the width, half width, half thickness, colours of root and tip.
class WolfBuilder
{
public:
    WolfBuilder(CreatureSkin& skin, const WolfColours& wolf)
        : _skin(skin), _wolf(wolf), _coat(wolf.coat),
          _legCoat{_coat.side, _coat.side, Mix(_coat.side, _coat.belly, 0.4f)},
          _furDepth(wolf.isTame ? 0 : 0.018f + 0.02f * wolf.mane)
    {
    }

    void Add()
    {
        AddTrunk();
        AddHead();
        for (const float side : BothSides)
        {
            AddEar(side);
            AddCheek(side);
            AddFrontLeg(side);
            AddHindLeg(side);
        }
        AddTail();
        if (!_wolf.isTame) AddLongHair();
    }

private:
    void AddTrunk()
    {
        _skin.SetBones({"Hips", "Body", "Chest", "Neck", "Head"}, 0.12f);
        _skin.Loft({{{0, 0.775f, -0.5f}, 0.05f, 0.05f, 0.06f},
                    {{0, 0.775f, -0.44f}, 0.12f, 0.095f, 0.13f},
                    {{0, 0.785f, -0.32f}, 0.16f, 0.11f, 0.15f},
                    {{0, 0.795f, -0.16f}, 0.15f, 0.11f, 0.14f},
                    {{0, 0.785f, 0.0f}, 0.165f, 0.125f, 0.185f},
                    {{0, 0.775f, 0.16f}, 0.185f + _furDepth, 0.155f + _furDepth, 0.225f + _furDepth},
                    {{0, 0.79f, 0.3f}, 0.18f + _furDepth, 0.175f + _furDepth, 0.22f + _furDepth},
                    {{0, 0.86f, 0.42f}, 0.165f + _furDepth * 1.5f, 0.165f + _furDepth, 0.19f + _furDepth * 1.5f},
                    {{0, 0.95f, 0.5f}, 0.145f + _furDepth * 1.5f, 0.145f + _furDepth, 0.15f + _furDepth * 1.5f},
                    {{0, 1.03f, 0.56f}, 0.11f, 0.105f, 0.11f}},
                   _coat, 8);
    }

    void AddHead()
    {
        _skin.SetBones({"Head"});
        _skin.Loft({{{0, 1.055f, 0.5f}, 0.075f, 0.06f, 0.06f},
                    {{0, 1.075f, 0.56f}, 0.125f, 0.1f, 0.095f},
                    {{0, 1.07f, 0.645f}, 0.12f, 0.092f, 0.085f},
                    {{0, 1.05f, 0.72f}, 0.085f, 0.06f, 0.066f},
                    {{0, 1.022f, 0.78f}, 0.06f, 0.045f, 0.044f},
                    {{0, 1.005f, 0.865f}, 0.048f, 0.042f, 0.034f},
                    {{0, 0.998f, 0.915f}, 0.033f, 0.028f, 0.026f}},
                   _coat, 8);
        _skin.Ball({0, 1.018f, 0.918f}, {0.031f, 0.024f, 0.026f}, PlainCoat(AlmostBlack), 6, 4);
        _skin.SetBones({"Jaw"}).Loft({{{0, 0.982f, 0.63f}, 0.07f, 0.022f, 0.035f},
                                      {{0, 0.966f, 0.76f}, 0.043f, 0.014f, 0.027f},
                                      {{0, 0.965f, 0.88f}, 0.026f, 0.01f, 0.016f}},
                                     {Colour::Hex(0x6E3A3C), _coat.belly, _coat.belly}, 6);
    }

    void AddEar(float side)
    {
        _skin.SetSideBones(side, {"Ear"});
        if (_wolf.isTame) // hangs over
        {
            _skin.Spike({0.085f * side, 1.14f, 0.585f}, {0.15f * side, 1.19f, 0.585f}, {0, 0, 1}, 0.045f, 0.02f,
                        _coat.back, _coat.back);
            _skin.Spike({0.115f * side, 1.18f, 0.59f}, {0.165f * side, 1.06f, 0.62f}, {0, 0.2f, 1}, 0.045f, 0.015f,
                        _coat.back, Shade(_coat.back, -0.3f));
        }
        else
        {
            _skin.Spike({0.07f * side, 1.135f, 0.575f}, {0.1f * side, 1.275f, 0.56f}, {1, 0, 0.3f * side}, 0.055f,
                        0.022f, _coat.back, Shade(_coat.back, -0.3f));
            _skin.Spike({0.071f * side, 1.145f, 0.59f}, {0.096f * side, 1.235f, 0.575f}, {1, 0, 0.3f * side}, 0.032f,
                        0.012f, Shade(_coat.belly, -0.35f), _coat.belly);
        }
    }

    void AddCheek(float side)
    {
        _skin.SetBones({"Head"});
        if (!_wolf.isTame)
            for (int i = 0; i < 3; ++i) // long fur
                _skin.Spike({0.09f * side, 1.06f - 0.035f * float(i), 0.6f - 0.012f * float(i)},
                            {(0.2f - 0.028f * float(i)) * side, 1.01f - 0.06f * float(i), 0.52f}, {0, 1, 0.4f}, 0.05f,
                            0.03f, _coat.side, _coat.belly);
        // The brow and the eye.
        _skin.Spike({0.06f * side, 1.095f, 0.75f}, {0.108f * side, 1.13f, 0.655f}, {0, 1, 0}, 0.018f, 0.025f,
                    _coat.back, _coat.back);
        _skin.SetGlowing(!_wolf.isTame).Box({0.076f * side, 1.078f, 0.706f}, {0.026f, 0.022f, 0.028f}, _wolf.eyes);
        _skin.SetGlowing(false);
    }

    void AddFrontLeg(float side)
    {
        _skin.SetSideBones(side, {"Arm", "Elbow", "Hand"}, 0.05f);
        _skin.Loft({{{0.1f * side, 0.78f, 0.27f}, 0.055f, 0.08f, 0.08f},
                    {{0.13f * side, 0.66f, 0.27f}, 0.072f, 0.1f, 0.11f},
                    {{0.138f * side, 0.5f, 0.19f}, 0.056f, 0.06f, 0.07f},
                    {{0.133f * side, 0.36f, 0.205f}, 0.044f, 0.045f, 0.05f, -0.05f},
                    {{0.127f * side, 0.18f, 0.25f}, 0.038f, 0.037f, 0.04f, -0.1f},
                    {{0.125f * side, 0.05f, 0.265f}, 0.036f, 0.035f, 0.036f, -0.12f}},
                   _legCoat, 7, {0, 0, 1});
        _skin.SetSideBones(side, {"Hand"});
        _skin.Loft({{{0.125f * side, 0.04f, 0.22f}, 0.038f, 0.035f, 0.04f, -0.1f},
                    {{0.125f * side, 0.042f, 0.285f}, 0.056f, 0.042f, 0.042f, -0.1f},
                    {{0.125f * side, 0.03f, 0.365f}, 0.04f, 0.022f, 0.03f, -0.2f}},
                   _legCoat, 6);
    }

    void AddHindLeg(float side)
    {
        _skin.SetSideBones(side, {"Leg", "Knee", "Foot"}, 0.05f);
        _skin.Loft({{{0.085f * side, 0.82f, -0.35f}, 0.055f, 0.09f, 0.09f},
                    {{0.118f * side, 0.7f, -0.34f}, 0.082f, 0.14f, 0.12f},
                    {{0.138f * side, 0.53f, -0.235f}, 0.068f, 0.08f, 0.1f},
                    {{0.132f * side, 0.41f, -0.305f}, 0.05f, 0.055f, 0.055f, -0.05f},
                    {{0.127f * side, 0.265f, -0.44f}, 0.037f, 0.032f, 0.044f, -0.08f},
                    {{0.125f * side, 0.13f, -0.43f}, 0.034f, 0.032f, 0.034f, -0.1f},
                    {{0.125f * side, 0.05f, -0.425f}, 0.034f, 0.034f, 0.036f, -0.12f}},
                   _legCoat, 7, {0, 0, 1});
        _skin.SetSideBones(side, {"Foot"});
        _skin.Loft({{{0.125f * side, 0.04f, -0.47f}, 0.038f, 0.035f, 0.04f, -0.1f},
                    {{0.125f * side, 0.042f, -0.405f}, 0.053f, 0.042f, 0.042f, -0.1f},
                    {{0.125f * side, 0.03f, -0.33f}, 0.038f, 0.022f, 0.03f, -0.2f}},
                   _legCoat, 6);
    }

    void AddTail()
    {
        const Colour upperSide = Mix(_coat.side, _coat.back, 0.5f);
        const float thickness = _wolf.isTame ? 0.5f : 1.15f;
        _skin.SetBones({"Tail1", "Tail2", "Tail3"}, 0.08f);
        _skin.Loft({{{0, 0.815f, -0.44f}, 0.035f, 0.035f, 0.035f},
                    {{0, 0.775f, -0.54f}, 0.052f * thickness, 0.045f * thickness, 0.05f * thickness},
                    {{0, 0.69f, -0.65f}, 0.075f * thickness, 0.07f * thickness, 0.08f * thickness},
                    {{0, 0.56f, -0.77f}, 0.068f * thickness, 0.06f * thickness, 0.072f * thickness, -0.1f},
                    {{0, 0.4f, -0.86f}, 0.012f, 0.012f, 0.012f, -0.35f}},
                   {upperSide, _coat.side, _coat.belly}, 6);
    }

    // Adds hair over the withers, at the sides of the neck and on the breast.
    void AddLongHair()
    {
        _skin.SetBones({"Body", "Chest", "Neck"}, 0.1f);
        for (int i = 0; i < 5; ++i)
        {
            const float t = float(i) / 4, length = 0.16f + 0.1f * _wolf.mane;
            const glm::vec3 root(0, 0.925f + _furDepth + 0.15f * t * t, 0.2f + 0.27f * t);
            _skin.Spike(root, root + glm::normalize(glm::vec3(0, 0.12f - 0.5f * t + 0.2f * _wolf.mane, -1)) * length,
                        {1, 0, 0}, 0.1f + 0.02f * _wolf.mane, 0.035f, _coat.back, _coat.back);
            for (const float side : BothSides)
            {
                const glm::vec3 flank((0.13f + _furDepth) * side, 0.78f + 0.2f * t, 0.36f + 0.13f * t);
                _skin.Spike(flank, flank + glm::normalize(glm::vec3(0.42f * side, -0.75f, -0.6f)) * length,
                            {0, 0.4f, 1}, 0.07f + 0.03f * _wolf.mane, 0.03f, _coat.side,
                            Mix(_coat.side, _coat.belly, 0.6f));
            }
        }
        for (int i = 0; i < 3; ++i) // on the breast
            _skin.Spike({0.07f * float(i - 1), 0.83f, 0.52f},
                        {0.08f * float(i - 1), 0.62f - 0.05f * _wolf.mane, 0.5f - 0.02f * std::abs(float(i - 1))},
                        {1, 0, 0}, 0.07f, 0.05f, _coat.side, _coat.belly);
    }

    CreatureSkin& _skin;
    const WolfColours& _wolf;
    const CreatureSkin::Coat& _coat;
    const CreatureSkin::Coat _legCoat;
    const float _furDepth; // thicker fur around the neck
};
}

void AddWolf(CreatureSkin& skin, const WolfColours& wolf) { WolfBuilder(skin, wolf).Add(); }
