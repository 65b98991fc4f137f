#pragma once
#include "assets/Asset.h"
#include <vector>

namespace Platform
{
// A decoded sound, ready for the speakers.
struct Sound
{
    int rate = 0;                   // samples a second, for each channel
    int channels = 1;               // 1 or 2
    std::vector<int16_t> samples{}; // of both channels in turn: left, right, left, ...
    float Seconds() const { return rate > 0 ? float(samples.size() / size_t(channels)) / float(rate) : 0; }
};

// Reads WAV, Ogg, FLAC or MP3. The content decides about the format, not the name. Keeps only the first two channels.
template<> struct AssetReader<Sound>
{
    static constexpr std::string_view Kind = "sound";
    static std::unique_ptr<Sound> Read(AssetFile file);
};

// Returns samples to play once before a looped sound: the last ones of the loop, with rising volume. Without them, a
// loop whose first sample is loud begins with a click.
std::vector<int16_t> MakeLoopFadeIn(const Sound& loop);
std::string WriteSound(const Sound& sound); // as Ogg Vorbis
}
