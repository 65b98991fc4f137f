#pragma once
#include "Score.h"
#include "sound/Sound.h"

// Plays a score on instruments of our own, in a hall. Throws when it asks for one that we don't have.
Platform::Sound Play(const Score& score);
