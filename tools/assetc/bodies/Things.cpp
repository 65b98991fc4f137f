// What stands somewhere and never walks: gates, guild houses, stones, trees. All of it hangs on one bone.
#include "Built.h"
#include "Dress.h"
#include "People.h"
#include <glm/trigonometric.hpp>

using namespace Platform;

namespace
{
const Colour Stone = Colour::Hex(0x8A8E94), Timber = Colour::Hex(0x6A4C34), Iron = Colour::Hex(0x3A4048);

void Gate(Flesh& flesh, Colour colour) // to another land: light that turns between standing stones
{
    flesh.Box({0, 0.12f, 0}, {4.6f, 0.24f, 2.4f}, Darker(Stone, 0.2f), {}, {0, 0, 0}, 0.94f);
    flesh.Box({0, 0.3f, 0}, {3.9f, 0.16f, 1.7f}, Stone, {}, {0, 0, 0}, 0.95f);
    for (const float s : {-1.0f, 1.0f})
    {
        flesh.Box({1.72f * s, 0.95f, 0}, {0.95f, 1.5f, 1}, Darker(Stone, 0.12f), {}, {0, 5 * s, -2 * s}, 0.9f);
        flesh.Box({1.66f * s, 2.25f, 0}, {0.84f, 1.3f, 0.9f}, Stone, {}, {0, -6 * s, -4 * s}, 0.9f);
        flesh.Box({1.58f * s, 3.35f, 0}, {0.8f, 1.1f, 0.84f}, Lighter(Stone, 0.06f), {}, {0, 4 * s, -6 * s}, 0.92f);
        flesh.Box({0.98f * s, 4.15f, 0}, {2, 0.62f, 0.95f}, Lighter(Stone, 0.08f), {}, {0, 0, -5 * s}, 0.94f);
    }
    flesh.Box({0, 4.3f, 0}, {0.6f, 0.95f, 1.06f}, Lighter(Stone, 0.16f), {}, {0, 0, 0}, 1.25f);
    flesh.Glows = true;
    for (const float s : {-1.0f, 1.0f}) // runes
        for (const float z : {-0.5f, 0.5f})
            for (int i = 0; i < 3; ++i)
                flesh.Box({1.68f * s - 0.04f * s * float(i), 1.1f + 1.05f * float(i), z}, {0.09f, 0.42f, 0.1f}, Lighter(colour, 0.3f), {},
                          {0, 0, 24.0f * s * float(i - 1)});
    constexpr int Sides = 14, Rings = 4;
    const auto at = [&](int ring, int i) { // each ring is turned further: it looks like a whirl
        const float share = float(ring) / Rings, turn = glm::radians(360.0f / Sides * (float(i) + 0.9f * float(ring)));
        return Flesh::Corner{{std::sin(turn) * 1.3f * share, 2.15f + std::cos(turn) * 1.85f * share, 0},
                             ring == Rings ? Darker(colour, 0.55f)
                                           : Mix(Colour::Hex(0xF4FFFF), (i + ring) & 1 ? colour : Darker(colour, 0.25f), std::min(1.0f, share * 1.6f)),
                             {}};
    };
    for (const float z : {-9.0f, 9.0f}) // from both sides
        for (int ring = 0; ring < Rings; ++ring)
            for (int i = 0; i < Sides; ++i) flesh.Quad(at(ring, i), at(ring, i + 1), at(ring + 1, i + 1), at(ring + 1, i), {0, 2, z});
}

void Stair(Flesh& flesh, Colour)
{
    for (int i = 0; i < 7; ++i) flesh.Box({0, 0.11f + 0.22f * float(i), -0.36f * float(i)}, {2.6f, 0.22f + 0.02f, 0.5f}, Lighter(Stone, 0.02f * float(i)), {});
    for (const float s : {-1.5f, 1.5f}) flesh.Box({s, 1, -1.1f}, {0.5f, 2, 2.9f}, Darker(Stone, 0.12f), {});
}

void WoodenGate(Flesh& flesh, Colour)
{
    for (int i = -4; i <= 4; ++i)
        flesh.Tube({0.42f * float(i), 0, 0}, {0.42f * float(i), 3.1f + 0.12f * float(i & 1), 0}, 0.2f, 0.17f, Timber, Lighter(Timber, 0.06f * float(i & 1)), {},
                   6);
    for (const float y : {0.7f, 2.3f}) flesh.Box({0, y, 0.2f}, {3.9f, 0.26f, 0.12f}, Iron, {});
}

void Flag(Flesh& flesh, Colour colour)
{
    flesh.Tube({0, 0, 0}, {0, 4.6f, 0}, 0.07f, 0.05f, Timber, Lighter(Timber, 0.15f), {}, 6);
    flesh.Ball({0, 4.7f, 0}, glm::vec3(0.11f), Colour::Hex(0xD8B060), {}, 7, 5);
    for (const float z : {-9.0f, 9.0f})
        for (int i = 0; i < 4; ++i)
        {
            const auto at = [&](int k, float y) {
                return Flesh::Corner{{0.05f + 0.45f * float(k), y, 0.09f * std::sin(float(k) * 1.7f)}, Lighter(colour, k & 1 ? 0.14f : 0), {}};
            };
            flesh.Quad(at(i, 3.1f), at(i + 1, 3.1f), at(i + 1, 4.5f), at(i, 4.5f), {0.8f, 3.8f, z});
        }
}
void Vein(Flesh& flesh, Colour colour)
{
    flesh.Ball({0, 0.4f, 0}, {0.95f, 0.75f, 0.8f}, Stone, {}, 7, 5);
    flesh.Ball({0.7f, 0.2f, 0.4f}, {0.5f, 0.42f, 0.5f}, Darker(Stone, 0.15f), {}, 6, 4);
    for (int i = 0; i < 9; ++i)
    {
        const float turn = 2.4f * float(i), up = 0.3f + 0.08f * float(i);
        const glm::vec3 out(std::sin(turn) * 0.75f, up, std::cos(turn) * 0.62f);
        flesh.Tube(out * 0.9f, out * 1.25f, 0.13f, 0.02f, colour, Lighter(colour, 0.35f), {}, 5);
    }
}
void Stall(Flesh& flesh, Colour colour)
{
    flesh.Box({0, 0.5f, 0}, {2.2f, 1, 0.9f}, Timber, {});
    flesh.Box({0, 1.02f, 0}, {2.4f, 0.08f, 1.1f}, Lighter(Timber, 0.2f), {});
    for (const float x : {-1.1f, 1.1f})
        for (const float z : {-0.5f, 0.5f}) flesh.Tube({x, 0, z}, {x, 2.3f, z}, 0.05f, 0.05f, Timber, Timber, {}, 5);
    for (int i = 0; i < 6; ++i) flesh.Box({-1.1f + 0.44f * float(i), 2.4f, 0.1f}, {0.44f, 0.07f, 1.6f}, i & 1 ? colour : Colour::Hex(0xEFE6D4), {}, {14, 0, 0});
    for (int i = 0; i < 6; ++i)
        flesh.Ball({-0.8f + 0.32f * float(i), 1.14f, 0.1f * float(i % 3)}, glm::vec3(0.11f), i & 1 ? Colour::Hex(0xB84A3A) : Colour::Hex(0xC8A040), {}, 6, 4);
}
void Tree(Flesh& flesh, Colour colour) // a festive one; what hangs in it has the colour
{
    flesh.Tube({0, 0, 0}, {0, 1, 0}, 0.2f, 0.17f, Timber, Timber, {}, 6);
    for (int i = 0; i < 4; ++i)
        flesh.Tube({0, 0.7f + 0.95f * float(i), 0}, {0, 2.4f + 0.9f * float(i), 0}, 1.7f - 0.38f * float(i), 0.03f, Colour::Hex(0x2F5540),
                   Colour::Hex(0x4E7A58), {}, 9);
    flesh.Glows = true;
    for (int i = 0; i < 22; ++i)
    {
        const float turn = 2.4f * float(i), y = 0.85f + 0.16f * float(i), out = 1.62f - 0.41f * (y - 0.7f);
        flesh.Ball({std::sin(turn) * out, y, std::cos(turn) * out}, glm::vec3(0.09f), i % 3 ? colour : Colour::Hex(0xFFE6A0), {}, 6, 4);
    }
    flesh.Ball({0, 5.2f, 0}, glm::vec3(0.17f), Colour::Hex(0xFFE6A0), {}, 5, 3);
}
void Egg(Flesh& flesh, Colour colour)
{
    flesh.Tube({0, 0, 0}, {0, 0.35f, 0}, 1, 0.7f, Colour::Hex(0xB89A5A), Colour::Hex(0xD8BC78), {}, 9);
    flesh.Ball({0, 1.3f, 0}, {0.8f, 1.15f, 0.8f}, colour, {}, 10, 7);
    for (const float y : {0.9f, 1.3f, 1.7f})
        flesh.Tube({0, y, 0}, {0, y + 0.14f, 0}, 0.8f - 0.5f * std::abs(y - 1.2f) * std::abs(y - 1.2f) + 0.02f,
                   0.8f - 0.5f * std::abs(y - 1.06f) * std::abs(y - 1.06f) + 0.02f, Colour::Hex(0xFFF4DC), Colour::Hex(0xE8A0B8), {}, 10);
}
void Lantern(Flesh& flesh, Colour colour)
{
    flesh.Tube({0, 0, 0}, {0, 0.3f, 0}, 0.8f, 0.6f, Colour::Hex(0xB8935A), Colour::Hex(0xD8B676), {}, 8);
    flesh.Tube({0, 2.1f, 0}, {0, 2.9f, 0}, 0.75f, 0.04f, Colour::Hex(0xD8B676), Colour::Hex(0xFFE6A0), {}, 8);
    for (int i = 0; i < 8; ++i)
        flesh.Tube({std::sin(0.785f * float(i)) * 0.6f, 0.3f, std::cos(0.785f * float(i)) * 0.6f},
                   {std::sin(0.785f * float(i)) * 0.68f, 2.1f, std::cos(0.785f * float(i)) * 0.68f}, 0.05f, 0.05f, Colour::Hex(0xB8935A), Colour::Hex(0xD8B676),
                   {}, 4);
    flesh.Glows = true;
    flesh.Tube({0, 0.3f, 0}, {0, 2.1f, 0}, 0.5f, 0.58f, colour, Lighter(colour, 0.4f), {}, 8);
}
void Pumpkin(Flesh& flesh, Colour colour)
{
    for (int i = 0; i < 8; ++i)
        flesh.Ball({std::sin(0.785f * float(i)) * 0.45f, 0.85f, std::cos(0.785f * float(i)) * 0.45f}, {0.62f, 0.85f, 0.62f},
                   i & 1 ? colour : Darker(colour, 0.1f), {}, 7, 5);
    flesh.Tube({0, 1.6f, 0}, {0.12f, 2.05f, 0}, 0.14f, 0.08f, Colour::Hex(0x4E6E44), Colour::Hex(0x6E8E54), {}, 5);
    flesh.Glows = true;
    for (const float s : {-1.0f, 1.0f}) flesh.Box({0.3f * s, 1.1f, 1.0f}, {0.26f, 0.2f, 0.16f}, Colour::Hex(0xFFE07A), {}, {0, 14 * s, 14 * s});
    flesh.Box({0, 0.62f, 1.05f}, {0.7f, 0.14f, 0.12f}, Colour::Hex(0xFFE07A), {});
}
void Heart(Flesh& flesh, Colour colour)
{
    flesh.Tube({0, 0, 0}, {0, 0.4f, 0}, 0.8f, 0.5f, Stone, Lighter(Stone, 0.15f), {}, 8);
    for (const float s : {-1.0f, 1.0f}) flesh.Ball({0.42f * s, 2, 0}, {0.52f, 0.5f, 0.34f}, colour, {}, 8, 6);
    flesh.Tube({0, 1.95f, 0}, {0, 0.45f, 0}, 0.9f, 0.05f, colour, Darker(colour, 0.25f), {}, 8, 0.4f);
}

const std::pair<const char*, void (*)(Flesh&, Colour)> Things[] = {
    {"gate", &Gate}, {"stair", &Stair}, {"wooden-gate", &WoodenGate}, {"flag", &Flag},       {"vein", &Vein},   {"stall", &Stall},
    {"tree", &Tree}, {"egg", &Egg},     {"lantern", &Lantern},        {"pumpkin", &Pumpkin}, {"heart", &Heart},
};
}

Flesh MakeThing(Words line)
{
    if (line.Take("built"))
    {
        std::string shape;
        while (!line.Done()) shape += line.Take() + ' ';
        return MakeBuilt(shape);
    }
    const std::string name = line.Take();
    const Colour colour = line.Done() ? Stone : ColourOf(line.Take(), Stone);
    for (const auto& [own, make] : Things)
        if (own == name)
        {
            Flesh flesh;
            make(flesh, colour);
            return flesh;
        }
    throw std::runtime_error("no thing is called " + name);
}
