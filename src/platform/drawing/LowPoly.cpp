#include "drawing/LowPoly.h"
#include <cstring>
#include <glm/ext/scalar_constants.hpp>
#include <glm/geometric.hpp>

namespace Platform
{
void LowPoly::Triangle(std::array<glm::vec3, 3> corners, std::array<Colour, 3> colours, glm::vec3 inside)
{
    for (glm::vec3& p : corners)
        p = Transform * glm::vec4(p, 1);
    glm::vec3 normal = glm::cross(corners[2] - corners[0], corners[1] - corners[0]); // our axes are left-handed
    if (glm::dot(normal, normal) < 1e-12f) return;
    normal = glm::normalize(normal);
    if (glm::dot(normal, corners[0] - glm::vec3(Transform * glm::vec4(inside, 1))) < 0)
    {
        normal = -normal;
        std::swap(corners[1], corners[2]);
        std::swap(colours[1], colours[2]);
    }
    normal = glm::normalize(normal + NormalOffset);
    const auto byte = [](float f) { return int8_t(std::lround(f * 127)); };
    for (size_t i = 0; i < 3; ++i)
    {
        const MeshVertex vertex{corners[i], {byte(normal.x), byte(normal.y), byte(normal.z), 0}, colours[i]};
        // Neighbours in one plane share vertices. Only the last ones are compared, which finds the halves of a quad.
        size_t index = _vertices.size() - std::min<size_t>(_vertices.size(), 3);
        // NOLINTNEXTLINE(bugprone-suspicious-memory-comparison)
        while (index < _vertices.size() && std::memcmp(&_vertices[index], &vertex, sizeof vertex) != 0)
            ++index;
        if (index == _vertices.size()) _vertices.push_back(vertex);
        _indices.push_back(uint32_t(index));
    }
}

void LowPoly::Quad(glm::vec3 a, glm::vec3 b, glm::vec3 c, glm::vec3 d, Colour ab, Colour cd, glm::vec3 inside)
{
    Triangle({a, b, c}, {ab, ab, cd}, inside);
    Triangle({a, c, d}, {ab, cd, cd}, inside);
}

void LowPoly::Tube(glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Colour colourA, Colour colourB, int sides,
                   float depth)
{
    const glm::vec3 axis = glm::normalize(b - a);
    const glm::vec3 notParallel = std::abs(axis.y) > 0.9f ? glm::vec3(0, 0, 1) : glm::vec3(0, 1, 0);
    const glm::vec3 side = glm::normalize(glm::cross(axis, notParallel)), otherSide = glm::cross(axis, side);
    const auto pointAt = [&](glm::vec3 centre, float radius, int i) {
        const float angle = float(i) / float(sides) * 2 * glm::pi<float>() + 0.3f; // turned: no corner is on an axis
        return centre + (side * std::cos(angle) + otherSide * std::sin(angle)) * radius * glm::vec3(1, 1, depth);
    };
    const glm::vec3 inside = (a + b) * 0.5f;
    for (int i = 0; i < sides; ++i)
    {
        const glm::vec3 a0 = pointAt(a, radiusA, i), a1 = pointAt(a, radiusA, i + 1);
        const glm::vec3 b0 = pointAt(b, radiusB, i), b1 = pointAt(b, radiusB, i + 1);
        Quad(a0, a1, b1, b0, colourA, colourB, inside);
        Triangle(a0, a1, a, colourA, inside);
        Triangle(b0, b1, b, colourB, inside);
    }
}

void LowPoly::Ball(glm::vec3 centre, glm::vec3 radii, Colour colour, int sides, int rings)
{
    const auto pointAt = [&](int side, int ring) {
        const float longitude = float(side) / float(sides) * 2 * glm::pi<float>();
        const float fromTop = float(ring) / float(rings) * glm::pi<float>();
        return centre + radii * glm::vec3(std::sin(fromTop) * std::cos(longitude), std::cos(fromTop),
                                          std::sin(fromTop) * std::sin(longitude));
    };
    for (int side = 0; side < sides; ++side)
        for (int ring = 0; ring < rings; ++ring)
            Quad(pointAt(side, ring), pointAt(side + 1, ring), pointAt(side + 1, ring + 1), pointAt(side, ring + 1),
                 colour, centre);
}

void LowPoly::Box(glm::vec3 centre, glm::vec3 size, Colour colour, float rotation)
{
    const auto corner = [&](int i) {
        const glm::vec3 p = size * (glm::vec3(i & 1, i >> 1 & 1, i >> 2) - 0.5f); // one bit for each axis
        const float sine = std::sin(rotation), cosine = std::cos(rotation);
        return centre + glm::vec3(p.x * cosine + p.z * sine, p.y, p.z * cosine - p.x * sine);
    };
    for (const auto& [a, b, c, d] :
         {std::array{0, 1, 3, 2}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 3, 7, 5}})
        Quad(corner(a), corner(b), corner(c), corner(d), colour, centre);
}

void LowPoly::Haze(glm::vec3 centre, glm::vec3 right, glm::vec3 up, Colour colour)
{
    constexpr int Sides = 20;
    constexpr float Radii[] = {0, 0.25f, 0.5f, 0.75f, 1}, Opacities[] = {1, 0.8f, 0.4f, 0.1f, 0};
    const auto pointAt = [&](int side, size_t ring) {
        const float angle = float(side) / Sides * 2 * glm::pi<float>();
        return centre + (right * std::cos(angle) + up * std::sin(angle)) * Radii[ring];
    };
    const auto colourAt = [&](size_t ring) {
        return Colour(colour.r, colour.g, colour.b, uint8_t(float(colour.a) * Opacities[ring]));
    };
    const glm::vec3 behind = centre - glm::cross(right, up);
    for (int side = 0; side < Sides; ++side)
        for (size_t ring = 0; ring + 1 < std::size(Radii); ++ring)
            Quad(pointAt(side, ring), pointAt(side + 1, ring), pointAt(side + 1, ring + 1), pointAt(side, ring + 1),
                 colourAt(ring), colourAt(ring + 1), behind);
}
}
