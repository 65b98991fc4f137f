#pragma once
#include "runtime/Enumeration.h"

namespace Platform
{
ENUMERATION(SoundGroup, uint8_t, Effects, Environment, Music)

// The volumes that the player has set. Any thread.
class Mixer
{
public:
    // Sets "mainVolume" (all groups), "musicVolume" (Music) or "fxVolume" (the other groups). 0 dB is the full volume;
    // -80 dB and less is silent.
    static void SetLevel(std::string_view setting, float decibels);
    static float VolumeOf(SoundGroup group); // factor for the volume of its sounds, with "mainVolume"
};
}
