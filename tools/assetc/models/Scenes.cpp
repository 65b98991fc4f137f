// Small scenes for open land, such as `scene of=sheep`. Each is a single mesh of few triangles.
#include "LandShapes.h"
#include <glm/ext/matrix_transform.hpp>

using namespace Platform;

namespace
{
constexpr Colour Wood = Colour::Hex(0x8C6848), Grey = Colour::Hex(0x9A9A98), Moss = Colour::Hex(0x6F8A44),
                 White = Colour::Hex(0xF4EEDC), Red = Colour::Hex(0xC8402E), Straw = Colour::Hex(0xE0B452),
                 Iron = Colour::Hex(0x6C7480);

struct SceneBuilder
{
    ModelBuilder& model;
    RandomSequence random;
    LowPoly& mesh = model[ModelBuilder::Lit];

    // Runs `build`, whose shapes are relative to this position, rotation and lean to the side.
    template<class F> void At(glm::vec3 position, float degrees, float leanDegrees, F build)
    {
        const glm::mat4 before = mesh.Transform;
        const glm::mat4 rotated = glm::rotate(glm::translate(before, position), glm::radians(-degrees), {0, 1, 0});
        mesh.Transform = glm::rotate(rotated, glm::radians(leanDegrees), {0, 0, 1});
        build();
        mesh.Transform = before;
    }
    void Ball(glm::vec3 position, glm::vec3 radii, Colour low, Colour top, float roughness = 0.1f)
    {
        const Lump lump[] = {{position, radii, roughness}};
        AddLumps(mesh, lump, {low, top, 0.08f}, random);
    }
    void Ball(glm::vec3 position, glm::vec3 radii, Colour colour)
    {
        Ball(position, radii, Darker(colour, 0.3f), Lighter(colour, 0.15f));
    }
    void Pole(glm::vec3 a, glm::vec3 b, float thickness, Colour colour)
    {
        Pipe(mesh, a, b, thickness, thickness * 0.8f, Darker(colour, 0.2f), colour, 3);
    }
    void Blossoms(float radius, int count, Colour colour) // on a circle around the scene
    {
        for (int i = 0; i < count; ++i)
        {
            const glm::vec3 position =
                OnCircle(float(i) * GoldenAngle, radius * random(0.85f, 1.15f), random(0.25f, 0.4f));
            Pipe(mesh, {position.x, -0.1f, position.z}, position, 0.09f, 0.01f, Darker(Moss, 0.2f), Moss, 3);
            Pipe(mesh, position - glm::vec3(0, 0.05f, 0), position + glm::vec3(0, 0.2f, 0), 0.15f, 0.01f, colour,
                 Lighter(colour, 0.4f), 4);
        }
    }
    void Raven(glm::vec3 foot)
    {
        const Colour black = Colour::Hex(0x262A38);
        Ball(foot + glm::vec3(0, 0.2f, 0), {0.16f, 0.17f, 0.28f}, black);
        Pipe(mesh, foot + glm::vec3(0, 0.38f, -0.2f), foot + glm::vec3(0, 0.36f, -0.52f), 0.12f, 0.01f, black,
             Colour::Hex(0xC09040), 4);
        Pipe(mesh, foot + glm::vec3(0, 0.2f, 0.1f), foot + glm::vec3(0, 0.08f, 0.6f), 0.12f, 0.05f, black, black, 3);
    }
};

void BuildHaystacks(SceneBuilder& scene)
{
    const auto addStack = [&](glm::vec3 position, float size) {
        const auto atHeight = [&](float y) { return position + glm::vec3(0, y * size, 0); };
        Column(scene.mesh,
               {{atHeight(-0.4f), 1.05f * size, Darker(Straw, 0.45f)},
                {atHeight(0.8f), 1.25f * size, Straw},
                {atHeight(1.5f), 0.85f * size, Lighter(Straw, 0.2f)},
                {atHeight(2.3f), 0.01f, Lighter(Straw, 0.4f)}},
               7, {.rotation = size, .variation = 0.16f});
        scene.Pole(atHeight(1.9f), atHeight(2.65f), 0.05f, Wood);
    };
    addStack({0, 0, 0}, 1);
    addStack({2.2f, 0, 0.9f}, 0.68f);
    scene.At({0, 0, 0}, -65, 0, [&] { // a rake that leans on the larger one
        scene.Pole({0, -0.1f, -2.1f}, {0, 1.6f, -0.78f}, 0.05f, Wood);
        Beam(scene.mesh, {-0.5f, 1.6f, -0.78f}, {0.5f, 1.6f, -0.78f}, {0.08f, 0.08f}, Darker(Wood, 0.2f), Closed);
        for (const float x : {-0.42f, -0.14f, 0.14f, 0.42f})
            scene.Pole({x, 1.6f, -0.78f}, {x, 1.75f, -1.0f}, 0.03f, Wood);
    });
}

// A scarecrow among pumpkins, or other crops with that colour.
void BuildScarecrow(SceneBuilder& scene, Colour crop)
{
    const glm::mat4 before = scene.mesh.Transform;
    scene.mesh.Transform = glm::scale(before, {1.25f, 1, 0.9f});
    // A heap of earth. Its edge is below the ground, on slopes as well.
    const Ring bed[] = {{{0, -0.5f, 0}, 2.7f, Colour::Hex(0x5A4030)}, {{0, 0.1f, 0}, 1.6f, Colour::Hex(0x7C5A3E)}};
    Column(scene.mesh, bed, 8, {.isClosed = true});
    scene.mesh.Transform = before;
    for (int i = 0; i < 5; ++i)
        scene.Ball({-1.4f + 1.4f * float(i % 3), 0.24f, i < 3 ? -0.85f : 0.95f},
                   glm::vec3(0.36f, 0.3f, 0.36f) * scene.random(0.8f, 1.2f), crop);
    scene.Pole({0, -0.3f, 0}, {0, 2.1f, 0}, 0.07f, Wood);
    scene.Pole({-1.05f, 1.55f, 0}, {1.05f, 1.45f, 0}, 0.06f, Wood);
    Column(scene.mesh,
           {{{0, 0.75f, 0}, 0.42f, Darker(Red, 0.3f)}, {{0, 1.6f, 0}, 0.25f, Red}, {{0, 1.72f, 0}, 0.08f, Red}}, 5);
    for (const float side : {-1.0f, 1.0f})
        Pipe(scene.mesh, {side * 0.15f, 1.52f, 0}, {side * 0.85f, 1.46f, 0}, 0.14f, 0.2f, Red, Darker(Red, 0.15f), 4);
    scene.Ball({0, 1.95f, 0}, {0.24f, 0.26f, 0.24f}, Straw);
    Column(scene.mesh,
           {{{0, 2.08f, 0}, 0.5f, Darker(Wood, 0.3f)}, {{0, 2.14f, 0}, 0.24f, Wood}, {{0.08f, 2.6f, 0}, 0.01f, Wood}},
           6);
    scene.Raven({0.8f, 1.5f, 0});
}

void BuildBeehives(SceneBuilder& scene, Colour blossom)
{
    Column(scene.mesh,
           {{{0, -0.4f, 0.8f}, 0.26f, Darker(Wood, 0.5f)},
            {{0.1f, 1.1f, 0.8f}, 0.15f, Darker(Wood, 0.2f)},
            {{0.1f, 2.8f, 0.8f}, 0.12f, Wood}},
           5);
    std::vector<Lump> crown{{{0.1f, 3.1f, 0.8f}, {0.9f, 0.7f, 0.9f}, 0.12f}};
    for (int i = 0; i < 4; ++i)
        crown.push_back({glm::vec3(0.1f, scene.random(2.2f, 2.7f), 0.8f) + OnCircle(float(i) * 1.6f, 0.85f),
                         glm::vec3(0.8f, 0.6f, 0.8f) * scene.random(0.85f, 1.2f), 0.12f});
    AddLumps(scene.mesh, crown, {Darker(blossom, 0.25f), Lighter(blossom, 0.35f), 0.14f}, scene.random);
    Beam(scene.mesh, {-1.7f, 0.35f, -0.7f}, {1.7f, 0.35f, -0.7f}, {0.7f, 0.12f}, Wood, Closed);
    for (const float x : {-1.4f, 1.4f})
        Beam(scene.mesh, {x, -0.4f, -0.7f}, {x, 0.32f, -0.7f}, {0.12f, 0.5f}, Darker(Wood, 0.3f));
    for (int i = 0; i < 3; ++i)
    {
        const auto atHeight = [&](float y) { return glm::vec3(-1.1f + 1.1f * float(i), 0.4f + y, -0.7f); };
        Column(scene.mesh,
               {{atHeight(0), 0.36f, Darker(Straw, 0.3f)},
                {atHeight(0.35f), 0.38f, Straw},
                {atHeight(0.62f), 0.26f, Lighter(Straw, 0.2f)},
                {atHeight(0.8f), 0.01f, White}},
               6);
        scene.mesh.Triangle(atHeight(0.05f) + glm::vec3(-0.1f, 0, -0.39f), atHeight(0.05f) + glm::vec3(0.1f, 0, -0.39f),
                            atHeight(0.25f) + glm::vec3(0, 0, -0.4f), Colour::Hex(0x3A2A20), atHeight(0.1f));
    }
}

void BuildShrine(SceneBuilder& scene)
{
    Block(scene.mesh, {0, -0.5f, 0}, {1.5f, 0.75f, 1.3f}, Darker(Grey, 0.35f), Grey, {.taper = 0.92f});
    Block(scene.mesh, {0, 0.25f, 0.1f}, {0.62f, 1.1f, 0.55f}, Darker(Grey, 0.2f), Lighter(Grey, 0.15f),
          {.taper = 0.9f});
    Block(scene.mesh, {0, 1.35f, 0.1f}, {0.85f, 0.75f, 0.7f}, Lighter(Grey, 0.2f), Lighter(Grey, 0.35f));
    for (const float z : {-0.26f, 0.46f})
        scene.mesh.Quad({-0.29f, 1.42f, z}, {0.29f, 1.42f, z}, {0.2f, 2, z}, {-0.2f, 2, z}, Colour::Hex(0xFFB850),
                        Colour::Hex(0x6C3A48), {0, 1.6f, 0.1f});
    Column(scene.mesh, {{{0, 2.08f, 0.1f}, 0.78f, Darker(Red, 0.25f)}, {{0, 2.7f, 0.1f}, 0.01f, Red}}, 4);
    for (int i = 0; i < 5; ++i) // candles
    {
        const glm::vec3 position(-0.5f + 0.25f * float(i), 0.25f, -0.42f + 0.08f * float(i % 2));
        const glm::vec3 top = position + glm::vec3(0, 0.2f + 0.1f * float(i * 2 % 3), 0);
        scene.Pole(position, top, 0.07f, White);
        Pipe(scene.mesh, top, top + glm::vec3(0, 0.2f, 0), 0.055f, 0.01f, Colour::Hex(0xFFB030), Colour::Hex(0xFFF0A0),
             3);
    }
    scene.Blossoms(1.1f, 6, Colour::Hex(0xE0607C));
}

void BuildWoodpile(SceneBuilder& scene)
{
    for (int row = 0; row < 3; ++row)
        for (int k = 0; k < 3 - row; ++k)
        {
            const glm::vec3 position(-0.8f + 0.56f * float(k) + 0.28f * float(row), 0.22f + 0.47f * float(row),
                                     scene.random(-0.08f, 0.08f)),
                half(0, 0, 1);
            Pipe(scene.mesh, position - half, position + half, 0.29f, 0.29f, Darker(Wood, 0.2f), Wood, 5);
            for (const float end : {-1.0f, 1.0f})
                Pipe(scene.mesh, position + half * end, position + half * end * 1.03f, 0.27f, 0.01f,
                     Lighter(Straw, 0.25f), Straw, 5);
        }
    Column(scene.mesh, {{{1.7f, -0.3f, -0.5f}, 0.42f, Darker(Wood, 0.45f)}, {{1.7f, 0.45f, -0.5f}, 0.36f, Straw}}, 7,
           {.isClosed = true}); // a block with an axe in it
    scene.Pole({1.7f, 0.6f, -0.5f}, {2.5f, 1.15f, -0.7f}, 0.05f, Wood);
    Beam(scene.mesh, {1.62f, 0.36f, -0.48f}, {1.74f, 0.78f, -0.52f}, {0.07f, 0.28f}, Lighter(Iron, 0.5f), Closed);
    for (const float angle : {0.4f, 1.9f, 3.0f})
        Beam(scene.mesh, glm::vec3(1.7f, 0.06f, -0.5f) + OnCircle(angle, 0.7f),
             glm::vec3(1.9f, 0.08f, -0.6f) + OnCircle(angle + 0.5f, 1.1f), {0.16f, 0.13f}, Straw, Closed);
}

void BuildWashing(SceneBuilder& scene)
{
    const Colour colours[] = {White, Colour::Hex(0x5C8CC8), Red, White, Colour::Hex(0xE8C058)};
    for (const float x : {-2.3f, 2.3f})
        scene.Pole({x, -0.4f, 0}, {x * 1.04f, 2.1f, 0}, 0.08f, Wood);
    const auto rope = [](float x) { return glm::vec3(x, 1.7f + 0.06f * x * x, 0); };
    for (int i = 0; i < 4; ++i)
        scene.Pole(rope(-2.3f + 1.15f * float(i)), rope(-1.15f + 1.15f * float(i)), 0.025f, White);
    for (int i = 0; i < 5; ++i)
    {
        const float x = -1.8f + 0.8f * float(i), width = i % 2 ? 0.44f : 0.66f, drop = scene.random(0.7f, 1.25f),
                    blown = scene.random(0.1f, 0.35f);
        const glm::vec3 a = rope(x), b = rope(x + width), down(0.05f, -drop, -blown);
        scene.mesh.NormalOffset = {0, 0.9f, 0}; // the sun shines through
        Sheet(scene.mesh, a, b, b + down, a + down, colours[i], Darker(colours[i], 0.12f));
    }
    scene.mesh.NormalOffset = {0, 0, 0};
    Column(scene.mesh,
           {{{0.9f, -0.2f, -1}, 0.3f, Darker(Wood, 0.2f)},
            {{0.9f, 0.34f, -1}, 0.42f, Straw},
            {{0.9f, 0.5f, -1}, 0.15f, White}},
           6, {.isClosed = true});
}

// The helmet of a fallen giant.
void BuildHelmet(SceneBuilder& scene)
{
    const Colour gold = Colour::Hex(0xD8A444), bone = Colour::Hex(0xE4D8B8);
    scene.At({0, -0.25f, 0}, 0, 16, [&] {
        Column(scene.mesh,
               {{{0, -0.8f, 0}, 1.35f, Darker(Iron, 0.4f)},
                {{0, 0.5f, 0}, 1.4f, Iron},
                {{0, 0.75f, 0}, 1.36f, Lighter(Iron, 0.1f)},
                {{0, 1.6f, 0}, 0.9f, Lighter(Iron, 0.25f)},
                {{0, 2, 0}, 0.01f, Lighter(Iron, 0.4f)}},
               8, {.variation = 0.12f});
        Column(scene.mesh, {{{0, 0.5f, 0}, 1.48f, Darker(gold, 0.2f)}, {{0, 0.82f, 0}, 1.42f, gold}}, 8);
        Beam(scene.mesh, {0, -0.6f, -1.42f}, {0, 0.9f, -1.42f}, {0.28f, 0.2f}, gold, Closed);
        for (const float side : {-1.0f, 1.0f})
        {
            scene.mesh.Quad({side * 0.18f, 0.08f, -1.4f}, {side * 0.7f, 0.14f, -1.3f}, {side * 0.72f, 0.44f, -1.3f},
                            {side * 0.18f, 0.36f, -1.4f}, Colour::Hex(0x1E2028), {0, 0, 1});
            const glm::vec3 root(side * 1.25f, 0.75f, 0), bend(side * 2.1f, 1.2f, -0.1f), tip(side * 2.3f, 2.3f, -0.3f);
            Pipe(scene.mesh, root, bend, 0.3f, 0.24f, Darker(bone, 0.35f), bone, 5);
            Pipe(scene.mesh, bend - glm::vec3(0, 0.1f, 0), tip, 0.24f, 0.01f, bone, Lighter(bone, 0.3f), 5);
        }
    });
    scene.Ball({0.9f, 0.1f, 1.1f}, {0.9f, 0.5f, 0.7f}, Moss);
    scene.Ball({-1.3f, 0, -0.8f}, {0.6f, 0.35f, 0.5f}, Moss);
    scene.Blossoms(1.9f, 4, White);
}

// A broken statue of a king, with the head before its feet.
void BuildStatue(SceneBuilder& scene)
{
    const Colour pale = Lighter(Grey, 0.28f), gold = Colour::Hex(0xD8A840), shade = Colour::Hex(0x4A4C58);
    scene.At({-0.2f, 0.55f, -0.3f}, 0, 24, [&] {
        Column(scene.mesh,
               {{{0, -1.2f, 0.1f}, 0.6f, Darker(Grey, 0.3f)},
                {{0, -0.7f, 0}, 0.75f, Grey},
                {{0, 0, 0}, 1, pale},
                {{0, 0.7f, 0}, 0.95f, pale},
                {{0, 1.1f, 0}, 0.7f, Grey}},
               8, {.isClosed = true, .variation = 0.08f});
        Column(scene.mesh, {{{0, 0.68f, 0}, 1.05f, Darker(gold, 0.25f)}, {{0, 0.95f, 0}, 1.08f, gold}}, 8);
        for (int i = 0; i < 8; ++i)
            Pipe(scene.mesh, OnCircle(float(i) * FullTurn / 8, 0.98f, 0.85f),
                 OnCircle(float(i) * FullTurn / 8, 1.15f, 1.55f), 0.25f, 0.01f, gold, Lighter(gold, 0.4f), 3);
        Beam(scene.mesh, {0, 0.4f, -0.9f}, {0, -0.12f, -1.15f}, {0.26f, 0.26f}, Lighter(pale, 0.15f), Closed);
        Beam(scene.mesh, {-0.3f, -0.42f, -0.88f}, {0.3f, -0.42f, -0.88f}, {0.1f, 0.1f}, shade, Closed);
        for (const float x : {-0.4f, 0.4f})
        {
            Beam(scene.mesh, {x * 0.45f, 0.38f, -0.95f}, {x * 1.7f, 0.44f, -0.78f}, {0.16f, 0.13f}, Lighter(pale, 0.1f),
                 Closed);
            Beam(scene.mesh, {x * 0.6f, 0.2f, -0.92f}, {x * 1.4f, 0.2f, -0.82f}, {0.1f, 0.14f}, shade, Closed);
        }
    });
    Block(scene.mesh, {1.6f, -0.5f, 1.2f}, {1.3f, 1.1f, 1.3f}, Darker(Grey, 0.3f), pale, {.taper = 0.88f});
    for (const float x : {1.35f, 1.85f}) // the legs, broken off at different heights: x - 1
        Block(scene.mesh, {x, 0.6f, 1.1f}, {0.34f, x - 1, 0.55f}, Grey, pale, {.taper = 0.8f});
    scene.Ball({-1.2f, 0, 0.3f}, {0.6f, 0.4f, 0.7f}, Moss);
    scene.Ball({0.8f, 0, -0.9f}, {0.5f, 0.25f, 0.4f}, Moss);
    scene.Blossoms(1.9f, 4, Colour::Hex(0x8C7CD8));
}

void BuildPicnic(SceneBuilder& scene)
{
    constexpr int Squares = 5;
    scene.mesh.NormalOffset = {0, 1, 0};
    const auto pointAt = [](int x, int z) {
        return glm::vec3(0.55f * float(x) - 1.37f, 0.07f + 0.05f * float((x * 2 + z * 3) % 3), 0.5f * float(z) - 1.25f);
    };
    for (int x = 0; x < Squares; ++x)
        for (int z = 0; z < Squares; ++z)
            scene.mesh.Quad(pointAt(x, z), pointAt(x + 1, z), pointAt(x + 1, z + 1), pointAt(x, z + 1),
                            (x + z) % 2 ? White : Red, FacingUp);
    scene.mesh.NormalOffset = {0, 0, 0};
    // a basket
    Column(scene.mesh, {{{0.6f, 0, 0.5f}, 0.34f, Darker(Wood, 0.2f)}, {{0.6f, 0.5f, 0.5f}, 0.44f, Straw}}, 6,
           {.isClosed = true});
    for (const float x : {-1.0f, 1.0f})
        scene.Pole({0.6f + 0.42f * x, 0.45f, 0.5f}, {0.6f, 0.95f, 0.5f}, 0.04f, Wood);
    scene.Ball({-0.5f, 0.22f, 0.2f}, {0.42f, 0.18f, 0.2f},
               Colour::Hex(0xC88A44)); // bread, followed by a cheese, apples and a bottle
    Pipe(scene.mesh, {-0.3f, 0.1f, -0.6f}, {-0.3f, 0.32f, -0.6f}, 0.26f, 0.25f, Colour::Hex(0xE8B43C),
         Colour::Hex(0xF4D060), 6, Closed);
    for (const float x : {0.3f, 0.52f})
        scene.Ball({x, 0.22f, -0.5f + x * 0.4f}, glm::vec3(0.12f), Colour::Hex(0xD8382C));
    Column(scene.mesh,
           {{{-0.95f, 0.1f, 0.75f}, 0.12f, Colour::Hex(0x2C5A40)},
            {{-0.95f, 0.45f, 0.75f}, 0.12f, Colour::Hex(0x3C7A50)},
            {{-0.95f, 0.55f, 0.75f}, 0.045f, Colour::Hex(0x3C7A50)},
            {{-0.95f, 0.75f, 0.75f}, 0.04f, Straw}},
           5);
}

void BuildPond(SceneBuilder& scene)
{
    constexpr int Sides = 9;
    const Colour depth = Colour::Hex(0x2C6C94), shore = Colour::Hex(0x7CC0D8);
    scene.mesh.NormalOffset = {0, 1, 0};
    for (int i = 0; i < Sides; ++i)
    {
        const auto rim = [](int k) {
            return OnCircle(float(k) * FullTurn / Sides, 2.2f + 0.3f * Hash(float(k % Sides), 3), 0.1f);
        };
        scene.mesh.Triangle({rim(i), rim(i + 1), {0, 0.1f, 0}}, {shore, shore, depth}, FacingUp);
    }
    for (int i = 0; i < 5; ++i) // water lilies
    {
        const glm::vec3 position = OnCircle(float(i) * 1.9f + 0.5f, 0.6f + 0.2f * float(i), 0.13f);
        Pipe(scene.mesh, position - glm::vec3(0, 0.02f, 0), position + glm::vec3(0, 0.03f, 0), 0.36f, 0.01f,
             Colour::Hex(0x4C9048), Colour::Hex(0x7CB458), 6);
        if (i % 2 == 0)
            Pipe(scene.mesh, position + glm::vec3(0, 0.28f, 0), position, 0.2f, 0.01f, White, Colour::Hex(0xF090B8), 5,
                 Closed);
    }
    scene.mesh.NormalOffset = {0, 0, 0};
    for (int i = 0; i < 5; ++i)
        scene.Ball(OnCircle(float(i) * 1.05f + 0.2f, 2.35f, 0.02f),
                   glm::vec3(0.45f, 0.3f, 0.4f) * scene.random(0.7f, 1.3f), Grey);
    for (int i = 0; i < 9; ++i) // reeds
    {
        const glm::vec3 foot = OnCircle(5.5f + 0.09f * float(i), 1.9f + 0.3f * float(i % 3), 0),
                        top = foot + glm::vec3(scene.random(-0.2f, 0.2f), scene.random(1.1f, 1.7f), 0);
        Pipe(scene.mesh, foot, top, 0.06f, 0.01f, Darker(Moss, 0.3f), Lighter(Moss, 0.2f), 3);
        if (i % 3 == 0)
            Pipe(scene.mesh, top - glm::vec3(0, 0.35f, 0), top, 0.08f, 0.07f, Darker(Wood, 0.4f), Darker(Wood, 0.2f), 4,
                 Closed);
    }
}

void BuildToadstools(SceneBuilder& scene)
{
    constexpr int Count = 9;
    for (int i = 0; i < Count; ++i)
    {
        const float tall = scene.random(0.35f, 0.75f);
        const glm::vec3 foot = OnCircle(float(i) * FullTurn / Count, 1.7f + scene.random(-0.15f, 0.15f), -0.1f),
                        top = foot + glm::vec3(0, tall, 0);
        scene.Pole(foot, top, 0.1f, White);
        Column(scene.mesh,
               {{top - glm::vec3(0, 0.05f, 0), tall * 0.55f, Darker(Red, 0.15f)},
                {top + glm::vec3(0, tall * 0.2f, 0), tall * 0.4f, Lighter(Red, 0.06f)},
                {top + glm::vec3(0, tall * 0.36f, 0), 0.01f, White}},
               5);
    }
}

// A boulder with a raven carved on both sides, and one that sits on it.
void BuildRavenstone(SceneBuilder& scene)
{
    const Colour groove = Colour::Hex(0x2E3444);
    Column(scene.mesh,
           {{{0, -0.6f, 0}, 1.25f, Darker(Grey, 0.45f)},
            {{0, 0.9f, 0}, 1.12f, Grey},
            {{0.1f, 1.9f, 0}, 0.8f, Lighter(Grey, 0.15f)},
            {{0.15f, 2.3f, 0}, 0.35f, Moss}},
           4, {.isClosed = true, .variation = 0.15f});
    for (const float side : {-1.0f, 1.0f})
    {
        const auto on = [&](float x, float y) { // a point on this side of the boulder
            return glm::vec3(x, y, side * (0.87f - 0.12f * y + (y > 0.9f ? 0.11f * (0.9f - y) : 0)));
        };
        const auto cut = [&](glm::vec2 a, glm::vec2 b, glm::vec2 c) {
            scene.mesh.Triangle(on(a.x, a.y), on(b.x, b.y), on(c.x, c.y), groove, {0, 1, 0});
        };
        // Body, head and beak, tail.
        cut({0, 0.55f}, {0.17f, 1.05f}, {-0.17f, 1.05f});
        cut({0.17f, 1.05f}, {-0.17f, 1.05f}, {0, 1.5f});
        cut({-0.07f, 1.35f}, {0.1f, 1.62f}, {0.36f, 1.42f});
        cut({0, 0.7f}, {0.2f, 0.3f}, {-0.2f, 0.3f});
        for (const float x : {-1.0f, 1.0f})
        {
            cut({0, 1.2f}, {x * 0.68f, 1.5f}, {x * 0.3f, 0.95f});
            cut({0, 0.95f}, {x * 0.72f, 1.2f}, {x * 0.3f, 0.75f});
            cut({0, 1.2f}, {0, 0.8f}, {x * 0.35f, 1.0f});
        }
    }
    scene.Raven({0.15f, 2.28f, 0});
    scene.Ball({1.2f, 0, 0.6f}, {0.6f, 0.4f, 0.5f}, Grey);
    scene.Ball({-1.2f, 0, -0.5f}, {0.5f, 0.3f, 0.5f}, Moss);
    scene.Blossoms(1.6f, 5, Colour::Hex(0x8C7CD8));
}

// An abandoned cart with flowers in it. One wheel has come off, and the cart leans to that side.
void BuildOldCart(SceneBuilder& scene, Colour blossom)
{
    const auto addWheel = [&](glm::vec3 position, float degrees, float leanDegrees) {
        scene.At(position, degrees, leanDegrees, [&] {
            constexpr int Sides = 7;
            for (int i = 0; i < Sides; ++i)
            {
                const auto rim = [](int k) {
                    const glm::vec3 p = OnCircle(float(k) * FullTurn / Sides, 0.72f);
                    return glm::vec3(0, p.x, p.z);
                };
                Beam(scene.mesh, rim(i), rim(i + 1), {0.12f, 0.12f}, Darker(Wood, 0.25f));
                if (i % 2) scene.Pole({0, 0, 0}, rim(i), 0.05f, Wood);
            }
        });
    };
    scene.At({0, 0.4f, 0}, 0, 21, [&] {
        Block(scene.mesh, {0, -0.2f, 0}, {1.5f, 0.25f, 2.5f}, Darker(Wood, 0.4f), Darker(Wood, 0.2f));
        for (const float x : {-0.75f, 0.75f})
            Beam(scene.mesh, {x, 0.3f, -1.3f}, {x * 1.1f, 0.3f, 1.35f}, {0.08f, 0.45f}, Wood, Closed);
        Beam(scene.mesh, {-0.75f, 0.3f, 1.25f}, {0.75f, 0.3f, 1.25f}, {0.08f, 0.45f}, Wood, Closed);
        const Lump green[] = {{{0, 0.3f, 0.4f}, {0.75f, 0.5f, 0.9f}, 0.15f},
                              {{-0.1f, 0.25f, -0.7f}, {0.6f, 0.4f, 0.6f}, 0.15f}};
        AddLumps(scene.mesh, green, {Darker(Moss, 0.35f), Lighter(Moss, 0.1f), 0.12f}, scene.random);
        for (int i = 0; i < 9; ++i)
        {
            scene.mesh.NormalOffset = {0, 1, 0};
            Pipe(scene.mesh, OnCircle(float(i) * GoldenAngle, 0.2f + 0.06f * float(i), 0.62f),
                 OnCircle(float(i) * GoldenAngle, 0.25f + 0.07f * float(i), 0.95f), 0.16f, 0.01f, blossom,
                 Lighter(blossom, 0.4f), 4);
        }
        scene.mesh.NormalOffset = {0, 0, 0};
    });
    addWheel({0.95f, 0.65f, 0}, 0, 8);
    addWheel({-1.7f, 0.12f, -0.6f}, 30, 82);
    for (const float x : {-0.5f, 0.5f})
        scene.Pole({x, 0.5f, -1.2f}, {x * 1.2f, 0, -2.6f}, 0.06f, Wood);
}

void BuildSheep(SceneBuilder& scene)
{
    const Colour face = Colour::Hex(0x3C3434);
    const auto addSheep = [&](glm::vec3 position, float degrees, float size, bool grazes) {
        scene.At(position, degrees, 0, [&] {
            const glm::vec3 head(0, grazes ? 0.42f : 1.0f, grazes ? -0.74f : -0.66f),
                muzzle = head + glm::vec3(0, grazes ? -0.22f : -0.1f, -0.24f);
            for (const float x : {-0.2f, 0.2f})
                for (const float z : {-0.32f, 0.36f})
                    Pipe(scene.mesh, glm::vec3(x, 0.6f, z) * size, glm::vec3(x, -0.25f, z) * size, 0.13f * size, 0.01f,
                         face, face, 3);
            const Lump wool[] = {{glm::vec3(0, 0.72f, 0.28f) * size, glm::vec3(0.48f, 0.44f, 0.48f) * size, 0.08f},
                                 {glm::vec3(0, 0.76f, -0.22f) * size, glm::vec3(0.44f, 0.42f, 0.46f) * size, 0.08f}};
            scene.mesh.NormalOffset = {0, 0.5f, 0};
            AddLumps(scene.mesh, wool, {Colour::Hex(0xD4C8B4), Colour::Hex(0xFFFFFA), 0.05f}, scene.random);
            Pipe(scene.mesh, glm::vec3(0, 0.8f, -0.3f) * size, head * size, 0.26f * size, 0.21f * size, White, White, 5,
                 Closed);
            scene.mesh.NormalOffset = {0, 0, 0};
            Pipe(scene.mesh, head * size, muzzle * size, 0.16f * size, 0.1f * size, face, Lighter(face, 0.1f), 4,
                 Closed);
            for (const float x : {-1.0f, 1.0f}) // ears, visible from above
                scene.mesh.Triangle((head + glm::vec3(x * 0.08f, 0.12f, -0.12f)) * size,
                                    (head + glm::vec3(x * 0.38f, 0.06f, -0.02f)) * size,
                                    (head + glm::vec3(x * 0.08f, 0.12f, 0.06f)) * size, face, FacingUp);
        });
    };
    addSheep({0, 0, 0}, 20, 1.15f, true);
    addSheep({2.2f, 0, 0.7f}, 100, 1.1f, false);
    addSheep({-1.6f, 0, 1.3f}, 215, 0.7f, true);
}

// A stag and a doe that look in different directions, so that a head is visible from every side.
void BuildDeer(SceneBuilder& scene)
{
    const Colour coat = Colour::Hex(0xB4743C), hoof = Colour::Hex(0x4A3428), horn = Colour::Hex(0xE0CCA0);
    const auto addDeer = [&](glm::vec3 position, float degrees, float size, bool isStag) {
        const auto addPipe = [&](glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Colour low, Colour top,
                                 int sides) {
            Pipe(scene.mesh, a * size, b * size, radiusA * size, radiusB * size, low, top, sides, Closed);
        };
        scene.At(position, degrees, 0, [&] {
            for (const float x : {-0.16f, 0.16f})
                for (const float z : {-0.42f, 0.46f})
                    addPipe({x, 1, z}, {x * 1.1f, -0.4f, z + 0.04f}, 0.12f, 0.02f, coat, hoof, 3);
            scene.Ball(glm::vec3(0, 1.08f, 0) * size, glm::vec3(0.36f, 0.38f, 0.8f) * size, Lighter(coat, 0.35f), coat);
            addPipe({0, 1.3f, 0.6f}, {0, 1.0f, 0.92f}, 0.2f, 0.04f, White, White, 3);
            const glm::vec3 head = isStag ? glm::vec3(0, 1.85f, -0.95f) : glm::vec3(0.42f, 1.68f, -0.72f);
            const glm::vec3 nose = head + (isStag ? glm::vec3(0, -0.12f, -0.42f) : glm::vec3(0.38f, -0.12f, 0.08f));
            addPipe({0, 1.15f, -0.4f}, head, 0.21f, 0.12f, coat, Lighter(coat, 0.1f), 5);
            addPipe(head, nose, 0.16f, 0.07f, coat, hoof, 5);
            for (const float x : {-1.0f, 1.0f})
            {
                addPipe(head + glm::vec3(x * 0.08f, 0.06f, 0.04f), head + glm::vec3(x * 0.34f, 0.16f, 0.12f), 0.08f,
                        0.01f, coat, White, 3);
                if (!isStag) continue;
                const glm::vec3 fork = head + glm::vec3(x * 0.35f, 0.5f, 0.2f);
                addPipe(head + glm::vec3(x * 0.06f, 0.08f, 0), fork, 0.05f, 0.04f, horn, horn, 3);
                for (const glm::vec3 tip : {glm::vec3(x * 0.05f, 0.5f, -0.15f), glm::vec3(x * 0.35f, 0.25f, 0.1f)})
                    addPipe(fork, fork + tip, 0.04f, 0.02f, horn, horn, 3);
            }
        });
    };
    // Close together, because the ground may slope.
    addDeer({-0.85f, 0, 0}, 10, 0.95f, true);
    addDeer({0.85f, 0, 0.2f}, 155, 0.8f, false);
}

// A boat on land, beside a net with its floats
void BuildOldBoat(SceneBuilder& scene)
{
    scene.At({0, 0.3f, 0}, 0, 16, [&] { AddBoat(scene.model, ShapeDescription("boat silverbrook")); });
    scene.Ball({-1.7f, 0.05f, 0.6f}, {0.75f, 0.35f, 0.6f}, Colour::Hex(0x8C8462));
    for (int i = 0; i < 5; ++i)
    {
        const glm::vec3 position = glm::vec3(-1.7f, 0.3f, 0.6f) + OnCircle(float(i) * 1.3f, 0.5f);
        Pipe(scene.mesh, position - glm::vec3(0.13f, 0, 0), position + glm::vec3(0.13f, 0.05f, 0), 0.14f, 0.12f,
             i % 2 ? White : Red, i % 2 ? White : Red, 3, Closed);
    }
}

// The garden behind a house: a bed of cabbages, one of tulips, and a barrel.
void BuildGarden(SceneBuilder& scene)
{
    for (const float x : {-1.25f, 1.25f})
    {
        Block(scene.mesh, {x, -0.4f, 0}, {1.7f, 0.55f, 3.2f}, Darker(Wood, 0.2f), Colour::Hex(0x6C4C36),
              {.taper = 0.97f});
        for (int i = 0; i < 3; ++i)
            if (const glm::vec3 position(x, 0.28f, -1.05f + 1.05f * float(i)); x < 0)
                scene.Ball(position, {0.42f, 0.28f, 0.42f}, Colour::Hex(0x7CAC58));
            else
                for (const float side : {-0.4f, 0.4f}) // tulips
                {
                    const glm::vec3 foot = position + glm::vec3(side, -0.2f, scene.random(-0.2f, 0.2f)),
                                    up(0, scene.random(0.45f, 0.6f), 0);
                    const Colour tint = i % 2 ? Straw : Red;
                    Pipe(scene.mesh, foot, foot + up * 1.1f, 0.13f, 0.01f, Darker(Moss, 0.2f), Moss, 3);
                    Column(scene.mesh,
                           {{foot + up, 0.04f, Darker(tint, 0.3f)},
                            {foot + up + glm::vec3(0, 0.1f, 0), 0.12f, tint},
                            {foot + up + glm::vec3(0, 0.3f, 0), 0.01f, Lighter(tint, 0.35f)}},
                           4);
                }
    }
    Column(scene.mesh,
           {{{0, -0.2f, 1.9f}, 0.34f, Darker(Wood, 0.3f)},
            {{0, 0.4f, 1.9f}, 0.42f, Wood},
            {{0, 0.85f, 1.9f}, 0.34f, Colour::Hex(0x5C98BC)}},
           6, {.isClosed = true});
}
}

