// People and animals, 1.8 high, looking along +z.
#include "Sketch.h"
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
Colour Darker(Colour colour, float share) { return Mix(colour, Colour::Hex(0x10141F), share); }
Colour Lighter(Colour colour, float share) { return Mix(colour, Colour::Hex(0xFFF4DC), share); }

struct Person
{
    Person(Sketch& sketch, const Line& l) : line(l), mesh(sketch[Sketch::Alive]), to(sketch)
    {
        if (isWoman) shoulder = 0.235f, waist = 0.125f, hip = 0.19f;
    }

    const Line& line;
    LowPoly& mesh;
    Sketch& to;
    const Colour cloth = line.Colour("cloth", 0x3D4A63), metal = line.Colour("metal", 0x8D99A8), skin = line.Colour("skin", 0xD9A883),
                 dark = line.Colour("dark", 0x3A2F2A), trim = line.Colour("trim", 0xB8935A), hair = line.Colour("hair", 0x4A3023);
    const bool isRobed = line.Has("robe"), isWoman = line.Has("woman");
    float shoulder = 0.265f, waist = 0.155f, hip = 0.185f;

    void Legs()
    {
        if (isRobed)
        {
            mesh.Tube({0, 0.03f, 0}, {0, 0.5f, 0}, 0.4f, 0.28f, Darker(cloth, 0.35f), Darker(cloth, 0.08f), 12, 0.9f);
            mesh.Tube({0, 0.5f, 0}, {0, 1, 0}, 0.28f, waist, Darker(cloth, 0.08f), cloth, 12, 0.9f);
            mesh.Tube({0, 0.03f, 0}, {0, 0.1f, 0}, 0.41f, 0.392f, trim, 12, 0.9f);
            mesh.Quad({-0.07f, 0.97f, 0.16f}, {0.07f, 0.97f, 0.16f}, {0.1f, 0.12f, 0.375f}, {-0.1f, 0.12f, 0.375f}, Lighter(cloth, 0.12f), Darker(cloth, 0.1f),
                      {0, 0.5f, -1});
            return;
        }
        for (const float s : {-1.0f, 1.0f})
        {
            const glm::vec3 top{0.1f * s, 0.95f, 0}, knee{0.125f * s, 0.51f, 0.035f}, ankle{0.135f * s, 0.09f, 0};
            mesh.Tube(top, knee, 0.115f, 0.083f, cloth, Darker(cloth, 0.25f));
            mesh.Tube(knee + glm::vec3(0, 0.02f, 0), ankle, 0.095f, 0.066f, metal, Darker(metal, 0.3f));
            mesh.Ball(knee + glm::vec3(0, 0.012f, 0.02f), {0.1f, 0.075f, 0.098f}, Lighter(metal, 0.1f), 7, 4);
            mesh.Tube({0.14f * s, 0.11f, 0}, {0.14f * s, 0.2f, 0}, 0.083f, 0.093f, dark, 8);
            mesh.Tube({0.14f * s, 0.055f, -0.06f}, {0.155f * s, 0.045f, 0.17f}, 0.07f, 0.052f, dark, 7);
        }
        mesh.Tube({0, 0.7f, 0}, {0, 1, 0}, hip + 0.085f, waist + 0.03f, Darker(cloth, 0.2f), cloth, 10, 0.8f);
        for (int i = -2; i <= 2; ++i) // plates that hang from the belt
        {
            const float turn = float(i) * 0.62f, next = turn + 0.5f;
            const auto at = [&](float angle, float y, float radius) { return glm::vec3(std::sin(angle) * radius, y, std::cos(angle) * radius * 0.82f); };
            if (i)
                mesh.Quad(at(turn - 0.25f, 0.97f, waist + 0.05f), at(next - 0.25f, 0.97f, waist + 0.05f), at(next - 0.25f, 0.74f, hip + 0.105f),
                          at(turn - 0.25f, 0.74f, hip + 0.105f), metal, Darker(metal, 0.25f), {0, 0.8f, -0.5f});
        }
    }

