#include "LimbBend.h"
#include "Rotations.h"

LimbBend BendLimb(const Rig& rig, const Rig::Limb& limb, glm::vec3 start, glm::vec3 target, glm::quat bodyRotation,
                  float elbow)
{
    // The limb at rest.
    const glm::vec3 restStart = rig.bones[size_t(limb.first)].position;
    const glm::vec3 restJoint = rig.bones[size_t(limb.middle)].position;
    const glm::vec3 restEnd = rig.bones[size_t(limb.end)].position;
    const float upper = glm::length(restJoint - restStart), lower = glm::length(restEnd - restJoint);
    const glm::vec3 restDirection = glm::normalize(restEnd - restStart);

    // A limb can neither fold up completely nor become longer than both bones.
    const glm::vec3 direction = NormalizeOr(target - start, bodyRotation * restDirection);
    const float distance =
        std::clamp(glm::length(target - start), std::abs(upper - lower) + 0.02f, (upper + lower) * 0.9985f);

    // The direction from the straight line to the joint: perpendicular to the line.
    const glm::vec3 outwards =
        bodyRotation *
        (RotationBetween(restDirection, glm::inverse(bodyRotation) * direction, {-1, 0, 0}) * limb.bendDirection);
    const float side = restStart.x < 0 ? 1.0f : -1.0f;
    glm::vec3 toJoint =
        glm::angleAxis(glm::radians(elbow * side), direction) *
        NormalizeOr(outwards - direction * glm::dot(outwards, direction), bodyRotation * glm::vec3(0, 0, 1));
    toJoint = NormalizeOr(toJoint - direction * glm::dot(toJoint, direction), {0, 0, 1});

    // A triangle with three known sides.
    const float along = (upper * upper - lower * lower + distance * distance) / (2 * distance);
    const float height = std::sqrt(std::max(0.0f, upper * upper - along * along));
    const glm::vec3 joint = start + direction * along + toJoint * height;
    const glm::vec3 end = start + direction * distance;

    const glm::vec3 restSide = glm::cross(restDirection, limb.bendDirection);
    const glm::vec3 newSide = glm::cross(direction, toJoint);
    return {
        .first =
            RotationBetween(restSide, glm::normalize(restJoint - restStart), newSide, glm::normalize(joint - start)),
        .middle = RotationBetween(restSide, glm::normalize(restEnd - restJoint), newSide, glm::normalize(end - joint)),
        .joint = joint,
        .end = end};
}

glm::quat GripRotation(glm::vec3 aim, glm::vec3 toElbow, float roll)
{
    // The offset, up and back as the body sees it, decides alone if the object lies along the forearm.
    const glm::vec3 z = glm::normalize(aim), heel = toElbow + glm::vec3(0, 0.25f, -0.25f);
    const glm::vec3 y = NormalizeOr(heel - z * glm::dot(heel, z), {0, 1, 0});
    return glm::quat_cast(glm::mat3(glm::cross(y, z), y, z)) * glm::angleAxis(glm::radians(roll), glm::vec3(0, 0, 1));
}
