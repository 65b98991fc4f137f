#pragma once
#include "drawing/Shapes.h"
#include <glm/vec3.hpp>

namespace Platform
{
// Lines in the world that developers and builders look at, each for one frame: say it again in the next one. They cost nothing
// while the renderer's feature "DebugLinesFeature" is off.
class DebugLines
{
public:
    static bool IsShown();
    static void Line(glm::vec3 from, glm::vec3 to, Colour colour, float thickness = 1);
    static void Sphere(glm::vec3 centre, float radius, Colour colour) { Capsule(centre, centre, radius, colour); }
    static void Capsule(glm::vec3 from, glm::vec3 to, float radius, Colour colour); // a round body between two points
    static void Quad(const glm::vec3 (&corners)[4], Colour colour);                 // filled; corners go around

    static size_t Count(); // triangles of this frame
};
}
