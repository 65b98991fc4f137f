#pragma once
#include "sound/Sound.h"

// What is heard when these are played together, on one channel. Layers stand between commas:
//
//     KIND FROM TO LENGTH VOLUME [at SECONDS] [width W] [times N] [loops]
//
//     noise   air through a filter that goes from one pitch to another; width: how many times as high as it is wide, 1.5
//     tone    a clear one that dies away, as of metal or wood
//     voice   of a throat, rough and with breath
//     grains  many short clicks, somewhere between both pitches; times: how many
//
// Pitches are hertz, lengths seconds. "loops": its end goes over into its beginning. A part "loudness -30" makes all quieter
// than usual, as the steps need it that are heard all day: decibels of its loudest moment, -15 without one.
Platform::Sound MakeNoise(const std::string& layers);
