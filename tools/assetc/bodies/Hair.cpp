// Hairstyles and headgear, which replaces the hair.
#include "ClothesBuilder.h"
#include <cmath>
#include <glm/trigonometric.hpp>

using namespace Platform;

// Adds one hairstyle. Positions are relative to the joint of the head; their x is that of a man.
class HairBuilder
{
public:
    HairBuilder(const ClothesBuilder& body, Colour colour, Colour trim)
        : _body(body), _mesh(body._mesh), _colour(colour), _trim(trim), _joint(body.BonePosition("Head")),
          _head(body.WeightsOf("Head")), _width(WidthOf(body._kind))
    {
    }

    bool Add(const std::string& style) // false: there is no such style
    {
        static const std::map<std::string, void (HairBuilder::*)()> Styles{
            {"none", &HairBuilder::AddNothing},      {"short", &HairBuilder::AddShort},
            {"cropped", &HairBuilder::AddCropped},   {"wild", &HairBuilder::AddWild},
            {"mane", &HairBuilder::AddMane},         {"long", &HairBuilder::AddLong},
            {"straight", &HairBuilder::AddStraight}, {"crown", &HairBuilder::AddCrown},
            {"tail", &HairBuilder::AddTail},         {"knot", &HairBuilder::AddKnot},
            {"braid", &HairBuilder::AddBraid},       {"hood", &HairBuilder::AddHood},
            {"helm", &HairBuilder::AddHelm},         {"greathelm", &HairBuilder::AddGreatHelm},
            {"crest", &HairBuilder::AddCrestedHelm}, {"hat", &HairBuilder::AddHat}};
        const auto found = Styles.find(style);
        if (found == Styles.end()) return false;
        (this->*found->second)();
        return true;
    }

private:
    static float WidthOf(ClothesBuilder::Kind kind)
    {
        return kind == ClothesBuilder::Kind::Woman ? 0.965f : kind == ClothesBuilder::Kind::Wolfman ? 1.22f : 1;
    }
    glm::vec3 At(float x, float y, float z) const { return _joint + glm::vec3(x * _width, y, z); }

    // ---- parts that several styles have
    void AddLock(glm::vec3 root, glm::vec3 tip, float rootRadius, float tipRadius, float lightness, BoneWeights weights)
    {
        _mesh.Tube(root, tip, rootRadius, tipRadius, Lighter(_colour, lightness), Darker(_colour, 0.12f), weights, 5);
    }

    // Covers the skull, without the face.
    void AddCap(Colour colour, float outset)
    {
        struct Section
        {
            float height, halfWidth, front, back;
        };
        constexpr Section Sections[] = {{0.04f, 0.083f, -0.03f, -0.1f},   {0.09f, 0.1f, 0.004f, -0.118f},
                                        {0.145f, 0.104f, 0.05f, -0.122f}, {0.195f, 0.096f, 0.088f, -0.113f},
                                        {0.24f, 0.064f, 0.06f, -0.078f},  {0.262f, 0.02f, 0.01f, -0.035f}};
        std::vector<SkinnedMesh::Ring> rings;
        for (const Section& section : Sections)
        {
            const float up = float(rings.size()) / 5;
            rings.push_back({At(0, section.height, (section.front + section.back) / 2),
                             section.halfWidth * _width + outset, (section.front - section.back) / 2 + outset,
                             Platform::Mix(Darker(colour, 0.18f), Lighter(colour, 0.08f), up), _head});
        }
        _mesh.Loft(rings, 9);
    }

    // Adds five locks over the brow. `sweep`: how far they lie to one side.
    void AddFringe(float sweep)
    {
        for (int i = -2; i <= 2; ++i)
            AddLock(At(0.034f * float(i) - 0.3f * sweep, 0.232f - 0.006f * float(i * i), 0.045f),
                    At(0.043f * float(i) + sweep, 0.166f - 0.004f * float(i * i), 0.104f - 0.012f * float(std::abs(i))),
                    0.03f, 0.009f, 0.05f + 0.04f * float(i + 2), _head);
    }

    // ---- hair
    void AddNothing() {}

    void AddShort()
    {
        AddCap(_colour, 0);
        AddFringe(0.02f);
    }

    void AddCropped() { AddCap(_colour, -0.006f); }

