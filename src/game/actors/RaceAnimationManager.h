#pragma once
#include "races/RaceData.h"

namespace Platform
{
class AnimationClip;
}

namespace GameMain
{
// The clips of a race's motions. Each is loaded when it is first played.
class AnimationMap
{
public:
    explicit AnimationMap(const RaceData& race);
    bool Has(const MotionKey& key) const { return _motions.contains(key); }
    bool HasMotionLoaded(const MotionKey& key) const;   // its clip is there
    Asset<AnimationClip> GetClip(const MotionKey& key); // none when there is no such motion or file

private:
    struct MotionInfo
    {
        std::string MotionPath;
        Asset<AnimationClip> Clip;
    };
    std::map<MotionKey, MotionInfo> _motions;
};

// One for each race that plays something. GameData holds it.
class RaceAnimationManager
{
public:
    // After Clear it is made anew from the record of whoever still plays.
    AnimationMap& GetRace(uint32_t race, const RaceData& data) { return _map.try_emplace(race, data).first->second; }
    bool HasRace(uint32_t race) const { return _map.contains(race); }
    void Clear() { _map.clear(); }

private:
    std::map<uint32_t, AnimationMap> _map;
};
}
