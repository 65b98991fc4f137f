#include "core/TextureManager.h"

namespace GameMain
{
TextureManager::Entry& TextureManager::Find(const std::string& path)
{
    const auto [found, isNew] = _entries.try_emplace(path);
    Entry& entry = found->second;
    if (!isNew) return entry;
    const auto hold = [&](AssetHandle handle) { entry.handles.push_back(handle); };
    entry.texture = Assets::LoadNow<Texture>(path, hold);
    if (entry.texture) entry.sprite = Assets::LoadNow<Picture>(path, hold);
    return entry;
}

Asset<Texture> TextureManager::GetOrCreateTexture(const std::string& path) { return Find(path).texture; }
Asset<Picture> TextureManager::GetOrCreateSprite(const std::string& path) { return Find(path).sprite; }

void TextureManager::Release(const std::string& path)
{
    const auto found = _entries.find(path);
    if (found == _entries.end()) return;
    for (const AssetHandle& handle : found->second.handles)
        Assets::Release(handle);
    _entries.erase(found);
}
}
