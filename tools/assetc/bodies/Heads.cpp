// Heads with faces, hair and headgear.
#include "Dress.h"
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/trigonometric.hpp>

using namespace Platform;

void Dresser::Head(Words& line)
{
    const Colour hair = ColourOf(line.Option("hair"), Colour::Hex(0x4A3023)),
                 eyes = ColourOf(line.Option("eyes"), Colour::Hex(0x2B3A4A));
    const bool isBearded = line.Take("beard");
    const glm::vec3 neck = Spot("Neck"), head = Spot("Head");
    const bool isWoman = _kind == Kind::Woman;
    const float wide = isWoman ? 0.92f : 1;
    const Colour low = Darker(_skin, 0.14f);
    const BoneWeights on = Bone("Head");
    if (_kind == Kind::Wolfman) return WolfHead(_skin);
    _mesh.Loft({{neck + glm::vec3(0, -0.05f, 0.002f), 0.064f * wide, 0.064f * wide, low, Bone("Chest")},
                {neck + glm::vec3(0, 0.02f, 0.004f), 0.056f * wide, 0.057f * wide, low, Bone("Neck")},
                {head + glm::vec3(0, 0.03f, 0.006f), 0.055f * wide, 0.058f * wide, low, on}},
               8);

    // From the chin to the crown: height above the joint, half its width, how far it reaches ahead and back.
    struct Cut
    {
        float high, wide, front, back;
    };
    const Cut cuts[] = {{0.0f, isWoman ? 0.026f : 0.036f, 0.088f, 0.0f},
                        {0.022f, isWoman ? 0.052f : 0.064f, 0.096f, -0.05f},
                        {0.058f, isWoman ? 0.076f : 0.082f, 0.1f, -0.085f},
                        {0.1f, isWoman ? 0.086f : 0.088f, 0.1f, -0.1f},
                        {0.145f, isWoman ? 0.087f : 0.089f, 0.098f, -0.105f},
                        {0.19f, 0.08f, 0.082f, -0.095f},
                        {0.225f, 0.05f, 0.045f, -0.06f}};
    std::vector<SkinnedMesh::Ring> rings;
    for (const Cut& cut : cuts)
        rings.push_back({head + glm::vec3(0, cut.high, (cut.front + cut.back) / 2), cut.wide,
                         (cut.front - cut.back) / 2, _skin, on});
    _mesh.Facing = {0, 0.5f, 0.7f}; // otherwise the shade below the cheeks looks like a beard
    _mesh.Loft(rings, 10);
    _mesh.Facing = {0, 0.2f, 0.3f};
    const auto at = [&](float x, float y, float z) { return head + glm::vec3(x, y, z); };
    const Colour nose = Lighter(_skin, 0.1f);
    for (const float s : {-1.0f, 1.0f})
        _mesh.Triangle({at(0, 0.118f, 0.097f), nose, on}, {at(0.017f * s, 0.072f, 0.096f), Darker(_skin, 0.05f), on},
                       {at(0, 0.075f, isWoman ? 0.119f : 0.125f), nose, on}, head);
    _mesh.Triangle({at(-0.017f, 0.072f, 0.096f), low, on}, {at(0.017f, 0.072f, 0.096f), low, on},
                   {at(0, 0.075f, isWoman ? 0.119f : 0.125f), low, on}, at(0, 0.2f, 0));
    _mesh.Facing = glm::vec3(0);
    for (const float s : {-1.0f, 1.0f})
    {
        _mesh.Box(at(0.036f * s, 0.113f, 0.092f), {0.034f, isWoman ? 0.02f : 0.016f, 0.012f}, Colour::Hex(0xE8E0D4), on,
                  {0, 12 * s, 0});
        _mesh.Box(at(0.034f * s, 0.113f, 0.095f), {0.015f, isWoman ? 0.021f : 0.017f, 0.012f}, eyes, on,
                  {0, 12 * s, 0});
        _mesh.Box(at(0.037f * s, isWoman ? 0.126f : 0.123f, 0.094f), {0.04f, 0.007f, 0.014f}, Colour::Hex(0x231C1C), on,
                  {0, 12 * s, 3 * s});
        _mesh.Box(at(0.039f * s, 0.143f, 0.092f), {0.042f, isWoman ? 0.007f : 0.012f, 0.014f}, Darker(hair, 0.25f), on,
                  {0, 14 * s, (isWoman ? 5 : -5) * s});
        _mesh.Box(at(0.09f * s * (isWoman ? 0.97f : 1), 0.1f, -0.004f), {0.014f, 0.046f, 0.03f}, low, on,
                  {0, -12 * s, 0});
    }
    _mesh.Box(at(0, 0.043f, 0.097f), {isWoman ? 0.034f : 0.042f, isWoman ? 0.012f : 0.008f, 0.01f},
              Platform::Mix(_skin, Colour::Hex(0x9A3A38), isWoman ? 0.6f : 0.35f), on);
    if (!isBearded) return;
    _mesh.Loft({{at(0, -0.05f, 0.085f), 0.02f, 0.018f, Darker(hair, 0.2f), on},
                {at(0, -0.005f, 0.06f), 0.052f, 0.05f, hair, on},
                {at(0, 0.04f, 0.03f), 0.083f, 0.073f, Lighter(hair, 0.05f), on}},
               8);
    _mesh.Box(at(0, 0.058f, 0.102f), {0.058f, 0.014f, 0.014f}, Lighter(hair, 0.08f), on);
}

