#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

namespace Platform
{
// An axis-aligned box that moves in a straight line or rests: the space in which a search may touch colliders.
struct SweptBounds
{
    glm::vec3 start{0}; // centre of the box before it moves
    glm::vec3 displacement{0};
    glm::vec3 halfSize{0};

    // Does the box touch the resting one from `low` to `high` at any time?
    bool Touches(glm::vec3 low, glm::vec3 high) const
    {
        float enter = 0, leave = 1; // fractions of the displacement between which the boxes overlap
        for (int axis = 0; axis < 3; ++axis)
        {
            const float toLow = low[axis] - halfSize[axis] - start[axis];
            const float toHigh = high[axis] + halfSize[axis] - start[axis];
            if (displacement[axis] == 0)
            {
                if (toLow > 0 || toHigh < 0) return false;
                continue;
            }
            const float a = toLow / displacement[axis], b = toHigh / displacement[axis];
            enter = std::max(enter, std::min(a, b));
            leave = std::min(leave, std::max(a, b));
        }
        return enter <= leave;
    }

    // Calls `visit(x, z)` for the cells of a grid over x and z that the box touches, row by row. Cells outside the
    // range from `first` to `last` are left out.
    template<class F> void ForEachCell(float cellSize, glm::ivec2 first, glm::ivec2 last, F visit) const
    {
        const auto cellOf = [cellSize](float position, int min, int max) {
            return int(std::clamp(std::floor(position / cellSize), float(min), float(max)));
        };
        const float minZ = std::min(start.z, start.z + displacement.z) - halfSize.z;
        const float maxZ = std::max(start.z, start.z + displacement.z) + halfSize.z;
        // The limits go one cell beyond the range, so that a box outside it gets an empty loop.
        const int lastZ = cellOf(maxZ, first.y - 1, last.y);
        for (int z = cellOf(minZ, first.y, last.y + 1); z <= lastZ; ++z)
        {
            float enter = 0, leave = 1; // fractions of the displacement between which the box touches this row
            if (displacement.z != 0)
            {
                const float a = (float(z) * cellSize - halfSize.z - start.z) / displacement.z;
                const float b = (float(z + 1) * cellSize + halfSize.z - start.z) / displacement.z;
                enter = std::clamp(std::min(a, b), 0.0f, 1.0f);
                leave = std::clamp(std::max(a, b), 0.0f, 1.0f);
            }
            const bool movesLeft = displacement.x < 0;
            const float minX = start.x + displacement.x * (movesLeft ? leave : enter) - halfSize.x;
            const float maxX = start.x + displacement.x * (movesLeft ? enter : leave) + halfSize.x;
            const int lastX = cellOf(maxX, first.x - 1, last.x);
            for (int x = cellOf(minX, first.x, last.x + 1); x <= lastX; ++x)
                visit(x, z);
        }
    }
};
}
