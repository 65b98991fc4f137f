#pragma once
#include "actors/PointInstance.h"

namespace GameMain
{
// Moves the spheres of all actors in a single job. It runs from the end of a frame until the next frame needs a
// sphere. Only then do the spheres change.
class SphereJobs
{
public:
    static void Follow(PointInstance& point, const Object& actor); // LastPosition = position before
    // One frame ahead; LastPosition = position at the bone.
    static void Advance(PointInstance& point, const Object& actor, glm::vec3 movement);
    static void Finish();

private:
    static void Add(PointInstance& point, const Object& actor, const glm::vec3* movement);
};
}
