#include "filelib/Resource.h"
#include "filelib/ResourceManager.h"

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
    if (_state == EState::STATE_EMPTY)
        _state = OnLoad(FileManager::Get(_fileName)) ? EState::STATE_EXISTS : EState::STATE_ERROR;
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

// Returns null if the key is missing.
static auto FindByKey(const auto& map, const auto& key)
{
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

Resource* ResourceManager::FindResource(const std::string& fileName) const
{
    const auto* resource = FindByKey(_resources, fileName);
    return resource ? resource->get() : nullptr;
}

Resource* ResourceManager::InsertResource(const std::string& fileName, std::unique_ptr<Resource> resource)
{
    return _resources.try_emplace(fileName, std::move(resource)).first->second.get();
}

Resource* ResourceManager::GetTypeResource(const std::string& fileName, int32_t type)
{
    if (Resource* known = FindResource(fileName)) return known;
    const Factory* factory = type == ByExtension ? FindFactoryByExtension(fileName) : FindByKey(_typeFactories, type);
    auto created = factory && *factory ? (*factory)(fileName) : nullptr;
    return created ? InsertResource(fileName, std::move(created)) : nullptr;
}

const ResourceManager::Factory* ResourceManager::FindFactoryByExtension(std::string_view fileName) const
{
    const size_t point = fileName.find_last_of("./"); // a point in a folder's name doesn't count
    return point == fileName.npos ? nullptr : FindByKey(_factories, fileName.substr(point));
}

void ResourceManager::LoadStaticCache(const std::string& fileName)
{
    if (Resource* resource = GetResource(fileName)) _pinned.try_emplace(fileName, resource);
}

void ResourceManager::DestroyResourceMap()
{
    DestroyCacheMap(); // first: a pinned resource would keep its reference and never be read again
    for (const auto& [name, resource] : _resources)
        resource->Clear();
}

void ResourceManager::DestroyDeletingResourceMap()
{
    DestroyCacheMap();
    for (Resource* resource : std::exchange(_deleting, {}))
        resource->Clear();
}

void ResourceManager::DestroyDeletingList()
{
    Resource::DeleteImmediately = true;
    DestroyDeletingResourceMap();
}
}