void Dresser::WolfHead(Colour fur)
{
    const glm::vec3 neck = Spot("Neck"), head = Spot("Head");
    const BoneWeights on = Bone("Head");
    const Colour light = Lighter(fur, 0.3f), low = Darker(fur, 0.25f);
    const auto at = [&](float x, float y, float z) { return head + glm::vec3(x, y, z); };
    _mesh.Loft({{neck + glm::vec3(0, -0.09f, -0.02f), 0.15f, 0.13f, low, Bone("Chest")},
                {neck + glm::vec3(0, 0.02f, 0), 0.125f, 0.12f, fur, Bone("Neck")},
                {at(0, 0.06f, 0), 0.1f, 0.11f, fur, on}},
               8);
    _mesh.Ball(at(0, 0.1f, 0.02f), {0.105f, 0.105f, 0.125f}, fur, on, 8, 6);
    _mesh.Tube(at(0, 0.1f, 0.09f), at(0, 0.066f, 0.25f), 0.07f, 0.036f, fur, light, on, 6); // the muzzle
    _mesh.Tube(at(0, 0.056f, 0.08f), at(0, 0.032f, 0.225f), 0.052f, 0.026f, light, light, on, 6, 0.7f);
    _mesh.Ball(at(0, 0.082f, 0.255f), glm::vec3(0.02f, 0.017f, 0.016f), Colour::Hex(0x1C1A1C), on, 6, 4);
    for (const float s : {-1.0f, 1.0f})
    {
        _mesh.Tube(at(0.066f * s, 0.17f, -0.005f), at(0.095f * s, 0.3f, -0.03f), 0.042f, 0.004f, fur,
                   Darker(fur, 0.35f), on, 4, 0.5f);
        _mesh.Glows = true;
        _mesh.Box(at(0.05f * s, 0.122f, 0.125f), {0.028f, 0.013f, 0.016f}, Colour::Hex(0xF0C060), on,
                  {0, 26 * s, -16 * s});
        _mesh.Glows = false;
        _mesh.Box(at(0.05f * s, 0.139f, 0.126f), {0.046f, 0.014f, 0.026f}, low, on, {0, 20 * s, -16 * s});
        _mesh.Tube(at(0.02f * s, 0.05f, 0.225f), at(0.022f * s, 0.022f, 0.228f), 0.006f, 0.001f, Colour::Hex(0xEFE8DA),
                   Colour::Hex(0xEFE8DA), on,
                   4);              // a tooth
        for (int i = 0; i < 4; ++i) // the cheeks' fur
            _mesh.Tube(at(0.085f * s, 0.13f - 0.035f * float(i), 0.03f),
                       at((0.155f - 0.012f * float(i)) * s, 0.07f - 0.045f * float(i), -0.015f), 0.032f, 0.004f,
                       Platform::Mix(fur, light, 0.3f * float(i & 1)), low, on, 4);
    }
    for (int i = 0; i < 5; ++i) // the mane
        _mesh.Tube(at(0, 0.19f - 0.07f * float(i), -0.06f - 0.01f * float(i)),
                   at(0, 0.16f - 0.09f * float(i), -0.2f - 0.015f * float(i)), 0.06f, 0.006f, i & 1 ? low : fur,
                   Darker(low, 0.3f), i < 2 ? on : Bone("Neck"), 5);
}

