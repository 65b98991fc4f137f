// Objects that never move: gates, guild houses, stones, trees. They have a single bone and stand at height 0.
#include "ClothesBuilder.h"
#include "Gear.h"
#include "LandShapeBody.h"
#include <glm/gtc/matrix_transform.hpp>

using namespace Platform;

namespace
{
const Colour Stone = Colour::Hex(0x8A8E94), Timber = Colour::Hex(0x6A4C34), Iron = Colour::Hex(0x3A4048),
             Leather = Colour::Hex(0xA98B5C);

void AddStair(SkinnedMesh& mesh, Colour) // to another floor, round a pillar with a light on it
{
    constexpr int Steps = 13;
    mesh.Tube({0, -0.1f, 0}, {0, 0.12f, 0}, 2.1f, 2, Darker(Stone, 0.55f), Darker(Stone, 0.45f), {}, 10);
    mesh.Tube({0, 0.1f, 0}, {0, 4.3f, 0}, 0.36f, 0.28f, Darker(Stone, 0.55f), Darker(Stone, 0.35f), {}, 8);
    for (int i = 0; i < Steps; ++i)
    {
        const float degrees = 29 * float(i), angle = glm::radians(degrees);
        mesh.Box({std::sin(angle) * 1.02f, 0.22f + 0.28f * float(i), std::cos(angle) * 1.02f}, {0.86f, 0.2f, 1.5f},
                 Darker(Stone, i & 1 ? 0.42f : 0.3f), {}, {0, degrees, 0});
    }
    mesh.Tube({0, 4.3f, 0}, {0, 4.5f, 0}, 0.3f, 0.5f, Darker(Stone, 0.4f), Darker(Stone, 0.25f), {}, 8);
    mesh.Glows = true;
    mesh.Tube({0, 4.5f, 0}, {0, 5.2f, 0}, 0.26f, 0.02f, Colour::Hex(0xFFB050), Colour::Hex(0xFFF0B0), {}, 5);
}

void AddWoodenGate(SkinnedMesh& mesh, Colour)
{
    for (int i = -4; i <= 4; ++i)
        mesh.Tube({0.42f * float(i), 0, 0}, {0.42f * float(i), 3.1f + 0.12f * float(i & 1), 0}, 0.2f, 0.17f, Timber,
                  Lighter(Timber, 0.06f * float(i & 1)), {}, 6);
    for (const float y : {0.7f, 2.3f})
        mesh.Box({0, y, 0.2f}, {3.9f, 0.26f, 0.12f}, Iron, {});
}

void AddFlag(SkinnedMesh& mesh, Colour colour)
{
    mesh.Tube({0, 0, 0}, {0, 4.6f, 0}, 0.07f, 0.05f, Timber, Lighter(Timber, 0.15f), {}, 6);
    mesh.Ball({0, 4.7f, 0}, glm::vec3(0.11f), Colour::Hex(0xD8B060), {}, 7, 5);
    for (const float insideZ : {-9.0f, 9.0f}) // visible from both sides
        for (int i = 0; i < 4; ++i)
        {
            const auto at = [&](int k, float y) {
                return SkinnedMesh::Corner{{0.05f + 0.45f * float(k), y, 0.09f * std::sin(float(k) * 1.7f)},
                                           Lighter(colour, k & 1 ? 0.14f : 0),
                                           {}};
            };
            mesh.Quad(at(i, 3.1f), at(i + 1, 3.1f), at(i + 1, 4.5f), at(i, 4.5f), {0.8f, 3.8f, insideZ});
        }
}

void AddVein(SkinnedMesh& mesh, Colour colour)
{
    mesh.Ball({0, 0.4f, 0}, {0.95f, 0.75f, 0.8f}, Stone, {}, 7, 5);
    mesh.Ball({0.7f, 0.2f, 0.4f}, {0.5f, 0.42f, 0.5f}, Darker(Stone, 0.15f), {}, 6, 4);
    for (int i = 0; i < 9; ++i)
    {
        const float angle = 2.4f * float(i), up = 0.3f + 0.08f * float(i); // golden angle
        const glm::vec3 out(std::sin(angle) * 0.75f, up, std::cos(angle) * 0.62f);
        mesh.Tube(out * 0.9f, out * 1.25f, 0.13f, 0.02f, colour, Lighter(colour, 0.35f), {}, 5);
    }
}

// ---- the stand of a private shop. Its parts have their front towards -z; AddStall() turns them around
void AddPotion(SkinnedMesh& mesh, glm::vec3 position, Colour colour, float size)
{
    const Colour cork = Colour::Hex(0xD8CFAE);
    const auto up = [&](float y) { return position + glm::vec3(0, y * size, 0); };
    mesh.Tube(up(0), up(0.05f), 0.05f * size, 0.075f * size, colour, colour, {}, 6);
    mesh.Tube(up(0.05f), up(0.13f), 0.075f * size, 0.03f * size, colour, Lighter(colour, 0.2f), {}, 6);
    mesh.Tube(up(0.13f), up(0.2f), 0.026f * size, 0.03f * size, cork, cork, {}, 5);
}

constexpr float TableHeight = 0.87f;
const Colour Brass = Colour::Hex(0xE0B664);

void AddGoodsOnTable(SkinnedMesh& mesh)
{
    const Colour red = Colour::Hex(0xD4483C), blue = Colour::Hex(0x4A84D4), green = Colour::Hex(0x58B878);
    AddPotion(mesh, {-0.78f, TableHeight, -0.12f}, red, 1.25f);
    AddPotion(mesh, {-0.6f, TableHeight, -0.2f}, red, 1.1f);
    AddPotion(mesh, {-0.66f, TableHeight, 0.08f}, blue, 1.3f);
    AddPotion(mesh, {-0.45f, TableHeight, -0.04f}, green, 1.1f);
    // A plate of fruit.
    mesh.Tube({0.02f, TableHeight, -0.02f}, {0.02f, TableHeight + 0.02f, -0.02f}, 0.2f, 0.2f, Darker(Timber, 0.2f),
              Timber, {}, 9);
    for (int i = 0; i < 7; ++i)
        mesh.Ball({0.02f + 0.12f * std::cos(float(i) * 1.05f), TableHeight + 0.06f + 0.03f * float(i % 2),
                   0.12f * std::sin(float(i) * 1.05f)},
                  glm::vec3(0.055f), i % 2 ? Brass : Lighter(Brass, 0.3f), {}, 6, 4);
    // A chest with its lid and its lock.
    mesh.Box({0.58f, TableHeight + 0.13f, 0.1f}, {0.42f, 0.26f, 0.3f}, Timber, {}, {0, 9, 0});
    mesh.Box({0.58f, TableHeight + 0.29f, 0.1f}, {0.44f, 0.07f, 0.32f}, Lighter(Timber, 0.15f), {}, {0, 9, 0});
    mesh.Box({0.55f, TableHeight + 0.18f, -0.07f}, {0.07f, 0.11f, 0.03f}, Brass, {}, {0, 9, 0});
}

void AddGoodsBesideTable(SkinnedMesh& mesh) // a shield, and two swords in a barrel
{
    mesh.Tube({0.86f, 0.42f, -0.4f}, {0.86f, 0.42f, -0.5f}, 0.28f, 0.25f, Colour::Hex(0x9C3B35), Colour::Hex(0xB04840),
              {}, 10);
    mesh.Tube({0.86f, 0.42f, -0.5f}, {0.86f, 0.42f, -0.56f}, 0.08f, 0.05f, Brass, Lighter(Brass, 0.2f), {}, 8);
    mesh.Tube({-0.72f, 0, -0.66f}, {-0.72f, 0.52f, -0.66f}, 0.17f, 0.2f, Timber, Lighter(Timber, 0.1f), {}, 9);
    mesh.Tube({-0.72f, 0.2f, -0.66f}, {-0.72f, 0.25f, -0.66f}, 0.195f, 0.2f, Leather, Leather, {}, 9);
    for (const float side : {-1.0f, 1.0f})
    {
        const glm::vec3 hilt(-0.72f + 0.07f * side, 0.84f + 0.04f * side, -0.65f);
        mesh.Tube(hilt, {-0.72f, 0.35f, -0.66f}, 0.03f, 0.02f, Colour::Hex(0xCDD6DF), Colour::Hex(0xA8B4C0), {}, 4);
        mesh.Tube(hilt, hilt + glm::vec3(0.02f * side, 0.16f, 0), 0.018f, 0.018f, Timber, Timber, {}, 5);
        mesh.Box(hilt, {0.19f, 0.035f, 0.035f}, Brass, {});
    }
}

void AddTable(SkinnedMesh& mesh) // with the posts of the awning
{
    for (const float x : {-1.02f, 1.02f})
    {
        mesh.Tube({x, 0, -0.38f}, {x, 1.92f, -0.38f}, 0.045f, 0.04f, Darker(Timber, 0.2f), Timber, {}, 6);
        mesh.Tube({x, 0, 0.5f}, {x, 2.3f, 0.5f}, 0.045f, 0.04f, Darker(Timber, 0.2f), Timber, {}, 6);
    }
    for (int i = 0; i < 9; ++i) // the boards in front, at the sides and on top
        mesh.Box({-0.88f + 0.22f * float(i), 0.4f, -0.32f}, {0.205f, 0.8f, 0.05f},
                 i % 3 ? Lighter(Timber, 0.05f * float(i % 2)) : Darker(Timber, 0.12f), {});
    for (const float x : {-0.98f, 0.98f})
        mesh.Box({x, 0.4f, 0.05f}, {0.04f, 0.8f, 0.76f}, Darker(Timber, 0.1f), {});
    for (int i = 0; i < 6; ++i)
        mesh.Box({-0.9f + 0.36f * float(i), 0.84f, 0}, {0.355f, 0.06f, 0.84f}, Lighter(Timber, i % 2 ? 0.16f : 0.1f),
                 {});
}

void AddAwning(SkinnedMesh& mesh, Colour colour) // striped, with scallops
{
    constexpr float Top = 2.32f, Edge = 1.82f, HemEnd = 1.69f, ScallopEnd = 1.58f; // heights
    constexpr float Back = 0.55f, Front = -0.69f, StripeWidth = 0.23f;
    const auto at = [](float x, float y, float z, Colour c) { return SkinnedMesh::Corner{{x, y, z}, c, {}}; };
    for (int i = 0; i < 8; ++i)
    {
        const float a = -0.92f + StripeWidth * float(i), b = a + StripeWidth;
        const Colour cloth = i % 2 ? Colour::Hex(0xE3D3AB) : colour, hem = Darker(cloth, 0.14f);
        for (const float inside : {-9.0f, 9.0f}) // visible from both sides
        {
            mesh.Quad(at(a, Top, Back, cloth), at(b, Top, Back, cloth), at(b, Edge, Front, cloth),
                      at(a, Edge, Front, cloth), {0, inside, 0});
            mesh.Quad(at(a, Edge, Front, hem), at(b, Edge, Front, hem), at(b, HemEnd, Front, hem),
                      at(a, HemEnd, Front, hem), {0, 1.7f, inside});
            mesh.Triangle(at(a, HemEnd, Front, hem), at(b, HemEnd, Front, hem), at((a + b) / 2, ScallopEnd, Front, hem),
                          {0, 1.7f, inside});
        }
    }
}

void AddHangingLamp(SkinnedMesh& mesh)
{
    mesh.Tube({0, 1.86f, -0.5f}, {0, 1.66f, -0.5f}, 0.01f, 0.01f, Iron, Iron, {}, 4);
    mesh.Tube({0, 1.68f, -0.5f}, {0, 1.62f, -0.5f}, 0.02f, 0.085f, Leather, Leather, {}, 6);
    mesh.Tube({0, 1.46f, -0.5f}, {0, 1.43f, -0.5f}, 0.085f, 0.06f, Leather, Leather, {}, 6);
    mesh.Glows = true;
    mesh.Box({0, 1.54f, -0.5f}, {0.12f, 0.16f, 0.12f}, Colour::Hex(0xFFD98A), {});
}

void AddStall(SkinnedMesh& mesh, Colour colour)
{
    const glm::mat4 before = mesh.Transform;
    mesh.Transform = glm::rotate(before, glm::radians(180.0f), {0, 1, 0});
    AddTable(mesh);
    AddAwning(mesh, colour);
    AddGoodsOnTable(mesh);
    AddGoodsBesideTable(mesh);
    AddHangingLamp(mesh);
    mesh.Transform = before;
}

// ---- for feasts
void AddTree(SkinnedMesh& mesh, Colour colour) // a festive one, with decorations in that colour
{
    mesh.Tube({0, 0, 0}, {0, 1, 0}, 0.2f, 0.17f, Timber, Timber, {}, 6);
    for (int i = 0; i < 4; ++i)
        mesh.Tube({0, 0.7f + 0.95f * float(i), 0}, {0, 2.4f + 0.9f * float(i), 0}, 1.7f - 0.38f * float(i), 0.03f,
                  Colour::Hex(0x2F5540), Colour::Hex(0x4E7A58), {}, 9);
    mesh.Glows = true;
    for (int i = 0; i < 22; ++i)
    {
        const float angle = 2.4f * float(i), y = 0.85f + 0.16f * float(i), out = 1.62f - 0.41f * (y - 0.7f);
        mesh.Ball({std::sin(angle) * out, y, std::cos(angle) * out}, glm::vec3(0.09f),
                  i % 3 ? colour : Colour::Hex(0xFFE6A0), {}, 6, 4);
    }
    mesh.Ball({0, 5.2f, 0}, glm::vec3(0.17f), Colour::Hex(0xFFE6A0), {}, 5, 3);
}

void AddEgg(SkinnedMesh& mesh, Colour colour)
{
    mesh.Tube({0, 0, 0}, {0, 0.35f, 0}, 1, 0.7f, Colour::Hex(0xB89A5A), Colour::Hex(0xD8BC78), {}, 9);
    mesh.Ball({0, 1.3f, 0}, {0.8f, 1.15f, 0.8f}, colour, {}, 10, 7);
    for (const float y : {0.9f, 1.3f, 1.7f}) // bands around it; their upper edge is 0.14 higher: 1.06 = 1.2 - 0.14
        mesh.Tube({0, y, 0}, {0, y + 0.14f, 0}, 0.8f - 0.5f * std::abs(y - 1.2f) * std::abs(y - 1.2f) + 0.02f,
                  0.8f - 0.5f * std::abs(y - 1.06f) * std::abs(y - 1.06f) + 0.02f, Colour::Hex(0xFFF4DC),
                  Colour::Hex(0xE8A0B8), {}, 10);
}

void AddLantern(SkinnedMesh& mesh, Colour colour)
{
    mesh.Tube({0, 0, 0}, {0, 0.3f, 0}, 0.8f, 0.6f, Colour::Hex(0xB8935A), Colour::Hex(0xD8B676), {}, 8);
    mesh.Tube({0, 2.1f, 0}, {0, 2.9f, 0}, 0.75f, 0.04f, Colour::Hex(0xD8B676), Colour::Hex(0xFFE6A0), {}, 8);
    for (int i = 0; i < 8; ++i)
        mesh.Tube({std::sin(0.785f * float(i)) * 0.6f, 0.3f, std::cos(0.785f * float(i)) * 0.6f},
                  {std::sin(0.785f * float(i)) * 0.68f, 2.1f, std::cos(0.785f * float(i)) * 0.68f}, 0.05f, 0.05f,
                  Colour::Hex(0xB8935A), Colour::Hex(0xD8B676), {}, 4);
    mesh.Glows = true;
    mesh.Tube({0, 0.3f, 0}, {0, 2.1f, 0}, 0.5f, 0.58f, colour, Lighter(colour, 0.4f), {}, 8);
}

void AddPumpkin(SkinnedMesh& mesh, Colour colour)
{
    for (int i = 0; i < 8; ++i)
        mesh.Ball({std::sin(0.785f * float(i)) * 0.45f, 0.85f, std::cos(0.785f * float(i)) * 0.45f},
                  {0.62f, 0.85f, 0.62f}, i & 1 ? colour : Darker(colour, 0.1f), {}, 7, 5);
    mesh.Tube({0, 1.6f, 0}, {0.12f, 2.05f, 0}, 0.14f, 0.08f, Colour::Hex(0x4E6E44), Colour::Hex(0x6E8E54), {}, 5);
    mesh.Glows = true;
    for (const float side : {-1.0f, 1.0f})
        mesh.Box({0.3f * side, 1.1f, 1.0f}, {0.26f, 0.2f, 0.16f}, Colour::Hex(0xFFE07A), {}, {0, 14 * side, 14 * side});
    mesh.Box({0, 0.62f, 1.05f}, {0.7f, 0.14f, 0.12f}, Colour::Hex(0xFFE07A), {});
}

void AddHeart(SkinnedMesh& mesh, Colour colour)
{
    mesh.Tube({0, 0, 0}, {0, 0.4f, 0}, 0.8f, 0.5f, Stone, Lighter(Stone, 0.15f), {}, 8);
    for (const float side : {-1.0f, 1.0f})
        mesh.Ball({0.42f * side, 2, 0}, {0.52f, 0.5f, 0.34f}, colour, {}, 8, 6);
    mesh.Tube({0, 1.95f, 0}, {0, 0.45f, 0}, 0.9f, 0.05f, colour, Darker(colour, 0.25f), {}, 8, 0.4f);
}

void AddCampfire(SkinnedMesh& mesh, Colour colour)
{
    for (int i = 0; i < 9; ++i)
    {
        const float angle = 0.698f * float(i);
        mesh.Ball({std::sin(angle) * 0.78f, 0.07f, std::cos(angle) * 0.78f}, {0.19f, 0.14f, 0.17f},
                  i & 1 ? Stone : Darker(Stone, 0.16f), {}, 5, 4);
    }
    for (int i = 0; i < 5; ++i)
    {
        const float angle = 1.257f * float(i);
        mesh.Tube({std::sin(angle) * 0.62f, 0.04f, std::cos(angle) * 0.62f},
                  {std::sin(angle) * -0.06f, 0.52f, std::cos(angle) * -0.06f}, 0.09f, 0.07f, Timber,
                  Darker(Timber, 0.35f), {}, 6);
    }
    mesh.Glows = true;
    constexpr glm::vec3 FlameTips[] = {
        {0, 1.25f, 0}, {0.2f, 0.85f, 0.1f}, {-0.19f, 0.9f, 0.08f}, {0.02f, 0.8f, -0.22f}};
    for (const glm::vec3 tip : FlameTips)
        mesh.Tube({tip.x * 0.7f, 0.2f, tip.z * 0.7f}, tip, 0.2f, 0.01f, Mix(colour, Colour::Hex(0xFFE9A0), 0.7f),
                  colour, {}, 6);
}

const std::map<std::string, void (*)(SkinnedMesh&, Colour)> Objects{
    {"stair", &AddStair},       {"wooden-gate", &AddWoodenGate},
    {"flag", &AddFlag},         {"vein", &AddVein},
    {"stall", &AddStall},       {"tree", &AddTree},
    {"egg", &AddEgg},           {"lantern", &AddLantern},
    {"pumpkin", &AddPumpkin},   {"heart", &AddHeart},
    {"campfire", &AddCampfire},
};
}

SkinnedMesh MakeObject(WordReader line)
{
    if (line.Accept("built")) return MakeLandShapeBody(line.ReadRest());
    const std::string name = line.ReadWord();
    const Colour colour = line.IsAtEnd() ? Stone : ParseColour(line.ReadWord(), Stone);
    const auto object = Objects.find(name);
    if (object == Objects.end()) throw std::runtime_error("no object is called " + name);
    SkinnedMesh mesh;
    object->second(mesh, colour);
    return mesh;
}
