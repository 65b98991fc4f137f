#pragma once
#include "world/DistanceField.h"
#include <span>

// The arrows that show the way to a goal: a smooth chain instead of the cells that the search found.
namespace GameMain
{
struct PathArrow
{
    static constexpr float Length = 1.7f, Width = 1; // units
    static constexpr float Spacing = 4;              // units between the centres of two arrows

    glm::vec3 center{0};    // scene position; y isn't set by BuildPathArrows()
    glm::vec2 direction{0}; // in x and z
    float steps = 0;        // steps from there to the goal
    float cropHeight = 0;   // units above the ground: on fields, arrows lie on the crops
};

// Places arrows along the cells of a path (see DistanceField::TracePath): straight where possible, round at corners,
// and a little away from walls. Their distances from the goal are fixed, so they stay in place while the player walks.
// None is in a wall or below the player's feet.
std::vector<PathArrow> BuildPathArrows(std::span<const glm::vec4> cells, const DistanceField& field,
                                       const MapGrids& grids);
}
