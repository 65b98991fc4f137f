#pragma once
#include "assets/Asset.h"
#include "assets/AssetSource.h"
#include "runtime/Task.h"

namespace Platform
{
class Edition;

// They tell templates from other kinds by the end of an address.
inline constexpr std::string_view TemplateExtension = ".xml", SceneExtension = ".scene", MaterialExtension = ".material";

// The catalogue's hold on a loaded asset. Releasing it frees nothing that somebody else still holds.
class AssetHandle
{
public:
    bool Valid() const { return !_hold.expired(); } // until released

private:
    friend class Assets;
    std::weak_ptr<std::shared_ptr<void>> _hold;
};

// All assets by address. An address is an exact, case-sensitive key that is looked up in the manifest and never joined to
// a path, so names from a server need no check. What was loaded stays in memory until it is released and nobody holds it.
class Assets
{
public:
    static bool Init(const std::string& folder = FolderBesideProgram()); // false when its manifest is broken
    static bool Init(std::unique_ptr<AssetSource> source);
    static std::string FolderBesideProgram(); // with what came with the program

    static bool Exists(std::string_view address);             // any thread, silent
    static std::string_view KindOf(std::string_view address); // as the manifest calls it; empty for what doesn't exist

    // The first damaged file without which screens would stay empty, and what is wrong with it; empty: none. Those that can
    // be done without (fonts, pictures, models and sounds) may fail one by one: each is a line in the log, and a gap.
    static std::string FindDamaged();

    // None when unknown (silent), broken or of another kind (one line).
    template<class T> static Asset<T> LoadNow(std::string_view address)
    { return Asset<T>(std::static_pointer_cast<T>(Detail::LoadNow(address, AssetTypeOf<T>))); }
    template<class T, class F> static Asset<T> LoadNow(std::string_view address, F onHandle) // called on success only
    {
        auto asset = LoadNow<T>(address);
        if (asset) onHandle(HandleOf(address, AssetTypeOf<T>));
        return asset;
    }

    // The same without a pause: files are read on other threads. Ends beside the main queue of the next frame at the earliest.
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

    // They end the catalogue's holds only: an asset lives on while anyone holds it.
    static void Release(AssetHandle handle);
    static void ReleaseAll();
    static void UnloadUnused(); // what nobody else holds

    // For work on a running program: `assetc --watch` makes what has changed, and four times a second we look for it.
    // Changed tells the address of each loaded asset that is another one now, also because of what it is made with.
    static void Watch();
    static void Refresh(); // looks at once
    static inline Signal<void(const std::string& address)> Changed;

private:
    friend class AssetUpdates;
    friend std::shared_ptr<void> Detail::LoadNow(std::string_view, const AssetType&);
    static Task<> Prepare(std::string address, const AssetType* wanted);
    static AssetHandle HandleOf(std::string_view address, const AssetType& type);
    static void Use(const Edition& fresh);
};
}
