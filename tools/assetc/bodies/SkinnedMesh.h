#pragma once
#include "Clip.h"
#include "drawing/Shapes.h"
#include <array>
#include <optional>
#include <span>

// The bones that a corner follows, and the share of each.
struct BoneWeights
{
    std::array<uint8_t, 4> bones{};
    std::array<float, 4> shares{1, 0, 0, 0};

    BoneWeights(int bone = 0) : bones{uint8_t(bone)} {}
    static BoneWeights Mix(const BoneWeights& a, const BoneWeights& b, float t); // the four that weigh most
};

struct SkinnedVertex
{
    glm::vec3 position, normal;
    Platform::Colour colour;
    BoneWeights weights;
    bool glows = false, atDusk = false;
};

// Builds flat triangles that hang on bones, from rings, balls and boxes.
class SkinnedMesh
{
public:
    struct Corner
    {
        glm::vec3 position;
        Platform::Colour colour;
        BoneWeights weights;
    };
    struct Ring // lies flat unless the shape is tilted
    {
        glm::vec3 centre;
        float wide, deep; // half of it
        Platform::Colour colour;
        BoneWeights weights;
    };

    glm::mat4 Place{1};                 // position and rotation of the next shapes
    glm::vec3 Facing{0};                // added to the normal of each triangle, for the light: cheeks are round
    bool Glows = false, AtDusk = false; // AtDusk: only visible then, and added to the background where it isn't opaque

    // Visible from the side that faces away from `inside`.
    void Triangle(Corner a, Corner b, Corner c, glm::vec3 inside);
    void Quad(Corner a, Corner b, Corner c, Corner d, glm::vec3 inside);
    // start: of the first corner, in sides; 0: in front.
    void Loft(std::span<const Ring> rings, int sides = 8, float start = 0.5f, bool isOpen = false);
    void Loft(std::initializer_list<Ring> rings, int sides = 8, float start = 0.5f, bool isOpen = false)
    {
        Loft(std::span(rings.begin(), rings.size()), sides, start, isOpen);
    }
    void Tube(glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Platform::Colour colourA,
              Platform::Colour colourB, BoneWeights weights, int sides = 6, float flat = 1);
    void Ball(glm::vec3 centre, glm::vec3 radii, Platform::Colour colour, BoneWeights weights, int sides = 8,
              int rings = 5);
    void Box(glm::vec3 centre, glm::vec3 size, Platform::Colour colour, BoneWeights weights,
             glm::vec3 degrees = glm::vec3(0),
             float taper = 1); // taper: of its upper end

    // Adds all of it at that position, on that bone or on its own ones.
    void Join(const SkinnedMesh& other, glm::vec3 at, std::optional<int> bone);

    void Scale(float scale);                                               // everything that was added
    const std::vector<SkinnedVertex>& Corners() const { return _corners; } // three for each triangle

private:
    std::vector<SkinnedVertex> _corners;
};