    void Chest()
    {
        const Colour plate = isRobed ? cloth : metal;
        mesh.Tube({0, 1, 0}, {0, 1.28f, 0}, waist, shoulder - 0.045f, Darker(plate, 0.14f), plate, 10, 0.8f);
        mesh.Tube({0, 1.278f, 0}, {0, 1.47f, 0}, shoulder - 0.0445f, shoulder - 0.11f, plate, Lighter(plate, 0.08f), 10, 0.8f);
        mesh.Tube({0, 0.98f, 0}, {0, 1.045f, 0}, waist + 0.025f, waist + 0.022f, dark, 10, 0.85f);
        mesh.Box({0, 1.012f, (waist + 0.025f) * 0.85f}, {0.07f, 0.055f, 0.025f}, trim);
        mesh.Tube({0, 1.44f, 0}, {0, 1.5f, -0.005f}, 0.125f, 0.088f, isRobed ? trim : dark, 9);
        if (isRobed)
            mesh.Quad({-0.05f, 1.45f, 0.125f}, {0.05f, 1.45f, 0.125f}, {0.035f, 1.05f, 0.15f}, {-0.035f, 1.05f, 0.15f}, trim, Darker(trim, 0.25f),
                      {0, 1.2f, -1});
        else // the raven's track on the breast
            for (const float turn : {-0.05f, 0.0f, 0.05f}) mesh.Tube({0, 1.27f, 0.178f}, {turn, 1.37f, 0.155f}, 0.012f, 0.006f, trim, 4);
        mesh.Tube({0, 1.47f, 0}, {0, 1.57f, 0.01f}, 0.062f, 0.058f, Darker(skin, 0.18f), 8);
    }

    void Head()
    {
        const float wide = isWoman ? 0.097f : 0.104f;
        mesh.Place = glm::translate(mesh.Place, {0, -0.03f, 0});
        mesh.Facing = {0, 0.55f, 0.75f}; // or the shade below the cheeks makes a beard
        mesh.Ball({0, 1.685f, 0}, {wide, 0.128f, 0.115f}, skin, 10, 7);
        mesh.Ball({0, 1.628f, 0.024f}, {isWoman ? 0.07f : 0.08f, 0.065f, 0.088f}, skin, 8, 5);
        mesh.Facing = {0, 0, 0};
        mesh.Tube({0, 1.7f, 0.106f}, {0, 1.66f, 0.122f}, 0.008f, 0.015f, Lighter(skin, 0.08f), 4);
        for (const float s : {-1.0f, 1.0f})
        {
            mesh.Box({0.04f * s, 1.693f, 0.104f}, {0.03f, 0.014f, 0.012f}, Colour::Hex(0x231C1C));
            mesh.Box({0.042f * s, 1.719f, 0.104f}, {0.045f, 0.011f, 0.014f}, Darker(hair, 0.2f), 0.15f * s);
        }
        mesh.Box({0, 1.622f, 0.092f}, {0.042f, 0.009f, 0.014f}, Mix(skin, Colour::Hex(0x8A3A32), isWoman ? 0.7f : 0.4f));
        if (line.Has("beard")) mesh.Tube({0, 1.54f, 0.07f}, {0, 1.645f, 0.03f}, 0.025f, 0.09f, Darker(hair, 0.1f), hair, 7);
        if (line.Has("hood")) return Hood(line.Colour("hood", 0x33473D));
        if (line.Has("helm")) return Helm(line.Colour("helm", 0xC4A066));
        mesh.Ball({0, 1.725f, -0.032f}, {wide + 0.022f, 0.118f, 0.118f}, hair, 9, 6);
        for (int i = -1; i <= 1; ++i) // the fringe
            mesh.Tube({0.05f * float(i) - 0.02f, 1.81f, 0.045f}, {0.068f * float(i) + 0.012f, 1.742f, 0.106f - 0.018f * std::abs(float(i))}, 0.045f, 0.016f,
                      Lighter(hair, 0.05f + 0.04f * float(i + 1)), 5);
        if (!line.Has("long")) return;
        mesh.Tube({0, 1.74f, -0.05f}, {0, 1.46f, -0.11f}, 0.128f, 0.135f, hair, Darker(hair, 0.12f), 9, 0.62f);
        mesh.Tube({0, 1.46f, -0.11f}, {0, 1.12f, -0.17f}, 0.135f, 0.03f, Darker(hair, 0.15f), Darker(hair, 0.3f), 8, 0.7f);
        for (const float s : {-1.0f, 1.0f})
            mesh.Tube({0.1f * s, 1.77f, -0.015f}, {0.118f * s, 1.45f, 0.015f}, 0.036f, 0.016f, Lighter(hair, 0.06f), Darker(hair, 0.1f), 5);
    }

