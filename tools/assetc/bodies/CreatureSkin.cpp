#include "CreatureSkin.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
constexpr float FullTurn = 6.2831853f; // radians

// Returns 0 to 1, always the same number for a position.
float RandomShareAt(glm::vec3 position)
{
    const float s = std::sin(position.x * 127.1f + position.y * 311.7f + position.z * 74.7f) * 43758.5453f;
    return s - std::floor(s);
}
}

float RandomShare(float seed)
{
    const float s = std::sin(seed * 127.1f) * 43758.5453f;
    return s - std::floor(s);
}

Colour Shade(Colour colour, float share)
{
    return share > 0 ? Mix(colour, Colour::Hex(0xFFF6E4, colour.a), share)
                     : Mix(colour, Colour::Hex(0x0C101B, colour.a), -share);
}
CreatureSkin::Coat PlainCoat(Colour colour) { return {colour, colour, colour}; }

// ---- bones
CreatureSkin& CreatureSkin::SetBones(const std::vector<std::string>& bones, float blendDistance)
{
    _blendDistance = blendDistance;
    _bones.clear();
    for (const std::string& bone : bones)
        _bones.push_back(_rig.Find(bone));
    _joints.clear();
    const size_t count = _bones.size();
    if (count < 2) return *this;
    // Two neighbours in the list are parent and child or the other way round: they meet where the child begins.
    const auto isParent = [this](int bone, int child) { return _rig.bones[size_t(child)].parent == bone; };
    _joints.emplace_back(0); // the first one needs the others
    for (size_t i = 0; i + 1 < count; ++i)
        _joints.push_back(BonePosition(isParent(_bones[i], _bones[i + 1]) ? _bones[i + 1] : _bones[i]));
    // If the first bone is the child, it leads away from its joint: about as far as the next joint is on the other
    // side.
    _joints[0] = isParent(_bones[0], _bones[1])
                     ? BonePosition(_bones[0])
                     : _joints[1] * 2.0f - (count > 2 ? _joints[2] : BonePosition(_bones[1]));
    _joints.push_back(_joints[count - 1] + glm::normalize(_joints[count - 1] - _joints[count - 2]) * 0.5f);
    return *this;
}

CreatureSkin& CreatureSkin::SetSideBones(float side, const std::vector<const char*>& bones, float blendDistance)
{
    std::vector<std::string> names;
    for (const char* bone : bones)
        names.push_back(OnSide(bone, side));
    return SetBones(names, blendDistance);
}

// Returns a corner that follows the bone closest to `centre` (of its ring), and close to a joint also the next one.
SkinCorner CreatureSkin::MakeCorner(glm::vec3 position, glm::vec3 centre) const
{
    SkinCorner corner{.position = position,
                      .normal = {0, 1, 0},
                      .colour = {},
                      .bone = uint8_t(_bones[0]),
                      .secondBone = uint8_t(_bones[0])};
    const size_t count = _bones.size();
    if (count < 2) return corner;
    float minDistance = 1e9f;
    for (size_t i = 0; i < count; ++i)
    {
        const glm::vec3 start = _joints[i], bone = _joints[i + 1] - start;
        const float length = std::max(1e-4f, glm::length(bone));
        const float along = glm::dot(centre - start, bone) / length; // distance from the start of the bone
        const float distance = glm::length(centre - start - bone * (std::clamp(along, 0.0f, length) / length));
        if (distance > minDistance - 1e-5f) continue;
        minDistance = distance;
        const bool isFirst = i == 0, isLast = i + 1 == count;
        const float previousShare = isFirst ? 0 : std::clamp(0.5f - along / _blendDistance / 2, 0.0f, 0.5f);
        const float nextShare = isLast ? 0 : std::clamp(0.5f + (along - length) / _blendDistance / 2, 0.0f, 0.5f);
        corner.bone = uint8_t(_bones[i]);
        corner.secondBone = uint8_t(previousShare > nextShare ? _bones[i - 1] : _bones[std::min(i + 1, count - 1)]);
        corner.secondShare = std::max(previousShare, nextShare);
    }
    return corner;
}

