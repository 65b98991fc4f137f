#pragma once
#include "runtime/Enumeration.h"

namespace Platform
{
ENUMERATION(SoundGroup, uint8_t, Effects, Environment, Music)

// The volume of groups of sounds. Any thread.
class Mixer
{
public:
    // "mainVolume" for all, "fxVolume", "musicVolume"; silent at -80 and below.
    static void SetLevel(std::string_view level, float decibels);
    static float VolumeOf(SoundGroup group); // factor for the volume of its sounds
};
}
