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
    float time = 0; // since its delay is over
    int32_t currentLoop = 0, currentFrame = 0;
    float frameTime = 0; // spent in the current frame
    float remainingDelay = 0;

    void Restart() { *this = {.asset = asset, .stopAction = stopAction, .remainingDelay = asset->startTime}; }
    void Cycle(float dt);
};
}
