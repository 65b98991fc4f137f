#pragma once
#include "effects/EffectAsset.h"

namespace GameMain
{
// Plays the effect once and notes what its file is silent about: how many particles there can be, and the ball around all.
void ReckonEffect(EffectAsset& effect);
}
