#pragma once
#include "assets/Assets.h"
#include "core/Namespaces.h"
#include "runtime/Signal.h"

namespace GameMain
{
// Holds the assets that maps, actors and effects have loaded, and releases them all when the player leaves the world.
class AssetManager
{
public:
    template<class T> static Asset<T> LoadAssetSync(std::string_view address)
    {
        return Assets::LoadNow<T>(address, &RegisterHandle);
    }
    static void RegisterHandle(AssetHandle handle) { _handles.push_back(std::move(handle)); }
    static void ReleaseAll()
    {
        for (const AssetHandle& handle : std::exchange(_handles, {}))
            Assets::Release(handle);
        Released();
    }
    static inline Signal<void()> Released; // raised by ReleaseAll(), for owners of objects made from these assets

private:
    static inline std::vector<AssetHandle> _handles;
};
}
