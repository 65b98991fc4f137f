#pragma once
#include "world/DistanceField.h"
#include <span>

// How the way to a goal is drawn: a calm chain of arrows, not the cells that it was found by.
namespace GameMain
{
struct WayArrow
{
    static constexpr float Long = 1.7f, Wide = 1, Apart = 4; // units; from one's middle to the next one's

    glm::vec3 middle{0}; // of the scene; it isn't told how high
    glm::vec2 way{0};    // its x and z
    float steps = 0;     // that are left from there
    float over = 0;      // the ground: it lies on the ears of a field
};

// Along the cells of a way, see DistanceField::RollDown: straight where that is free, round at corners, a little off walls. They stand at even
// distances from the goal, so they stay where they are while somebody walks there. None is in a wall, nor below the feet of who begins.
std::vector<WayArrow> ArrowsAlong(std::span<const glm::vec4> cells, const DistanceField& field, const MapGrids& grids);
}
