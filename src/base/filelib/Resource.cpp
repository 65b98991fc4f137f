#include "filelib/Resource.h"
#include "filelib/ResourceManager.h"
#include "machine/Files.h"

namespace VuriZaz
{
void ReferenceObject::AddReference()
{
    if (_refCount == 0) OnConstruct();
    _refCount++;
}

void ReferenceObject::Dispose()
{
    if (_refCount >= 2)
    {
        _refCount--;
        return;
    }
    _refCount = 0;
    OnSelfDestruct();
}

void Resource::Load()
{
    if (_state == EState::STATE_EMPTY) _state = OnLoad(Files::Read(_fileName)) ? EState::STATE_EXISTS : EState::STATE_ERROR;
}

void Resource::Reload()
{
    Clear();
    Load();
}

void Resource::Clear()
{
    OnClear();
    _state = EState::STATE_EMPTY;
}

void Resource::OnSelfDestruct()
{
    if (DeleteImmediately) Clear();
}

Resource* ResourceManager::GetResource(const std::string& fileName)
{
    if (const auto known = _resources.find(fileName); known != _resources.end()) return known->second.get();
    const size_t point = fileName.find_last_of("./");
    const auto factory = point == fileName.npos ? _factories.end() : _factories.find(std::string_view(fileName).substr(point));
    if (factory == _factories.end()) return nullptr;
    auto made = factory->second(fileName);
    return made ? (_resources[fileName] = std::move(made)).get() : nullptr;
}

void ResourceManager::LoadStaticCache(const std::string& fileName)
{
    if (Resource* resource = GetResource(fileName)) _pinned.try_emplace(fileName, resource);
}

void ResourceManager::DestroyResourceMap()
{
    DestroyCacheMap(); // first: a pinned resource would keep its count and never be read again
    for (const auto& [name, resource] : _resources) resource->Clear();
}
}
