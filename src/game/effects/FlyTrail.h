#pragma once
#include "drawing/InstancedDraw.h"
#include "effects/FlyAsset.h"
#include <memory>

namespace GameMain
{
// The ribbon behind a projectile: its last positions, as wide strips that face the camera.
class FlyTrail
{
public:
    explicit FlyTrail(const FlyAttachData& attachData);
    ~FlyTrail();

    void UpdateNewPosition(double time, glm::vec3 position);    // also drops positions older than the tail's length
    void OnUpdate(double time);                                 // starts a job that builds the next ribbon
    void Draw(const std::shared_ptr<const Material>& material); // the last one that is ready, for the main camera

    struct TimePosition
    {
        double time;
        glm::vec3 position;
    };
    // The oldest first.
    std::span<const TimePosition> Places() const { return {_places.data() + _first, _places.size() - _first}; }

private:
    struct Ribbon;
    void Finish();
    const FlyAttachData& _attachData;
    std::vector<TimePosition> _places;
    size_t _first = 0;
    std::shared_ptr<Ribbon> _ribbon;
};
}