// `scene of=cart`. colour: of the blossoms, or of the crops around the scarecrow
void AddScene(ModelBuilder& model, const ShapeDescription& description)
{
    SceneBuilder scene{model, RandomSequence(description)};
    const Colour colour = description.Colour("colour", 0xF0A0BC);
    const std::string of = description.Has("of") ? description.named.at("of") : "";
    if (of == "scarecrow") return BuildScarecrow(scene, colour);
    if (of == "beehives") return BuildBeehives(scene, colour);
    if (of == "cart") return BuildOldCart(scene, colour);
    static const std::map<std::string, void (*)(SceneBuilder&)> scenes{
        {"boat", &BuildOldBoat},
        {"deer", &BuildDeer},
        {"garden", &BuildGarden},
        {"haystacks", &BuildHaystacks},
        {"helmet", &BuildHelmet},
        {"picnic", &BuildPicnic},
        {"pond", &BuildPond},
        {"ravenstone", &BuildRavenstone},
        {"sheep", &BuildSheep},
        {"shrine", &BuildShrine},
        {"statue", &BuildStatue},
        {"washing", &BuildWashing},
        {"toadstools", &BuildToadstools},
        {"woodpile", &BuildWoodpile},
    };
    const auto found = scenes.find(of);
    if (found == scenes.end()) throw std::runtime_error("no scene is of " + of);
    found->second(scene);
}
