// Horses, with a saddle and a bridle.
#include "Creatures.h"
#include <cmath>

using namespace Platform;

namespace
{
const CreatureSkin::Coat Chestnut{Colour::Hex(0x6E3A20), Colour::Hex(0x94532D), Colour::Hex(0xA8663B)};
const CreatureSkin::Coat Black{Colour::Hex(0x23242B), Colour::Hex(0x34353F), Colour::Hex(0x44444E)};
const CreatureSkin::Coat Hair{Colour::Hex(0x17171C), Colour::Hex(0x212127), Colour::Hex(0x17171C)};
const CreatureSkin::Coat Hoof{Colour::Hex(0x3B332E), Colour::Hex(0x3B332E), Colour::Hex(0x2A2522)};
const CreatureSkin::Coat White{Colour::Hex(0xD9D2C4), Colour::Hex(0xD9D2C4), Colour::Hex(0xC9C0B0)};
const CreatureSkin::Coat BlueCloth{Colour::Hex(0x2F4A66), Colour::Hex(0x2F4A66), Colour::Hex(0x24384F)};
const CreatureSkin::Coat RedCloth{Colour::Hex(0x7A2A2E), Colour::Hex(0x7A2A2E), Colour::Hex(0x5A1F24)};
const CreatureSkin::Coat Trim{Colour::Hex(0xB8935A), Colour::Hex(0xB8935A), Colour::Hex(0x94733F)};
const CreatureSkin::Coat Leather{Colour::Hex(0x5E3B26), Colour::Hex(0x4A2E1F), Colour::Hex(0x3A2419)};

// Rings of a loft: {centre}, half width, height above and below the centre, shade (0 without it).
// Spikes: root, tip, direction of the width, half width, half thickness, colours of root and tip.
const std::vector<CreatureSkin::Ring> Trunk{
    {{0, 1.3f, -0.86f}, 0.08f, 0.08f, 0.1f},   {{0, 1.31f, -0.77f}, 0.22f, 0.18f, 0.2f},
    {{0, 1.31f, -0.58f}, 0.32f, 0.23f, 0.26f}, {{0, 1.3f, -0.34f}, 0.3f, 0.215f, 0.26f},
    {{0, 1.27f, -0.1f}, 0.265f, 0.2f, 0.285f}, {{0, 1.25f, 0.14f}, 0.27f, 0.235f, 0.3f},
    {{0, 1.25f, 0.34f}, 0.255f, 0.3f, 0.28f},  {{0, 1.29f, 0.5f}, 0.22f, 0.255f, 0.24f},
    {{0, 1.43f, 0.62f}, 0.155f, 0.2f, 0.215f}, {{0, 1.61f, 0.72f}, 0.118f, 0.17f, 0.165f},
    {{0, 1.8f, 0.81f}, 0.097f, 0.14f, 0.13f},  {{0, 1.97f, 0.885f}, 0.08f, 0.095f, 0.1f}};

// Returns a ring around the trunk at that position, a little outside of it.
CreatureSkin::Ring Around(float z, float outset)
{
    size_t i = 0;
    while (Trunk[i + 1].centre.z < z)
        ++i;
    const CreatureSkin::Ring &a = Trunk[i], &b = Trunk[i + 1];
    const float t = (z - a.centre.z) / (b.centre.z - a.centre.z);
    return {.centre = {0, std::lerp(a.centre.y, b.centre.y, t), z},
            .halfWidth = std::lerp(a.halfWidth, b.halfWidth, t) + outset,
            .up = std::lerp(a.up, b.up, t) + outset,
            .down = std::lerp(a.down, b.down, t) + outset};
}

class HorseBuilder
{
public:
    HorseBuilder(CreatureSkin& skin, bool isCharger)
        : _skin(skin), _isCharger(isCharger), _coat(isCharger ? Black : Chestnut),
          _cloth(isCharger ? RedCloth : BlueCloth)
    {
    }