    void Hood(Colour hood)
    {
        constexpr int Sides = 12;
        const auto rim = [](int i, float size, float z) { // around the face, pointed above
            const float turn = float(i) / Sides * 6.2831853f, up = std::cos(turn);
            return glm::vec3(std::sin(turn) * 0.107f * size, 1.68f + up * (up > 0 ? 0.15f : 0.13f) * size, z + 0.025f * up);
        };
        mesh.Ball({0, 1.7f, -0.05f}, {0.138f, 0.16f, 0.13f}, hood, 10, 7);
        for (int i = 0; i < Sides; ++i)
        {
            mesh.Quad(rim(i, 1, 0.105f), rim(i + 1, 1, 0.105f), rim(i + 1, 1.3f, 0), rim(i, 1.3f, 0), Lighter(hood, 0.1f), hood, {0, 1.68f, -0.1f});
            mesh.Quad(rim(i, 1, 0.105f), rim(i + 1, 1, 0.105f), rim(i + 1, 0.92f, 0.03f), rim(i, 0.92f, 0.03f), Darker(hood, 0.5f), {0, 1.68f, 5});
        }
        mesh.Tube({0, 1.43f, -0.01f}, {0, 1.6f, -0.02f}, 0.235f, 0.12f, Darker(hood, 0.15f), hood, 10, 0.85f);
        mesh.Ball({0, 1.625f, 0.03f}, {0.093f, 0.062f, 0.1f}, Darker(hood, 0.3f), 9, 5); // a scarf over the mouth
    }

    void Helm(Colour helm)
    {
        mesh.Ball({0, 1.728f, -0.008f}, {0.128f, 0.132f, 0.136f}, helm, 10, 6);
        mesh.Tube({0, 1.712f, -0.005f}, {0, 1.738f, -0.005f}, 0.142f, 0.138f, Lighter(helm, 0.2f), 10, 1.03f);
        mesh.Box({0, 1.69f, 0.132f}, {0.024f, 0.09f, 0.018f}, Lighter(helm, 0.2f));
        for (const float s : {-1.0f, 1.0f}) mesh.Box({0.098f * s, 1.65f, 0.045f}, {0.03f, 0.13f, 0.1f}, Darker(helm, 0.12f));
        if (!line.Has("plume")) return;
        const Colour plume = line.Colour("plume", 0x9C3B35);
        const glm::vec3 way[] = {{0, 1.84f, 0.02f}, {0, 1.96f, -0.06f}, {0, 1.97f, -0.2f}, {0, 1.84f, -0.31f}};
        for (int i = 0; i < 3; ++i)
            mesh.Tube(way[i], way[i + 1], 0.026f + 0.012f * float(i), i < 2 ? 0.038f + 0.012f * float(i) : 0.01f, plume, Darker(plume, 0.15f), 6);
    }