// ---- triangles
void CreatureSkin::AddTriangle(SkinCorner a, SkinCorner b, SkinCorner c, glm::vec3 inside, const Coat& coat,
                               float shade)
{
    glm::vec3 normal = glm::cross(c.position - a.position, b.position - a.position);
    if (glm::dot(normal, normal) < 1e-13f) return; // has no area
    normal = glm::normalize(normal);
    const glm::vec3 centre = (a.position + b.position + c.position) / 3.0f;
    if (glm::dot(normal, centre - inside) < 0)
    {
        normal = -normal;
        std::swap(b, c);
    }
    const float up = normal.y;
    Colour colour = up > 0.25f ? Mix(coat.side, coat.back, std::min(1.0f, (up - 0.25f) * 1.8f))
                               : Mix(coat.side, coat.belly, std::clamp(-up * 1.6f, 0.0f, 1.0f));
    if (!_isGlowing)
        colour = Shade(colour, std::clamp(shade + (RandomShareAt(centre) - 0.5f) * 2 * _grain, -1.0f, 1.0f));

    // For the light, no face looks further down than this, or bellies would be black.
    constexpr float MinNormalY = -0.25f;
    glm::vec3 lightNormal = normal;
    if (normal.y < MinNormalY && !_isThin)
    {
        const glm::vec3 horizontal =
            normal * glm::vec3(1, 0, 1) + (centre - inside) * glm::vec3(0.3f, 0, 0.3f) + glm::vec3(0, 0, 1e-3f);
        lightNormal = glm::normalize(horizontal) * std::sqrt(1 - MinNormalY * MinNormalY) + glm::vec3(0, MinNormalY, 0);
    }
    for (SkinCorner* corner : {&a, &b, &c})
    {
        corner->normal = lightNormal;
        corner->position *= _rig.size;
        corner->colour = colour;
        Corners().push_back(*corner);
    }
}

void CreatureSkin::Triangle(glm::vec3 a, glm::vec3 b, glm::vec3 c, Colour colour, glm::vec3 inside)
{
    AddTriangle(MakeCorner(a, a), MakeCorner(b, b), MakeCorner(c, c), inside, PlainCoat(colour), 0);
}

// ---- shapes
void CreatureSkin::Loft(const std::vector<Ring>& rings, const Coat& coat, int sides, glm::vec3 front)
{
    Wrap(rings, 1, coat, sides, front);
}
void CreatureSkin::Cover(const std::vector<Ring>& rings, float share, const Coat& coat, int sides, glm::vec3 front)
{
    Wrap(rings, share, coat, sides, front);
}

std::vector<SkinCorner> CreatureSkin::RingCorners(const std::vector<Ring>& rings, size_t index, float share, int sides,
                                                  glm::vec3 front) const
{
    const Ring &ring = rings[index], &previous = rings[index ? index - 1 : 0],
               &next = rings[std::min(index + 1, rings.size() - 1)];
    const glm::vec3 direction = glm::normalize(next.centre - previous.centre);
    const glm::vec3 side = glm::normalize(glm::cross(front, direction)), up = glm::cross(direction, side);
    std::vector<SkinCorner> corners;
    for (int i = 0; i <= sides; ++i)
    {
        const float angle =
            share < 1 ? (float(i) / float(sides) - 0.5f) * share * FullTurn : float(i) / float(sides) * FullTurn;
        const float height = std::cos(angle);
        const glm::vec3 position =
            ring.centre + side * std::sin(angle) * ring.halfWidth + up * height * (height > 0 ? ring.up : ring.down);
        corners.push_back(MakeCorner(position, ring.centre));
    }
    return corners;
}

// Connects rings. Those that don't go all round (share < 1) get no ends.
void CreatureSkin::Wrap(const std::vector<Ring>& rings, float share, const Coat& coat, int sides, glm::vec3 front)
{
    std::vector<std::vector<SkinCorner>> rows;
    for (size_t k = 0; k < rings.size(); ++k)
        rows.push_back(RingCorners(rings, k, share, sides, front));
    for (size_t k = 0; k + 1 < rings.size(); ++k)
    {
        const glm::vec3 inside = (rings[k].centre + rings[k + 1].centre) * 0.5f;
        const float shade = (rings[k].shade + rings[k + 1].shade) * 0.5f;
        for (size_t i = 0; i < size_t(sides); ++i)
        {
            const SkinCorner &a = rows[k][i], &b = rows[k][i + 1], &c = rows[k + 1][i + 1], &d = rows[k + 1][i];
            if ((i + k) & 1) // neighbours are divided along different diagonals
            {
                AddTriangle(a, b, c, inside, coat, shade);
                AddTriangle(a, c, d, inside, coat, shade);
            }
            else
            {
                AddTriangle(a, b, d, inside, coat, shade);
                AddTriangle(b, c, d, inside, coat, shade);
            }
        }
    }
    if (share < 1) return;
    for (const size_t end : {size_t(0), rings.size() - 1})
    {
        const glm::vec3 inside = rings[end ? end - 1 : 1].centre;
        for (size_t i = 1; i + 1 < size_t(sides); ++i)
            AddTriangle(rows[end][0], rows[end][i], rows[end][i + 1], inside, coat, rings[end].shade);
    }
}

