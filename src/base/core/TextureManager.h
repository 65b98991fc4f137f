#pragma once
#include "assets/Assets.h"
#include "core/Singleton.h"
#include "drawing/Picture.h"

namespace GameMain
{
// Keeps textures and pictures by address until they are released. A missing one is searched for only once.
class TextureManager : public Singleton<TextureManager>
{
public:
    Asset<Texture> GetOrCreateTexture(const std::string& path);
    Asset<Picture> GetOrCreateSprite(const std::string& path); // the whole texture
    void Release(const std::string& path);

private:
    struct Entry
    {
        Asset<Texture> texture; // null if there is none at the address, like `sprite`
        Asset<Picture> sprite;
        std::vector<AssetHandle> handles; // released with the entry
    };
    Entry& FindOrLoad(const std::string& path);
    std::unordered_map<std::string, Entry> _entries;
};
}
