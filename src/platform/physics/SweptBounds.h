#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

namespace Platform
{
// An upright box that moves in a straight line or rests: the space in which a search may touch colliders.
struct SweptBounds
{
    glm::vec3 from{0}, way{0}, half{0};

    bool Meets(glm::vec3 low, glm::vec3 high) const
    {
        float first = 0, last = 1; // of the way
        for (int i = 0; i < 3; ++i)
        {
            const float near = low[i] - half[i] - from[i], far = high[i] + half[i] - from[i];
            if (way[i] == 0)
            {
                if (near > 0 || far < 0) return false;
                continue;
            }
            const float a = near / way[i], b = far / way[i];
            first = std::max(first, std::min(a, b));
            last = std::min(last, std::max(a, b));
        }
        return first <= last;
    }

    // Visits the cells over x and z that it touches, row by row, within the range from `first` to `last`.
    template<class F> void EachCell(float size, glm::ivec2 first, glm::ivec2 last, F visit) const
    {
        const auto cell = [size](float place, int low, int high) {
            return int(std::clamp(std::floor(place / size), float(low), float(high)));
        };
        const float z0 = std::min(from.z, from.z + way.z) - half.z, z1 = std::max(from.z, from.z + way.z) + half.z;
        for (int z = cell(z0, first.y, last.y + 1), end = cell(z1, first.y - 1, last.y); z <= end; ++z)
        {
            float a = 0, b = 1; // the part of the way that touches this row
            if (way.z != 0)
            {
                const float in = (float(z) * size - half.z - from.z) / way.z,
                            out = (float(z + 1) * size + half.z - from.z) / way.z;
                a = std::clamp(std::min(in, out), 0.0f, 1.0f);
                b = std::clamp(std::max(in, out), 0.0f, 1.0f);
            }
            const float x0 = from.x + way.x * (way.x < 0 ? b : a) - half.x,
                        x1 = from.x + way.x * (way.x < 0 ? a : b) + half.x;
            for (int x = cell(x0, first.x, last.x + 1), right = cell(x1, first.x - 1, last.x); x <= right; ++x)
                visit(x, z);
        }
    }
};
}