    void AddWild()
    {
        AddCap(_colour, 0);
        for (int i = 0; i < 11; ++i)
        {
            const float angle = float(i) * 2.4f, length = 0.04f + 0.05f * float(i % 3) / 2; // golden angle
            const glm::vec3 root = At(std::sin(angle) * 0.06f, 0.21f, std::cos(angle) * 0.05f - 0.015f);
            AddLock(root, root + glm::vec3(std::sin(angle) * length, 0.055f, std::cos(angle) * length - 0.03f), 0.034f,
                    0.004f, 0.03f * float(i % 4), _head);
        }
        AddFringe(0.035f);
    }

    void AddMane() // from the brow down the neck
    {
        for (int i = 0; i < 7; ++i)
            for (const float side : {-1.0f, 0.0f, 1.0f})
            {
                const float down = float(i) / 6;
                const glm::vec3 root = At(0.05f * side, 0.25f - 0.24f * down - (side == 0 ? 0 : 0.02f),
                                          -0.02f - 0.11f * std::sin(down * 1.8f));
                AddLock(root, root + glm::vec3(0.05f * side, 0.05f - 0.16f * down, -0.1f), 0.045f, 0.004f,
                        0.05f * float(i % 3), down > 0.6f ? _body.WeightsOf("Neck") : _head);
            }
    }

    void AddLong()
    {
        AddCap(_colour, 0.002f);
        AddFringe(0.025f);
        AddLongHair();
    }

    void AddStraight()
    {
        AddCap(_colour, 0.002f);
        AddLongHair();
    }

    void AddLongHair()
    {
        const BoneWeights root = _body.WeightsOf("Hair1"), tip = _body.WeightsOf("Hair2");
        _mesh.Loft({{At(0, -0.45f, -0.155f), 0.035f, 0.018f, Darker(_colour, 0.3f), tip},
                    {At(0, -0.28f, -0.145f), 0.1f * _width, 0.034f, Darker(_colour, 0.18f), tip},
                    {At(0, -0.13f, -0.125f), 0.112f * _width, 0.045f, Darker(_colour, 0.08f),
                     BoneWeights::Mix(root, tip, 0.4f)},
                    {At(0, 0.03f, -0.088f), 0.106f * _width, 0.054f, _colour, root},
                    {At(0, 0.13f, -0.07f), 0.104f * _width, 0.06f, Lighter(_colour, 0.04f), _head}},
                   9);
        for (const float side : {-1.0f, 1.0f}) // locks beside the face
        {
            AddLock(At(0.085f * side, 0.2f, 0.025f), At(0.102f * side, 0.07f, 0.035f), 0.03f, 0.022f, 0.1f, _head);
            AddLock(At(0.102f * side, 0.08f, 0.034f), At(0.1f * side, -0.1f, 0.05f), 0.023f, 0.007f, 0.06f,
                    BoneWeights::Mix(_head, root, 0.5f));
        }
    }

    void AddTail()
    {
        AddCap(_colour, -0.001f);
        AddFringe(-0.03f);
        AddTiedKnot();
        const BoneWeights upper = _body.WeightsOf("Hair1");
        _mesh.Tube(At(0, 0.235f, -0.12f), At(0, 0.09f, -0.2f), 0.036f, 0.052f, _colour, _colour, upper, 6);
        _mesh.Tube(At(0, 0.1f, -0.195f), At(0, -0.22f, -0.19f), 0.052f, 0.008f, _colour, Darker(_colour, 0.3f),
                   BoneWeights::Mix(upper, _body.WeightsOf("Hair2"), 0.6f), 6);
    }

    void AddKnot()
    {
        AddCap(_colour, -0.001f);
        AddTiedKnot();
    }

    void AddTiedKnot()
    {
        _mesh.Ball(At(0, 0.225f, -0.105f), {0.04f, 0.04f, 0.04f}, Lighter(_colour, 0.08f), _head, 7, 5);
        _mesh.Tube(At(0, 0.212f, -0.088f), At(0, 0.228f, -0.116f), 0.034f, 0.034f, _trim, _trim, _head, 7);
    }

