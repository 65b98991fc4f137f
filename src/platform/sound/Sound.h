#pragma once
#include "assets/Asset.h"
#include <vector>

namespace Platform
{
// Something to hear, ready for the speakers.
struct Sound
{
    int rate = 0, channels = 1; // samples a second; 1 or 2
    std::vector<int16_t> samples{};
    float Seconds() const { return rate > 0 ? float(samples.size() / size_t(channels)) / float(rate) : 0; }
};

// WAV, Ogg, FLAC or MP3; what it is says the content, not the name. Of more than two channels the first two are heard.
template<> struct AssetReader<Sound>
{
    static constexpr std::string_view Kind = "sound";
    static std::unique_ptr<Sound> Read(AssetFile file);
};

// A loop that is cut into where it is loud begins with a click. This is what is heard before its first round: its end, rising.
std::vector<int16_t> RiseInto(const Sound& loop);
std::string WriteSound(const Sound& sound); // as Ogg Vorbis
}
