#pragma once
#include "actors/Actor.h"
#include "animation/BoneAnimator.h"
#include "core/Singleton.h"
#include "drawing/Camera.h"
#include "drawing/SkinView.h"

namespace GameMain
{
// Simplifies characters that are far away or out of sight: poses are updated less often or not at all, and beyond
// CullDistance nothing is drawn. Their motions and motion events go on. The main character isn't simplified, and party
// members are always drawn and posed.
class SkinnedMeshOptimizer final : public SingletonBehaviour<SkinnedMeshOptimizer>
{
public:
    static constexpr int Order = 1100; // after the camera has moved

    // Number of bones that may move a vertex. It is only stored: see SkinView::Influences.
    uint8_t NearQuality = 4, MediumQuality = 2, FarQuality = 1;
    // FarQuality applies beyond MediumDistance. Beyond FarDistance, poses are updated only in every other frame.
    float NearDistance = 15, MediumDistance = 35, FarDistance = 60, CullDistance = 100;
    float MotionVectorDistance = 20; // stored only, too: see SkinView::HasMotionVectors
    float UpdateInterval = 0.1f;     // seconds

    struct Statistics
    {
        size_t totalRenderers = 0, activeRenderers = 0;
    };
    Statistics GetStatistics() const { return _statistics; } // of the last pass

    void OptimizeAllRenderers(); // runs after each UpdateInterval
    void LateUpdate(float dt) override;
    void Destroyed() override; // restores all characters

private:
    struct RenderDetail // how exactly a character is shown
    {
        uint8_t bonesPerVertex = SkinView().Influences;
        bool hasMotionVectors = true, isDrawn = true;
        bool isPosed = true; // the bones follow the animation
    };
    uint8_t GetBonesPerVertex(float distance) const;
    void Optimize(Actor& actor, float distance, bool isVisible);
    void Apply(Actor& actor, const RenderDetail& detail);

    float _elapsed = 0;
    Statistics _statistics;
    std::vector<Ref<BoneAnimator>> _halfRateAnimators; // posed in every other frame
};
}
