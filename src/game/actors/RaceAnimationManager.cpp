#include "actors/RaceAnimationManager.h"
#include "animation/AnimationClip.h"
#include "core/AssetManager.h"
#include <algorithm>

namespace GameMain
{
AnimationMap::AnimationMap(const RaceData& race)
{
    for (const auto& [mode, motions] : race.MotionModeData)
        for (const auto& [name, variants] : motions.Motions)
            for (uint32_t i = 0; i < variants.size(); ++i)
                if (std::string path = variants[i].MotionData->MotionFileName; !path.empty())
                {
                    std::ranges::replace(path, '\\', '/');
                    _motions.try_emplace(MotionKey(mode, name, i), std::move(path));
                }
}

bool AnimationMap::HasMotionLoaded(const MotionKey& key) const
{
    const auto found = _motions.find(key);
    return found != _motions.end() && found->second.Clip;
}

Asset<AnimationClip> AnimationMap::GetClip(const MotionKey& key)
{
    const auto found = _motions.find(key);
    if (found == _motions.end()) return {};
    auto& [path, clip] = found->second;
    if (!clip) clip = AssetManager::LoadAssetSync<AnimationClip>(path);
    return clip;
}
}
