#pragma once
#include "assets/Assets.h"

namespace GameMain
{
// The bag for what maps, actors and effects have loaded: all of it goes when the player leaves them.
class AssetManager
{
public:
    static void RegisterHandle(AssetHandle handle) { _handles.push_back(std::move(handle)); }
    static void ReleaseAll()
    {
        for (const AssetHandle& handle : std::exchange(_handles, {})) Assets::Release(handle);
    }

private:
    static inline std::vector<AssetHandle> _handles;
};
}
