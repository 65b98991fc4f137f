#pragma once
#include "actors/Actor.h"
#include "animation/BoneAnimator.h"
#include "core/Singleton.h"
#include "drawing/Camera.h"
#include "drawing/SkinView.h"

namespace GameMain
{
// Characters that are far away or out of sight cost less: fewer bones move a corner, their pose is made less often or not at
// all, and far behind nothing is drawn. Their motions, with what happens in them, go on. The player's own character stays as
// it is, and his party goes on moving.
class SkinnedMeshOptimizer final : public SingletonBehaviour<SkinnedMeshOptimizer>
{
public:
    static constexpr int Order = 1100; // the camera stands

    uint8_t NearQuality = 4, MediumQuality = 2, FarQuality = 1; // bones that may move a corner
    float NearDistance = 15, MediumDistance = 35, FarDistance = 60, CullDistance = 100;
    float MotionVectorDistance = 20;
    float UpdateInterval = 0.1f; // seconds

    struct Statistics
    {
        size_t totalRenderers = 0, activeRenderers = 0;
    };
    Statistics GetStatistics() const { return _statistics; } // of the last pass

    void OptimizeAllRenderers();
    void LateUpdate(float dt) override;
    void Destroyed() override; // all are as before

private:
    void Optimize(Actor& actor, float distance, bool isVisible);
    void Apply(Actor& actor, uint8_t quality, bool hasMotionVectors, bool isDrawn, bool isPosed);

    float _elapsed = 0;
    Statistics _statistics;
    std::vector<Ref<BoneAnimator>> _halved; // posed in every other frame
};
}
