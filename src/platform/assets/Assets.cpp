#include "assets/Assets.h"
#include "assets/Manifest.h"
#include "log/Log.h"
#include "runtime/Frame.h"
#include "text/Crypto.h"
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
    std::shared_ptr<std::shared_ptr<void>> hold; // the catalogue's own, none once released
};

struct TextHash
{
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

std::shared_ptr<AssetSource> source;
std::vector<std::unique_ptr<const Manifest>> manifests; // old ones too: other threads may look into them
std::atomic<const Manifest*> manifest = nullptr;
std::unordered_map<std::string, std::vector<Loaded>, TextHash, std::equal_to<>> loaded; // few types to an address
std::map<std::string_view, const AssetType*> kinds;
std::vector<std::pair<std::string, const AssetType*>> loading; // the innermost last

// Refuses assets that need each other in a ring.
struct Loading
{
    Loading(const std::string& address, const AssetType& type)
    {
        if (std::ranges::find(loading, std::pair(address, &type)) != loading.end()) throw std::runtime_error("it needs itself");
        loading.emplace_back(address, &type);
    }
    ~Loading() { loading.pop_back(); }
};

void Complain(std::string_view address, std::string_view what) { Log::Write(LogLevel::Error, fmt::format("Load {} - {}", address, what), "Assets"); }

const AssetEntry* Find(std::string_view address)
{
    const Manifest* all = manifest.load(std::memory_order_acquire);
    return all ? all->Find(address) : nullptr;
}

// The bytes as the manifest promises them.
AssetFile ReadFile(AssetSource& from, const AssetEntry& entry)
{
    auto bytes = from.Read(std::string(entry.file));
    if (!bytes) throw std::runtime_error(fmt::format("file {} can't be read", entry.file));
    if (bytes->size() != entry.size) throw std::runtime_error(fmt::format("file {} has {} bytes, the manifest says {}", entry.file, bytes->size(), entry.size));
    if (Hex(Sha256(BytesOf(*bytes))) != entry.digest) throw std::runtime_error(fmt::format("the content of file {} is not that of the manifest", entry.file));
    return {std::string(entry.address), std::move(*bytes)};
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

std::unique_ptr<const Manifest> ReadManifest(AssetSource& from)
{
    try
    {
        auto text = from.Read(std::string(Manifest::FileName));
        if (!text) throw std::runtime_error(fmt::format("no {}", Manifest::FileName));
        return std::make_unique<Manifest>(std::move(*text));
    }
    catch (const std::exception& failure)
    {
        Log::Write(LogLevel::Error, fmt::format("Init - {}", failure.what()), "Assets");
        return {};
    }
}

void Use(std::unique_ptr<const Manifest> fresh)
{
    manifests.push_back(std::move(fresh));
    manifest.store(manifests.back().get(), std::memory_order_release);
}

// One text for the content of an asset and all that it needs.
std::string DigestOfAll(const Manifest& all, std::string_view address)
{
    std::string digests;
    if (const AssetEntry* entry = all.Find(address))
        for (const AssetEntry* one : all.WithDependencies(*entry)) digests += one->digest;
    return digests;
}
}

bool Assets::Init(const std::string& folder) { return Init(AssetFolder(folder)); }

bool Assets::Init(std::unique_ptr<AssetSource> from)
{
    auto fresh = ReadManifest(*from);
    if (!fresh) return false;
    loaded.clear();
    source = std::move(from);
    Use(std::move(fresh));
    return true;
}

std::string Assets::FolderBesideProgram() { return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "assets"; }

bool Assets::Exists(std::string_view address) { return Find(address) != nullptr; }

std::shared_ptr<void> Detail::LoadNow(std::string_view address, const AssetType& type)
{
    const AssetEntry* entry = Find(address);
    if (!entry) return {};
    if (auto asset = Held(address, type)) return asset;
    try
    {
        if (!type.kind.empty() && type.kind != entry->kind) throw std::runtime_error(fmt::format("it is no {} but of kind {}", type.name(), entry->kind));
        const std::string key(address);
        const Loading now(key, type);
        return Keep(*entry, type, type.read ? type.read(ReadFile(*source, *entry)) : type.makeFromOthers(key));
    }
    catch (const std::exception& failure)
    {
        Complain(address, failure.what());
        return {};
    }
}

// Reads on pool threads what the address needs and what is not there yet. What fails is left to LoadNow, which says why.
Task<> Assets::Prepare(std::string address, const AssetType* wanted)
{
    co_await Yield{};
    const AssetEntry* root = Find(address);
    if (!root) co_return;
    const std::shared_ptr<AssetSource> from = source;
    for (const AssetEntry* entry : manifest.load()->WithDependencies(*root))
    {
        const auto kind = kinds.find(entry->kind);
        const AssetType* type = entry == root && wanted->read ? wanted : kind == kinds.end() ? nullptr : kind->second;
        if (!type || Held(entry->address, *type)) continue;
        co_await SwitchToPool{};
        try
        {
            auto asset = type->read(ReadFile(*from, *entry));
            co_await SwitchToMain{};
            if (!Held(entry->address, *type)) Keep(*entry, *type, std::move(asset));
        }
        catch (const std::exception&)
        {
        }
        co_await SwitchToMain{};
    }
}

void Assets::AddKind(const AssetType& type) { kinds[type.kind] = &type; }

// ---- holds

// Answers whether there was one.
template<class Test> static bool DropHolds(Test test)
{
    std::vector<std::shared_ptr<std::shared_ptr<void>>> dropped; // freed last: what dies may ask for assets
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
    while (DropHolds([](const Loaded& one) { return one.hold && one.hold->use_count() == 1; })); // some held others
}

// ---- changes while the program runs

void Assets::Refresh()
{
    const Manifest& before = *manifest.load();
    if (source->Read(std::string(Manifest::FileName)) == before.Text()) return;
    auto fresh = ReadManifest(*source);
    if (!fresh) return;
    std::vector<std::string> changed;
    for (const auto& [address, types] : loaded)
        if (DigestOfAll(before, address) != DigestOfAll(*fresh, address)) changed.push_back(address);
    for (const std::string& address : changed) loaded.erase(address);
    Use(std::move(fresh));
    for (const std::string& address : changed) Changed(address);
}

void Assets::Watch()
{
    Frame::Fill(FrameStep::Input, [] {
        static double next = 0;
        if (Clock::RealTime() < next) return;
        next = Clock::RealTime() + 0.25;
        Refresh();
    });
}
}
