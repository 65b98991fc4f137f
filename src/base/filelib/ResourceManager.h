#pragma once
#include "core/Singleton.h"
#include "filelib/Resource.h"
#include <functional>
#include <map>
#include <memory>

namespace VuriZaz
{
// One resource for each file name, made by the factory for the name's extension. Main thread.
class ResourceManager : public Singleton<ResourceManager>
{
public:
    using Factory = std::function<std::unique_ptr<Resource>(const std::string& fileName)>;

    void RegisterResourceFunction(std::string extension, Factory factory) { _factories[std::move(extension)] = std::move(factory); } // ".wav"

    // None without a factory. Takes no reference, so nothing is read yet.
    Resource* GetResource(const std::string& fileName);
    template<class T> T* GetResource(const std::string& fileName) { return dynamic_cast<T*>(GetResource(fileName)); }

    void LoadStaticCache(const std::string& fileName); // reads it now and keeps it in memory
    void DestroyCacheMap() { _pinned.clear(); }        // lets go what is kept
    void DestroyResourceMap();                         // drops all data; the next first reference reads it again

private:
    std::map<std::string, Factory, std::less<>> _factories;
    std::map<std::string, std::unique_ptr<Resource>> _resources; // by name: checksums of names collide
    std::map<std::string, ResourceRef<Resource>> _pinned;
};
}
