#pragma once
#include "sound/Sound.h"

// Returns the sound of several layers that play together, on one channel. Commas separate the layers:
//
//     KIND FROM TO LENGTH VOLUME [at SECONDS] [width W] [times N] [loops]
//
//     noise    air through a filter that goes from one pitch to another; width: the pitch divided by the width of the
//              filter's band, so that higher values sound more like a tone; 1.5 without it
//     tone     a clear one that dies away, as of metal or wood
//     voice    of a throat, rough and with breath
//     grains   many short clicks, each with a pitch between both; times: how many
//
// FROM and TO are pitches in hertz, LENGTH is seconds. "loops": the end blends into the beginning. A part "loudness
// -30" sets the decibels of the loudest moment, -15 without it. Steps, for example, are quieter, as they are heard all
// the time.
Platform::Sound MakeNoise(const std::string& layers);
