#pragma once
#include "actors/PointInstance.h"

namespace GameMain
{
// Moves the spheres of all actors along: one job for everybody, which runs from the end of a frame until the next one needs a
// sphere. Only then the spheres change.
class SphereJobs
{
public:
    static void Follow(PointInstance& point, const Object& actor);                      // LastPosition is where it was
    static void Advance(PointInstance& point, const Object& actor, glm::vec3 movement); // one frame ahead; LastPosition is where its bone is
    static void Finish();

private:
    static void Add(PointInstance& point, const Object& actor, const glm::vec3* movement);
};
}
