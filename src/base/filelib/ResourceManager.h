#pragma once
#include "core/Singleton.h"
#include "filelib/Crc32.h"
#include "filelib/FileManager.h"
#include "filelib/Resource.h"
#include <functional>
#include <map>
#include <memory>
#include <set>

namespace VuriZaz
{
// Keeps one resource for each file name, created by the factory for the extension or for a type. Main thread.
class ResourceManager : public Singleton<ResourceManager>
{
public:
    using Factory = std::function<std::unique_ptr<Resource>(const std::string& fileName)>;
    static constexpr int32_t ByExtension = -1;

    // With the point: ".wav"
    void RegisterResourceFunction(std::string extension, Factory factory)
    {
        _factories[std::move(extension)] = std::move(factory);
    }
    // `type` is a result of Resource::StringToType().
    void RegisterResourceFunctionType(int32_t type, Factory factory) { _typeFactories[type] = std::move(factory); }

    // Return the resource of a file, which they create with the first call; null without a factory. They add no
    // reference, so nothing is read yet.
    Resource* GetTypeResource(const std::string& fileName, int32_t type);
    Resource* GetResource(const std::string& fileName) { return GetTypeResource(fileName, ByExtension); }
    template<class T> T* GetResource(const std::string& fileName) { return dynamic_cast<T*>(GetResource(fileName)); }
    Resource* FindResource(const std::string& fileName) const; // null if it wasn't created yet
    // If the file has a resource already, returns that one.
    Resource* InsertResource(const std::string& fileName, std::unique_ptr<Resource> resource);

    void LoadStaticCache(const std::string& fileName); // reads it now and keeps it in memory
    void DestroyCacheMap() { _pinned.clear(); }        // releases these again
    void DestroyResourceMap();                         // drops all data; it's read again with the next first reference
    void Destroy() { DestroyResourceMap(); }

    // Marks a resource. The next call of one of the two functions below drops its data.
    void ReserveDeletingResource(Resource& resource) { _deleting.insert(&resource); }
    void DestroyDeletingResourceMap();
    void DestroyDeletingList(); // also: from now on, all data is dropped with the last reference

    static int32_t GetFileCrc(std::string_view fileName) { return Crc32::GetHash(fileName); } // of the name only
    static bool IsFileExists(const std::string& fileName) { return FileManager::IsExists(fileName); }

private:
    const Factory* FindFactoryByExtension(std::string_view fileName) const;

    std::map<std::string, Factory, std::less<>> _factories;
    std::map<int32_t, Factory> _typeFactories;
    std::map<std::string, std::unique_ptr<Resource>> _resources; // by name: checksums of names collide
    std::map<std::string, ResourceRef<Resource>> _pinned;
    std::set<Resource*> _deleting;
};
}
