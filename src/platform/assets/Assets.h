#pragma once
#include "assets/Asset.h"
#include "assets/AssetSource.h"
#include "runtime/Task.h"

namespace Platform
{
class AssetCatalogue;

// Extensions of addresses, which distinguish templates, scenes and materials from other kinds.
inline constexpr std::string_view TemplateExtension = ".xml", SceneExtension = ".scene",
                                  MaterialExtension = ".material";

// The cache's own reference to a loaded asset. Releasing it doesn't free an asset that has other references.
class AssetHandle
{
public:
    bool Valid() const { return !_cacheReference.expired(); } // until released

private:
    friend class Assets;
    std::weak_ptr<std::shared_ptr<void>> _cacheReference;
};

// All assets by address. An address is an exact, case-sensitive key that is looked up in the manifest and never joined
// to a path, so names from a server need no check. A loaded asset stays in memory until the cache has released it and
// no other references are left.
class Assets
{
public:
    static bool Init(const std::string& folder = FolderBesideProgram()); // false if its manifest is broken
    static bool Init(std::unique_ptr<AssetSource> source);
    static std::string FolderBesideProgram(); // with the assets that came with the program

    static bool Exists(std::string_view address);             // any thread; logs nothing
    static std::string_view KindOf(std::string_view address); // as in the manifest; empty if it doesn't exist

    // Looks for a damaged file without which screens would stay empty. Returns what is wrong with the first one, or an
    // empty text. Fonts, pictures, models and sounds aren't checked: a damaged one only leaves a gap on the screen.
    static std::string FindDamaged();

    // Loads the asset before it returns. Returns null if it is unknown (logs nothing), broken or of another kind (logs
    // one line).
    template<class T> static Asset<T> LoadNow(std::string_view address)
    {
        return Asset<T>(std::static_pointer_cast<T>(Detail::LoadNow(address, AssetTypeOf<T>)));
    }
    // `onHandle` is called on success only.
    template<class T, class F> static Asset<T> LoadNow(std::string_view address, F onHandle)
    {
        auto asset = LoadNow<T>(address);
        if (asset) onHandle(HandleOf(address, AssetTypeOf<T>));
        return asset;
    }

    // The same without delaying a frame: files are read on other threads. Ends in the main queue of the next frame at
    // the earliest.
    template<class T> static Task<Asset<T>> Load(std::string address)
    {
        co_await Prepare(address, &AssetTypeOf<T>);
        co_return LoadNow<T>(address);
    }
    template<class T, Owner O, class F> static Task<Asset<T>> Load(std::string address, const O& owner, F onHandle)
    {
        auto task = Load<T>(address);
        task.OnEnd(owner, [address, onHandle](const Task<Asset<T>>& ended) {
            if (ended.Status() == TaskStatus::Done && ended.Result()) onHandle(HandleOf(address, AssetTypeOf<T>));
        });
        return task;
    }

    // These release only the cache's own references: an asset stays in memory while it has others.
    static void Release(AssetHandle handle);
    static void ReleaseAll();
    static void UnloadUnused(); // releases assets that have no other references

    // For work on the assets while the program runs: `assetc --watch` compiles changed files, and from Watch() on the
    // program looks for them four times a second. Changed reports the address of each loaded asset that has changed,
    // also because of an asset that it needs.
    static void Watch();
    static void Refresh(); // looks for changes now
    static inline Signal<void(const std::string& address)> Changed;

private:
    friend class AssetUpdates;
    friend std::shared_ptr<void> Detail::LoadNow(std::string_view, const AssetType&);
    static Task<> Prepare(std::string address, const AssetType* type);
    static AssetHandle HandleOf(std::string_view address, const AssetType& type);
    static void Use(const AssetCatalogue& next);
};
}