    // From the shoulder to the hand, and what it holds.
    glm::vec3 Arm(float s)
    {
        const float width = shoulder / 0.265f;
        const glm::vec3 elbow{0.365f * s * width, 1.15f, -0.02f},
            hand = line.Has("raise") && s < 0 ? glm::vec3(-0.46f, 1.2f, 0.3f) : glm::vec3(0.4f * s * width, 0.88f, 0.12f);
        mesh.Tube({0.25f * s * width, 1.41f, 0}, elbow, 0.083f, 0.066f, cloth, Darker(cloth, 0.15f));
        mesh.Tube(elbow, hand, 0.074f, isRobed ? 0.1f : 0.05f, isRobed ? cloth : metal, isRobed ? Darker(cloth, 0.2f) : Darker(metal, 0.15f));
        if (!isRobed) mesh.Tube(hand + (elbow - hand) * 0.2f, hand + (elbow - hand) * 0.36f, 0.064f, 0.07f, trim, 8);
        mesh.Ball(hand + glm::vec3(0, -0.035f, 0.012f), {0.044f, 0.058f, 0.052f}, isRobed || isWoman ? skin : dark, 7, 5);
        if (isRobed) mesh.Ball({0.238f * s * width, 1.405f, 0}, {0.1f, 0.088f, 0.1f}, Lighter(cloth, 0.04f), 9, 6);
        if (isRobed) return hand;
        const glm::vec3 top{0.272f * s * width, 1.435f, 0};
        mesh.Tube(top + glm::vec3(0.035f * s, -0.1f, 0), top + glm::vec3(0.005f * s, 0, 0), 0.115f * width, 0.125f * width, Darker(metal, 0.2f), metal, 8);
        mesh.Ball(top, glm::vec3(0.135f, 0.092f, 0.135f) * width, metal, 9, 6);
        mesh.Tube(top + glm::vec3(0.004f * s, -0.012f, 0), top + glm::vec3(0, 0.012f, 0), 0.142f * width, 0.14f * width, trim, 9);
        return hand;
    }

    void Sword(glm::vec3 grip, glm::vec3 tip)
    {
        const glm::vec3 way = glm::normalize(tip - grip), side = glm::normalize(glm::cross(way, glm::vec3(0, 0, 1)));
        const Colour steel = Colour::Hex(0xC9D3DC);
        mesh.Tube(grip - way * 0.1f, grip + way * 0.06f, 0.018f, 0.018f, dark, 5);
        mesh.Ball(grip - way * 0.12f, glm::vec3(0.028f), trim, 6, 4);
        mesh.Tube(grip + way * 0.06f - side * 0.11f, grip + way * 0.06f + side * 0.11f, 0.02f, 0.02f, trim, 5);
        mesh.Tube(grip + way * 0.07f, tip - way * 0.12f, 0.034f, 0.026f, steel, Lighter(steel, 0.3f), 4, 0.5f);
        mesh.Tube(tip - way * 0.12f, tip, 0.026f, 0.002f, Lighter(steel, 0.3f), 4, 0.5f);
    }

    void Staff(glm::vec3 hand, Colour glow)
    {
        const float x = hand.x, z = hand.z + 0.03f;
        mesh.Tube({x, 0.04f, z}, {x, 1.86f, z}, 0.018f, 0.024f, Colour::Hex(0x4A3426), Colour::Hex(0x7A583C), 6);
        for (int i = 0; i < 3; ++i) // claws that hold the stone
        {
            const float turn = float(i) * 2.094f;
            const glm::vec3 out(std::cos(turn) * 0.085f, 0, std::sin(turn) * 0.085f);
            mesh.Tube({x, 1.84f, z}, glm::vec3(x, 1.95f, z) + out, 0.018f, 0.014f, trim, 5);
            mesh.Tube(glm::vec3(x, 1.95f, z) + out, glm::vec3(x, 2.05f, z) + out * 0.7f, 0.014f, 0.004f, trim, 5);
        }
        to[Sketch::Glow].Ball({x, 1.97f, z}, glm::vec3(0.062f, 0.08f, 0.062f), Lighter(glow, 0.35f), 6, 4);
        to[Sketch::Light].Haze({x, 1.97f, z}, {0.5f, 0, 0}, {0, 0.5f, 0}, Colour(glow.r, glow.g, glow.b, 120));
    }

