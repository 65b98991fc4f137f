#pragma once
#include "drawing/InstancedDraw.h"
#include "effects/FlyAsset.h"
#include <memory>

namespace GameMain
{
// The ribbon behind a projectile. It connects the last positions, and faces the camera.
class FlyTrail
{
public:
    explicit FlyTrail(const FlyAttachData& attachData);
    ~FlyTrail();

    void UpdateNewPosition(double time, glm::vec3 position);    // also drops positions older than the tail's length
    void OnUpdate(double time);                                 // starts a job that builds the ribbon
    void Draw(const std::shared_ptr<const Material>& material); // waits for that job, and draws for the main camera

    struct TimePosition
    {
        double time;
        glm::vec3 position;
    };
    // The oldest first.
    std::span<const TimePosition> Positions() const { return {_positions.data() + _first, _positions.size() - _first}; }

private:
    struct Ribbon;
    void FinishJob();
    const FlyAttachData& _attachData;
    std::vector<TimePosition> _positions;
    size_t _first = 0; // index of the oldest position that still counts
    std::shared_ptr<Ribbon> _ribbon;
};
}
