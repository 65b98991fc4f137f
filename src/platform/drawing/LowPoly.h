#pragma once
#include "drawing/Mesh.h"
#include <glm/mat4x4.hpp>

namespace Platform
{
// Builds flat-shaded meshes from tubes, balls and boxes.
class LowPoly
{
public:
    glm::mat4 Transform{1}; // the transformation of the following shapes
    glm::vec3 NormalOffset{
        0}; // added to the normals, for the light: grass is as bright as its ground, cheeks are round

    // Visible from the side that faces away from `inside`.
    void Triangle(glm::vec3 a, glm::vec3 b, glm::vec3 c, Colour colour, glm::vec3 inside)
    {
        Triangle({a, b, c}, {colour, colour, colour}, inside);
    }
    void Triangle(std::array<glm::vec3, 3> corners, std::array<Colour, 3> colours, glm::vec3 inside);
    void Quad(glm::vec3 a, glm::vec3 b, glm::vec3 c, glm::vec3 d, Colour colour, glm::vec3 inside)
    {
        Quad(a, b, c, d, colour, colour, inside);
    }
    void Quad(glm::vec3 a, glm::vec3 b, glm::vec3 c, glm::vec3 d, Colour ab, Colour cd, glm::vec3 inside);

    // The colour may change between the ends. `flat` squeezes the tube along z.
    void Tube(glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Colour colour, int sides = 8, float flat = 1)
    {
        Tube(a, b, radiusA, radiusB, colour, colour, sides, flat);
    }
    void Tube(glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Colour colourA, Colour colourB, int sides = 8,
              float flat = 1);
    void Ball(glm::vec3 centre, glm::vec3 radii, Colour colour, int sides = 9, int rings = 6);
    void Box(glm::vec3 centre, glm::vec3 size, Colour colour, float turn = 0); // radians about y

    // A soft spot that fades out to its edge, for materials that show both sides. `right` and `up` lead from its centre
    // to its edge.
    void Haze(glm::vec3 centre, glm::vec3 right, glm::vec3 up, Colour colour);

    bool Empty() const { return _indices.empty(); }
    std::shared_ptr<Mesh> Take(std::string name)
    {
        return std::make_shared<Mesh>(std::move(name), std::exchange(_vertices, {}), std::exchange(_indices, {}));
    }

private:
    std::vector<MeshVertex> _vertices;
    std::vector<uint32_t> _indices;
};
}
