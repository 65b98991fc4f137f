// Stones that have fallen from the sky: a glowing core in a crust of ten pieces.
#include "Creatures.h"
#include <array>
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
const CreatureSkin::Coat Rock{Colour::Hex(0x5C6070), Colour::Hex(0x474A5A), Colour::Hex(0x34364A)};
constexpr glm::vec3 Centre(0, 1.15f, 0);

// Adds a piece of the crust, a pyramid with a wide foot. `number` also chooses its random numbers.
void AddPiece(CreatureSkin& skin, int number, Colour glow)
{
    constexpr int Sides = 6;
    const Colour deep = Shade(glow, -0.25f);
    const std::string bone = "Piece" + std::to_string(number + 1);
    const glm::vec3 position = skin.BonePosition(bone);
    const glm::vec3 out = glm::normalize((position - Centre) * glm::vec3(2, 1, 2));
    const glm::vec3 notParallel = std::abs(out.y) > 0.9f ? glm::vec3(1, 0, 0) : glm::vec3(0, 1, 0);
    const glm::vec3 side = glm::normalize(glm::cross(out, notParallel)), up = glm::cross(side, out);
    std::array<glm::vec3, Sides> foot, shoulder;
    for (size_t k = 0; k < Sides; ++k)
    {
        const int seed = int(k);
        const float angle = (float(k) + 0.35f * (RandomShare(float(number * 7 + seed)) - 0.5f)) / Sides * 6.2832f;
        const float radius = 0.25f + 0.08f * RandomShare(float(number * 5 + seed) + 0.5f);
        const glm::vec3 offset = side * std::cos(angle) * radius + up * std::sin(angle) * radius * 1.15f;
        foot[k] = position + offset * 0.93f - out * 0.13f;
        shoulder[k] = position + offset * 0.72f + out * (0.07f + 0.07f * RandomShare(float(number * 3 + seed)));
    }
    const glm::vec3 peak = position + out * (0.2f + 0.2f * RandomShare(float(number))) + glm::vec3(0, 0.08f, 0);
    const glm::vec3 inside = position - out * 0.1f;
    skin.SetBones({bone});
    for (size_t k = 0; k < Sides; ++k)
    {
        const size_t next = (k + 1) % Sides;
        const Colour face =
            Shade(k & 1 ? Rock.back : Rock.side, 0.16f * (RandomShare(float(number * 11 + int(k))) - 0.5f));
        skin.Triangle(foot[k], foot[next], shoulder[next], Mix(face, deep, 0.25f), inside);
        skin.Triangle(foot[k], shoulder[next], shoulder[k], Mix(face, deep, 0.12f), inside);
        skin.Triangle(shoulder[k], shoulder[next], peak, face, inside);
        // The core lights the inner side.
        skin.Triangle(foot[k], foot[next], position - out * 0.15f, Mix(Rock.belly, glow, 0.4f), position + out);
    }
}

// Adds a small stone that floats around the large one, with a glowing top.
void AddCrumb(CreatureSkin& skin, int number, Colour glow)
{
    const std::string bone = "Crumb" + std::to_string(number);
    const glm::vec3 position = skin.BonePosition(bone);
    skin.SetBones({bone}).Ball(position, {0.06f + 0.012f * float(number), 0.08f, 0.06f}, Rock, 5, 3);
    skin.SetGlowing(true).Ball(position + glm::vec3(0, 0.05f, 0), {0.03f, 0.045f, 0.03f},
                               {Shade(glow, 0.55f), glow, glow}, 4, 3);
    skin.SetGlowing(false);
}
}

void AddStarStone(CreatureSkin& skin, Colour glow)
{
    skin.SetGrain(0.1f);
    skin.SetBones({"Core"}).SetGlowing(true).Ball(Centre, {0.36f, 0.56f, 0.36f},
                                                  {Shade(glow, 0.55f), glow, Shade(glow, -0.25f)}, 8, 6);
    skin.SetGlowing(false);
    for (int i = 0; i < 10; ++i)
        AddPiece(skin, i, glow);
    for (int i = 1; i <= 4; ++i)
        AddCrumb(skin, i, glow);
    skin.SetGrain(CreatureSkin::UsualGrain);
}