    void Add()
    {
        AddTrunkAndHead();
        for (const float side : BothSides)
        {
            AddFace(side);
            AddFrontLeg(side);
            AddHindLeg(side);
            AddHoof(OnSide("Hand", side), White);
            AddHoof(OnSide("Foot", side), _coat);
        }
        AddTail();
        AddMane();
        _skin.SetGrain(CreatureSkin::UsualGrain / 2);
        AddSaddle();
        for (const float side : BothSides)
            AddStirrup(side);
        AddBridle();
        _skin.SetGrain(CreatureSkin::UsualGrain);
    }

private:
    void AddTrunkAndHead()
    {
        _skin.SetBones({"Hips", "Body", "Chest", "Neck", "Crest", "Head"}, 0.16f);
        _skin.Loft(Trunk, _coat, 10);
        _skin.SetBones({"Head"});
        _skin.Loft({{{0, 2.05f, 0.83f}, 0.055f, 0.05f, 0.06f},
                    {{0, 2.04f, 0.92f}, 0.088f, 0.075f, 0.13f},
                    {{0, 1.97f, 1.02f}, 0.086f, 0.072f, 0.115f},
                    {{0, 1.87f, 1.14f}, 0.062f, 0.058f, 0.065f},
                    {{0, 1.775f, 1.255f}, 0.055f, 0.055f, 0.05f},
                    {{0, 1.725f, 1.315f}, 0.04f, 0.04f, 0.04f}},
                   _coat, 8);
        _skin.Loft({{{0, 2.065f, 1.005f}, 0.022f, 0.012f, 0.01f},
                    {{0, 1.97f, 1.1f}, 0.028f, 0.016f, 0.01f},
                    {{0, 1.83f, 1.235f}, 0.018f, 0.02f, 0.01f}},
                   White, 6); // a blaze on the nose
        _skin.SetBones({"Jaw"}).Loft({{{0, 1.88f, 1.02f}, 0.055f, 0.02f, 0.05f},
                                      {{0, 1.775f, 1.15f}, 0.04f, 0.015f, 0.03f},
                                      {{0, 1.7f, 1.25f}, 0.034f, 0.015f, 0.025f}},
                                     {_coat.back, _coat.back, Hair.side}, 6);
    }

    void AddFace(float side) // the ear, the eye and the nostril
    {
        _skin.SetSideBones(side, {"Ear"})
            .Spike({0.045f * side, 2.1f, 0.875f}, {0.065f * side, 2.255f, 0.885f}, {1, 0, 0.5f * side}, 0.034f, 0.02f,
                   _coat.side, Hair.side);
        _skin.SetBones({"Head"}).Ball({0.082f * side, 2.015f, 1.0f}, {0.014f, 0.022f, 0.024f}, PlainCoat(AlmostBlack),
                                      6, 4);
        _skin.Box({0.038f * side, 1.765f, 1.305f}, {0.02f, 0.02f, 0.02f}, AlmostBlack);
    }

    void AddFrontLeg(float side)
    {
        _skin.SetSideBones(side, {"Shoulder", "Arm", "Elbow", "Hand"}, 0.06f);
        _skin.Loft({{{0.13f * side, 1.32f, 0.4f}, 0.1f, 0.14f, 0.15f},
                    {{0.175f * side, 1.12f, 0.43f}, 0.1f, 0.14f, 0.16f},
                    {{0.18f * side, 0.92f, 0.37f}, 0.085f, 0.1f, 0.12f},
                    {{0.172f * side, 0.74f, 0.385f}, 0.062f, 0.068f, 0.072f},
                    {{0.165f * side, 0.6f, 0.4f}, 0.047f, 0.05f, 0.048f},
                    {{0.165f * side, 0.54f, 0.405f}, 0.052f, 0.056f, 0.05f, -0.05f},
                    {{0.163f * side, 0.46f, 0.4f}, 0.038f, 0.038f, 0.04f, -0.1f},
                    {{0.16f * side, 0.25f, 0.39f}, 0.034f, 0.034f, 0.037f, -0.12f},
                    {{0.16f * side, 0.16f, 0.395f}, 0.042f, 0.042f, 0.044f, -0.15f}},
                   _coat, 7, {0, 0, 1});
    }

