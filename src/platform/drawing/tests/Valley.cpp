#include "drawing/tests/Valley.h"
#include "drawing/Camera.h"
#include "drawing/LowPoly.h"
#include "drawing/MeshView.h"
#include <cmath>
#include <random>

namespace Platform::Testing
{
namespace
{
float Hash(float x, float y) // 0 to 1, always the same for a point
{
    const float s = std::sin(x * 127.1f + y * 311.7f) * 43758.5453f;
    return s - std::floor(s);
}
float Noise(float x, float y) // smooth between the hashes of whole numbers
{
    const float i = std::floor(x), j = std::floor(y), f = x - i, g = y - j, u = f * f * (3 - 2 * f),
                v = g * g * (3 - 2 * g);
    return std::lerp(std::lerp(Hash(i, j), Hash(i + 1, j), u), std::lerp(Hash(i, j + 1), Hash(i + 1, j + 1), u), v);
}
float Hills(float x, float y) // large, medium and small waves
{
    return Noise(x, y) * 0.55f + Noise(x * 2.1f, y * 2.1f) * 0.28f + Noise(x * 4.3f, y * 4.3f) * 0.17f;
}
float PathX(float z) { return 1.5f * std::sin(z * 0.09f + 0.5f) + z * 0.06f; }
float Height(float x, float z)
{
    const float away = std::abs(x - PathX(z)), slope = std::max(0.0f, away - 6 - z * 0.05f);
    return Hills(x * 0.11f, z * 0.11f) * 0.9f * std::min(1.0f, away / 4) +
           std::pow(slope, 1.25f) * 0.16f * (0.4f + Hills(x * 0.05f + 4, z * 0.05f)) +
           std::max(0.0f, z - 70) * 0.12f * Hills(x * 0.03f, z * 0.03f);
}

// flatness: 1 = level ground, 0 = a vertical wall.
Colour GroundColour(glm::vec3 at, float flatness)
{
    const Colour grass = Mix(Colour::Hex(0x5D8A48), Colour::Hex(0xA3A855), Hills(at.x * 0.35f, at.z * 0.35f));
    const float path =
        std::clamp((1.9f + 0.5f * Noise(at.x * 2, at.z * 2) - std::abs(at.x - PathX(at.z))) / 0.8f, 0.0f, 1.0f);
    if (path > 0) return Mix(grass, Mix(Colour::Hex(0xB0966C), Colour::Hex(0xC9B287), Noise(at.x * 3, at.z * 3)), path);
    return flatness < 0.74f ? Mix(grass, Colour::Hex(0x8C8A80), 0.75f) : grass;
}

Asset<Mesh> Ground()
{
    LowPoly shape;
    constexpr int Columns = 96;
    // Rows get wider with their distance from the camera, as its view does.
    const auto point = [](int i, float z, bool odd) {
        const float x =
            (float(i) / Columns * 2 - 1) * (9 + std::max(0.0f, z + 7) * 1.15f) + (odd ? 0.25f * (z + 7) * 0.03f : 0);
        return glm::vec3(x, Height(x, z), z);
    };
    const auto triangle = [&](glm::vec3 a, glm::vec3 b, glm::vec3 c) {
        const glm::vec3 middle = (a + b + c) / 3.0f;
        shape.Triangle(a, b, c, GroundColour(middle, std::abs(glm::normalize(glm::cross(c - a, b - a)).y)),
                       middle - glm::vec3(0, 100, 0));
    };
    float z = -16, step = 0.55f;
    for (int row = 0; row < 110; ++row, step *= 1.03f)
    {
        const float next = z + step;
        for (int i = 0; i < Columns; ++i)
        {
            const glm::vec3 a = point(i, z, row & 1), b = point(i + 1, z, row & 1), c = point(i + 1, next, !(row & 1)),
                            d = point(i, next, !(row & 1));
            triangle(a, b, c);
            triangle(a, c, d);
        }
        z = next;
    }
    return Asset(shape.Take("Ground"));
}

Asset<Mesh> Pine(Colour green)
{
    LowPoly shape;
    shape.Tube({0, -0.1f, 0}, {0, 0.25f, 0}, 0.035f, 0.03f, Colour::Hex(0x5A4334), 7);
    for (int i = 0; i < 4; ++i)
    {
        const float low = 0.16f + float(i) * 0.19f;
        shape.Tube({0, low, 0}, {0.01f * float(i % 3 - 1), 0.5f + float(i) * 0.17f, 0}, 0.21f - 0.043f * float(i),
                   0.003f, Mix(green, Colour::Hex(0xD6C27A), float(i) * 0.05f), 7);
    }
    return Asset(shape.Take("Pine"));
}

Asset<Mesh> Rock()
{
    LowPoly shape;
    for (int i = 0; i < 3; ++i)
        shape.Ball({std::cos(float(i) * 2) * 0.5f, 0.16f, std::sin(float(i) * 2) * 0.4f},
                   {0.5f + 0.1f * float(i), 0.4f + 0.12f * float(i), 0.5f}, Colour::Hex(0x8B8D8A), 5);
    return Asset(shape.Take("Rock"));
}

Asset<Mesh> Tower()
{
    LowPoly shape;
    const Colour stone = Colour::Hex(0xA9A49A), roof = Colour::Hex(0x4E6A7D);
    shape.Tube({0, -2, 0}, {0, 6, 0}, 1.08f, 1, stone, 10);
    shape.Tube({0, 6, 0}, {0, 6.36f, 0}, 1.2f, 1.22f, stone, 10);
    shape.Tube({0, 6.36f, 0}, {0, 8.9f, 0}, 1.25f, 0.01f, roof, 10);
    return Asset(shape.Take("Tower"));
}

Asset<Mesh> Hero()
{
    LowPoly shape;
    const Colour cloth = Colour::Hex(0x3D4A63), metal = Colour::Hex(0x8D99A8), skin = Colour::Hex(0xD9A883),
                 dark = Colour::Hex(0x2A2320), cape = Colour::Hex(0x9C3B35);
    for (const float s : {-1.0f, 1.0f}) // thigh, shin, foot, upper arm, forearm, hand and shoulder of each side
    {
        shape.Tube({0.13f * s, 0.95f, 0}, {0.16f * s, 0.5f, 0.04f}, 0.12f, 0.09f, cloth);
        shape.Tube({0.16f * s, 0.52f, 0.04f}, {0.17f * s, 0.08f, 0}, 0.1f, 0.075f, metal);
        shape.Tube({0.17f * s, 0.06f, -0.05f}, {0.18f * s, 0.06f, 0.16f}, 0.075f, 0.06f, dark);
        shape.Tube({0.27f * s, 1.42f, 0}, {0.38f * s, 1.13f, 0}, 0.09f, 0.075f, cloth);
        shape.Tube({0.38f * s, 1.13f, 0}, {0.42f * s, 0.85f, 0.12f}, 0.075f, 0.055f, metal);
        shape.Ball({0.42f * s, 0.85f, 0.12f}, glm::vec3(0.06f), skin);
        shape.Ball({0.29f * s, 1.46f, 0}, {0.14f, 0.1f, 0.14f}, metal);
    }
    shape.Tube({0, 0.72f, 0}, {0, 1.02f, 0}, 0.27f, 0.2f, cloth, 10);
    shape.Tube({0, 1, 0}, {0, 1.45f, 0}, 0.17f, 0.25f, metal, 9);
    shape.Ball({0, 1.67f, 0}, {0.115f, 0.14f, 0.125f}, skin);
    shape.Ball({0, 1.71f, -0.035f}, {0.135f, 0.15f, 0.13f}, Colour::Hex(0x4A3023));
    for (int i = 0; i < 5; ++i) // the cape, in folds
    {
        const auto edge = [](int k, float y) {
            const float u = float(k) / 5 * 2 - 1;
            return glm::vec3(u * (0.28f + 0.2f * (1.45f - y)), y, -0.2f - 0.12f * (1.45f - y) - (k & 1 ? 0.07f : 0));
        };
        const Colour fold = i & 1 ? cape : Mix(cape, dark, 0.35f);
        shape.Quad(edge(i, 1.45f), edge(i + 1, 1.45f), edge(i + 1, 0.12f), edge(i, 0.12f), fold, {0, 0.8f, 5});
    }
    // The sword, across the back.
    shape.Tube({0.3f, 1.62f, -0.36f}, {-0.36f, 0.62f, -0.4f}, 0.035f, 0.012f, Colour::Hex(0xC9D3DC), 4);
    return Asset(shape.Take("Hero"));
}
}

Ref<Object> MakeValley()
{
    Ref<Object> valley = Object::Create("Valley");
    const auto makeMaterial = [](const char* name, float rim) {
        return Asset<Material>::Make(Material{.name = name, .rim = rim});
    };
    const Asset<Material> plain = makeMaterial("Plain", 0), alive = makeMaterial("Alive", 1);
    const auto add = [&](const Asset<Mesh>& mesh, const Asset<Material>& material, glm::vec3 position, glm::vec3 scale,
                         float angle) {
        Ref<Object> object = Object::Create(mesh->Name(), valley);
        object->SetPosition(position);
        object->SetLocalScale(scale);
        object->SetAngles({0, angle, 0});
        Ref<MeshView> view = object->Add<MeshView>();
        view->Mesh = mesh;
        view->Material = material;
        return view;
    };
    std::mt19937 generator(7);
    const auto random = [&] { return float(generator()) / 4294967296.0f; }; // 0 to 1
    const auto onGround = [](float x, float z, float above = 0) { return glm::vec3(x, Height(x, z) + above, z); };

    add(Ground(), plain, {0, 0, 0}, glm::vec3(1), 0)->CastsShadow = false;
    const Asset<Mesh> rock = Rock(), tower = Tower();
    const Asset<Mesh> pines[] = {Pine(Colour::Hex(0x2D5A4A)), Pine(Colour::Hex(0x3F6944)), Pine(Colour::Hex(0x5B7D3E))};
    for (int i = 0; i < 150; ++i)
    {
        const float z = 5 + std::pow(random(), 1.5f) * 95,
                    x = PathX(z) + (random() < 0.5f ? 1.0f : -1.0f) * (5.8f + random() * (7 + z * 0.62f));
        add(pines[generator() % 3], plain, onGround(x, z), glm::vec3(2.8f + random() * 3.4f), random() * 360);
    }
    for (int i = 0; i < 26; ++i)
    {
        const float z = -2 + random() * 34, x = PathX(z) + (random() < 0.5f ? 1.0f : -1.0f) * (2.6f + random() * 9);
        add(rock, plain, onGround(x, z), glm::vec3(0.25f + random() * 0.6f), random() * 360);
    }
    add(tower, plain, onGround(14.5f, 46, 1), {2.2f, 2.1f, 2.2f}, 0);
    add(tower, plain, onGround(19.5f, 49, 1), {1.5f, 1.5f, 1.5f}, 0);
    add(tower, plain, onGround(11, 52, 1), {1.3f, 1.6f, 1.3f}, 0);
    add(Hero(), alive, onGround(0, 0), glm::vec3(1), 0);

    Ref<Object> eye = Object::Create("Camera", valley);
    eye->SetPosition({0, 5.7f, -11});
    eye->LookAt({0, 2.15f, 3});
    eye->Add<Camera>();
    return valley;
}
}
