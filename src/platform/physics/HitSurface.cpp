#include "physics/HitSurface.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

namespace Platform
{
TriangleMesh::TriangleMesh(const std::vector<glm::vec3>& vertices, const std::vector<uint32_t>& indices)
{
    for (size_t i = 0; i + 2 < indices.size(); i += 3)
    {
        const Triangle t{vertices.at(indices[i]), vertices.at(indices[i + 1]), vertices.at(indices[i + 2])};
        const glm::vec3 normal = glm::cross(t[1] - t[0], t[2] - t[0]);
        const bool hasArea = glm::dot(normal, normal) > 0;
        if (hasArea) _triangles.push_back(t);
    }
    if (_triangles.empty()) return;
    AddTree(0, uint32_t(_triangles.size()));
    Low = _nodes[0].low;
    High = _nodes[0].high;
}

void TriangleMesh::AddTree(uint32_t firstTriangle, uint32_t triangleCount)
{
    constexpr uint32_t MaxTrianglesOfLeaf = 4;
    const size_t index = _nodes.size();
    const auto begin = _triangles.begin() + firstTriangle, end = begin + triangleCount;
    Node node{.low = glm::vec3(1e30f), .high = glm::vec3(-1e30f)};
    for (const Triangle& triangle : std::span(begin, end))
        for (const glm::vec3 corner : triangle)
        {
            node.low = glm::min(node.low, corner);
            node.high = glm::max(node.high, corner);
        }
    node.firstTriangle = firstTriangle;
    node.triangleCount = triangleCount <= MaxTrianglesOfLeaf ? triangleCount : 0;
    _nodes.push_back(node);
    if (triangleCount > MaxTrianglesOfLeaf)
    {
        const glm::vec3 size = node.high - node.low;
        const int longestAxis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
        const uint32_t half = triangleCount / 2;
        std::nth_element(begin, begin + half, end, [longestAxis](const Triangle& a, const Triangle& b) {
            return a[0][longestAxis] + a[1][longestAxis] + a[2][longestAxis] <
                   b[0][longestAxis] + b[1][longestAxis] + b[2][longestAxis];
        });
        AddTree(firstTriangle, half);
        AddTree(firstTriangle + half, triangleCount - half);
    }
    _nodes[index].next = uint32_t(_nodes.size());
}

void TriangleMesh::FindTriangles(const SweptBounds& bounds, std::vector<Triangle>& found) const
{
    for (size_t i = 0; i < _nodes.size();)
    {
        const Node& node = _nodes[i];
        if (!bounds.Touches(node.low, node.high))
        {
            i = node.next;
            continue;
        }
        const auto first = _triangles.begin() + node.firstTriangle;
        found.insert(found.end(), first, first + node.triangleCount);
        ++i;
    }
}

HeightSurface::HeightSurface(HeightSamples samples) : _samples(std::move(samples))
{
    if (_samples.columns < 2 || _samples.rows < 2) return;
    Low = High = VertexAt(0, 0);
    for (int row = 0; row < _samples.rows; ++row)
        for (int column = 0; column < _samples.columns; ++column)
        {
            Low = glm::min(Low, VertexAt(column, row));
            High = glm::max(High, VertexAt(column, row));
        }
}

glm::vec3 HeightSurface::VertexAt(int column, int row) const
{
    const int16_t sample = _samples.first.get()[row * _samples.stride + column];
    return {float(column) * _samples.spacing.x, float(sample) * _samples.scale, float(row) * _samples.spacing.y};
}

void HeightSurface::FindTriangles(const SweptBounds& bounds, std::vector<Triangle>& found) const
{
    // In cell coordinates each cell has size 1, and the first one begins at 0.
    const glm::vec3 toCells(1 / _samples.spacing.x, 1, 1 / _samples.spacing.y);
    const SweptBounds cells{bounds.start * toCells, bounds.displacement * toCells, bounds.halfSize * glm::abs(toCells)};
    const float endY = bounds.start.y + bounds.displacement.y;
    const float low = std::min(bounds.start.y, endY) - bounds.halfSize.y;
    const float high = std::max(bounds.start.y, endY) + bounds.halfSize.y;
    cells.ForEachCell(1, {0, 0}, {_samples.columns - 2, _samples.rows - 2}, [&](int column, int row) {
        const glm::vec3 a = VertexAt(column, row), b = VertexAt(column + 1, row);
        const glm::vec3 c = VertexAt(column, row + 1), d = VertexAt(column + 1, row + 1);
        const auto [minHeight, maxHeight] = std::minmax({a.y, b.y, c.y, d.y});
        if (maxHeight < low || minHeight > high) return;
        found.push_back({a, b, d});
        found.push_back({a, d, c});
    });
}
}