void CreatureSkin::Ball(glm::vec3 centre, glm::vec3 radii, const Coat& coat, int sides, int rings)
{
    const auto point = [&](int i, int k) {
        const float u = float(i) / float(sides) * FullTurn, v = float(k) / float(rings) * FullTurn / 2;
        return MakeCorner(centre + radii * glm::vec3(std::sin(v) * std::sin(u), std::cos(v), std::sin(v) * std::cos(u)),
                          centre);
    };
    for (int i = 0; i < sides; ++i)
        for (int k = 0; k < rings; ++k)
        {
            AddTriangle(point(i, k), point(i + 1, k), point(i + 1, k + 1), centre, coat, 0);
            AddTriangle(point(i, k), point(i + 1, k + 1), point(i, k + 1), centre, coat, 0);
        }
}

CreatureSkin& CreatureSkin::Spike(glm::vec3 root, glm::vec3 tip, glm::vec3 side, float halfWidth, float halfThickness,
                                  Colour rootColour, Colour tipColour)
{
    const glm::vec3 direction = glm::normalize(tip - root);
    const glm::vec3 across = glm::normalize(side - direction * glm::dot(side, direction));
    const glm::vec3 out = glm::cross(direction, across);
    const glm::vec3 edge[] = {across * halfWidth, out * halfThickness, -across * halfWidth, -out * halfThickness};
    for (int i = 0; i < 4; ++i)
    {
        const SkinCorner a = MakeCorner(root + edge[i], root), b = MakeCorner(root + edge[(i + 1) % 4], root),
                         c = MakeCorner(tip, root);
        const size_t first = Corners().size();
        AddTriangle(a, b, c, root - direction * halfThickness, PlainCoat(rootColour), 0);
        for (size_t k = first; k < Corners().size(); ++k)
            if (Corners()[k].position == tip * _rig.size) Corners()[k].colour = tipColour;
    }
    return *this;
}

void CreatureSkin::Blade(const std::vector<glm::vec3>& outline, glm::vec3 halfThickness, Colour colour)
{
    _isThin = true;
    glm::vec3 centre{0};
    for (const glm::vec3& point : outline)
        centre += point / float(outline.size());
    for (size_t i = 0; i < outline.size(); ++i)
    {
        const glm::vec3 a = outline[i], b = outline[(i + 1) % outline.size()];
        for (const float side : BothSides)
            AddTriangle(MakeCorner(a, a), MakeCorner(b, b), MakeCorner(centre + halfThickness * side, centre),
                        centre - halfThickness * side * 3.0f, {colour, colour, Shade(colour, -0.12f)}, 0);
    }
    _isThin = false;
}

void CreatureSkin::Box(glm::vec3 centre, glm::vec3 size, Colour colour)
{
    const auto corner = [&](int i) { // bits of i: right, upper, front
        return MakeCorner(centre + size * (glm::vec3(i & 1, i >> 1 & 1, i >> 2) - 0.5f), centre);
    };
    for (const auto& [a, b, c, d] :
         {std::array{0, 1, 3, 2}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 3, 7, 5}})
    {
        AddTriangle(corner(a), corner(b), corner(c), centre, PlainCoat(colour), 0);
        AddTriangle(corner(a), corner(c), corner(d), centre, PlainCoat(colour), 0);
    }
}

SkinnedMesh CreatureSkin::MakeMesh() const
{
    SkinnedMesh mesh;
    for (const bool isGlowing : {false, true})
    {
        const std::vector<SkinCorner>& corners = isGlowing ? _glowing : _lit;
        mesh.Glows = isGlowing;
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
        {
            const SkinCorner &a = corners[i], &b = corners[i + 1], &c = corners[i + 2];
            const glm::vec3 normal = glm::normalize(glm::cross(c.position - a.position, b.position - a.position));
            const auto corner = [](const SkinCorner& from) {
                return SkinnedMesh::Corner{from.position, from.colour,
                                           BoneWeights::Mix(from.bone, from.secondBone, from.secondShare)};
            };
            mesh.NormalBias = a.normal - normal; // turns the mesh's normal into that of the corners
            mesh.Triangle(corner(a), corner(b), corner(c), a.position - normal);
        }
    }
    return mesh;
}
