#include "CoveredCells.h"
#include <bit>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

// Samples the mesh at positions that are at most a fifth of a unit apart.
void CoveredCells::Add(const Mesh& mesh, const glm::mat4& transform)
{
    constexpr float SamplesPerUnit = 5;
    constexpr float MaxHeight = 6; // units above the ground at one corner; higher triangles cover no cell
    const std::vector<uint32_t>& indices = mesh.Indices();
    for (size_t i = 0; i + 2 < indices.size(); i += 3)
    {
        const auto corner = [&](size_t k) {
            return glm::vec3(transform * glm::vec4(mesh.Vertices()[indices[i + k]].position, 1));
        };
        const glm::vec3 a = corner(0), ab = corner(1) - a, ac = corner(2) - a;
        const float lowest = a.y + std::min({0.0f, ab.y, ac.y});
        if (lowest > _land.Height({-a.x, a.z}) + MaxHeight) continue;
        const float longestSide = std::max({glm::length(ab), glm::length(ac), glm::length(ac - ab)});
        const int steps = 1 + int(SamplesPerUnit * longestSide);
        for (int u = 0; u <= steps; ++u)
            for (int v = 0; u + v <= steps; ++v)
                Add(a + (ab * float(u) + ac * float(v)) / float(steps));
    }
}

void CoveredCells::Add(glm::vec3 position)
{
    constexpr float MaxOccupied = 3;                   // units above the ground, for plants below
    constexpr float StepHeight = 0.5f, HeadHeight = 2; // people step over what is lower and walk below what is higher
    const glm::vec2 onMap(-position.x, position.z);
    if (!_land.Contains(onMap)) return;
    const size_t cell = _land.CellAt(onMap);
    const float aboveGround = position.y - _land.Height(onMap);
    if (aboveGround < MaxOccupied) _land.occupied[cell] = true;
    if (aboveGround <= StepHeight || aboveGround >= HeadHeight) return;
    const glm::ivec2 sixteenth((onMap - glm::floor(onMap)) * float(PerSide));
    _sixteenths[cell] |= uint16_t(1 << (sixteenth.y * PerSide + sixteenth.x));
}

int CoveredCells::CountSixteenths(size_t cell) const
{
    const auto found = _sixteenths.find(cell);
    return found == _sixteenths.end() ? 0 : std::popcount(found->second);
}

void CoveredCells::Block() const
{
    constexpr int WellCovered = 2; // a wall that crosses from one row to the next covers so much in one of them
    for (const auto& [cell, sixteenths] : _sixteenths)
    {
        const int count = std::popcount(sixteenths);
        bool isFullest = true; // of its neighbours; the first one of several
        for (const int y : {-1, 0, 1})
            for (const int x : {-1, 0, 1})
            {
                const size_t other = cell + size_t(y * _land.size.x + x);
                const int otherCount = CountSixteenths(other);
                isFullest = isFullest && (otherCount < count || (otherCount == count && other >= cell));
            }
        if (count >= WellCovered || isFullest) _land.cells[cell] |= Land::Blocked;
    }
}

void CoveredCells::BlockBeside(const Ground& ground) const
{
    constexpr int Distance = 2;      // sixteenths, which is half a unit
    constexpr float RoadEdge = 0.5f; // units; where a road leads through a wall it stays as wide as it is
    for (const auto& [cell, sixteenths] : _sixteenths)
    {
        const glm::vec2 corner(cell % size_t(_land.size.x), cell / size_t(_land.size.x));
        for (int i = 0; i < PerSide * PerSide; ++i)
        {
            if (!(sixteenths >> i & 1)) continue;
            const glm::vec2 centre = glm::vec2(i % PerSide, i / PerSide) + 0.5f;
            for (const glm::ivec2 direction : {glm::ivec2(1, 1), {1, -1}, {-1, 1}, {-1, -1}})
            {
                const glm::vec2 beside = corner + (centre + glm::vec2(direction * Distance)) / float(PerSide);
                if (_land.Contains(beside) && ground.NearestRoad(glm::floor(beside) + 0.5f).distance > RoadEdge)
                    _land.cells[_land.CellAt(beside)] |= Land::Blocked;
            }
        }
    }
}
