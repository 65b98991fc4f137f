#pragma once
#include "Rig.h"

// How the two bones of a limb are rotated if its end has a given position.
struct LimbBend
{
    glm::quat first, middle; // rotations in space
    glm::vec3 joint, end;    // positions of the middle joint and of the limb's end
};

// Bends a limb that begins at `start` so that its end comes as close to `target` as it can. `bodyRotation` is that of
// the body there. `elbow`: degrees that the middle joint is lifted outwards.
LimbBend BendLimb(const Rig& rig, const Rig::Limb& limb, glm::vec3 start, glm::vec3 target, glm::quat bodyRotation,
                  float elbow);

// Returns the rotation of a hand that holds an object in the direction `aim`, with a relaxed wrist: the heel of the
// hand points roughly to the elbow. All directions are those of the body. `roll`: degrees around the object.
glm::quat GripRotation(glm::vec3 aim, glm::vec3 toElbow, float roll);
