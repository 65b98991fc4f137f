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
struct Loaded
{
    const AssetType* type;
    std::weak_ptr<void> asset;
    std::shared_ptr<std::shared_ptr<void>> hold; // the cache's own reference, null once released
};

struct TextHash
{
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

// Not freed at exit, when scenes are gone.
auto& loaded = *new std::unordered_map<std::string, std::vector<Loaded>, TextHash, std::equal_to<>>;
std::map<std::string_view, const AssetType*> kinds;            // their readers, learned from the first load
std::vector<std::pair<std::string, const AssetType*>> loading; // the innermost last

// Refuses assets that need each other in a circle.
struct Loading
{
    Loading(const std::string& address, const AssetType& type)
    {
        if (std::ranges::find(loading, std::pair(address, &type)) != loading.end())
            throw std::runtime_error("it needs itself");
        loading.emplace_back(address, &type);
    }
    ~Loading() { loading.pop_back(); }
};

void Complain(std::string_view address, std::string_view what)
{
    Log::Write(LogLevel::Error, fmt::format("Load {} - {}", address, what), "Assets");
}

Loaded* FindLoaded(std::string_view address, const AssetType& type)
{
    const auto found = loaded.find(address);
    if (found == loaded.end()) return nullptr;
    for (Loaded& one : found->second)
        if (one.type == &type) return &one;
    return nullptr;
}

std::shared_ptr<void> Held(std::string_view address, const AssetType& type)
{
    Loaded* one = FindLoaded(address, type);
    auto asset = one ? one->asset.lock() : nullptr;
    if (asset && !one->hold) one->hold = std::make_shared<std::shared_ptr<void>>(asset);
    return asset;
}

std::shared_ptr<void> Keep(const AssetEntry& entry, const AssetType& type, std::shared_ptr<void> asset)
{
    if (type.makeFromRead) asset = type.makeFromRead(asset);
    if (!asset) throw std::runtime_error("its reader made nothing");
    Loaded* one = FindLoaded(entry.address, type);
    if (!one) one = &loaded[std::string(entry.address)].emplace_back(Loaded{&type, {}, {}});
    one->asset = asset;
    one->hold = std::make_shared<std::shared_ptr<void>>(asset);
    return asset;
}

// Returns the digests of an asset and all that it needs, as one text.
std::string DigestOfAll(const Manifest& all, std::string_view address)
{
    std::string digests;
    if (const AssetEntry* entry = all.Find(address))
        for (const AssetEntry* one : all.WithDependencies(*entry))
            digests += one->digest;
    return digests;
}
}

bool Assets::Init(const std::string& folder) { return Init(AssetFolder(folder)); }

bool Assets::Init(std::unique_ptr<AssetSource> source)
{
    const AssetCatalogue* catalogue = AssetCatalogue::Open(std::move(source));
    if (!catalogue) return false;
    loaded.clear();
    catalogue->Use();
    return true;
}

std::string Assets::FolderBesideProgram() { return Folders::Game() + "/assets"; }

bool Assets::Exists(std::string_view address) { return AssetCatalogue::Now().List().Find(address) != nullptr; }

std::string_view Assets::KindOf(std::string_view address)
{
    const AssetEntry* entry = AssetCatalogue::Now().List().Find(address);
    return entry ? std::string_view(entry->kind) : std::string_view();
}

static bool IsExtra(const AssetEntry& entry)
{
    constexpr std::string_view Kinds[] = {"font", "image", "model", "sound"};
    return std::ranges::find(Kinds, entry.kind) != std::end(Kinds);
}

bool Detail::CanBeDoneWithout(std::string_view address)
{
    const AssetEntry* entry = AssetCatalogue::Now().List().Find(address);
    return entry && IsExtra(*entry);
}

std::string Assets::FindDamaged()
{
    const AssetCatalogue& catalogue = AssetCatalogue::Now();
    for (const AssetEntry& entry : catalogue.List().All())
        try
        {
            if (!IsExtra(entry)) (void)catalogue.Read(entry);
        }
        catch (const std::exception& failure)
        {
            return failure.what();
        }
    return {};
}

void LearnAssetKind(const AssetType& type)
{
    if (type.read) kinds.try_emplace(type.kind, &type);
}