    void AddBraid()
    {
        AddCap(_colour, 0);
        AddFringe(0.03f);
        const BoneWeights upper = _body.WeightsOf("Hair1"), lower = _body.WeightsOf("Hair2");
        for (int i = 0; i < 7; ++i)
        {
            const glm::vec3 position =
                At(i & 1 ? 0.012f : -0.012f, 0.03f - 0.056f * float(i), -0.118f - 0.008f * float(i));
            const float lowerShare =
                std::clamp((_body.BonePosition("Hair2").y + 0.06f - position.y) / 0.12f, 0.0f, 1.0f);
            _mesh.Ball(position, glm::vec3(0.038f, 0.043f, 0.034f) * (1 - 0.07f * float(i)),
                       i & 1 ? _colour : Lighter(_colour, 0.08f), BoneWeights::Mix(upper, lower, lowerShare), 6, 4);
        }
        _mesh.Ball(At(0, -0.37f, -0.172f), glm::vec3(0.022f), _trim, lower, 6, 4);
    }

    // ---- headgear
    void AddCrown()
    {
        AddLong();
        _mesh.Loft({{At(0, 0.168f, -0.01f), 0.11f * _width, 0.118f, _trim, _head},
                    {At(0, 0.19f, -0.01f), 0.11f * _width, 0.118f, Lighter(_trim, 0.2f), _head}},
                   10, 0.5f, /*isOpen=*/true);
        for (int i = 0; i < 5; ++i) // its points; that in the middle is the highest
        {
            const float angle = (float(i) - 2) * 0.5f;
            const glm::vec3 root = At(std::sin(angle) * 0.11f, 0.185f, std::cos(angle) * 0.118f - 0.01f);
            _mesh.Tube(root, root + glm::vec3(0, i == 2 ? 0.07f : 0.045f, 0), 0.014f, 0.003f, _trim,
                       Lighter(_trim, 0.3f), _head, 4);
        }
    }

    void AddHood()
    {
        constexpr int Sides = 12;
        const auto rim = [&](int i, float size, float z, Colour colour) { // around the face, pointed above
            const float angle = float(i) / Sides * 2 * glm::pi<float>(), up = std::cos(angle);
            return SkinnedMesh::Corner{
                At(std::sin(angle) * 0.1f * size, 0.115f + up * (up > 0 ? 0.15f : 0.118f) * size, z + 0.03f * up),
                colour, _head};
        };
        const Colour light = Lighter(_colour, 0.12f), lining = Darker(_colour, 0.55f);
        _mesh.Ball(At(0, 0.13f, -0.045f), glm::vec3(0.13f * _width, 0.155f, 0.115f), _colour, _head, 10, 7);
        for (int i = 0; i < Sides; ++i)
        {
            _mesh.Quad(rim(i, 1, 0.11f, light), rim(i + 1, 1, 0.11f, light), rim(i + 1, 1.26f, 0.01f, _colour),
                       rim(i, 1.26f, 0.01f, _colour), At(0, 0.11f, -0.1f));
            // The lining faces outwards, where the hood covers it. It stays so: facing the head, it would change the
            // look of all hoods.
            _mesh.Quad(rim(i, 1, 0.11f, lining), rim(i + 1, 1, 0.11f, lining), rim(i + 1, 0.93f, 0.03f, lining),
                       rim(i, 0.93f, 0.03f, lining), At(0, 0.11f, 5));
        }
        // Over the shoulders and the neck.
        _mesh.Loft({_body.TorsoRing(1.425f, 0.035f, Darker(_colour, 0.2f)),
                    {At(0, -0.04f, -0.012f), 0.115f * _width, 0.112f, Darker(_colour, 0.1f), _body.WeightsOf("Neck")},
                    {At(0, 0.05f, -0.02f), 0.1f * _width, 0.1f, _colour, _head}},
                   10);
        // Over the mouth.
        _mesh.Loft({{At(0, -0.025f, 0.03f), 0.07f * _width, 0.07f, Darker(_colour, 0.4f), _head},
                    {At(0, 0.03f, 0.025f), 0.088f * _width, 0.088f, Darker(_colour, 0.3f), _head},
                    {At(0, 0.072f, 0.022f), 0.091f * _width, 0.09f, Darker(_colour, 0.25f), _head}},
                   9);
    }

