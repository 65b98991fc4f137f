#pragma once
#include "races/RaceData.h"
#include "runtime/Routine.h"
#include <functional>

namespace GameMain
{
// The races that have been needed so far, by ID. GameData owns it.
class RaceManager
{
public:
    static constexpr bool IsLoaded = true; // always, because races are loaded on demand
    RaceManager();

    // Returns null if the table has no such race, or if its file is missing or invalid. The next call tries again.
    Asset<RaceData> Get(uint32_t race);
    // Calls `onLoaded` only if the race wasn't loaded before. `onLoaded` may be empty.
    Routine LoadAsync(uint32_t race, std::function<void(const Asset<RaceData>&)> onLoaded);
    void ReleaseAll(); // also clears RaceAnimationManager

private:
    std::map<uint32_t, Asset<RaceData>> _raceData;

public:
    Lifetime Life; // ends subscriptions to events; the last member, so that it is destroyed first
};
}
