// Weapons, tools and bags. The grip is at the origin, the blade points along +z, its edge and the flight of arrows
// along -y. Bags and chests stand on the ground, at height 0.
#include "ClothesBuilder.h"
#include "Gear.h"
#include <cmath>
#include <glm/trigonometric.hpp>

using namespace Platform;

namespace
{
struct CrossSection // of a blade along z: a lozenge
{
    float z, halfWidth, halfThickness; // along y and x
    float y = 0;                       // of its centre
};
void AddBlade(SkinnedMesh& mesh, std::initializer_list<CrossSection> sections, Colour colour)
{
    const auto corner = [&](const CrossSection& section, int i) {
        const glm::vec3 around[] = {{section.halfThickness, 0, 0},
                                    {0, section.halfWidth, 0},
                                    {-section.halfThickness, 0, 0},
                                    {0, -section.halfWidth, 0}};
        return SkinnedMesh::Corner{
            glm::vec3(0, section.y, section.z) + around[i % 4], i & 1 ? Lighter(colour, 0.3f) : colour, {}};
    };
    for (const CrossSection* section = sections.begin(); section + 1 != sections.end(); ++section)
        for (int i = 0; i < 4; ++i)
            mesh.Quad(corner(section[0], i), corner(section[0], i + 1), corner(section[1], i + 1),
                      corner(section[1], i), {0, (section[0].y + section[1].y) / 2, (section[0].z + section[1].z) / 2});
}

void AddSword(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Tube({0, 0, -0.09f}, {0, 0, 0.075f}, 0.015f, 0.016f, colours.grip, Lighter(colours.grip, 0.1f), {}, 6);
    mesh.Ball({0, 0, -0.11f}, glm::vec3(0.026f), colours.trim, {}, 6, 4);
    mesh.Tube({0, -0.1f, 0.1f}, {0, 0, 0.08f}, 0.012f, 0.018f, colours.trim, colours.trim, {}, 5);
    mesh.Tube({0, 0.1f, 0.1f}, {0, 0, 0.08f}, 0.012f, 0.018f, colours.trim, colours.trim, {}, 5);
    AddBlade(mesh, {{0.08f, 0.03f, 0.009f}, {0.16f, 0.027f, 0.009f}, {0.72f, 0.022f, 0.006f}, {0.86f, 0.001f, 0.001f}},
             colours.steel);
}

void AddGreatsword(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Tube({0, 0, -0.32f}, {0, 0, 0.1f}, 0.017f, 0.019f, colours.grip, Lighter(colours.grip, 0.12f), {}, 6);
    mesh.Ball({0, 0, -0.345f}, glm::vec3(0.034f), colours.trim, {}, 6, 4);
    mesh.Tube({0, -0.17f, 0.14f}, {0, 0, 0.105f}, 0.014f, 0.025f, colours.trim, colours.trim, {}, 5);
    mesh.Tube({0, 0.17f, 0.14f}, {0, 0, 0.105f}, 0.014f, 0.025f, colours.trim, colours.trim, {}, 5);
    AddBlade(mesh,
             {{0.1f, 0.036f, 0.013f},
              {0.24f, 0.032f, 0.013f},
              {0.27f, 0.056f, 0.011f},
              {0.36f, 0.046f, 0.012f},
              {1.1f, 0.04f, 0.009f},
              {1.32f, 0.001f, 0.001f}},
             colours.steel);
    mesh.Box({0, 0, 0.6f}, {0.026f, 0.012f, 0.6f}, Darker(colours.steel, 0.3f), {});
}

void AddDagger(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Tube({0, 0, -0.06f}, {0, 0, 0.05f}, 0.014f, 0.015f, colours.grip, colours.grip, {}, 5);
    mesh.Ball({0, 0, -0.07f}, glm::vec3(0.019f), colours.trim, {}, 5, 4);
    mesh.Box({0, 0, 0.058f}, {0.02f, 0.095f, 0.018f}, colours.trim, {});
    AddBlade(mesh,
             {{0.06f, 0.022f, 0.008f},
              {0.2f, 0.026f, 0.007f, -0.004f},
              {0.33f, 0.016f, 0.005f, 0.004f},
              {0.42f, 0.001f, 0.001f, 0.022f}},
             colours.steel);
}

void AddBow(SkinnedMesh& mesh, const GearColours& colours)
{
    const Colour dark = Colour::Hex(0x4C3222);
    mesh.Tube({0, 0, -0.07f}, {0, 0, 0.07f}, 0.02f, 0.02f, colours.grip, colours.grip, {}, 6);
    for (const float side : {-1.0f, 1.0f}) // its back faces -y, the direction of arrows
    {
        const glm::vec3 path[] = {{0, 0, 0.06f * side},
                                  {0, -0.025f, 0.25f * side},
                                  {0, 0.045f, 0.45f * side},
                                  {0, 0.15f, 0.62f * side},
                                  {0, 0.145f, 0.72f * side}};
        const float radii[] = {0.019f, 0.02f, 0.015f, 0.011f, 0.006f};
        for (int i = 0; i < 4; ++i)
            mesh.Tube(path[i], path[i + 1], radii[i], radii[i + 1], Platform::Mix(dark, colours.wood, float(i) / 3),
                      colours.wood, {}, 5);
        mesh.Tube({0, -0.014f, 0.2f * side}, {0, -0.016f, 0.24f * side}, 0.026f, 0.025f, colours.trim, colours.trim, {},
                  5);
    }
}

void AddArrow(SkinnedMesh& mesh, const GearColours& colours) // its notch at the origin
{
    mesh.Tube({0, 0, 0}, {0, 0, 0.72f}, 0.009f, 0.009f, colours.wood, Lighter(colours.wood, 0.25f), {}, 4);
    AddBlade(mesh, {{0.7f, 0.026f, 0.01f}, {0.8f, 0.001f, 0.001f}}, Lighter(colours.steel, 0.3f));
    for (int i = 0; i < 3; ++i)
    {
        const float angle = float(i) * 2.094f; // thirds of a turn
        const glm::vec3 out(std::sin(angle) * 0.042f, std::cos(angle) * 0.042f, 0);
        const Colour feather = i ? Colour::Hex(0xE6DFD0) : colours.cloth;
        for (const float side : {-1.0f, 1.0f}) // visible from both sides
            mesh.Quad({{0, 0, 0.16f}, feather, {}}, {{0, 0, 0.03f}, feather, {}},
                      {out + glm::vec3(0, 0, 0.015f), feather, {}}, {out + glm::vec3(0, 0, 0.1f), feather, {}},
                      glm::vec3(out.y, -out.x, 0) * 40.0f * side);
    }
}

void AddFan(SkinnedMesh& mesh, const GearColours& colours)
{
    constexpr int Ribs = 9;
    const Colour cloth = colours.cloth, rim = Lighter(colours.trim, 0.35f);
    const auto at = [](int rib, float distance) {
        const float angle = glm::radians(-62 + 124.0f * float(rib) / (Ribs - 1));
        return glm::vec3(rib & 1 ? 0.009f : -0.009f, std::sin(angle) * distance, std::cos(angle) * distance);
    };
    for (int i = 0; i < Ribs; ++i)
    {
        mesh.Tube({0, 0, -0.03f}, at(i, 0.36f), 0.008f, 0.005f, colours.trim, colours.steel, {}, 4);
        if (i + 1 == Ribs) break;
        for (const float insideX : {-9.0f, 9.0f}) // visible from both sides
        {
            mesh.Quad({at(i, 0.12f), Darker(cloth, 0.25f), {}}, {at(i + 1, 0.12f), Darker(cloth, 0.25f), {}},
                      {at(i + 1, 0.31f), cloth, {}}, {at(i, 0.31f), cloth, {}}, {insideX, 0, 0.2f});
            mesh.Quad({at(i, 0.31f), rim, {}}, {at(i + 1, 0.31f), rim, {}}, {at(i + 1, 0.345f), rim, {}},
                      {at(i, 0.345f), rim, {}}, {insideX, 0, 0.2f});
        }
    }
    mesh.Ball({0, 0, -0.03f}, glm::vec3(0.02f), colours.trim, {}, 6, 4);
    mesh.Tube({0, 0, -0.04f}, {0, -0.02f, -0.2f}, 0.006f, 0.016f, cloth, rim, {}, 4);
}

void AddBell(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Tube({0, 0, -0.07f}, {0, 0, 0.14f}, 0.013f, 0.014f, colours.wood, colours.wood, {}, 6);
    struct Ring
    {
        float z, radius;
        Colour colour;
    };
    const Ring rings[] = {{0.14f, 0.02f, colours.trim},
                          {0.17f, 0.055f, Lighter(colours.trim, 0.15f)},
                          {0.26f, 0.068f, colours.trim},
                          {0.31f, 0.1f, Darker(colours.trim, 0.1f)},
                          {0.325f, 0.102f, Lighter(colours.trim, 0.3f)}};
    for (size_t i = 0; i + 1 < std::size(rings); ++i)
    {
        const Ring &a = rings[i], &b = rings[i + 1];
        mesh.Tube({0, 0, a.z}, {0, 0, b.z}, a.radius, b.radius, a.colour, b.colour, {}, 9);
    }
    mesh.Ball({0, 0, 0.33f}, glm::vec3(0.028f), colours.grip, {}, 6, 4);
    mesh.Tube({0, 0, -0.07f}, {0.01f, -0.05f, -0.22f}, 0.008f, 0.014f, colours.cloth, Lighter(colours.cloth, 0.2f), {},
              4);
}

void AddClaw(SkinnedMesh& mesh, const GearColours& colours) // worn over the knuckles
{
    mesh.Tube({0, 0, -0.05f}, {0, 0, 0.05f}, 0.013f, 0.013f, colours.grip, colours.grip, {}, 5);
    mesh.Box({0, -0.045f, 0}, {0.06f, 0.03f, 0.11f}, Darker(colours.steel, 0.4f), {});
    for (int i = -1; i <= 1; ++i)
    {
        const float z = 0.036f * float(i);
        const glm::vec3 path[] = {
            {0, -0.05f, z}, {0.012f, -0.17f, z * 1.3f}, {0.004f, -0.29f, z * 1.5f}, {-0.03f, -0.37f, z * 1.5f}};
        for (int k = 0; k < 3; ++k)
            mesh.Tube(path[k], path[k + 1], 0.014f - 0.003f * float(k), k < 2 ? 0.011f - 0.003f * float(k) : 0.001f,
                      colours.steel, Lighter(colours.steel, 0.25f), {}, 4);
    }
}

void AddRod(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Tube({0, 0, -0.3f}, {0, 0, 0.12f}, 0.018f, 0.015f, colours.grip, colours.grip, {}, 6);
    mesh.Tube({0, 0, 0.12f}, {0, 0.01f, 1}, 0.013f, 0.008f, colours.wood, colours.wood, {}, 5);
    mesh.Tube({0, 0.01f, 1}, {0, 0, 2.5f}, 0.008f, 0.003f, colours.wood, Lighter(colours.wood, 0.3f), {}, 4);
    mesh.Tube({-0.02f, -0.035f, 0.16f}, {0.02f, -0.035f, 0.16f}, 0.03f, 0.03f, colours.trim, colours.trim, {}, 7);
}

void AddPickaxe(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Tube({0, 0, -0.35f}, {0, 0, 0.55f}, 0.018f, 0.02f, colours.wood, Lighter(colours.wood, 0.1f), {}, 6);
    mesh.Box({0, 0, 0.53f}, {0.05f, 0.09f, 0.06f}, Darker(colours.steel, 0.35f), {});
    for (const float side : {-1.0f, 1.0f})
    {
        mesh.Tube({0, 0.03f * side, 0.53f}, {0, 0.17f * side, 0.51f}, 0.024f, 0.02f, Darker(colours.steel, 0.25f),
                  colours.steel, {}, 4);
        mesh.Tube({0, 0.17f * side, 0.51f}, {0, 0.29f * side, 0.45f}, 0.02f, 0.002f, colours.steel,
                  Lighter(colours.steel, 0.25f), {}, 4);
    }
}

void AddLance(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Tube({0, 0, -0.9f}, {0, 0, 1.5f}, 0.019f, 0.019f, colours.wood, Lighter(colours.wood, 0.12f), {}, 6);
    AddBlade(mesh, {{1.46f, 0.016f, 0.012f}, {1.54f, 0.05f, 0.012f}, {1.85f, 0.001f, 0.001f}}, colours.steel);
    for (const float insideX : {-9.0f, 9.0f}) // a pennant, visible from both sides
        mesh.Quad({{0, 0, 1.42f}, colours.cloth, {}}, {{0, 0, 1.2f}, colours.cloth, {}},
                  {{0, 0.3f, 1.26f}, Darker(colours.cloth, 0.2f), {}}, {{0, 0.36f, 1.38f}, colours.cloth, {}},
                  {insideX, 0, 1.3f});
}

void AddQuiver(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Tube({0, 0, -0.28f}, {0, 0, 0.26f}, 0.05f, 0.065f, colours.grip, Lighter(colours.grip, 0.1f), {}, 8);
    mesh.Tube({0, 0, 0.22f}, {0, 0, 0.27f}, 0.07f, 0.07f, colours.trim, colours.trim, {}, 8);
    for (int i = 0; i < 5; ++i)
    {
        const glm::vec3 at(0.03f * std::sin(float(i) * 1.3f), 0.03f * std::cos(float(i) * 1.3f), 0.26f);
        mesh.Tube(at, at + glm::vec3(0, 0, 0.12f), 0.006f, 0.006f, colours.wood, colours.wood, {}, 4);
        mesh.Box(at + glm::vec3(0, 0, 0.13f), {0.03f, 0.006f, 0.07f}, i & 1 ? colours.cloth : Colour::Hex(0xE6DFD0), {},
                 {0, 0, 36 * float(i)});
    }
}

void AddBouquet(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Tube({0, 0, -0.1f}, {0, 0, 0.12f}, 0.02f, 0.035f, Colour::Hex(0x4E6E44), Colour::Hex(0x6E8E54), {}, 6);
    mesh.Tube({0, 0, 0}, {0, 0, 0.05f}, 0.034f, 0.036f, colours.cloth, Lighter(colours.cloth, 0.3f), {}, 7);
    for (int i = 0; i < 9; ++i)
    {
        const float angle = float(i) * 2.4f, out = i ? 0.05f + 0.012f * float(i % 3) : 0; // golden angle
        const Colour petal = i % 3 ? Colour::Hex(0xF6F0E6) : colours.cloth;
        mesh.Ball({std::sin(angle) * out, std::cos(angle) * out, 0.19f - out * 0.8f}, {0.036f, 0.036f, 0.03f}, petal,
                  {}, 6, 4);
    }
}

// Wings for the back, with the origin between the shoulders. The game shows them at 0.72 of their size.
void AddWings(SkinnedMesh& mesh, const GearColours& colours)
{
    constexpr float Size = 1 / 0.72f;
    for (const float side : {-1.0f, 1.0f})
    {
        const glm::vec3 root = glm::vec3(0.07f * side, -0.1f, -0.17f) * Size,
                        wrist = glm::vec3(0.36f * side, 0.06f, -0.42f) * Size;
        mesh.Tube(root, wrist, 0.035f, 0.025f, colours.trim, Lighter(colours.trim, 0.2f), {}, 5);
        for (int i = 0; i < 8; ++i)
        {
            const float share = float(i) / 7;
            const glm::vec3 from = glm::mix(wrist, root, share * 0.85f);
            const glm::vec3 feather =
                glm::vec3((0.56f - 0.42f * share) * side, 0.04f - 0.62f * share, -0.34f + 0.14f * share) * Size *
                (0.95f - 0.2f * share);
            mesh.Tube(from, from + feather, 0.05f, 0.006f, Darker(colours.steel, 0.08f * float(i % 3)),
                      Lighter(colours.steel, 0.25f), {}, 4, 0.25f);
        }
    }
}

void AddChest(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Box({0, 0.11f, 0}, {0.42f, 0.22f, 0.28f}, colours.wood, {});
    mesh.Tube({-0.21f, 0.22f, 0}, {0.21f, 0.22f, 0}, 0.14f, 0.14f, Lighter(colours.wood, 0.1f),
              Lighter(colours.wood, 0.1f), {}, 8);
    for (const float x : {-0.14f, 0.14f})
        mesh.Box({x, 0.16f, 0}, {0.04f, 0.33f, 0.3f}, colours.trim, {});
    mesh.Box({0, 0.2f, 0.145f}, {0.07f, 0.08f, 0.03f}, Lighter(colours.trim, 0.3f), {});
}

void AddBag(SkinnedMesh& mesh, const GearColours& colours)
{
    mesh.Ball({0, 0.13f, 0}, {0.16f, 0.13f, 0.15f}, colours.grip, {}, 8, 5);
    mesh.Tube({0, 0.22f, 0}, {0, 0.34f, 0}, 0.05f, 0.09f, Lighter(colours.grip, 0.12f), Lighter(colours.grip, 0.2f), {},
              7);
    mesh.Tube({0, 0.225f, 0}, {0, 0.255f, 0}, 0.062f, 0.062f, colours.cloth, colours.cloth, {}, 7);
}

const std::map<std::string, void (*)(SkinnedMesh&, const GearColours&)> Weapons{
    {"sword", &AddSword},     {"greatsword", &AddGreatsword},
    {"dagger", &AddDagger},   {"bow", &AddBow},
    {"arrow", &AddArrow},     {"fan", &AddFan},
    {"bell", &AddBell},       {"claw", &AddClaw},
    {"rod", &AddRod},         {"pickaxe", &AddPickaxe},
    {"lance", &AddLance},     {"quiver", &AddQuiver},
    {"bouquet", &AddBouquet}, {"wings", &AddWings},
    {"chest", &AddChest},     {"bag", &AddBag}};
}

