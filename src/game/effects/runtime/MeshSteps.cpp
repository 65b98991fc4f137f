#include "effects/runtime/MeshSteps.h"
#include "effects/runtime/EmitterSteps.h"

namespace GameMain
{
void MeshStatus::Cycle(float dt)
{
    if (remainingDelay <= NoTime && isPlaying)
    {
        time += dt;
        frameTime += dt;
        for (bool more = true; more && frameTime >= asset->frameDelay;)
        {
            frameTime -= asset->frameDelay;
            more = asset->frameDelay > 0; // without one: a frame at a time
            if (++currentFrame < int32_t(asset->meshFrames.size())) continue;
            ++currentLoop;
            currentFrame = 0;
            if (asset->isLoop && (asset->loopCount < 1 || currentLoop < asset->loopCount)) continue;
            isPlaying = false;
            break;
        }
    }
    if (remainingDelay > NoTime) remainingDelay -= dt;
}
}
