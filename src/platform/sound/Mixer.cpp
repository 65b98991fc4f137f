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
enum Setting : uint8_t { MainVolume, FxVolume, MusicVolume };
constexpr std::string_view SettingNames[] = {"mainVolume", "fxVolume", "musicVolume"}; // in the order of Setting
std::atomic<float> volumes[] = {1, 1, 1};                                              // by Setting; factors
constexpr float SilentLevel = -80;                                                     // decibels
}

void Mixer::SetLevel(std::string_view setting, float decibels)
{
    const auto found = std::ranges::find(SettingNames, setting);
    if (found == std::end(SettingNames))
        return Log::Write(LogLevel::Warning, fmt::format("SetLevel - there is no level \"{}\"", setting), "Mixer");
    const bool isAudible = decibels > SilentLevel; // false for NaN
    volumes[found - SettingNames] = isAudible ? std::pow(10.0f, decibels / 20) : 0.0f;
}

float Mixer::VolumeOf(SoundGroup group)
{
    return volumes[MainVolume] * volumes[group == SoundGroup::Music ? MusicVolume : FxVolume];
}
}