SkinnedMesh MakeWeapon(WordReader line)
{
    const std::string name = line.ReadWord();
    GearColours colours;
    for (const auto& [option, colour] :
         {std::pair("steel", &colours.steel), std::pair("trim", &colours.trim), std::pair("grip", &colours.grip),
          std::pair("wood", &colours.wood), std::pair("cloth", &colours.cloth)})
        *colour = ParseColour(line.TakeOption(option), *colour);
    const float size = line.TakeOption("size", 1.0f);
    const std::string gem = line.TakeOption("gem");
    if (!line.IsAtEnd()) throw std::runtime_error(line.ReadWord() + " is not understood");
    const auto weapon = Weapons.find(name);
    if (weapon == Weapons.end()) throw std::runtime_error("no gear is called " + name);
    SkinnedMesh mesh;
    mesh.Transform = glm::mat4(glm::mat3(size));
    weapon->second(mesh, colours);
    if (gem.empty()) return mesh;
    mesh.Glows = true;
    for (const float side : {-1.0f, 1.0f}) // of the guard
        mesh.Ball({0.012f * side, 0, 0.095f}, {0.016f, 0.022f, 0.022f}, ParseColour(gem, colours.trim), {}, 6, 4);
    return mesh;
}

std::pair<glm::vec3, glm::vec3> BowTips(const SkinnedMesh& bow)
{
    const auto [lower, upper] =
        std::ranges::minmax_element(bow.Corners(), {}, [](const SkinnedVertex& corner) { return corner.position.z; });
    return {lower->position, upper->position};
}
