#include "CreatureSkin.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
constexpr float Round = 6.2831853f;

// Returns a random number from 0 to 1 for a position, the same in every build.
float Chance(glm::vec3 at)
{
    const float s = std::sin(at.x * 127.1f + at.y * 311.7f + at.z * 74.7f) * 43758.5453f;
    return s - std::floor(s);
}
}

Colour Shade(Colour colour, float share)
{
    return share > 0 ? Mix(colour, Colour::Hex(0xFFF6E4, colour.a), share)
                     : Mix(colour, Colour::Hex(0x0C101B, colour.a), -share);
}

CreatureSkin& CreatureSkin::On(const std::vector<std::string>& bones, float soft)
{
    _bones.clear();
    for (const std::string& bone : bones)
        _bones.push_back(_rig.Find(bone));
    _soft = soft;
    return *this;
}

// A limb's bones follow each other, from parent to child or the other way round; they meet where the child begins.
SkinCorner CreatureSkin::Corner(glm::vec3 at, glm::vec3 centre) const
{
    SkinCorner corner{at, {0, 1, 0}, {}, uint8_t(_bones[0]), uint8_t(_bones[0]), 0};
    const size_t count = _bones.size();
    if (count < 2) return corner;
    const auto above = [&](int bone) { return _rig.bones[size_t(bone)].above; };
    std::vector<glm::vec3> ends{{}};
    for (size_t i = 0; i + 1 < count; ++i)
        ends.push_back(Place(above(_bones[i + 1]) == _bones[i] ? _bones[i + 1] : _bones[i]));
    ends[0] =
        above(_bones[1]) == _bones[0] ? Place(_bones[0]) : ends[1] * 2.0f - (count > 2 ? ends[2] : Place(_bones[1]));
    ends.push_back(ends[count - 1] + glm::normalize(ends[count - 1] - ends[count - 2]) * 0.5f);
    float nearest = 1e9f;
    for (size_t i = 0; i < count; ++i)
    {
        const glm::vec3 from = ends[i], way = ends[i + 1] - from;
        const float length = std::max(1e-4f, glm::length(way)), along = glm::dot(centre - from, way) / length,
                    inside = std::clamp(along, 0.0f, length);
        const float away = glm::length(centre - from - way * (inside / length));
        if (away > nearest - 1e-5f) continue;
        nearest = away;
        const float before = i ? std::clamp(0.5f - along / _soft / 2, 0.0f, 0.5f) : 0;
        const float behind = i + 1 < count ? std::clamp(0.5f + (along - length) / _soft / 2, 0.0f, 0.5f) : 0;
        corner.bone = uint8_t(_bones[i]);
        corner.other = uint8_t(before > behind ? _bones[i - 1] : _bones[std::min(i + 1, count - 1)]);
        corner.share = std::max(before, behind);
    }
    return corner;
}

void CreatureSkin::Add(SkinCorner a, SkinCorner b, SkinCorner c, glm::vec3 inside, const Coat& coat, float shade)
{
    glm::vec3 normal = glm::cross(c.position - a.position, b.position - a.position);
    if (glm::dot(normal, normal) < 1e-13f) return;
    normal = glm::normalize(normal);
    const glm::vec3 middle = (a.position + b.position + c.position) / 3.0f;
    if (glm::dot(normal, middle - inside) < 0)
    {
        normal = -normal;
        std::swap(b, c);
    }
    const float up = normal.y;
    Colour colour = up > 0.25f ? Mix(coat.side, coat.back, std::min(1.0f, (up - 0.25f) * 1.8f))
                               : Mix(coat.side, coat.belly, std::clamp(-up * 1.6f, 0.0f, 1.0f));
    if (_matter == Alive) colour = Shade(colour, std::clamp(shade + (Chance(middle) - 0.5f) * 2 * Grain, -1.0f, 1.0f));
    glm::vec3 light = normal; // never straight down, or bellies would be black
    if (const float down = -0.25f; normal.y < down && !_isThin)
    {
        const glm::vec3 flat =
            normal * glm::vec3(1, 0, 1) + (middle - inside) * glm::vec3(0.3f, 0, 0.3f) + glm::vec3(0, 0, 1e-3f);
        light = glm::normalize(flat) * std::sqrt(1 - down * down) + glm::vec3(0, down, 0);
    }
    for (SkinCorner* corner : {&a, &b, &c})
    {
        corner->normal = light;
        corner->position *= _rig.size;
        corner->colour = colour;
        _corners[_matter].push_back(*corner);
    }
}

