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
    glm::vec3 normal = glm::cross(corners[2] - corners[0], corners[1] - corners[0]);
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
        size_t at = _vertices.size() - std::min<size_t>(_vertices.size(), 3); // flat neighbours share corners
        // NOLINTNEXTLINE(bugprone-suspicious-memory-comparison)
        while (at < _vertices.size() && std::memcmp(&_vertices[at], &vertex, sizeof vertex) != 0)
            ++at;
        if (at == _vertices.size()) _vertices.push_back(vertex);
        _indices.push_back(uint32_t(at));
    }
}

void LowPoly::Quad(glm::vec3 a, glm::vec3 b, glm::vec3 c, glm::vec3 d, Colour ab, Colour cd, glm::vec3 inside)
{
    Triangle({a, b, c}, {ab, ab, cd}, inside);
    Triangle({a, c, d}, {ab, cd, cd}, inside);
}

void LowPoly::Tube(glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Colour colourA, Colour colourB, int sides,
                   float flat)
{
    const glm::vec3 way = glm::normalize(b - a);
    const glm::vec3 side = glm::normalize(
                        glm::cross(way, std::abs(way.y) > 0.9f ? glm::vec3(0, 0, 1) : glm::vec3(0, 1, 0))),
                    other = glm::cross(way, side);
    const auto ring = [&](glm::vec3 centre, float radius, int i) {
        const float turn = float(i) / float(sides) * 2 * glm::pi<float>() + 0.3f;
        return centre + (side * std::cos(turn) + other * std::sin(turn)) * radius * glm::vec3(1, 1, flat);
    };
    const glm::vec3 inside = (a + b) * 0.5f;
    for (int i = 0; i < sides; ++i)
    {
        Quad(ring(a, radiusA, i), ring(a, radiusA, i + 1), ring(b, radiusB, i + 1), ring(b, radiusB, i), colourA,
             colourB, inside);
        Triangle(ring(a, radiusA, i), ring(a, radiusA, i + 1), a, colourA, inside);
        Triangle(ring(b, radiusB, i), ring(b, radiusB, i + 1), b, colourB, inside);
    }
}

void LowPoly::Ball(glm::vec3 centre, glm::vec3 radii, Colour colour, int sides, int rings)
{
    const auto point = [&](int i, int k) {
        const float u = float(i) / float(sides) * 2 * glm::pi<float>(), v = float(k) / float(rings) * glm::pi<float>();
        return centre + radii * glm::vec3(std::sin(v) * std::cos(u), std::cos(v), std::sin(v) * std::sin(u));
    };
    for (int i = 0; i < sides; ++i)
        for (int k = 0; k < rings; ++k)
            Quad(point(i, k), point(i + 1, k), point(i + 1, k + 1), point(i, k + 1), colour, centre);
}

void LowPoly::Box(glm::vec3 centre, glm::vec3 size, Colour colour, float turn)
{
    const auto corner = [&](int i) {
        const glm::vec3 p = size * (glm::vec3(i & 1, i >> 1 & 1, i >> 2) - 0.5f);
        return centre +
               glm::vec3(p.x * std::cos(turn) + p.z * std::sin(turn), p.y, p.z * std::cos(turn) - p.x * std::sin(turn));
    };
    for (const auto& [a, b, c, d] :
         {std::array{0, 1, 3, 2}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 3, 7, 5}})
        Quad(corner(a), corner(b), corner(c), corner(d), colour, centre);
}

void LowPoly::Haze(glm::vec3 centre, glm::vec3 right, glm::vec3 up, Colour colour)
{
    constexpr int Sides = 20;
    constexpr float Radii[] = {0, 0.25f, 0.5f, 0.75f, 1}, Shares[] = {1, 0.8f, 0.4f, 0.1f, 0};
    const auto point = [&](int i, size_t ring) {
        const float turn = float(i) / Sides * 2 * glm::pi<float>();
        return centre + (right * std::cos(turn) + up * std::sin(turn)) * Radii[ring];
    };
    const auto shade = [&](size_t ring) {
        return Colour(colour.r, colour.g, colour.b, uint8_t(float(colour.a) * Shares[ring]));
    };
    const glm::vec3 behind = centre - glm::cross(right, up);
    for (int i = 0; i < Sides; ++i)
        for (size_t ring = 0; ring < 4; ++ring)
            Quad(point(i, ring), point(i + 1, ring), point(i + 1, ring + 1), point(i, ring + 1), shade(ring),
                 shade(ring + 1), behind);
}
}
