#include "Decks.h"
#include <glm/geometric.hpp>
#include <optional>

using namespace Platform;

namespace
{
// Returns the height of a shape's upper side at a position in its own units; empty beside it.
std::optional<float> FindTop(const Land& land, uint32_t shape, float x, float z)
{
    std::optional<float> top;
    for (const Landscape::ShapePart& part : land.drawn.shapes[shape])
    {
        if (part.flags != 0 || part.material != Landscape::Plain) continue;
        const Mesh& mesh = *land.drawn.meshes[part.mesh];
        for (size_t i = 0; i + 2 < mesh.Indices().size(); i += 3)
        {
            const auto corner = [&](size_t k) { return mesh.Vertices()[mesh.Indices()[i + k]].position; };
            const glm::vec3 a = corner(0), ab = corner(1) - a, ac = corner(2) - a;
            const float area = ab.x * ac.z - ab.z * ac.x, dx = x - a.x, dz = z - a.z;
            const float u = (dx * ac.z - dz * ac.x) / area, v = (ab.x * dz - ab.z * dx) / area;
            if (std::abs(area) < 1e-4f || u < 0 || v < 0 || u + v > 1) continue;
            if (const float y = a.y + ab.y * u + ac.y * v; !top || y > *top) top = y;
        }
    }
    return top;
}

// The walkable part of a shape: a strip along its middle, between the railings.
struct Strip
{
    struct Point // on the centre line
    {
        float z, height;
    };
    std::vector<Point> points{};
    float halfWidth = 0;
};

Strip FindStrip(const Land& land, uint32_t shape)
{
    constexpr float Step = 0.5f, MaxLength = 40, MaxHalfWidth = 5, WidthStep = 0.1f; // units
    constexpr float MaxUnevenness = 0.25f;
    constexpr float GapOfBoards = 0.06f;
    const auto top = [&](float x, float z) {
        return std::max({FindTop(land, shape, x, z - GapOfBoards), FindTop(land, shape, x, z),
                         FindTop(land, shape, x, z + GapOfBoards)});
    };
    Strip strip;
    std::vector<float> halfWidths;
    for (float z = -MaxLength; z < MaxLength; z += Step)
    {
        const std::optional<float> height = top(0.01f, z); // not at 0, where triangles often meet
        if (!height) continue;
        strip.points.push_back({z, *height});
        // 99 = nothing is there, which is never level.
        const auto isLevel = [&](float x) { return std::abs(top(x, z).value_or(99) - *height) < MaxUnevenness; };
        float halfWidth = 0.5f;
        while (halfWidth < MaxHalfWidth && isLevel(halfWidth + WidthStep) && isLevel(-halfWidth - WidthStep))
            halfWidth += WidthStep;
        halfWidths.push_back(halfWidth);
    }
    if (halfWidths.size() < 2) throw std::runtime_error("nobody can walk on it");
    // The median, as lamps and goods stand at the sides.
    const size_t middle = halfWidths.size() / 2;
    std::ranges::nth_element(halfWidths, halfWidths.begin() + ptrdiff_t(middle));
    strip.halfWidth = halfWidths[middle];
    return strip;
}
}

void AddDeck(Land& land, uint32_t shape, const glm::mat4& transform)
{
    auto [points, halfWidth] = FindStrip(land, shape);
    const auto toScene = [&](float x, Strip::Point point) {
        return glm::vec3(transform * glm::vec4(x, point.height, point.z, 1));
    };
    const glm::vec3 start = toScene(0, points.front()), end = toScene(0, points.back());
    land.decks.push_back({.start = {-start.x, start.z},
                          .end = {-end.x, end.z},
                          .startHeight = start.y,
                          .endHeight = end.y,
                          .halfWidth = halfWidth * glm::length(glm::vec3(transform[0]))});

    // People in the outermost cells stand on boards, too.
    const Strip::Point first = points.front(), last = points.back();
    points.insert(points.begin(), {first.z - Land::Deck::Margin, first.height});
    points.push_back({last.z + Land::Deck::Margin, last.height});
    halfWidth += Land::Deck::Margin;
    std::vector<glm::vec3> triangles;
    for (size_t i = 0; i + 1 < points.size(); ++i)
    {
        const glm::vec3 a = toScene(-halfWidth, points[i]), b = toScene(halfWidth, points[i]);
        const glm::vec3 c = toScene(-halfWidth, points[i + 1]), d = toScene(halfWidth, points[i + 1]);
        triangles.insert(triangles.end(), {a, b, c, b, d, c});
    }
    land.drawn.decks.push_back(std::move(triangles));
}
