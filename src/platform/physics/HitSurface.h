#pragma once
#include "physics/SweptBounds.h"
#include <memory>
#include <vector>

namespace Platform
{
using Triangle = std::array<glm::vec3, 3>;

// Triangles in a space of their own, which several colliders may share. They have no inside, and are hit from both
// sides.
class HitSurface
{
public:
    virtual ~HitSurface() = default;
    // Adds the triangles that it may touch.
    virtual void Find(const SweptBounds& bounds, std::vector<Triangle>& found) const = 0;
    glm::vec3 Low{0}, High{0}; // bounding box
};

class TriangleMesh final : public HitSurface
{
public:
    // Three indices for each triangle.
    TriangleMesh(const std::vector<glm::vec3>& places, const std::vector<uint32_t>& indices);
    void Find(const SweptBounds& bounds, std::vector<Triangle>& found) const override;

private:
    // A tree in one list: the first half of a branch follows it, and `next` is behind its second half.
    struct Branch
    {
        glm::vec3 low, high;
        uint32_t next;         // branch to go on with when this one isn't touched
        uint32_t first, count; // triangles, of a leaf
    };
    void Grow(uint32_t first, uint32_t count);
    std::vector<Triangle> _triangles;
    std::vector<Branch> _branches;
};

// Heights at the crossings of a grid. Sample (i, j) lies at (i * spacing.x, height, j * spacing.y), and each cell is
// cut from (i, j) to (i + 1, j + 1). A mirrored map has a negative spacing.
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
    void Find(const SweptBounds& bounds, std::vector<Triangle>& found) const override;

private:
    glm::vec3 At(int column, int row) const;
    const HeightSamples _samples;
};
}
