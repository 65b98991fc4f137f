// Things for the hand: the grip is at the origin, the blade points along +z, its edge and an arrow's way along -y.
// Things that lie on the ground have it at height 0.
#include "ClothesBuilder.h"
#include "Gear.h"
#include <cmath>
#include <glm/trigonometric.hpp>

using namespace Platform;

namespace
{

// A cross-section of a long thing along z: a lozenge with its width (up and down) and thickness.
struct Cut
{
    float z, wide, thick;
    float up = 0;
};
void Blade(SkinnedMesh& mesh, std::initializer_list<Cut> cuts, Colour colour)
{
    const auto corner = [&](const Cut& cut, int i) {
        const glm::vec3 around[] = {{cut.thick, 0, 0}, {0, cut.wide, 0}, {-cut.thick, 0, 0}, {0, -cut.wide, 0}};
        return SkinnedMesh::Corner{
            glm::vec3(0, cut.up, cut.z) + around[i % 4], i & 1 ? Lighter(colour, 0.3f) : colour, {}};
    };
    for (const Cut* cut = cuts.begin(); cut + 1 != cuts.end(); ++cut)
        for (int i = 0; i < 4; ++i)
            mesh.Quad(corner(cut[0], i), corner(cut[0], i + 1), corner(cut[1], i + 1), corner(cut[1], i),
                      {0, (cut[0].up + cut[1].up) / 2, (cut[0].z + cut[1].z) / 2});
}

void Sword(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Tube({0, 0, -0.09f}, {0, 0, 0.075f}, 0.015f, 0.016f, t.grip, Lighter(t.grip, 0.1f), {}, 6);
    mesh.Ball({0, 0, -0.11f}, glm::vec3(0.026f), t.trim, {}, 6, 4);
    mesh.Tube({0, -0.1f, 0.1f}, {0, 0, 0.08f}, 0.012f, 0.018f, t.trim, t.trim, {}, 5);
    mesh.Tube({0, 0.1f, 0.1f}, {0, 0, 0.08f}, 0.012f, 0.018f, t.trim, t.trim, {}, 5);
    Blade(mesh, {{0.08f, 0.03f, 0.009f}, {0.16f, 0.027f, 0.009f}, {0.72f, 0.022f, 0.006f}, {0.86f, 0.001f, 0.001f}},
          t.steel);
}

void Greatsword(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Tube({0, 0, -0.32f}, {0, 0, 0.1f}, 0.017f, 0.019f, t.grip, Lighter(t.grip, 0.12f), {}, 6);
    mesh.Ball({0, 0, -0.345f}, glm::vec3(0.034f), t.trim, {}, 6, 4);
    mesh.Tube({0, -0.17f, 0.14f}, {0, 0, 0.105f}, 0.014f, 0.025f, t.trim, t.trim, {}, 5);
    mesh.Tube({0, 0.17f, 0.14f}, {0, 0, 0.105f}, 0.014f, 0.025f, t.trim, t.trim, {}, 5);
    Blade(mesh,
          {{0.1f, 0.036f, 0.013f},
           {0.24f, 0.032f, 0.013f},
           {0.27f, 0.056f, 0.011f},
           {0.36f, 0.046f, 0.012f},
           {1.1f, 0.04f, 0.009f},
           {1.32f, 0.001f, 0.001f}},
          t.steel);
    mesh.Box({0, 0, 0.6f}, {0.026f, 0.012f, 0.6f}, Darker(t.steel, 0.3f), {});
}

void Dagger(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Tube({0, 0, -0.06f}, {0, 0, 0.05f}, 0.014f, 0.015f, t.grip, t.grip, {}, 5);
    mesh.Ball({0, 0, -0.07f}, glm::vec3(0.019f), t.trim, {}, 5, 4);
    mesh.Box({0, 0, 0.058f}, {0.02f, 0.095f, 0.018f}, t.trim, {});
    Blade(mesh,
          {{0.06f, 0.022f, 0.008f},
           {0.2f, 0.026f, 0.007f, -0.004f},
           {0.33f, 0.016f, 0.005f, 0.004f},
           {0.42f, 0.001f, 0.001f, 0.022f}},
          t.steel);
}

void Bow(SkinnedMesh& mesh, const GearColours& t)
{
    const Colour dark = Colour::Hex(0x4C3222);
    mesh.Tube({0, 0, -0.07f}, {0, 0, 0.07f}, 0.02f, 0.02f, t.grip, t.grip, {}, 6);
    for (const float s : {-1.0f, 1.0f}) // its back faces -y, the direction of arrows
    {
        const glm::vec3 way[] = {{0, 0, 0.06f * s},
                                 {0, -0.025f, 0.25f * s},
                                 {0, 0.045f, 0.45f * s},
                                 {0, 0.15f, 0.62f * s},
                                 {0, 0.145f, 0.72f * s}};
        const float thick[] = {0.019f, 0.02f, 0.015f, 0.011f, 0.006f};
        for (int i = 0; i < 4; ++i)
            mesh.Tube(way[i], way[i + 1], thick[i], thick[i + 1], Platform::Mix(dark, t.wood, float(i) / 3), t.wood, {},
                      5);
        mesh.Tube({0, -0.014f, 0.2f * s}, {0, -0.016f, 0.24f * s}, 0.026f, 0.025f, t.trim, t.trim, {}, 5);
    }
}

void Arrow(SkinnedMesh& mesh, const GearColours& t) // its notch at the origin
{
    mesh.Tube({0, 0, 0}, {0, 0, 0.72f}, 0.009f, 0.009f, t.wood, Lighter(t.wood, 0.25f), {}, 4);
    Blade(mesh, {{0.7f, 0.026f, 0.01f}, {0.8f, 0.001f, 0.001f}}, Lighter(t.steel, 0.3f));
    for (int i = 0; i < 3; ++i)
    {
        const float turn = float(i) * 2.094f;
        const glm::vec3 out(std::sin(turn) * 0.042f, std::cos(turn) * 0.042f, 0);
        const Colour feather = i ? Colour::Hex(0xE6DFD0) : t.cloth;
        for (const float s : {-1.0f, 1.0f})
            mesh.Quad({{0, 0, 0.16f}, feather, {}}, {{0, 0, 0.03f}, feather, {}},
                      {out + glm::vec3(0, 0, 0.015f), feather, {}}, {out + glm::vec3(0, 0, 0.1f), feather, {}},
                      glm::vec3(out.y, -out.x, 0) * 40.0f * s);
    }
}

void Fan(SkinnedMesh& mesh, const GearColours& t)
{
    constexpr int Ribs = 9;
    const Colour cloth = t.cloth, rim = Lighter(t.trim, 0.35f);
    const auto spot = [](int i, float far) {
        const float turn = glm::radians(-62 + 124.0f * float(i) / (Ribs - 1));
        return glm::vec3(i & 1 ? 0.009f : -0.009f, std::sin(turn) * far, std::cos(turn) * far);
    };
    for (int i = 0; i < Ribs; ++i)
    {
        mesh.Tube({0, 0, -0.03f}, spot(i, 0.36f), 0.008f, 0.005f, t.trim, t.steel, {}, 4);
        if (i + 1 == Ribs) break;
        for (const float s : {-9.0f, 9.0f})
        {
            mesh.Quad({spot(i, 0.12f), Darker(cloth, 0.25f), {}}, {spot(i + 1, 0.12f), Darker(cloth, 0.25f), {}},
                      {spot(i + 1, 0.31f), cloth, {}}, {spot(i, 0.31f), cloth, {}}, {s, 0, 0.2f});
            mesh.Quad({spot(i, 0.31f), rim, {}}, {spot(i + 1, 0.31f), rim, {}}, {spot(i + 1, 0.345f), rim, {}},
                      {spot(i, 0.345f), rim, {}}, {s, 0, 0.2f});
        }
    }
    mesh.Ball({0, 0, -0.03f}, glm::vec3(0.02f), t.trim, {}, 6, 4);
    mesh.Tube({0, 0, -0.04f}, {0, -0.02f, -0.2f}, 0.006f, 0.016f, cloth, rim, {}, 4);
}

void Bell(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Tube({0, 0, -0.07f}, {0, 0, 0.14f}, 0.013f, 0.014f, t.wood, t.wood, {}, 6);
    const auto ring = [](float z, float radius, Colour colour) { return std::tuple(z, radius, colour); };
    const std::tuple<float, float, Colour> way[] = {
        ring(0.14f, 0.02f, t.trim), ring(0.17f, 0.055f, Lighter(t.trim, 0.15f)), ring(0.26f, 0.068f, t.trim),
        ring(0.31f, 0.1f, Darker(t.trim, 0.1f)), ring(0.325f, 0.102f, Lighter(t.trim, 0.3f))};
    for (int i = 0; i < 4; ++i)
        mesh.Tube({0, 0, std::get<0>(way[i])}, {0, 0, std::get<0>(way[i + 1])}, std::get<1>(way[i]),
                  std::get<1>(way[i + 1]), std::get<2>(way[i]), std::get<2>(way[i + 1]), {}, 9);
    mesh.Ball({0, 0, 0.33f}, glm::vec3(0.028f), t.grip, {}, 6, 4);
    mesh.Tube({0, 0, -0.07f}, {0.01f, -0.05f, -0.22f}, 0.008f, 0.014f, t.cloth, Lighter(t.cloth, 0.2f), {}, 4);
}

void Claw(SkinnedMesh& mesh, const GearColours& t) // worn over the knuckles
{
    mesh.Tube({0, 0, -0.05f}, {0, 0, 0.05f}, 0.013f, 0.013f, t.grip, t.grip, {}, 5);
    mesh.Box({0, -0.045f, 0}, {0.06f, 0.03f, 0.11f}, Darker(t.steel, 0.4f), {});
    for (int i = -1; i <= 1; ++i)
    {
        const float z = 0.036f * float(i);
        const glm::vec3 way[] = {
            {0, -0.05f, z}, {0.012f, -0.17f, z * 1.3f}, {0.004f, -0.29f, z * 1.5f}, {-0.03f, -0.37f, z * 1.5f}};
        for (int k = 0; k < 3; ++k)
            mesh.Tube(way[k], way[k + 1], 0.014f - 0.003f * float(k), k < 2 ? 0.011f - 0.003f * float(k) : 0.001f,
                      t.steel, Lighter(t.steel, 0.25f), {}, 4);
    }
}

void Rod(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Tube({0, 0, -0.3f}, {0, 0, 0.12f}, 0.018f, 0.015f, t.grip, t.grip, {}, 6);
    mesh.Tube({0, 0, 0.12f}, {0, 0.01f, 1}, 0.013f, 0.008f, t.wood, t.wood, {}, 5);
    mesh.Tube({0, 0.01f, 1}, {0, 0, 2.5f}, 0.008f, 0.003f, t.wood, Lighter(t.wood, 0.3f), {}, 4);
    mesh.Tube({-0.02f, -0.035f, 0.16f}, {0.02f, -0.035f, 0.16f}, 0.03f, 0.03f, t.trim, t.trim, {}, 7);
}

void Pickaxe(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Tube({0, 0, -0.35f}, {0, 0, 0.55f}, 0.018f, 0.02f, t.wood, Lighter(t.wood, 0.1f), {}, 6);
    mesh.Box({0, 0, 0.53f}, {0.05f, 0.09f, 0.06f}, Darker(t.steel, 0.35f), {});
    for (const float s : {-1.0f, 1.0f})
    {
        mesh.Tube({0, 0.03f * s, 0.53f}, {0, 0.17f * s, 0.51f}, 0.024f, 0.02f, Darker(t.steel, 0.25f), t.steel, {}, 4);
        mesh.Tube({0, 0.17f * s, 0.51f}, {0, 0.29f * s, 0.45f}, 0.02f, 0.002f, t.steel, Lighter(t.steel, 0.25f), {}, 4);
    }
}

void Lance(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Tube({0, 0, -0.9f}, {0, 0, 1.5f}, 0.019f, 0.019f, t.wood, Lighter(t.wood, 0.12f), {}, 6);
    Blade(mesh, {{1.46f, 0.016f, 0.012f}, {1.54f, 0.05f, 0.012f}, {1.85f, 0.001f, 0.001f}}, t.steel);
    for (const float s : {-9.0f, 9.0f}) // a pennant
        mesh.Quad({{0, 0, 1.42f}, t.cloth, {}}, {{0, 0, 1.2f}, t.cloth, {}},
                  {{0, 0.3f, 1.26f}, Darker(t.cloth, 0.2f), {}}, {{0, 0.36f, 1.38f}, t.cloth, {}}, {s, 0, 1.3f});
}

void Quiver(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Tube({0, 0, -0.28f}, {0, 0, 0.26f}, 0.05f, 0.065f, t.grip, Lighter(t.grip, 0.1f), {}, 8);
    mesh.Tube({0, 0, 0.22f}, {0, 0, 0.27f}, 0.07f, 0.07f, t.trim, t.trim, {}, 8);
    for (int i = 0; i < 5; ++i)
    {
        const glm::vec3 at(0.03f * std::sin(float(i) * 1.3f), 0.03f * std::cos(float(i) * 1.3f), 0.26f);
        mesh.Tube(at, at + glm::vec3(0, 0, 0.12f), 0.006f, 0.006f, t.wood, t.wood, {}, 4);
        mesh.Box(at + glm::vec3(0, 0, 0.13f), {0.03f, 0.006f, 0.07f}, i & 1 ? t.cloth : Colour::Hex(0xE6DFD0), {},
                 {0, 0, 36 * float(i)});
    }
}

void Bouquet(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Tube({0, 0, -0.1f}, {0, 0, 0.12f}, 0.02f, 0.035f, Colour::Hex(0x4E6E44), Colour::Hex(0x6E8E54), {}, 6);
    mesh.Tube({0, 0, 0}, {0, 0, 0.05f}, 0.034f, 0.036f, t.cloth, Lighter(t.cloth, 0.3f), {}, 7);
    for (int i = 0; i < 9; ++i)
    {
        const float turn = float(i) * 2.4f, out = i ? 0.05f + 0.012f * float(i % 3) : 0;
        const Colour petal = i % 3 ? Colour::Hex(0xF6F0E6) : t.cloth;
        mesh.Ball({std::sin(turn) * out, std::cos(turn) * out, 0.19f - out * 0.8f}, {0.036f, 0.036f, 0.03f}, petal, {},
                  6, 4);
    }
}

// Wings for the back, with the origin between the shoulders. The game shows them at 0.72 of their size.
void Wings(SkinnedMesh& mesh, const GearColours& t)
{
    constexpr float Size = 1 / 0.72f;
    for (const float s : {-1.0f, 1.0f})
    {
        const glm::vec3 root = glm::vec3(0.07f * s, -0.1f, -0.17f) * Size,
                        wrist = glm::vec3(0.36f * s, 0.06f, -0.42f) * Size;
        mesh.Tube(root, wrist, 0.035f, 0.025f, t.trim, Lighter(t.trim, 0.2f), {}, 5);
        for (int i = 0; i < 8; ++i)
        {
            const float share = float(i) / 7;
            const glm::vec3 from = glm::mix(wrist, root, share * 0.85f);
            const glm::vec3 way =
                glm::vec3((0.56f - 0.42f * share) * s, 0.04f - 0.62f * share, -0.34f + 0.14f * share) * Size *
                (0.95f - 0.2f * share);
            mesh.Tube(from, from + way, 0.05f, 0.006f, Darker(t.steel, 0.08f * float(i % 3)), Lighter(t.steel, 0.25f),
                      {}, 4, 0.25f);
        }
    }
}

void Chest(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Box({0, 0.11f, 0}, {0.42f, 0.22f, 0.28f}, t.wood, {});
    mesh.Tube({-0.21f, 0.22f, 0}, {0.21f, 0.22f, 0}, 0.14f, 0.14f, Lighter(t.wood, 0.1f), Lighter(t.wood, 0.1f), {}, 8);
    for (const float x : {-0.14f, 0.14f})
        mesh.Box({x, 0.16f, 0}, {0.04f, 0.33f, 0.3f}, t.trim, {});
    mesh.Box({0, 0.2f, 0.145f}, {0.07f, 0.08f, 0.03f}, Lighter(t.trim, 0.3f), {});
}

void Bag(SkinnedMesh& mesh, const GearColours& t)
{
    mesh.Ball({0, 0.13f, 0}, {0.16f, 0.13f, 0.15f}, t.grip, {}, 8, 5);
    mesh.Tube({0, 0.22f, 0}, {0, 0.34f, 0}, 0.05f, 0.09f, Lighter(t.grip, 0.12f), Lighter(t.grip, 0.2f), {}, 7);
    mesh.Tube({0, 0.225f, 0}, {0, 0.255f, 0}, 0.062f, 0.062f, t.cloth, t.cloth, {}, 7);
}

const std::vector<std::pair<std::string, void (*)(SkinnedMesh&, const GearColours&)>> Weapons{
    {"sword", &Sword},     {"greatsword", &Greatsword},
    {"dagger", &Dagger},   {"bow", &Bow},
    {"arrow", &Arrow},     {"fan", &Fan},
    {"bell", &Bell},       {"claw", &Claw},
    {"rod", &Rod},         {"pickaxe", &Pickaxe},
    {"lance", &Lance},     {"quiver", &Quiver},
    {"bouquet", &Bouquet}, {"wings", &Wings},
    {"chest", &Chest},     {"bag", &Bag}};
}

