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
// One resource for each file name, made by the factory for the name's extension or for a type. Main thread.
class ResourceManager : public Singleton<ResourceManager>
{
public:
    using Factory = std::function<std::unique_ptr<Resource>(const std::string& fileName)>;
    static constexpr int32_t ByExtension = -1;

    void RegisterResourceFunction(std::string extension, Factory factory) { _factories[std::move(extension)] = std::move(factory); } // ".wav"
    void RegisterResourceFunctionType(int32_t type, Factory factory) { _typeFactories[type] = std::move(factory); }                  // Resource::StringToType

    // None without a factory. They take no reference, so nothing is read yet.
    Resource* GetTypeResource(const std::string& fileName, int32_t type);
    Resource* GetResource(const std::string& fileName) { return GetTypeResource(fileName, ByExtension); }
    template<class T> T* GetResource(const std::string& fileName) { return dynamic_cast<T*>(GetResource(fileName)); }
    Resource* FindResource(const std::string& fileName) const;                                 // none that isn't there yet
    Resource* InsertResource(const std::string& fileName, std::unique_ptr<Resource> resource); // answers the one that was there before, if any

    void LoadStaticCache(const std::string& fileName); // reads it now and keeps it in memory
    void DestroyCacheMap() { _pinned.clear(); }        // lets go what is kept
    void DestroyResourceMap();                         // drops all data; the next first reference reads it again
    void Destroy() { DestroyResourceMap(); }

    void ReserveDeletingResource(Resource& resource) { _deleting.insert(&resource); } // its data goes with the next of these two:
    void DestroyDeletingResourceMap();
    void DestroyDeletingList(); // and from now on all data goes with its last reference

    static int32_t GetFileCrc(std::string_view fileName) { return Crc32::GetHash(fileName); }
    static bool IsFileExists(const std::string& fileName) { return FileManager::IsExists(fileName); }

private:
    std::map<std::string, Factory, std::less<>> _factories;
    std::map<int32_t, Factory> _typeFactories;
    std::map<std::string, std::unique_ptr<Resource>> _resources; // by name: checksums of names collide
    std::map<std::string, ResourceRef<Resource>> _pinned;
    std::set<Resource*> _deleting;
};
}
