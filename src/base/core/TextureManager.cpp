#include "core/TextureManager.h"

namespace GameMain
{
TextureManager::Entry& TextureManager::FindOrLoad(const std::string& path)
{
    const auto [position, isNew] = _entries.try_emplace(path);
    Entry& entry = position->second;
    if (!isNew) return entry;
    const auto keepHandle = [&](AssetHandle handle) { entry.handles.push_back(handle); };
    entry.texture = Assets::LoadNow<Texture>(path, keepHandle);
    if (entry.texture) entry.sprite = Assets::LoadNow<Picture>(path, keepHandle);
    return entry;
}

Asset<Texture> TextureManager::GetOrCreateTexture(const std::string& path) { return FindOrLoad(path).texture; }
Asset<Picture> TextureManager::GetOrCreateSprite(const std::string& path) { return FindOrLoad(path).sprite; }

void TextureManager::Release(const std::string& path)
{
    const auto found = _entries.find(path);
    if (found == _entries.end()) return;
    for (const AssetHandle& handle : found->second.handles)
        Assets::Release(handle);
    _entries.erase(found);
}
}
