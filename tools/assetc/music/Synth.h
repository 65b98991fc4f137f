#pragma once
#include "Score.h"
#include "sound/Sound.h"

// Plays a score on synthetic instruments, in a hall. Throws for unknown instruments.
Platform::Sound Play(const Score& score);
