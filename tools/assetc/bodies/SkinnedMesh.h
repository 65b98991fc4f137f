#pragma once
#include "Clip.h"
#include "drawing/Shapes.h"
#include <array>
#include <optional>
#include <span>

// The bones that a corner follows, and the share of each; all shares together are 1.
struct BoneWeights
{
    std::array<uint8_t, 4> bones{};
    std::array<float, 4> shares{1, 0, 0, 0};

    BoneWeights(int bone = 0) : bones{uint8_t(bone)} {}
    // Blends from a (t = 0) to b (t = 1), with the four bones that have the largest shares.
    static BoneWeights Mix(const BoneWeights& a, const BoneWeights& b, float t);
};

struct SkinnedVertex
{
    glm::vec3 position, normal;
    Platform::Colour colour;
    BoneWeights weights;
    bool glows = false, onlyInDark = false;
};

// Builds flat triangles that follow bones, from rings, balls and boxes.
class SkinnedMesh
{
public:
    struct Corner
    {
        glm::vec3 position;
        Platform::Colour colour;
        BoneWeights weights;
    };
    struct Ring // a horizontal ellipse, unless Transform tilts the shape
    {
        glm::vec3 centre;
        float halfWidth, halfDepth; // along x and z
        Platform::Colour colour;
        BoneWeights weights;
    };

    // Settings of the next shapes.
    glm::mat4 Transform{1};  // position and rotation
    glm::vec3 NormalBias{0}; // added to the normal of each triangle: makes cheeks look round
    bool Glows = false;      // isn't shaded
    bool AtDusk = false;     // only visible then; colours that aren't opaque add light

    // `inside` is a point behind the surface, which is only visible from the other side.
    void Triangle(Corner a, Corner b, Corner c, glm::vec3 inside);
    void Quad(Corner a, Corner b, Corner c, Corner d, glm::vec3 inside);
    // Connects rings. The first corner is `start` sides away from the front. An open loft has no ends.
    void Loft(std::span<const Ring> rings, int sides = 8, float start = 0.5f, bool isOpen = false);
    void Loft(std::initializer_list<Ring> rings, int sides = 8, float start = 0.5f, bool isOpen = false)
    {
        Loft(std::span(rings.begin(), rings.size()), sides, start, isOpen);
    }
    // `flatness` is the ratio of the cross-section's axes: 1 = round.
    void Tube(glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Platform::Colour colourA,
              Platform::Colour colourB, BoneWeights weights, int sides = 6, float flatness = 1);
    void Ball(glm::vec3 centre, glm::vec3 radii, Platform::Colour colour, BoneWeights weights, int sides = 8,
              int rings = 5);
    // `taper` scales the upper end.
    void Box(glm::vec3 centre, glm::vec3 size, Platform::Colour colour, BoneWeights weights,
             glm::vec3 degrees = glm::vec3(0), float taper = 1);

    // Adds another mesh, moved by `offset`. It follows the given bone, or those that it has followed before.
    void Append(const SkinnedMesh& other, glm::vec3 offset, std::optional<int> bone);

    void Scale(float scale);                                               // everything that was added
    const std::vector<SkinnedVertex>& Corners() const { return _corners; } // three for each triangle

private:
    std::vector<SkinnedVertex> _corners;
};
