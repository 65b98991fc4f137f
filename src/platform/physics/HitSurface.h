#pragma once
#include "physics/SweptBounds.h"
#include "physics/Triangle.h"
#include <memory>
#include <vector>

namespace Platform
{
// Triangles in a space of their own, which several colliders may share. They have no inside, and are hit from both
// sides.
class HitSurface
{
public:
    virtual ~HitSurface() = default;
    // Appends the triangles that the bounds may touch.
    virtual void FindTriangles(const SweptBounds& bounds, std::vector<Triangle>& found) const = 0;
    glm::vec3 Low{0}, High{0}; // bounding box
};

class TriangleMesh final : public HitSurface
{
public:
    // Three indices for each triangle.
    TriangleMesh(const std::vector<glm::vec3>& vertices, const std::vector<uint32_t>& indices);
    void FindTriangles(const SweptBounds& bounds, std::vector<Triangle>& found) const override;

private:
    // A node of a binary tree of bounding boxes. In the list, a node is followed by its first subtree, then by its
    // second one.
    struct Node
    {
        glm::vec3 low, high;
        uint32_t next = 0; // index of the first node after both subtrees
        uint32_t firstTriangle = 0;
        uint32_t triangleCount = 0; // 0 unless this is a leaf
    };
    void AddTree(uint32_t firstTriangle, uint32_t triangleCount);
    std::vector<Triangle> _triangles;
    std::vector<Node> _nodes;
};

// Heights at the crossings of a grid. Sample (i, j) lies at (i * spacing.x, height, j * spacing.y). The diagonal of
// each cell runs from (i, j) to (i + 1, j + 1). A mirrored map has a negative spacing.
struct HeightSamples
{
    std::shared_ptr<const int16_t> first; // sample (0, 0); it owns them all
    int columns = 0, rows = 0;
    int stride = 0; // samples from a row to the next
    glm::vec2 spacing{2};
    float scale = 0.01f; // units for a sample of 1
};

class HeightSurface final : public HitSurface
{
public:
    explicit HeightSurface(HeightSamples samples);
    void FindTriangles(const SweptBounds& bounds, std::vector<Triangle>& found) const override;

private:
    glm::vec3 VertexAt(int column, int row) const;
    const HeightSamples _samples;
};
}
