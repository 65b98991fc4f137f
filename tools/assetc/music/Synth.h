#pragma once
#include "Score.h"
#include "sound/Sound.h"

// Plays a score on synthetic instruments, in a hall, and returns the sound in stereo. Throws for unknown instruments.
Platform::Sound Play(const Score& score);
