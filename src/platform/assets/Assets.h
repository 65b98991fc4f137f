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

// The cache's own reference to a loaded asset. Releasing it doesn't free an asset that somebody else still holds.
class AssetHandle
{
public:
    bool Valid() const { return !_hold.expired(); } // until released

private:
    friend class Assets;
    std::weak_ptr<std::shared_ptr<void>> _hold;
};

// All assets by address. An address is an exact, case-sensitive key that is looked up in the manifest and never joined
// to a path, so names from a server need no check. A loaded asset stays in memory until it is released and nobody holds
// it.
class Assets
{
public:
    static bool Init(const std::string& folder = FolderBesideProgram()); // false if its manifest is broken
    static bool Init(std::unique_ptr<AssetSource> source);
    static std::string FolderBesideProgram(); // with the assets that came with the program

    static bool Exists(std::string_view address);             // any thread; logs nothing
    static std::string_view KindOf(std::string_view address); // as in the manifest; empty if it doesn't exist

    // Looks for a damaged file without which screens would stay empty. Returns what is wrong with the first one, or an
    // empty text. Fonts, pictures, models and sounds aren't checked: if one is damaged, that costs a line in the log
    // and a gap on the screen.
    static std::string FindDamaged();

    // Returns null if it is unknown (logs nothing), broken or of another kind (logs one line).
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

    // The same without holding up a frame: files are read on other threads. Ends in the main queue of the next frame at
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

    // These release only the cache's own references: an asset lives on while anyone holds it.
    static void Release(AssetHandle handle);
    static void ReleaseAll();
    static void UnloadUnused(); // assets that only the cache holds

    // For work on a running program: `assetc --watch` compiles changed files, and four times a second the program looks
    // for them. Changed reports the address of each loaded asset that has changed, also because of an asset that it
    // needs.
    static void Watch();
    static void Refresh(); // looks at once
    static inline Signal<void(const std::string& address)> Changed;

private:
    friend class AssetUpdates;
    friend std::shared_ptr<void> Detail::LoadNow(std::string_view, const AssetType&);
    static Task<> Prepare(std::string address, const AssetType* wanted);
    static AssetHandle HandleOf(std::string_view address, const AssetType& type);
    static void Use(const AssetCatalogue& fresh);
};
}
