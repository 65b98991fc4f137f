#pragma once
#include "drawing/Camera.h"
#include "physics/Queries.h"

namespace Orbiter
{
using namespace Platform;

// Which objects are obstacles: those with certain tags or on certain layers, all or none.
ENUMERATION(Occlusion, uint8_t, Tags, Layers, TagsAndLayers, Always, Never)

struct OcclusionRules
{
    Occlusion OcclusionMode = Occlusion::Layers;
    std::vector<std::string> OcclusionTags, OcclusionLayers{"Default"};
    float OcclusionBuffer = 0.1f; // free space around the camera, units
    // Free height below the camera, in units; also the free angle, in degrees, when the camera turns back down.
    float GroundLookBuffer = 0.1f;
};

// The camera as a box that moves from its target to the wanted position, and stops at obstacles.
class ColliderBox
{
public:
    ColliderBox(const Camera& camera, const OcclusionRules& rules) : _camera(camera), _rules(rules) { Initialize(); }
    void Initialize();
    void Follow(const Object* target, glm::vec3 point)
    {
        _target = target;
        _followTarget = point;
    }

    // Returns true if an obstacle stops the camera or the buffer below it. The camera can go to UnoccludedPosition.
    bool CheckForOcclusion(glm::vec3 desiredPosition, glm::quat desiredRotation);
    // Returns the nearest obstacle in the path of a box.
    std::optional<RayHit> FindOcclusion(glm::vec3 origin, glm::quat rotation, glm::vec3 halfExtents,
                                        glm::vec3 direction, float distance) const;

    // ---- the results of the last check. The buffer is a flat box below the camera that keeps it above the ground.
    glm::vec3 HalfExtents{0}, UnoccludedPosition{0};
    glm::vec3 BufferOrigin{0}, BufferPosition{0}; // start and end of the buffer's path
    bool BoxOccluded = false;
    bool BufferOccluded = false; // only the buffer was stopped
    std::optional<RayHit> ColliderBoxHit, BufferHit;

private:
    bool CheckTagsAndLayers(const Object& object) const;
    bool HasOcclusionTag(const Object& object) const;
    bool OnOcclusionLayer(const Object& object) const;

    const Camera& _camera;
    const OcclusionRules& _rules;
    const Object* _target = nullptr; // never an obstacle
    glm::vec3 _followTarget{0};      // start of the camera's path
    float _aspect = 0;               // of the picture, width by height
};
}