void CreatureSkin::Wrap(const std::vector<Ring>& rings, float part, const Coat& coat, int sides, glm::vec3 front)
{
    std::vector<std::vector<SkinCorner>> rows;
    for (size_t k = 0; k < rings.size(); ++k)
    {
        const Ring& ring = rings[k];
        const glm::vec3 way = glm::normalize(rings[std::min(k + 1, rings.size() - 1)].at - rings[k ? k - 1 : 0].at);
        const glm::vec3 side = glm::normalize(glm::cross(front, way)), up = glm::cross(way, side);
        std::vector<SkinCorner>& row = rows.emplace_back();
        for (int i = 0; i <= sides; ++i)
        {
            const float angle = part < 1 ? (float(i) / float(sides) - 0.5f) * part * Round
                                         : float(i) / float(sides) * Round,
                        high = std::cos(angle);
            row.push_back(Corner(
                ring.at + side * std::sin(angle) * ring.wide + up * high * (high > 0 ? ring.up : ring.down), ring.at));
        }
    }
    for (size_t k = 0; k + 1 < rings.size(); ++k)
    {
        const glm::vec3 inside = (rings[k].at + rings[k + 1].at) * 0.5f;
        const float shade = (rings[k].shade + rings[k + 1].shade) * 0.5f;
        for (size_t i = 0; i < size_t(sides); ++i)
        {
            const auto &a = rows[k][i], &b = rows[k][i + 1], &c = rows[k + 1][i + 1], &d = rows[k + 1][i];
            if ((i + k) & 1)
            {
                Add(a, b, c, inside, coat, shade);
                Add(a, c, d, inside, coat, shade);
            }
            else
            {
                Add(a, b, d, inside, coat, shade);
                Add(b, c, d, inside, coat, shade);
            }
        }
    }
    if (part < 1) return;
    for (const size_t end : {size_t(0), rings.size() - 1})
    {
        const glm::vec3 inside = rings[end ? end - 1 : 1].at;
        for (size_t i = 1; i + 1 < size_t(sides); ++i)
            Add(rows[end][0], rows[end][i], rows[end][i + 1], inside, coat, rings[end].shade);
    }
}

void CreatureSkin::Limb(const std::vector<Ring>& rings, const Coat& coat, int sides, glm::vec3 front)
{
    Wrap(rings, 1, coat, sides, front);
}
void CreatureSkin::Cover(const std::vector<Ring>& rings, float part, const Coat& coat, int sides, glm::vec3 front)
{
    Wrap(rings, part, coat, sides, front);
}

void CreatureSkin::Ball(glm::vec3 centre, glm::vec3 radii, const Coat& coat, int sides, int rings)
{
    const auto point = [&](int i, int k) {
        const float u = float(i) / float(sides) * Round, v = float(k) / float(rings) * Round / 2;
        return Corner(centre + radii * glm::vec3(std::sin(v) * std::sin(u), std::cos(v), std::sin(v) * std::cos(u)),
                      centre);
    };
    for (int i = 0; i < sides; ++i)
        for (int k = 0; k < rings; ++k)
        {
            Add(point(i, k), point(i + 1, k), point(i + 1, k + 1), centre, coat, 0);
            Add(point(i, k), point(i + 1, k + 1), point(i, k + 1), centre, coat, 0);
        }
}

CreatureSkin& CreatureSkin::Spike(glm::vec3 root, glm::vec3 tip, glm::vec3 side, float wide, float thick, Colour low,
                                  Colour high)
{
    const glm::vec3 way = glm::normalize(tip - root), across = glm::normalize(side - way * glm::dot(side, way)),
                    out = glm::cross(way, across);
    const glm::vec3 edge[] = {across * wide, out * thick, -across * wide, -out * thick};
    for (int i = 0; i < 4; ++i)
    {
        SkinCorner a = Corner(root + edge[i], root), b = Corner(root + edge[(i + 1) % 4], root), c = Corner(tip, root);
        const size_t at = _corners[_matter].size();
        Add(a, b, c, root - way * thick, {low, low, low}, 0);
        for (size_t k = at; k < _corners[_matter].size(); ++k)
            if (_corners[_matter][k].position == tip * _rig.size) _corners[_matter][k].colour = high;
    }
    return *this;
}

