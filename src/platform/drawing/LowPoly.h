#pragma once
#include "drawing/Mesh.h"
#include <glm/mat4x4.hpp>

namespace Platform
{
// Builds flat-shaded meshes from tubes, balls and boxes. Each function adds a shape to the mesh.
class LowPoly
{
public:
    glm::mat4 Transform{1}; // for the following shapes
    // Added to the normals of the following shapes, for the light: grass is as bright as its ground.
    glm::vec3 NormalOffset{0};

    // Triangles and quads are visible from the side that faces away from the point `inside`.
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

    // From `a` to `b`, closed at both ends. `depth` scales it along z.
    void Tube(glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Colour colour, int sides = 8, float depth = 1)
    {
        Tube(a, b, radiusA, radiusB, colour, colour, sides, depth);
    }
    void Tube(glm::vec3 a, glm::vec3 b, float radiusA, float radiusB, Colour colourA, Colour colourB, int sides = 8,
              float depth = 1);
    void Ball(glm::vec3 centre, glm::vec3 radii, Colour colour, int sides = 9, int rings = 6);
    void Box(glm::vec3 centre, glm::vec3 size, Colour colour, float rotation = 0); // radians about y

    // A soft spot that fades out to its edge, for materials that show both sides. `right` and `up` lead from the centre
    // to the edge.
    void Haze(glm::vec3 centre, glm::vec3 right, glm::vec3 up, Colour colour);

    bool Empty() const { return _indices.empty(); }
    std::shared_ptr<Mesh> Take(std::string name) // the next shape begins a new mesh
    {
        return std::make_shared<Mesh>(std::move(name), std::exchange(_vertices, {}), std::exchange(_indices, {}));
    }

private:
    std::vector<MeshVertex> _vertices;
    std::vector<uint32_t> _indices;
};
}
