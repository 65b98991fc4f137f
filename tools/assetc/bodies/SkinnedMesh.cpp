#include "SkinnedMesh.h"
#include <algorithm>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

using Platform::Colour;

BoneWeights BoneWeights::Mix(const BoneWeights& a, const BoneWeights& b, float t)
{
    std::vector<std::pair<float, uint8_t>> all; // shares and their bones
    const auto add = [&](const BoneWeights& weights, float share) {
        for (size_t i = 0; i < 4; ++i)
        {
            const float part = weights.shares[i] * share;
            if (part <= 0.01f) continue; // too little to be seen
            const auto known = std::find_if(all.begin(), all.end(),
                                            [&](const auto& other) { return other.second == weights.bones[i]; });
            if (known == all.end())
                all.emplace_back(part, weights.bones[i]);
            else
                known->first += part;
        }
    };
    add(a, 1 - t);
    add(b, t);
    std::sort(all.rbegin(), all.rend());
    all.resize(std::min<size_t>(all.size(), 4));
    float sum = 0;
    for (const auto& [share, bone] : all)
        sum += share;
    BoneWeights mixed;
    mixed.shares = {};
    for (size_t i = 0; i < all.size(); ++i)
    {
        mixed.bones[i] = all[i].second;
        mixed.shares[i] = all[i].first / sum;
    }
    return mixed;
}

void SkinnedMesh::Triangle(Corner a, Corner b, Corner c, glm::vec3 inside)
{
    for (Corner* corner : {&a, &b, &c})
        corner->position = Transform * glm::vec4(corner->position, 1);
    glm::vec3 normal = glm::cross(c.position - a.position, b.position - a.position);
    if (glm::dot(normal, normal) < 1e-12f) return; // has no area
    normal = glm::normalize(normal);
    if (glm::dot(normal, a.position - glm::vec3(Transform * glm::vec4(inside, 1))) < 0)
    {
        normal = -normal;
        std::swap(b, c);
    }
    normal = glm::normalize(normal + NormalBias);
    for (const Corner* corner : {&a, &b, &c})
        _corners.push_back({corner->position, normal, corner->colour, corner->weights, Glows, AtDusk});
}

void SkinnedMesh::Quad(Corner a, Corner b, Corner c, Corner d, glm::vec3 inside)
{
    Triangle(a, b, c, inside);
    Triangle(a, c, d, inside);
}

void SkinnedMesh::Loft(std::span<const Ring> rings, int sides, float start, bool isOpen)
{
    const auto corner = [&](const Ring& ring, int i) {
        const float angle = (float(i) + start) / float(sides) * 2 * glm::pi<float>();
        return Corner{ring.centre + glm::vec3(std::sin(angle) * ring.halfWidth, 0, std::cos(angle) * ring.halfDepth),
                      ring.colour, ring.weights};
    };
    for (size_t k = 0; k + 1 < rings.size(); ++k)
        for (int i = 0; i < sides; ++i)
        {
            const Ring &a = rings[k], &b = rings[k + 1];
            Quad(corner(a, i), corner(a, i + 1), corner(b, i + 1), corner(b, i), (a.centre + b.centre) * 0.5f);
        }
    if (isOpen) return;
    for (const bool isFirst : {true, false}) // closes both ends
    {
        const Ring& end = isFirst ? rings.front() : rings.back();
        const Ring& next = isFirst ? rings[1] : rings[rings.size() - 2];
        for (int i = 0; i < sides; ++i)
            Triangle(corner(end, i), corner(end, i + 1), {end.centre, end.colour, end.weights}, next.centre);
    }
}

void SkinnedMesh::Tube(glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Colour colourA, Colour colourB,
                       BoneWeights weights, int sides, float flatness)
{
    const glm::vec3 axis = glm::normalize(b - a);
    const glm::vec3 notParallel = std::abs(axis.y) > 0.9f ? glm::vec3(0, 0, 1) : glm::vec3(0, 1, 0);
    const glm::vec3 side = glm::normalize(glm::cross(axis, notParallel)), up = glm::cross(axis, side);
    const auto corner = [&](glm::vec3 centre, float radius, int i, Colour colour) {
        const float angle = (float(i) + 0.5f) / float(sides) * 2 * glm::pi<float>();
        return Corner{centre + (side * std::cos(angle) + up * std::sin(angle) * flatness) * radius, colour, weights};
    };
    const glm::vec3 inside = (a + b) * 0.5f;
    for (int i = 0; i < sides; ++i)
    {
        Quad(corner(a, radiusA, i, colourA), corner(a, radiusA, i + 1, colourA), corner(b, radiusB, i + 1, colourB),
             corner(b, radiusB, i, colourB), inside);
        Triangle(corner(a, radiusA, i, colourA), corner(a, radiusA, i + 1, colourA), {a, colourA, weights}, inside);
        Triangle(corner(b, radiusB, i, colourB), corner(b, radiusB, i + 1, colourB), {b, colourB, weights}, inside);
    }
}

void SkinnedMesh::Ball(glm::vec3 centre, glm::vec3 radii, Colour colour, BoneWeights weights, int sides, int rings)
{
    const auto corner = [&](int i, int k) {
        const float u = (float(i) + 0.5f) / float(sides) * 2 * glm::pi<float>(),
                    v = float(k) / float(rings) * glm::pi<float>();
        return Corner{centre + radii * glm::vec3(std::sin(v) * std::sin(u), std::cos(v), std::sin(v) * std::cos(u)),
                      colour, weights};
    };
    for (int i = 0; i < sides; ++i)
        for (int k = 0; k < rings; ++k)
            Quad(corner(i, k), corner(i + 1, k), corner(i + 1, k + 1), corner(i, k + 1), centre);
}

void SkinnedMesh::Box(glm::vec3 centre, glm::vec3 size, Colour colour, BoneWeights weights, glm::vec3 degrees,
                      float taper)
{
    const glm::quat rotation(glm::radians(degrees));
    const auto corner = [&](int i) { // bits of i: right, upper, front
        glm::vec3 p = size * (glm::vec3(i & 1, i >> 1 & 1, i >> 2) - 0.5f);
        if (i & 2) // upper
        {
            p.x *= taper;
            p.z *= taper;
        }
        return Corner{centre + rotation * p, colour, weights};
    };
    for (const auto& [a, b, c, d] :
         {std::array{0, 1, 3, 2}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 3, 7, 5}})
        Quad(corner(a), corner(b), corner(c), corner(d), centre);
}

void SkinnedMesh::Append(const SkinnedMesh& other, glm::vec3 offset, std::optional<int> bone)
{
    for (SkinnedVertex corner : other._corners)
    {
        corner.position += offset;
        if (bone) corner.weights = BoneWeights(*bone);
        _corners.push_back(corner);
    }
}

void SkinnedMesh::Scale(float scale)
{
    for (SkinnedVertex& corner : _corners)
        corner.position *= scale;
}
