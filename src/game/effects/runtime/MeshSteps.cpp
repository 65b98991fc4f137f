#include "effects/runtime/MeshSteps.h"
#include "effects/runtime/EmitterSteps.h"

namespace GameMain
{
void MeshStatus::AdvanceTime(float dt)
{
    if (remainingDelay > TimeEpsilon)
    {
        remainingDelay -= dt;
        return;
    }
    if (!isPlaying) return;
    time += dt;
    frameTime += dt;
    while (isPlaying && frameTime >= asset->frameDelay)
    {
        frameTime -= asset->frameDelay;
        NextFrame();
        if (asset->frameDelay <= 0) return; // one mesh in each frame of the game; files can't set such a delay
    }
}

void MeshStatus::NextFrame()
{
    ++currentFrame;
    if (currentFrame < int32_t(asset->meshFrames.size())) return;
    currentFrame = 0;
    ++currentLoop;
    const bool isEndless = asset->loopCount < 1;
    isPlaying = asset->isLoop && (isEndless || currentLoop < asset->loopCount);
}
}
