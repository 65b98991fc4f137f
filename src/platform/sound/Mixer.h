#pragma once
#include "runtime/Enumeration.h"

namespace Platform
{
ENUMERATION(SoundGroup, uint8_t, Effects, Environment, Music)

// How loud groups of sounds are. Any thread.
class Mixer
{
public:
    static void SetLevel(std::string_view level, float decibels); // "mainVolume" for all, "fxVolume", "musicVolume"; up to -80 it is silent
    static float VolumeOf(SoundGroup group);                      // what its sounds are multiplied by
};
}
