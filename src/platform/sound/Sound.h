#pragma once
#include "assets/Asset.h"
#include <vector>

namespace Platform
{
// A decoded sound, ready for the speakers.
struct Sound
{
    int rate = 0, channels = 1; // samples a second; 1 or 2
    std::vector<int16_t> samples{};
    float Seconds() const { return rate > 0 ? float(samples.size() / size_t(channels)) / float(rate) : 0; }
};

// Reads WAV, Ogg, FLAC or MP3, recognized by content, not by name. Of more than two channels it keeps the first two.
template<> struct AssetReader<Sound>
{
    static constexpr std::string_view Kind = "sound";
    static std::unique_ptr<Sound> Read(AssetFile file);
};

// Returns samples to play before the first round of a loop: its end, rising. Otherwise a loop that is loud at its cut
// begins with a click.
std::vector<int16_t> RiseInto(const Sound& loop);
std::string WriteSound(const Sound& sound); // as Ogg Vorbis
}
