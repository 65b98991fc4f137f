#pragma once
#include "actors/PointInstance.h"

namespace GameMain
{
// Moves the collision spheres of all actors at once, on other threads. The job runs from the end of a frame until the
// first Follow() or Advance() of the next one. Until then, GetSpheres() has the old positions.
class SphereJobs
{
public:
    // Moves the spheres to their bones. LastPosition becomes the position before.
    static void Follow(PointInstance& spheres, const Object& actor);
    // Moves the spheres to where the actor will be after `movement`. LastPosition becomes the position at the bone.
    static void Advance(PointInstance& spheres, const Object& actor, glm::vec3 movement);

private:
    static void Finish(); // waits for the job and moves the spheres
    static void Add(PointInstance& spheres, const Object& actor, const glm::vec3* movement); // null = follows
};
}