std::shared_ptr<void> Detail::LoadNow(std::string_view address, const AssetType& type)
{
    const AssetCatalogue& catalogue = AssetCatalogue::Now();
    const AssetEntry* entry = catalogue.List().Find(address);
    if (!entry) return {};
    if (auto asset = Held(address, type)) return asset;
    try
    {
        if (!type.kind.empty() && type.kind != entry->kind)
            throw std::runtime_error(fmt::format("it is no {} but of kind {}", type.name(), entry->kind));
        LearnAssetKind(type);
        const std::string key(address);
        const Loading now(key, type);
        return Keep(*entry, type, type.read ? type.read(catalogue.Read(*entry)) : type.makeFromOthers(key));
    }
    catch (const std::exception& failure)
    {
        // Assets were rebuilt while the program runs.
        if (const AssetCatalogue* fresh = catalogue.Changed())
        {
            Assets::Use(*fresh);
            return LoadNow(address, type);
        }
        Complain(address, failure.what());
        loaded.try_emplace(std::string(address)); // so that Changed reports when it has been repaired
        return {};
    }
}

// Reads the asset and all that it needs on pool threads, but for what is loaded already. Then it finishes them on the
// main thread, dependencies first, for a few milliseconds a frame. Failures are left to LoadNow, which logs the reason.
Task<> Assets::Prepare(std::string address, const AssetType* wanted)
{
    constexpr double Longest = 0.004; // seconds of a frame
    struct Reading
    {
        const AssetEntry* entry;
        const AssetType* type;
        Task<std::shared_ptr<void>> read;
    };
    const AssetCatalogue& catalogue = AssetCatalogue::Now();
    std::vector<Reading> all;
    if (const AssetEntry* root = catalogue.List().Find(address))
        for (const AssetEntry* entry : catalogue.List().WithDependencies(*root))
        {
            const auto kind = kinds.find(entry->kind);
            const AssetType* type = entry == root && wanted->read ? wanted
                                    : kind == kinds.end()         ? nullptr
                                                                  : kind->second;
            if (type && type->read && !Held(entry->address, *type))
                all.push_back(
                    {entry, type, Pool::Run([&catalogue, entry, type] { return type->read(catalogue.Read(*entry)); })});
        }
    co_await Yield{};
    double start = Clock::RealTime();
    for (const Reading& one : all)
    {
        try
        {
            auto asset = co_await one.read;
            if (!Held(one.entry->address, *one.type) && &catalogue == &AssetCatalogue::Now())
                Keep(*one.entry, *one.type, std::move(asset));
        }
        catch (const std::exception&)
        {
        }
        if (Clock::RealTime() - start < Longest) continue;
        co_await Yield{};
        start = Clock::RealTime();
    }
}

// ---- the cache's own references

// Releases the cache's references that pass the test. Returns whether there was one.
template<class Test> static bool DropHolds(Test test)
{
    std::vector<std::shared_ptr<std::shared_ptr<void>>> dropped; // freed last, because destructors may ask for assets
    for (auto& [address, types] : loaded)
    {
        for (Loaded& one : types)
            if (one.hold && test(one)) dropped.push_back(std::move(one.hold));
        std::erase_if(types, [](const Loaded& one) { return one.asset.expired(); });
    }
    return !dropped.empty();
}

AssetHandle Assets::HandleOf(std::string_view address, const AssetType& type)
{
    AssetHandle handle;
    if (const Loaded* one = FindLoaded(address, type)) handle._hold = one->hold;
    return handle;
}

void Assets::Release(AssetHandle handle)
{
    const auto hold = handle._hold.lock();
    DropHolds([&](const Loaded& one) { return one.hold == hold; });
}

void Assets::ReleaseAll()
{
    DropHolds([](const Loaded&) { return true; });
}

void Assets::UnloadUnused()
{
    while (DropHolds([](const Loaded& one) { return one.hold && one.hold->use_count() == 1; }))
        ; // repeated, because assets may hold others
}

// ---- changes while the program runs

void Assets::Refresh()
{
    if (const AssetCatalogue* catalogue = AssetCatalogue::Now().Changed()) Use(*catalogue);
}

void Assets::Use(const AssetCatalogue& fresh)
{
    const AssetCatalogue& before = AssetCatalogue::Now();
    std::vector<std::string> changed;
    for (const auto& [address, types] : loaded)
        if (DigestOfAll(before.List(), address) != DigestOfAll(fresh.List(), address)) changed.push_back(address);
    for (const std::string& address : changed)
        loaded.erase(address);
    fresh.Use();
    for (const std::string& address : changed)
        Changed.RaiseGuarded("Changed", address);
}

void Assets::Watch()
{
    Frame::AddToStep(FrameStep::Input, [] {
        static double next = 0;
        if (Clock::RealTime() < next) return;
        next = Clock::RealTime() + 0.25;
        Refresh();
    });
}
}