void CreatureSkin::Blade(const std::vector<glm::vec3>& edge, glm::vec3 thick, Colour face)
{
    _isThin = true;
    glm::vec3 middle{0};
    for (const glm::vec3& point : edge)
        middle += point / float(edge.size());
    for (size_t i = 0; i < edge.size(); ++i)
    {
        const glm::vec3 a = edge[i], b = edge[(i + 1) % edge.size()];
        for (const float s : {-1.0f, 1.0f})
            Add(Corner(a, a), Corner(b, b), Corner(middle + thick * s, middle), middle - thick * s * 3.0f,
                {face, face, Shade(face, -0.12f)}, 0);
    }
    _isThin = false;
}

void CreatureSkin::Box(glm::vec3 centre, glm::vec3 size, Colour colour)
{
    const auto corner = [&](int i) {
        return Corner(centre + size * (glm::vec3(i & 1, i >> 1 & 1, i >> 2) - 0.5f), centre);
    };
    for (const auto& [a, b, c, d] :
         {std::array{0, 1, 3, 2}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 3, 7, 5}})
    {
        Add(corner(a), corner(b), corner(c), centre, {colour, colour, colour}, 0);
        Add(corner(a), corner(c), corner(d), centre, {colour, colour, colour}, 0);
    }
}

void CreatureSkin::Haze(glm::vec3 centre, float radius, Colour colour)
{
    constexpr int Sides = 14;
    constexpr float Radii[] = {0, 0.3f, 0.6f, 1}, Shares[] = {1, 0.6f, 0.2f, 0};
    // Two discs, visible from everywhere.
    for (const auto& [right, up] : {std::pair{glm::vec3(1, 0, 0), glm::vec3(0, 1, 0)}, {{0, 0, 1}, {0, 1, 0}}})
        for (int i = 0; i < Sides; ++i)
            for (int ring = 0; ring < 3; ++ring)
            {
                const auto corner = [&](int side, int k) {
                    const float turn = float(side) / Sides * Round;
                    SkinCorner point =
                        Corner(centre + (right * std::cos(turn) + up * std::sin(turn)) * radius * Radii[k], centre);
                    point.position *= _rig.size;
                    point.colour = Colour(colour.r, colour.g, colour.b, uint8_t(float(colour.a) * Shares[k]));
                    return point;
                };
                for (const SkinCorner& point : {corner(i, ring), corner(i + 1, ring), corner(i + 1, ring + 1),
                                                corner(i, ring), corner(i + 1, ring + 1), corner(i, ring + 1)})
                    _corners[Light].push_back(point);
            }
}

void CreatureSkin::Triangle(glm::vec3 a, glm::vec3 b, glm::vec3 c, Colour colour, glm::vec3 inside)
{
    Add(Corner(a, a), Corner(b, b), Corner(c, c), inside, {colour, colour, colour}, 0);
}

SkinnedMesh CreatureSkin::Solid() const
{
    SkinnedMesh mesh;
    for (const Matter matter : {Alive, Glow})
        for (size_t i = 0; i + 2 < _corners[matter].size(); i += 3)
        {
            const SkinCorner *a = &_corners[matter][i], *b = a + 1, *c = a + 2;
            const glm::vec3 out = glm::normalize(glm::cross(c->position - a->position, b->position - a->position));
            const auto corner = [](const SkinCorner* from) {
                return SkinnedMesh::Corner{from->position, from->colour,
                                           BoneWeights::Mix(from->bone, from->other, from->share)};
            };
            mesh.Glows = matter == Glow;
            mesh.Facing = a->normal - out;
            mesh.Triangle(corner(a), corner(b), corner(c), a->position - out);
        }
    return mesh;
}
