#pragma once
#include "drawing/InstancedDraw.h"
#include "effects/FlyAsset.h"
#include <memory>

namespace GameMain
{
// The ribbon behind something that flies: its last places, as wide strips that face the camera.
class FlyTrail
{
public:
    explicit FlyTrail(const FlyAttachData& attachData);
    ~FlyTrail();

    void UpdateNewPosition(double time, glm::vec3 position);    // and forgets those that are older than the tail is long
    void OnUpdate(double time);                                 // a job makes the next ribbon
    void Draw(const std::shared_ptr<const Material>& material); // the last one that is ready, for the main camera

    struct TimePosition
    {
        double time;
        glm::vec3 position;
    };
    std::span<const TimePosition> Places() const { return {_places.data() + _first, _places.size() - _first}; } // the oldest first

private:
    struct Ribbon;
    void Finish();
    const FlyAttachData& _attachData;
    std::vector<TimePosition> _places;
    size_t _first = 0;
    std::shared_ptr<Ribbon> _ribbon;
};
}
