#pragma once
#include "drawing/Mesh.h"
#include <glm/ext/scalar_constants.hpp>
#include <glm/geometric.hpp>
#include <span>

namespace Platform::Testing
{
// Builds flat-shaded meshes from tubes, balls and boxes.
class LowPoly
{
public:
    // Seen from the side that looks away from `inside`.
    void Triangle(glm::vec3 a, glm::vec3 b, glm::vec3 c, Colour colour, glm::vec3 inside)
    {
        glm::vec3 normal = glm::cross(c - a, b - a);
        if (glm::dot(normal, normal) < 1e-12f) return;
        normal = glm::normalize(normal);
        if (glm::dot(normal, a - inside) < 0) normal = -normal, std::swap(b, c);
        const auto byte = [](float f) { return int8_t(std::lround(f * 127)); };
        for (const glm::vec3 p : {a, b, c})
        {
            _indices.push_back(uint32_t(_vertices.size()));
            _vertices.push_back({p, {byte(normal.x), byte(normal.y), byte(normal.z), 0}, colour});
        }
    }
    void Quad(glm::vec3 a, glm::vec3 b, glm::vec3 c, glm::vec3 d, Colour colour, glm::vec3 inside)
    {
        Triangle(a, b, c, colour, inside);
        Triangle(a, c, d, colour, inside);
    }
    void Tube(glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Colour colour, int sides = 8)
    {
        const glm::vec3 way = glm::normalize(b - a);
        const glm::vec3 side = glm::normalize(glm::cross(way, std::abs(way.y) > 0.9f ? glm::vec3(0, 0, 1) : glm::vec3(0, 1, 0))), other = glm::cross(way, side);
        const auto ring = [&](glm::vec3 centre, float radius, int i) {
            const float turn = float(i) / float(sides) * 2 * glm::pi<float>() + 0.3f;
            return centre + (side * std::cos(turn) + other * std::sin(turn)) * radius;
        };
        const glm::vec3 inside = (a + b) * 0.5f;
        for (int i = 0; i < sides; ++i)
        {
            Quad(ring(a, radiusA, i), ring(a, radiusA, i + 1), ring(b, radiusB, i + 1), ring(b, radiusB, i), colour, inside);
            Triangle(ring(a, radiusA, i), ring(a, radiusA, i + 1), a, colour, inside);
            Triangle(ring(b, radiusB, i), ring(b, radiusB, i + 1), b, colour, inside);
        }
    }
    void Ball(glm::vec3 centre, glm::vec3 radii, Colour colour, int sides = 9, int rings = 6)
    {
        const auto point = [&](int i, int k) {
            const float u = float(i) / float(sides) * 2 * glm::pi<float>(), v = float(k) / float(rings) * glm::pi<float>();
            return centre + radii * glm::vec3(std::sin(v) * std::cos(u), std::cos(v), std::sin(v) * std::sin(u));
        };
        for (int i = 0; i < sides; ++i)
            for (int k = 0; k < rings; ++k) Quad(point(i, k), point(i + 1, k), point(i + 1, k + 1), point(i, k + 1), colour, centre);
    }
    void Box(glm::vec3 centre, glm::vec3 size, Colour colour)
    {
        const auto corner = [&](int i) { return centre + size * (glm::vec3(i & 1, i >> 1 & 1, i >> 2) - 0.5f); };
        for (const auto& [a, b, c, d] : {std::array{0, 1, 3, 2}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 3, 7, 5}})
            Quad(corner(a), corner(b), corner(c), corner(d), colour, centre);
    }
    Asset<Mesh> Take(std::string name) { return Asset<Mesh>::Make(std::move(name), std::exchange(_vertices, {}), std::exchange(_indices, {})); }

private:
    std::vector<MeshVertex> _vertices;
    std::vector<uint32_t> _indices;
};
}
