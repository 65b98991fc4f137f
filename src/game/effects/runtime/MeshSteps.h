#pragma once
#include "effects/EffectAsset.h"

namespace GameMain
{
// The state of one mesh element of a running effect, which shows meshes one after the other.
struct MeshStatus
{
    const MeshEffect* asset = nullptr;
    ParticleEffectStopAction stopAction = ParticleEffectStopAction::Keep;
    bool isPlaying = true;
    float time = 0; // seconds since its delay was over
    int32_t currentLoop = 0, currentFrame = 0;
    float frameTime = 0;      // seconds of the current frame that have passed
    float remainingDelay = 0; // seconds until it starts

    void Restart() { *this = {.asset = asset, .stopAction = stopAction, .remainingDelay = asset->startTime}; }
    void AdvanceTime(float dt);
    void NextFrame(); // ends at the end of the last loop
};
}
