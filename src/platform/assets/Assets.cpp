#include "assets/Assets.h"
#include "assets/AssetCatalogue.h"
#include "assets/AssetKinds.h"
#include "log/Log.h"
#include "machine/Folders.h"
#include "runtime/Frame.h"
#include "runtime/Pool.h"
#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <map>

namespace Platform
{
namespace
{
struct LoadedAsset
{
    const AssetType* type;
    std::weak_ptr<void> asset;
    // The cache's own reference to the asset, null once released. An AssetHandle points to this pointer, not to the
    // asset, and so notices when it is released.
    std::shared_ptr<std::shared_ptr<void>> cacheReference;
};

struct TextHash
{
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

// By address; one asset for each type that it was loaded as. Never freed, because scenes may still need it at exit.
auto& cache = *new std::unordered_map<std::string, std::vector<LoadedAsset>, TextHash, std::equal_to<>>;
std::map<std::string_view, const AssetType*> typesByKind;           // learned from the first load of each kind
std::vector<std::pair<std::string, const AssetType*>> loadingStack; // the innermost last: assets may load others

// Refuses assets that need each other in a circle.
struct LoadingGuard
{
    LoadingGuard(const std::string& address, const AssetType& type)
    {
        if (std::ranges::find(loadingStack, std::pair(address, &type)) != loadingStack.end())
            throw std::runtime_error("it needs itself");
        loadingStack.emplace_back(address, &type);
    }
    ~LoadingGuard() { loadingStack.pop_back(); }
};

LoadedAsset* FindCached(std::string_view address, const AssetType& type)
{
    const auto found = cache.find(address);
    if (found == cache.end()) return nullptr;
    const auto loaded = std::ranges::find(found->second, &type, &LoadedAsset::type);
    return loaded == found->second.end() ? nullptr : &*loaded;
}

// Returns the asset if it is still in memory, and from then on keeps it there.
std::shared_ptr<void> TakeCached(std::string_view address, const AssetType& type)
{
    LoadedAsset* loaded = FindCached(address, type);
    auto asset = loaded ? loaded->asset.lock() : nullptr;
    if (asset && !loaded->cacheReference) loaded->cacheReference = std::make_shared<std::shared_ptr<void>>(asset);
    return asset;
}

// Completes what the type's `read` or `makeFromOthers` has returned, and adds it to the cache.
std::shared_ptr<void> FinishLoading(const AssetEntry& entry, const AssetType& type, std::shared_ptr<void> asset)
{
    if (type.makeFromParsed) asset = type.makeFromParsed(asset);
    if (!asset) throw std::runtime_error("its reader made nothing");
    LoadedAsset* loaded = FindCached(entry.address, type);
    if (!loaded) loaded = &cache[std::string(entry.address)].emplace_back(LoadedAsset{&type, {}, {}});
    loaded->asset = asset;
    loaded->cacheReference = std::make_shared<std::shared_ptr<void>>(asset);
    return asset;
}

// Returns the digests of an asset and all that it needs, as one text.
std::string DigestWithDependencies(const Manifest& manifest, std::string_view address)
{
    std::string digests;
    if (const AssetEntry* root = manifest.Find(address))
        for (const AssetEntry* entry : manifest.WithDependencies(*root))
            digests += entry->digest;
    return digests;
}
}

bool Assets::Init(const std::string& folder) { return Init(AssetFolder(folder)); }

bool Assets::Init(std::unique_ptr<AssetSource> source)
{
    const AssetCatalogue* catalogue = AssetCatalogue::Open(std::move(source));
    if (!catalogue) return false;
    cache.clear();
    catalogue->Use();
    return true;
}

std::string Assets::FolderBesideProgram() { return Folders::Game() + "/assets"; }

bool Assets::Exists(std::string_view address) { return AssetCatalogue::Current().List().Find(address) != nullptr; }

std::string_view Assets::KindOf(std::string_view address)
{
    const AssetEntry* entry = AssetCatalogue::Current().List().Find(address);
    return entry ? std::string_view(entry->kind) : std::string_view();
}

static bool IsOptionalKind(std::string_view kind)
{
    constexpr std::string_view Kinds[] = {"font", "image", "model", "sound"};
    return std::ranges::find(Kinds, kind) != std::end(Kinds);
}

bool Detail::IsOptional(std::string_view address) { return IsOptionalKind(Assets::KindOf(address)); }

std::string Assets::FindDamaged()
{
    const AssetCatalogue& catalogue = AssetCatalogue::Current();
    for (const AssetEntry& entry : catalogue.List().All())
        try
        {
            if (!IsOptionalKind(entry.kind)) (void)catalogue.Read(entry); // throws if it is damaged
        }
        catch (const std::exception& failure)
        {
            return failure.what();
        }
    return {};
}

void LearnAssetKind(const AssetType& type)
{
    if (type.read) typesByKind.try_emplace(type.kind, &type);
}

std::shared_ptr<void> Detail::LoadNow(std::string_view address, const AssetType& type)
{
    const AssetCatalogue& catalogue = AssetCatalogue::Current();
    const AssetEntry* entry = catalogue.List().Find(address);
    if (!entry) return {};
    if (auto asset = TakeCached(address, type)) return asset;
    try
    {
        if (!type.kind.empty() && type.kind != entry->kind)
            throw std::runtime_error(fmt::format("it is no {} but of kind {}", type.name(), entry->kind));
        LearnAssetKind(type);
        const std::string key(address);
        const LoadingGuard guard(key, type);
        return FinishLoading(*entry, type, type.read ? type.read(catalogue.Read(*entry)) : type.makeFromOthers(key));
    }
    catch (const std::exception& failure)
    {
        // Maybe the assets were rebuilt while the program runs.
        if (const AssetCatalogue* rebuilt = catalogue.Reopen())
        {
            Assets::Use(*rebuilt);
            return LoadNow(address, type);
        }
        Log::Write(LogLevel::Error, fmt::format("Load {} - {}", address, failure.what()), "Assets");
        cache.try_emplace(std::string(address)); // so that Changed reports when it has been repaired
        return {};
    }
}

namespace
{
// An asset that a pool thread reads.
struct PendingRead
{
    const AssetEntry* entry;
    const AssetType* type;
    Task<std::shared_ptr<void>> result;
};

// Starts to read the asset, as `requestedType`, and all that it needs, except what is loaded already.
std::vector<PendingRead> StartReading(const AssetCatalogue& catalogue, std::string_view address,
                                      const AssetType* requestedType)
{
    std::vector<PendingRead> reads;
    const AssetEntry* root = catalogue.List().Find(address);
    if (!root) return reads;
    for (const AssetEntry* entry : catalogue.List().WithDependencies(*root)) // dependencies first
    {
        const auto known = typesByKind.find(entry->kind);
        const AssetType* type = known == typesByKind.end() ? nullptr : known->second;
        if (entry == root && requestedType->read) type = requestedType;
        if (!type || !type->read || TakeCached(entry->address, *type)) continue;
        auto result = Pool::Run([&catalogue, entry, type] { return type->read(catalogue.Read(*entry)); });
        reads.push_back({entry, type, std::move(result)});
    }
    return reads;
}
}

// Reads the asset and all that it needs on pool threads. Then it finishes them on the main thread, for a few
// milliseconds a frame. Failures are left to LoadNow, which logs the reason.
Task<> Assets::Prepare(std::string address, const AssetType* type)
{
    constexpr double MaxTimePerFrame = 0.004; // seconds
    const AssetCatalogue& catalogue = AssetCatalogue::Current();
    const std::vector<PendingRead> reads = StartReading(catalogue, address, type);
    co_await Yield{};
    double start = Clock::RealTime();
    for (const PendingRead& read : reads)
    {
        try
        {
            auto asset = co_await read.result;
            const bool isOutdated = &catalogue != &AssetCatalogue::Current();
            if (!TakeCached(read.entry->address, *read.type) && !isOutdated)
                FinishLoading(*read.entry, *read.type, std::move(asset));
        }
        catch (const std::exception&)
        {
        }
        if (Clock::RealTime() - start < MaxTimePerFrame) continue;
        co_await Yield{};
        start = Clock::RealTime();
    }
}

// ---- the cache's own references

// Releases the cache's references that pass the test. Returns false if there was none.
template<class Test> static bool ReleaseReferences(Test test)
{
    std::vector<std::shared_ptr<std::shared_ptr<void>>> released; // freed last: destructors may use the cache
    for (auto& [address, assets] : cache)
    {
        for (LoadedAsset& loaded : assets)
            if (loaded.cacheReference && test(loaded)) released.push_back(std::move(loaded.cacheReference));
        std::erase_if(assets, [](const LoadedAsset& loaded) { return loaded.asset.expired(); });
    }
    return !released.empty();
}

AssetHandle Assets::HandleOf(std::string_view address, const AssetType& type)
{
    AssetHandle handle;
    if (const LoadedAsset* loaded = FindCached(address, type)) handle._cacheReference = loaded->cacheReference;
    return handle;
}

void Assets::Release(AssetHandle handle)
{
    const auto reference = handle._cacheReference.lock();
    ReleaseReferences([&](const LoadedAsset& loaded) { return loaded.cacheReference == reference; });
}

void Assets::ReleaseAll()
{
    ReleaseReferences([](const LoadedAsset&) { return true; });
}

void Assets::UnloadUnused()
{
    const auto isUnused = [](const LoadedAsset& loaded) { return loaded.cacheReference->use_count() == 1; };
    while (ReleaseReferences(isUnused))
    {
        // Repeated, because an unloaded asset may have held others.
    }
}

// ---- changes while the program runs

void Assets::Refresh()
{
    if (const AssetCatalogue* catalogue = AssetCatalogue::Current().Reopen()) Use(*catalogue);
}

void Assets::Use(const AssetCatalogue& next)
{
    const Manifest &before = AssetCatalogue::Current().List(), &after = next.List();
    std::vector<std::string> changed;
    for (const auto& [address, assets] : cache)
        if (DigestWithDependencies(before, address) != DigestWithDependencies(after, address))
            changed.push_back(address);
    for (const std::string& address : changed)
        cache.erase(address);
    next.Use();
    for (const std::string& address : changed)
        Changed.RaiseGuarded("Changed", address);
}

void Assets::Watch()
{
    Frame::AddToStep(FrameStep::Input, [] {
        constexpr double Interval = 0.25; // seconds
        static double nextRefresh = 0;
        if (Clock::RealTime() < nextRefresh) return;
        nextRefresh = Clock::RealTime() + Interval;
        Refresh();
    });
}
}
