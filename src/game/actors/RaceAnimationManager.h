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
    bool HasMotionLoaded(const MotionKey& key) const;   // whether its clip is loaded
    Asset<AnimationClip> GetClip(const MotionKey& key); // null without such a motion or file

private:
    struct MotionInfo
    {
        std::string MotionPath;
        Asset<AnimationClip> Clip;
    };
    std::map<MotionKey, MotionInfo> _motions;
};

// The AnimationMap of each race that has played a motion. GameData owns it.
class RaceAnimationManager
{
public:
    // Creates the map from `data` if there is none yet.
    AnimationMap& GetRace(uint32_t race, const RaceData& data) { return _map.try_emplace(race, data).first->second; }
    bool HasRace(uint32_t race) const { return _map.contains(race); }
    void Clear() { _map.clear(); }

private:
    std::map<uint32_t, AnimationMap> _map;
};
}
