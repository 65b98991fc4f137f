#include "sound/Mixer.h"
#include "log/Log.h"
#include <algorithm>
#include <atomic>
#include <cmath>
#include <fmt/format.h>

namespace Platform
{
namespace
{
constexpr std::string_view Names[] = {"mainVolume", "fxVolume", "musicVolume"};
std::atomic<float> volumes[] = {1, 1, 1};
}

void Mixer::SetLevel(std::string_view level, float decibels)
{
    const auto found = std::ranges::find(Names, level);
    if (found == std::end(Names))
        return Log::Write(LogLevel::Warning, fmt::format("SetLevel - there is no level \"{}\"", level), "Mixer");
    volumes[found - Names] = decibels > -80 ? std::pow(10.0f, decibels / 20) : 0.0f; // also silent for NaN
}

float Mixer::VolumeOf(SoundGroup group) { return volumes[0] * volumes[group == SoundGroup::Music ? 2 : 1]; }
}
