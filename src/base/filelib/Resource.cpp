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

Resource* ResourceManager::FindResource(const std::string& fileName) const
{
    const auto known = _resources.find(fileName);
    return known == _resources.end() ? nullptr : known->second.get();
}

Resource* ResourceManager::InsertResource(const std::string& fileName, std::unique_ptr<Resource> resource)
{
    return _resources.try_emplace(fileName, std::move(resource)).first->second.get();
}

Resource* ResourceManager::GetTypeResource(const std::string& fileName, int32_t type)
{
    if (Resource* known = FindResource(fileName)) return known;
    const Factory* factory = nullptr;
    if (const auto found = _typeFactories.find(type); found != _typeFactories.end() && type != ByExtension)
        factory = &found->second;
    const size_t point = fileName.find_last_of("./");
    if (type == ByExtension && point != fileName.npos)
        if (const auto found = _factories.find(std::string_view(fileName).substr(point)); found != _factories.end())
            factory = &found->second;
    auto made = factory && *factory ? (*factory)(fileName) : nullptr;
    return made ? InsertResource(fileName, std::move(made)) : nullptr;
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