SkinnedMesh MakeWeapon(WordReader line)
{
    const std::string name = line.ReadWord();
    GearColours tones;
    for (const auto& [own, colour] :
         {std::pair("steel", &tones.steel), std::pair("trim", &tones.trim), std::pair("grip", &tones.grip),
          std::pair("wood", &tones.wood), std::pair("cloth", &tones.cloth)})
        *colour = ParseColour(line.TakeOption(own), *colour);
    const float size = line.TakeOption("size", 1.0f);
    const std::string gem = line.TakeOption("gem");
    if (!line.IsAtEnd()) throw std::runtime_error(line.ReadWord() + " is not understood");
    for (const auto& [own, make] : Weapons)
        if (own == name)
        {
            SkinnedMesh mesh;
            mesh.Transform = glm::mat4(glm::mat3(size));
            make(mesh, tones);
            mesh.Glows = true;
            for (const float side : {-1.0f, 1.0f}) // visible from both sides
                if (!gem.empty())
                    mesh.Ball({0.012f * side, 0, 0.095f}, {0.016f, 0.022f, 0.022f}, ParseColour(gem, tones.trim), {}, 6,
                              4);
            return mesh;
        }
    throw std::runtime_error("no gear is called " + name);
}

std::pair<glm::vec3, glm::vec3> BowTips(const SkinnedMesh& bow)
{
    const auto [lower, upper] =
        std::ranges::minmax_element(bow.Corners(), {}, [](const SkinnedVertex& corner) { return corner.position.z; });
    return {lower->position, upper->position};
}
