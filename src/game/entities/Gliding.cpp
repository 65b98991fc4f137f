#include "entities/Gliding.h"
#include "world/MapManager.h"
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

namespace GameMain
{
static constexpr float Ahead = 1.2f; // units that he looks on

static glm::vec3 Turned(glm::vec3 direction, float degrees) { return glm::angleAxis(glm::radians(degrees), glm::vec3(0, 1, 0)) * direction; }

float FreeLength(glm::vec3 from, glm::vec3 way)
{
    constexpr float Behind = 1e-3f; // units, where the next cell surely begins
    const MapManager& map = MapManager::Instance();
    const glm::vec2 start(from.x, from.z), line(way.x, way.z);
    const float length = glm::length(line);
    if (length == 0) return 1;
    for (float share = 0; share < 1;)
    {
        const glm::vec2 at = start + line * share;
        float next = 1;
        for (int axis = 0; axis < 2; ++axis)
        {
            if (line[axis] == 0) continue;
            const float edge = line[axis] > 0 ? std::floor(at[axis]) + 1 : std::ceil(at[axis]) - 1;
            next = std::min(next, (edge - start[axis]) / line[axis] + Behind / length);
        }
        next = std::max(next, share + Behind / length);
        const glm::vec2 cell = start + line * std::min(next, 1.0f);
        if (map.IsAttrOn(cell.x, cell.y, AttrFlags::Block)) return std::max(next - Behind / length, 0.0f);
        share = next;
    }
    return 1;
}

// How much further the way leads a few steps aside, to the left (1) or right (-1): not at all before a broad wall.
static float GainAside(glm::vec3 from, glm::vec3 direction, float side)
{
    constexpr float Far = 3 * Ahead, Back = 0.7f; // out of the corners of a slanting wall's cells
    float best = 0;
    for (const float steps : {0.7f, 1.5f, 2.5f})
    {
        const glm::vec3 aside = Turned(direction, 90 * side) * steps - direction * Back;
        if (FreeLength(from, aside) == 1) best = std::max(best, FreeLength(from + aside, direction * Far) * Far - Back);
    }
    return best - FreeLength(from, direction * Far) * Far;
}

glm::vec3 GlideAlongWalls(glm::vec3 from, glm::vec3 direction)
{
    constexpr float Least = 0.25f, Alike = 0.5f; // units of gain
    const glm::vec3 asked = glm::normalize(glm::vec3(direction.x, 0, direction.z) + glm::vec3(0, 0, 1e-9f));
    if (!MapManager::Instantiated() || FreeLength(from, asked * Ahead) == 1) return direction;
    const float left = GainAside(from, asked, 1), right = GainAside(from, asked, -1), enough = std::max(Least, std::max(left, right) - Alike);
    for (float turn = 5; turn <= 115; turn += 5)
        for (const float side : {1.0f, -1.0f})
            if (const glm::vec3 turned = Turned(asked, turn * side); (side > 0 ? left : right) > enough && FreeLength(from, turned * Ahead) == 1) return turned;
    return direction;
}
}
