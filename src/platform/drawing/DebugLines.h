#pragma once
#include "drawing/Shapes.h"
#include <glm/vec3.hpp>

namespace Platform
{
// Lines in the world. Despite its name, players see some, too: the border of a guild's land while it builds. Each is
// drawn for a single frame. Calls do nothing while the renderer's feature "DebugLinesFeature" is off.
class DebugLines
{
public:
    static bool IsShown();
    static void Line(glm::vec3 from, glm::vec3 to, Colour colour, float thickness = 1);
    static void Sphere(glm::vec3 centre, float radius, Colour colour) { Capsule(centre, centre, radius, colour); }
    // `from` and `to`: centres of the round ends.
    static void Capsule(glm::vec3 from, glm::vec3 to, float radius, Colour colour);
    static void Quad(const glm::vec3 (&corners)[4], Colour colour); // filled; corners in order around it

    static size_t Count(); // triangles of this frame
};
}
