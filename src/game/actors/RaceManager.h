#pragma once
#include "races/RaceData.h"
#include "runtime/Routine.h"
#include <functional>

namespace GameMain
{
// The races that have been needed so far, by their numbers. GameData holds it.
class RaceManager
{
public:
    static constexpr bool IsLoaded = true; // from the beginning: races come when they are needed
    RaceManager();

    // None: the table has no such race, or its file is missing or wrong. The next call then tries again.
    Asset<RaceData> Get(uint32_t race);
    Routine LoadAsync(uint32_t race, std::function<void(const Asset<RaceData>&)> onLoaded); // calls only for a race that it has loaded
    void ReleaseAll();                                                                      // and all that RaceAnimationManager holds

private:
    std::map<uint32_t, Asset<RaceData>> _raceData;

public:
    Lifetime Life;
};
}
