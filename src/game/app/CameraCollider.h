#pragma once
#include "drawing/Camera.h"
#include "physics/Queries.h"

namespace Orbiter
{
using namespace Platform;

// How obstacles are recognised.
ENUMERATION(Occlusion, uint8_t, Tags, Layers, TagsAndLayers, Always, Never)

struct OcclusionRules
{
    Occlusion OcclusionMode = Occlusion::Layers;
    std::vector<std::string> OcclusionTags, OcclusionLayers{"Default"};
    float OcclusionBuffer = 0.1f;  // around the camera
    float GroundLookBuffer = 0.1f; // free height below the camera; also the free angle, in degrees, when it turns back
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

    // True = something is in the way: see UnoccludedPosition.
    bool CheckForOcclusion(glm::vec3 desiredPosition, glm::quat desiredRotation);
    std::optional<RayHit> FindOcclusion(glm::vec3 origin, glm::quat rotation, glm::vec3 halfExtents,
                                        glm::vec3 direction, float distance) const;

    glm::vec3 HalfExtents{0}, UnoccludedPosition{0}, BufferOrigin{0}, BufferPosition{0};
    bool BoxOccluded = false, BufferOccluded = false; // BufferOccluded: only by the ground below it
    std::optional<RayHit> ColliderBoxHit, BufferHit;

private:
    bool CheckTagsAndLayers(const Object& object) const;
    bool HasOcclusionTag(const Object& object) const;
    bool OnOcclusionLayer(const Object& object) const;

    const Camera& _camera;
    const OcclusionRules& _rules;
    const Object* _target = nullptr;
    glm::vec3 _followTarget{0};
    float _aspect = 0;
};
}
