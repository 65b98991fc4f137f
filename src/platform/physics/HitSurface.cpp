#include "physics/HitSurface.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

namespace Platform
{
TriangleMesh::TriangleMesh(const std::vector<glm::vec3>& places, const std::vector<uint32_t>& indices)
{
    for (size_t i = 0; i + 2 < indices.size(); i += 3)
    {
        const Triangle t{places.at(indices[i]), places.at(indices[i + 1]), places.at(indices[i + 2])};
        const glm::vec3 across = glm::cross(t[1] - t[0], t[2] - t[0]);
        if (glm::dot(across, across) > 0) _triangles.push_back(t);
    }
    if (_triangles.empty()) return;
    Grow(0, uint32_t(_triangles.size()));
    Low = _branches[0].low;
    High = _branches[0].high;
}

void TriangleMesh::Grow(uint32_t first, uint32_t count)
{
    const size_t place = _branches.size();
    Branch branch{glm::vec3(1e30f), glm::vec3(-1e30f), 0, first, count};
    for (uint32_t i = first; i < first + count; ++i)
        for (const glm::vec3 corner : _triangles[i])
        {
            branch.low = glm::min(branch.low, corner);
            branch.high = glm::max(branch.high, corner);
        }
    _branches.push_back(branch);
    if (count > 4)
    {
        _branches[place].count = 0;
        const glm::vec3 size = branch.high - branch.low;
        const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
        const auto start = _triangles.begin() + first, middle = start + count / 2;
        std::nth_element(start, middle, start + count, [axis](const Triangle& a, const Triangle& b) {
            return a[0][axis] + a[1][axis] + a[2][axis] < b[0][axis] + b[1][axis] + b[2][axis];
        });
        Grow(first, count / 2);
        Grow(first + count / 2, count - count / 2);
    }
    _branches[place].next = uint32_t(_branches.size());
}

void TriangleMesh::Find(const SweptBounds& bounds, std::vector<Triangle>& found) const
{
    for (size_t i = 0; i < _branches.size();)
    {
        const Branch& branch = _branches[i];
        const bool touched = bounds.Meets(branch.low, branch.high);
        if (touched)
            found.insert(found.end(), _triangles.begin() + branch.first,
                         _triangles.begin() + branch.first + branch.count);
        i = touched ? i + 1 : branch.next;
    }
}

HeightSurface::HeightSurface(HeightSamples samples) : _samples(std::move(samples))
{
    if (_samples.columns < 2 || _samples.rows < 2) return;
    Low = High = At(0, 0);
    for (int row = 0; row < _samples.rows; ++row)
        for (int column = 0; column < _samples.columns; ++column)
        {
            Low = glm::min(Low, At(column, row));
            High = glm::max(High, At(column, row));
        }
}

glm::vec3 HeightSurface::At(int column, int row) const
{
    return {float(column) * _samples.spacing.x,
            float(_samples.first.get()[row * _samples.stride + column]) * _samples.scale,
            float(row) * _samples.spacing.y};
}

void HeightSurface::Find(const SweptBounds& bounds, std::vector<Triangle>& found) const
{
    // In cell coordinates each cell has size 1, and the first one begins at 0.
    const glm::vec3 toCells(1 / _samples.spacing.x, 1, 1 / _samples.spacing.y);
    const SweptBounds cells{bounds.from * toCells, bounds.way * toCells, bounds.half * glm::abs(toCells)};
    const float low = std::min(bounds.from.y, bounds.from.y + bounds.way.y) - bounds.half.y;
    const float high = std::max(bounds.from.y, bounds.from.y + bounds.way.y) + bounds.half.y;
    cells.EachCell(1, {0, 0}, {_samples.columns - 2, _samples.rows - 2}, [&](int column, int row) {
        const glm::vec3 a = At(column, row), b = At(column + 1, row), c = At(column, row + 1),
                        d = At(column + 1, row + 1);
        const auto [least, most] = std::minmax({a.y, b.y, c.y, d.y});
        if (most < low || least > high) return;
        found.push_back({a, b, d});
        found.push_back({a, d, c});
    });
}
}
