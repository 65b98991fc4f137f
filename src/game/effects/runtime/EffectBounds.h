#pragma once
#include "effects/EffectAsset.h"

namespace GameMain
{
// Simulates the effect once to calculate what its file doesn't set: the largest number of particles, and the bounding
// sphere.
void ComputeEffectBounds(EffectAsset& effect);
}