    void Shield(glm::vec3 hand, Colour face)
    {
        const glm::vec3 middle = hand + glm::vec3(-0.07f, 0.12f, 0.06f), out = glm::normalize(glm::vec3(-0.55f, 0, 1));
        mesh.Tube(middle, middle + out * 0.03f, 0.3f, 0.3f, trim, 12);
        mesh.Tube(middle + out * 0.03f, middle + out * 0.055f, 0.265f, 0.235f, face, Lighter(face, 0.06f), 12);
        mesh.Tube(middle + out * 0.05f, middle + out * 0.1f, 0.09f, 0.035f, trim, Lighter(trim, 0.25f), 8);
    }

    void Lantern(glm::vec3 hook)
    {
        constexpr float High = 0.17f;
        const glm::vec3 foot = hook - glm::vec3(0, 0.08f + High, 0), top = foot + glm::vec3(0, High, 0);
        const Colour iron = Colour::Hex(0x3A3A42), fire = Colour::Hex(0xFFA04E);
        mesh.Tube(top, hook, 0.008f, 0.008f, iron, 4);
        mesh.Tube(top, top + glm::vec3(0, 0.045f, 0), 0.068f, 0.014f, iron, 6);
        mesh.Tube(foot - glm::vec3(0, 0.02f, 0), foot, 0.06f, 0.06f, iron, 6);
        for (int i = 0; i < 6; ++i)
        {
            const glm::vec3 out = glm::vec3(std::cos(float(i) * 1.0472f), 0, std::sin(float(i) * 1.0472f)) * 0.056f;
            mesh.Tube(foot + out, top + out, 0.007f, 0.007f, iron, 4);
        }
        to[Sketch::Glow].Tube(foot, top, 0.043f, 0.034f, Colour::Hex(0xFFC766), Colour::Hex(0xFFE9B0), 6);
        const glm::vec3 middle = (foot + top) / 2.0f;
        to[Sketch::Light].Haze(middle, {0.6f, 0, 0}, {0, 0.6f, 0}, Colour(fire.r, fire.g, fire.b, 150));
    }

    void Cape(Colour colour)
    {
        constexpr int Folds = 8, Rows = 6;
        const auto at = [&](int i, int k) {
            const float u = float(i) / Folds * 2 - 1, v = float(k) / Rows;
            return glm::vec3(u * (shoulder - 0.03f + 0.2f * v), 1.48f - 1.32f * v,
                             -0.145f - 0.19f * std::sqrt(v) + (i & 1 ? 0.03f : -0.01f) * v + 0.05f * u * u * (1 - v));
        };
        for (int i = 0; i < Folds; ++i)
            for (int k = 0; k < Rows; ++k)
            {
                const Colour upper = Darker(colour, 0.05f * float(k)), lower = Darker(colour, 0.05f * float(k + 1));
                mesh.Quad(at(i, k), at(i + 1, k), at(i + 1, k + 1), at(i, k + 1), upper, lower, {0, 0.8f, 5});
                mesh.Quad(at(i, k), at(i + 1, k), at(i + 1, k + 1), at(i, k + 1), Darker(upper, 0.3f), Darker(lower, 0.3f), {0, 0.8f, -5});
            }
        for (const float s : {-1.0f, 1.0f}) mesh.Ball({(shoulder - 0.06f) * s, 1.47f, 0.06f}, {0.03f, 0.03f, 0.02f}, trim, 6, 4);
    }
};
}