bool Dresser::Hair(Words& line)
{
    const std::string style = line.Take();
    Colour hair = Colour::Hex(0x4A3023);
    const Colour trim = ColourOf(line.Option("trim"), Colour::Hex(0xC7A25C));
    if (!line.Done()) hair = ColourOf(line.Take(), hair);
    const BoneWeights on = Bone("Head");
    const glm::vec3 head = Spot("Head");
    const float wide = _kind == Kind::Woman ? 0.965f : _kind == Kind::Wolfman ? 1.22f : 1;
    const auto at = [&](float x, float y, float z) { return head + glm::vec3(x * wide, y, z); };
    const auto lock = [&](glm::vec3 a, glm::vec3 b, float thick, float tip, float light, BoneWeights weights) {
        _mesh.Tube(a, b, thick, tip, Lighter(hair, light), Darker(hair, 0.12f), weights, 5);
    };
    const auto cap = [&](Colour colour, float more) { // the skull without the face
        const float heights[] = {0.04f, 0.09f, 0.145f, 0.195f, 0.24f, 0.262f},
                    widths[] = {0.083f, 0.1f, 0.104f, 0.096f, 0.064f, 0.02f};
        const float fronts[] = {-0.03f, 0.004f, 0.05f, 0.088f, 0.06f, 0.01f},
                    backs[] = {-0.1f, -0.118f, -0.122f, -0.113f, -0.078f, -0.035f};
        std::vector<SkinnedMesh::Ring> rings;
        for (int i = 0; i < 6; ++i)
            rings.push_back({at(0, heights[i], (fronts[i] + backs[i]) / 2), widths[i] * wide + more,
                             (fronts[i] - backs[i]) / 2 + more,
                             Platform::Mix(Darker(colour, 0.18f), Lighter(colour, 0.08f), float(i) / 5), on});
        _mesh.Loft(rings, 9);
    };
    const auto fringe = [&](float sweep) {
        for (int i = -2; i <= 2; ++i)
            lock(at(0.034f * float(i) - 0.3f * sweep, 0.232f - 0.006f * float(i * i), 0.045f),
                 at(0.043f * float(i) + sweep, 0.166f - 0.004f * float(i * i), 0.104f - 0.012f * float(std::abs(i))),
                 0.03f, 0.009f, 0.05f + 0.04f * float(i + 2), on);
    };
    if (style == "none") return true;
    if (style == "short")
    {
        cap(hair, 0);
        fringe(0.02f);
    }
    else if (style == "cropped")
        cap(hair, -0.006f);
    else if (style == "wild")
    {
        cap(hair, 0);
        for (int i = 0; i < 11; ++i)
        {
            const float turn = float(i) * 2.4f, out = 0.04f + 0.05f * float(i % 3) / 2;
            const glm::vec3 root = at(std::sin(turn) * 0.06f, 0.21f, std::cos(turn) * 0.05f - 0.015f);
            lock(root, root + glm::vec3(std::sin(turn) * out, 0.055f, std::cos(turn) * out - 0.03f), 0.034f, 0.004f,
                 0.03f * float(i % 4), on);
        }
        fringe(0.035f);
    }
    else if (style == "mane") // from the brow down the neck
        for (int i = 0; i < 7; ++i)
            for (const float s : {-1.0f, 0.0f, 1.0f})
            {
                const float down = float(i) / 6;
                const glm::vec3 root =
                    at(0.05f * s, 0.25f - 0.24f * down - (s == 0 ? 0 : 0.02f), -0.02f - 0.11f * std::sin(down * 1.8f));
                lock(root, root + glm::vec3(0.05f * s, 0.05f - 0.16f * down, -0.1f), 0.045f, 0.004f,
                     0.05f * float(i % 3), down > 0.6f ? Bone("Neck") : on);
            }
    else if (style == "long" || style == "straight" || style == "crown")
    {
        cap(hair, 0.002f);
        if (style != "straight") fringe(0.025f);
        const BoneWeights root = Bone("Hair1"), tip = Bone("Hair2");
        _mesh.Loft(
            {{at(0, -0.45f, -0.155f), 0.035f, 0.018f, Darker(hair, 0.3f), tip},
             {at(0, -0.28f, -0.145f), 0.1f * wide, 0.034f, Darker(hair, 0.18f), tip},
             {at(0, -0.13f, -0.125f), 0.112f * wide, 0.045f, Darker(hair, 0.08f), BoneWeights::Mix(root, tip, 0.4f)},
             {at(0, 0.03f, -0.088f), 0.106f * wide, 0.054f, hair, root},
             {at(0, 0.13f, -0.07f), 0.104f * wide, 0.06f, Lighter(hair, 0.04f), on}},
            9);
        for (const float s : {-1.0f, 1.0f})
        {
            lock(at(0.085f * s, 0.2f, 0.025f), at(0.102f * s, 0.07f, 0.035f), 0.03f, 0.022f, 0.1f, on);
            lock(at(0.102f * s, 0.08f, 0.034f), at(0.1f * s, -0.1f, 0.05f), 0.023f, 0.007f, 0.06f,
                 BoneWeights::Mix(on, root, 0.5f));
        }
    }
    else if (style == "tail" || style == "knot")
    {
        cap(hair, -0.001f);
        if (style == "tail") fringe(-0.03f);
        _mesh.Ball(at(0, 0.225f, -0.105f), {0.04f, 0.04f, 0.04f}, Lighter(hair, 0.08f), on, 7, 5);
        _mesh.Tube(at(0, 0.212f, -0.088f), at(0, 0.228f, -0.116f), 0.034f, 0.034f, trim, trim, on, 7);
        if (style == "tail")
        {
            _mesh.Tube(at(0, 0.235f, -0.12f), at(0, 0.09f, -0.2f), 0.036f, 0.052f, hair, hair, Bone("Hair1"), 6);
            _mesh.Tube(at(0, 0.1f, -0.195f), at(0, -0.22f, -0.19f), 0.052f, 0.008f, hair, Darker(hair, 0.3f),
                       BoneWeights::Mix(Bone("Hair1"), Bone("Hair2"), 0.6f), 6);
        }
    }
    else if (style == "braid")
    {
        cap(hair, 0);
        fringe(0.03f);
        for (int i = 0; i < 7; ++i)
        {
            const glm::vec3 place =
                at(i & 1 ? 0.012f : -0.012f, 0.03f - 0.056f * float(i), -0.118f - 0.008f * float(i));
            const float down = std::clamp((Spot("Hair2").y + 0.06f - place.y) / 0.12f, 0.0f, 1.0f);
            _mesh.Ball(place, glm::vec3(0.038f, 0.043f, 0.034f) * (1 - 0.07f * float(i)),
                       i & 1 ? hair : Lighter(hair, 0.08f), BoneWeights::Mix(Bone("Hair1"), Bone("Hair2"), down), 6, 4);
        }
        _mesh.Ball(at(0, -0.37f, -0.172f), glm::vec3(0.022f), trim, Bone("Hair2"), 6, 4);
    }
    else if (style == "hood")
    {
        constexpr int Sides = 12;
        const auto rim = [&](int i, float size, float z, Colour colour) { // around the face, pointed above
            const float turn = float(i) / Sides * 2 * glm::pi<float>(), up = std::cos(turn);
            return SkinnedMesh::Corner{
                at(std::sin(turn) * 0.1f * size, 0.115f + up * (up > 0 ? 0.15f : 0.118f) * size, z + 0.03f * up),
                colour, on};
        };
        _mesh.Ball(at(0, 0.13f, -0.045f), glm::vec3(0.13f * wide, 0.155f, 0.115f), hair, on, 10, 7);
        for (int i = 0; i < Sides; ++i)
        {
            const Colour light = Lighter(hair, 0.12f), dark = Darker(hair, 0.55f);
            _mesh.Quad(rim(i, 1, 0.11f, light), rim(i + 1, 1, 0.11f, light), rim(i + 1, 1.26f, 0.01f, hair),
                       rim(i, 1.26f, 0.01f, hair), at(0, 0.11f, -0.1f));
            _mesh.Quad(rim(i, 1, 0.11f, dark), rim(i + 1, 1, 0.11f, dark), rim(i + 1, 0.93f, 0.03f, dark),
                       rim(i, 0.93f, 0.03f, dark), at(0, 0.11f, 5));
        }
        _mesh.Loft({Round(1.425f, 0.035f, Darker(hair, 0.2f)),
                    {at(0, -0.04f, -0.012f), 0.115f * wide, 0.112f, Darker(hair, 0.1f), Bone("Neck")},
                    {at(0, 0.05f, -0.02f), 0.1f * wide, 0.1f, hair, on}},
                   10);
        _mesh.Loft({{at(0, -0.025f, 0.03f), 0.07f * wide, 0.07f, Darker(hair, 0.4f), on},
                    {at(0, 0.03f, 0.025f), 0.088f * wide, 0.088f, Darker(hair, 0.3f), on},
                    {at(0, 0.072f, 0.022f), 0.091f * wide, 0.09f, Darker(hair, 0.25f), on}},
                   9); // over the mouth
    }
    else if (style == "helm" || style == "greathelm" || style == "crest")
    {
        const Colour light = Lighter(hair, 0.18f), low = Darker(hair, 0.2f);
        _mesh.Loft({{at(0, 0.135f, -0.006f), 0.11f * wide, 0.126f, low, on},
                    {at(0, 0.19f, -0.008f), 0.108f * wide, 0.122f, hair, on},
                    {at(0, 0.24f, -0.01f), 0.08f * wide, 0.09f, hair, on},
                    {at(0, 0.275f, -0.012f), 0.028f, 0.034f, light, on}},
                   10);
        _mesh.Loft({{at(0, 0.13f, -0.004f), 0.116f * wide, 0.132f, trim, on},
                    {at(0, 0.155f, -0.004f), 0.114f * wide, 0.13f, Lighter(trim, 0.15f), on}},
                   10);
        _mesh.Loft({{at(0, 0.0f, -0.045f), 0.098f * wide, 0.078f, low, on},
                    {at(0, 0.135f, -0.03f), 0.108f * wide, 0.1f, hair, on}},
                   10, 0.5f);
        for (const float s : {-1.0f, 1.0f})
            _mesh.Box(at(0.086f * s, 0.065f, 0.05f), {0.02f, 0.13f, 0.075f}, low, on, {0, 16 * s, 0});
        _mesh.Box(at(0, 0.115f, 0.124f), {0.02f, 0.08f, 0.014f}, light, on);
        if (style == "greathelm")
        {
            for (const float s : {-1.0f, 1.0f})
                _mesh.Box(at(0.05f * s, 0.045f, 0.108f), {0.082f, 0.1f, 0.016f}, hair, on, {0, 28 * s, 0});
            for (const float s : {-1.0f, 1.0f})
            {
                _mesh.Tube(at(0.1f * s, 0.18f, 0), at(0.17f * s, 0.24f, -0.01f), 0.028f, 0.022f, trim, trim, on, 5);
                _mesh.Tube(at(0.17f * s, 0.24f, -0.01f), at(0.185f * s, 0.35f, 0.01f), 0.022f, 0.003f, trim,
                           Lighter(trim, 0.3f), on, 5);
            }
        }
        if (style == "crest")
        {
            const glm::vec3 way[] = {at(0, 0.27f, 0.05f), at(0, 0.36f, -0.02f), at(0, 0.35f, -0.13f),
                                     at(0, 0.2f, -0.21f), at(0, 0.02f, -0.22f)};
            for (int i = 0; i < 4; ++i)
                _mesh.Tube(way[i], way[i + 1], 0.022f + 0.008f * float(i), i < 3 ? 0.03f + 0.008f * float(i) : 0.006f,
                           Darker(trim, 0.05f * float(i)), Darker(trim, 0.08f * float(i)), i < 3 ? on : Bone("Hair1"),
                           5);
        }
    }
    else if (style == "hat") // wide, pointed
    {
        _mesh.Loft({{at(0, 0.16f, -0.01f), 0.24f, 0.24f, Darker(hair, 0.25f), on},
                    {at(0, 0.19f, -0.01f), 0.13f, 0.14f, hair, on},
                    {at(0, 0.33f, -0.025f), 0.07f, 0.075f, hair, on},
                    {at(0.01f, 0.46f, -0.07f), 0.008f, 0.008f, Lighter(hair, 0.1f), on}},
                   11);
        _mesh.Loft(
            {{at(0, 0.188f, -0.01f), 0.134f, 0.144f, trim, on}, {at(0, 0.215f, -0.012f), 0.126f, 0.136f, trim, on}},
            11);
        cap(ColourOf("#3A2A20", hair), -0.01f);
    }
    else
        return false;
    if (style == "crown")
    {
        _mesh.Loft({{at(0, 0.168f, -0.01f), 0.11f * wide, 0.118f, trim, on},
                    {at(0, 0.19f, -0.01f), 0.11f * wide, 0.118f, Lighter(trim, 0.2f), on}},
                   10, 0.5f, true);
        for (int i = 0; i < 5; ++i)
        {
            const float turn = (float(i) - 2) * 0.5f;
            const glm::vec3 root = at(std::sin(turn) * 0.11f, 0.185f, std::cos(turn) * 0.118f - 0.01f);
            _mesh.Tube(root, root + glm::vec3(0, i == 2 ? 0.07f : 0.045f, 0), 0.014f, 0.003f, trim, Lighter(trim, 0.3f),
                       on, 4);
        }
    }
    return true;
}