    void AddHelm()
    {
        const Colour light = Lighter(_colour, 0.18f), low = Darker(_colour, 0.2f);
        _mesh.Loft({{At(0, 0.135f, -0.006f), 0.11f * _width, 0.126f, low, _head},
                    {At(0, 0.19f, -0.008f), 0.108f * _width, 0.122f, _colour, _head},
                    {At(0, 0.24f, -0.01f), 0.08f * _width, 0.09f, _colour, _head},
                    {At(0, 0.275f, -0.012f), 0.028f, 0.034f, light, _head}},
                   10);
        // The rim, the neck guard, the cheek guards and the nose guard.
        _mesh.Loft({{At(0, 0.13f, -0.004f), 0.116f * _width, 0.132f, _trim, _head},
                    {At(0, 0.155f, -0.004f), 0.114f * _width, 0.13f, Lighter(_trim, 0.15f), _head}},
                   10);
        _mesh.Loft({{At(0, 0.0f, -0.045f), 0.098f * _width, 0.078f, low, _head},
                    {At(0, 0.135f, -0.03f), 0.108f * _width, 0.1f, _colour, _head}},
                   10, 0.5f);
        for (const float side : {-1.0f, 1.0f})
            _mesh.Box(At(0.086f * side, 0.065f, 0.05f), {0.02f, 0.13f, 0.075f}, low, _head, {0, 16 * side, 0});
        _mesh.Box(At(0, 0.115f, 0.124f), {0.02f, 0.08f, 0.014f}, light, _head);
    }

    void AddGreatHelm() // with a visor and horns
    {
        AddHelm();
        for (const float side : {-1.0f, 1.0f})
            _mesh.Box(At(0.05f * side, 0.045f, 0.108f), {0.082f, 0.1f, 0.016f}, _colour, _head, {0, 28 * side, 0});
        for (const float side : {-1.0f, 1.0f})
        {
            const glm::vec3 bend = At(0.17f * side, 0.24f, -0.01f);
            _mesh.Tube(At(0.1f * side, 0.18f, 0), bend, 0.028f, 0.022f, _trim, _trim, _head, 5);
            _mesh.Tube(bend, At(0.185f * side, 0.35f, 0.01f), 0.022f, 0.003f, _trim, Lighter(_trim, 0.3f), _head, 5);
        }
    }

    void AddCrestedHelm()
    {
        AddHelm();
        const glm::vec3 path[] = {At(0, 0.27f, 0.05f), At(0, 0.36f, -0.02f), At(0, 0.35f, -0.13f), At(0, 0.2f, -0.21f),
                                  At(0, 0.02f, -0.22f)};
        for (int i = 0; i < 4; ++i)
        {
            const bool isLast = i == 3;
            _mesh.Tube(path[i], path[i + 1], 0.022f + 0.008f * float(i), isLast ? 0.006f : 0.03f + 0.008f * float(i),
                       Darker(_trim, 0.05f * float(i)), Darker(_trim, 0.08f * float(i)),
                       isLast ? _body.WeightsOf("Hair1") : _head, 5);
        }
    }

    void AddHat() // wide, pointed
    {
        _mesh.Loft({{At(0, 0.16f, -0.01f), 0.24f, 0.24f, Darker(_colour, 0.25f), _head},
                    {At(0, 0.19f, -0.01f), 0.13f, 0.14f, _colour, _head},
                    {At(0, 0.33f, -0.025f), 0.07f, 0.075f, _colour, _head},
                    {At(0.01f, 0.46f, -0.07f), 0.008f, 0.008f, Lighter(_colour, 0.1f), _head}},
                   11);
        _mesh.Loft({{At(0, 0.188f, -0.01f), 0.134f, 0.144f, _trim, _head},
                    {At(0, 0.215f, -0.012f), 0.126f, 0.136f, _trim, _head}},
                   11);
        AddCap(Colour::Hex(0x3A2A20), -0.01f); // hair below it
    }

    const ClothesBuilder& _body;
    SkinnedMesh& _mesh;
    const Colour _colour, _trim;
    const glm::vec3 _joint;
    const BoneWeights _head; // for what follows only the head
    const float _width;      // compared with a man
};

// Reads `braid #4A3023 trim=#9C3B35`.
bool ClothesBuilder::AddHair(WordReader& line)
{
    const std::string style = line.ReadWord();
    const Colour trim = ParseColour(line.TakeOption("trim"), Colour::Hex(0xC7A25C));
    Colour colour = Colour::Hex(0x4A3023);
    if (!line.IsAtEnd()) colour = ParseColour(line.ReadWord(), colour);
    return HairBuilder(*this, colour, trim).Add(style);
}