    void AddHindLeg(float side)
    {
        _skin.SetSideBones(side, {"Thigh", "Leg", "Knee", "Foot"}, 0.06f);
        _skin.Loft({{{0.16f * side, 1.36f, -0.56f}, 0.13f, 0.18f, 0.18f},
                    {{0.205f * side, 1.16f, -0.53f}, 0.145f, 0.2f, 0.2f},
                    {{0.205f * side, 0.97f, -0.45f}, 0.115f, 0.14f, 0.16f},
                    {{0.18f * side, 0.8f, -0.51f}, 0.068f, 0.085f, 0.095f},
                    {{0.168f * side, 0.63f, -0.615f}, 0.047f, 0.05f, 0.058f},
                    {{0.165f * side, 0.56f, -0.64f}, 0.045f, 0.05f, 0.058f, -0.05f},
                    {{0.162f * side, 0.45f, -0.625f}, 0.037f, 0.036f, 0.042f, -0.1f},
                    {{0.16f * side, 0.26f, -0.595f}, 0.034f, 0.034f, 0.038f, -0.12f},
                    {{0.16f * side, 0.17f, -0.58f}, 0.042f, 0.042f, 0.044f, -0.15f}},
                   _coat, 7, {0, 0, 1});
    }

    void AddHoof(const std::string& bone, const CreatureSkin::Coat& fetlockCoat)
    {
        const glm::vec3 fetlock = _skin.BonePosition(bone);
        _skin.SetBones({bone});
        _skin.Loft({{fetlock + glm::vec3(0, 0.08f, 0), 0.041f, 0.041f, 0.044f},
                    {fetlock, 0.046f, 0.046f, 0.05f},
                    {fetlock + glm::vec3(0, -0.08f, 0.03f), 0.042f, 0.042f, 0.042f}},
                   fetlockCoat, 7, {0, 0, 1});
        _skin.Loft({{fetlock + glm::vec3(0, -0.075f, 0.03f), 0.046f, 0.046f, 0.046f},
                    {{fetlock.x, 0, fetlock.z + 0.05f}, 0.06f, 0.07f, 0.06f}},
                   Hoof, 7, {0, 0, 1});
    }

    void AddTail()
    {
        _skin.SetBones({"Tail1", "Tail2", "Tail3"}, 0.1f);
        _skin.Loft({{{0, 1.46f, -0.76f}, 0.04f, 0.04f, 0.04f},
                    {{0, 1.42f, -0.87f}, 0.055f, 0.05f, 0.05f},
                    {{0, 1.22f, -0.96f}, 0.085f, 0.065f, 0.07f},
                    {{0, 0.95f, -0.99f}, 0.1f, 0.07f, 0.07f},
                    {{0, 0.7f, -0.99f}, 0.075f, 0.055f, 0.055f},
                    {{0, 0.48f, -0.97f}, 0.01f, 0.01f, 0.01f}},
                   Hair, 7, {0, 0.3f, 1});
    }

    void AddMane()
    {
        _skin.SetBones({"Neck", "Crest", "Head"}, 0.12f);
        for (int i = 0; i < 8; ++i) // it falls to the right
        {
            const float t = float(i) / 7;
            const glm::vec3 root(0.0f, 1.56f + 0.53f * t, 0.4f + 0.42f * t);
            _skin.Spike(root, root + glm::vec3(0.17f - 0.03f * t, -0.24f + 0.04f * t, -0.02f), {0, 0.6f, 0.5f}, 0.1f,
                        0.05f, Hair.side, Hair.back);
            _skin.Spike(root + glm::vec3(0.01f, -0.02f, 0.03f), root + glm::vec3(-0.03f, -0.01f, -0.1f),
                        {0, 0.6f, 0.5f}, 0.08f, 0.035f, Hair.back, Hair.side);
        }
        _skin.SetBones({"Head"}).Spike({0, 2.12f, 0.9f}, {0.02f, 1.98f, 1.075f}, {1, 0, 0}, 0.045f, 0.03f, Hair.side,
                                       Hair.back);
    }

