#pragma once
#include <cstdint>
#include <iterator>

namespace VuriZaz
{
inline constexpr uint32_t MaxGuildLevel = 20;

// Returns the total experience that a guild needs to leave a level, in hundreds of what its members offer; 0 beyond the
// last one, whose own value isn't used.
constexpr uint32_t GuildExperience(uint32_t level)
{
    constexpr uint32_t Needed[]{0,       6000,    18000,   36000,   64000,   94000,   130000,
                                172000,  220000,  274000,  334000,  400000,  600000,  840000,
                                1120000, 1440000, 1800000, 2600000, 3200000, 4000000, 16800000};
    return level < std::size(Needed) ? Needed[level] : 0;
}
}