void AddPerson(Sketch& sketch, const Line& line)
{
    Person person(sketch, line);
    person.Legs();
    if (line.Has("lantern"))
    {
        const glm::vec3 hook(-0.25f, 1, -0.1f);
        sketch.Begin("Lantern", hook, 0, {.Turn = {3, 0, 5}, .Period = 2.9f});
        person.Lantern(hook);
    }
    const int chest = sketch.Begin("Chest", {0, 1, 0}, 0, {.Move = {0, 0.007f, 0}, .Turn = {0.7f, 0.9f, 0}, .Period = 4.2f});
    person.Chest();
    if (line.Has("sword") && line.Has("back")) person.Sword({0.3f, 1.6f, -0.3f}, {-0.34f, 0.6f, -0.42f});
    sketch.Begin("Head", {0, 1.52f, 0}, chest, {.Turn = {1.2f, 5, 0.8f}, .Period = 8.3f});
    person.Head();
    sketch.Begin("ArmLeft", {-0.26f, 1.42f, 0}, chest, {.Turn = {1.6f, 0, 1.2f}, .Period = 4.2f});
    const glm::vec3 left = person.Arm(-1);
    if (line.Has("shield")) person.Shield(left, line.Colour("shield", 0x8A6A3C));
    if (line.Has("daggers")) person.Sword(left + glm::vec3(0, -0.03f, 0.02f), left + glm::vec3(-0.06f, -0.3f, 0.36f));
    sketch.Begin("ArmRight", {0.26f, 1.42f, 0}, chest, {.Turn = {-1.3f, 0, -1.2f}, .Period = 4.6f});
    const glm::vec3 right = person.Arm(1);
    if (line.Has("daggers")) person.Sword(right + glm::vec3(0, -0.03f, 0.02f), right + glm::vec3(0.06f, -0.3f, 0.36f));
    else if (line.Has("sword") && !line.Has("back")) person.Sword(right + glm::vec3(0, -0.03f, 0.02f), right + glm::vec3(0.12f, -0.76f, 0.46f));
    if (line.Has("staff")) person.Staff(right, line.Colour("staff", 0x8FE0D0));
    if (!line.Has("cape")) return;
    sketch.Begin("Cape", {0, 1.46f, -0.13f}, chest, {.Turn = {2.2f, 0, 1.3f}, .Period = 3.7f});
    person.Cape(line.Colour("cape", 0x9C3B35));
}

void AddWolf(Sketch& sketch, const Line& line)
{
    LowPoly& mesh = sketch[Sketch::Alive];
    const Colour fur = line.Colour("fur", 0x8F959B), low = Darker(fur, 0.35f);
    mesh.Tube({0, 0.68f, -0.5f}, {0, 0.76f, 0.35f}, 0.2f, 0.27f, fur, 9);
    for (const float s : {-1.0f, 1.0f})
        for (const float z : {-0.42f, 0.32f})
        {
            mesh.Tube({0.13f * s, 0.64f, z}, {0.15f * s, 0.3f, z - 0.04f}, 0.1f, 0.055f, fur, low, 7);
            mesh.Tube({0.15f * s, 0.32f, z - 0.04f}, {0.15f * s, 0.03f, z + 0.02f}, 0.055f, 0.04f, low, 6);
            mesh.Tube({0.15f * s, 0.035f, z}, {0.15f * s, 0.03f, z + 0.1f}, 0.045f, 0.03f, low, 6);
        }
    sketch.Begin("Head", {0, 0.85f, 0.4f}, 0, {.Turn = {2, 6, 0}, .Period = 6});
    mesh.Tube({0, 0.78f, 0.28f}, {0, 1.02f, 0.66f}, 0.25f, 0.16f, fur, Lighter(fur, 0.08f), 9);
    mesh.Tube({0, 1.05f, 0.58f}, {0, 0.98f, 0.95f}, 0.165f, 0.055f, Lighter(fur, 0.08f), fur, 8);
    mesh.Ball({0, 0.995f, 0.955f}, glm::vec3(0.035f), Colour::Hex(0x1E1C1F), 6, 4);
    for (const float s : {-1.0f, 1.0f})
    {
        mesh.Tube({0.09f * s, 1.12f, 0.6f}, {0.115f * s, 1.32f, 0.56f}, 0.06f, 0.008f, fur, low, 5);
        sketch[Sketch::Glow].Box({0.085f * s, 1.07f, 0.74f}, {0.03f, 0.018f, 0.02f}, Colour::Hex(0xF2C35A));
    }
    sketch.Begin("Tail", {0, 0.74f, -0.48f}, 0, {.Turn = {3, 9, 0}, .Period = 2.4f});
    mesh.Tube({0, 0.74f, -0.46f}, {0, 0.55f, -0.8f}, 0.08f, 0.11f, fur, 7);
    mesh.Tube({0, 0.55f, -0.8f}, {0, 0.4f, -1.05f}, 0.11f, 0.015f, fur, low, 7);
}