    void AddSaddle()
    {
        _skin.SetBones({"saddle"}); // all of it stays level with the rider
        if (_isCharger)             // a blanket over the croup
        {
            _skin.Cover({Around(-0.78f, 0.03f), Around(-0.58f, 0.03f), Around(-0.36f, 0.02f)}, 0.54f, Trim, 8);
            _skin.Cover({Around(-0.75f, 0.045f), Around(-0.58f, 0.045f), Around(-0.36f, 0.03f)}, 0.48f, _cloth, 8);
        }
        _skin.Cover({Around(-0.36f, 0.016f), Around(-0.1f, 0.018f), Around(0.14f, 0.018f), Around(0.22f, 0.016f)},
                    0.56f, Trim, 8);
        _skin.Cover({Around(-0.33f, 0.025f), Around(-0.1f, 0.027f), Around(0.14f, 0.027f), Around(0.19f, 0.025f)},
                    0.52f, _cloth, 8);
        // The girth, all round but without end faces, which a share of 1 would add.
        _skin.Cover({Around(-0.02f, 0.02f), Around(0.05f, 0.02f)}, 0.999f, Leather, 10);
        _skin.Cover({Around(-0.2f, 0.045f), Around(-0.08f, 0.05f), Around(0.06f, 0.05f), Around(0.13f, 0.04f)}, 0.44f,
                    Leather, 6);
        _skin.Loft({{{0, 1.5f, -0.3f}, 0.14f, 0.1f, 0.04f},
                    {{0, 1.5f, -0.24f}, 0.15f, 0.1f, 0.04f},
                    {{0, 1.49f, -0.14f}, 0.13f, 0.045f, 0.03f},
                    {{0, 1.5f, 0.02f}, 0.1f, 0.04f, 0.03f},
                    {{0, 1.52f, 0.13f}, 0.07f, 0.075f, 0.03f},
                    {{0, 1.53f, 0.18f}, 0.05f, 0.085f, 0.03f}},
                   Leather, 8);
    }

    void AddStirrup(float side)
    {
        _skin.Spike({0.27f * side, 1.3f, -0.03f}, {0.335f * side, 0.97f, -0.01f}, {0, 0, 1}, 0.02f, 0.012f,
                    Leather.back, Leather.back);
        _skin.Loft({{{0.335f * side, 0.985f, -0.06f}, 0.012f, 0.012f, 0.012f},
                    {{0.335f * side, 0.985f, 0.05f}, 0.012f, 0.012f, 0.012f}},
                   Trim, 4);
        _skin.Box({0.335f * side, 0.885f, -0.005f}, {0.1f, 0.018f, 0.13f}, Trim.belly);
        for (const float z : {-0.06f, 0.05f})
            _skin.Box({0.335f * side, 0.935f, z}, {0.02f, 0.1f, 0.014f}, Trim.side);
    }

    void AddBridle()
    {
        _skin.SetBones({"Head"});
        _skin.Loft({{{0, 1.905f, 1.1f}, 0.074f, 0.07f, 0.08f}, {{0, 1.885f, 1.125f}, 0.072f, 0.068f, 0.078f}}, Leather,
                   8);
        _skin.Loft({{{0, 2.04f, 0.9f}, 0.095f, 0.085f, 0.137f}, {{0, 2.025f, 0.925f}, 0.095f, 0.084f, 0.137f}}, Leather,
                   8);
    }

    CreatureSkin& _skin;
    const bool _isCharger;
    const CreatureSkin::Coat& _coat;
    const CreatureSkin::Coat& _cloth;
};
}

void AddHorse(CreatureSkin& skin, bool isCharger) { HorseBuilder(skin, isCharger).Add(); }
