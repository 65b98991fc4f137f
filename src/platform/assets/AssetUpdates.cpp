#include "assets/AssetUpdates.h"
#include "assets/AssetCatalogue.h"
#include "assets/Assets.h"
#include "assets/FetchedFiles.h"
#include "log/Log.h"
#include "machine/Files.h"
#include "runtime/Frame.h"
#include "runtime/Pool.h"
#include "text/Crypto.h"
#include "web/Http.h"
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fmt/format.h>
#include <map>
#include <set>
#include <thread>

namespace Platform
{
namespace
{
constexpr size_t MaxParallel = 6;                      // requests of one transfer
constexpr size_t MaxManifestSize = 64 << 20;           // bytes
std::vector<std::shared_ptr<AssetTransfer>> transfers; // those that aren't done

std::shared_ptr<HttpRequest> Request(std::string_view file, size_t size)
{
    constexpr double ResponseTime = 30; // seconds
    constexpr double MinSpeed = 50'000; // bytes a second; a slower one counts as no connection
    return Http::Send({.method = "GET",
                       .url = fmt::format("{}/{}", AssetUpdates::Server, file),
                       .headers = {},
                       .body = {},
                       .maxBytes = size,
                       .timeout = ResponseTime + double(size) / MinSpeed});
}

void SaveFile(const std::string& path, const std::string& bytes)
{
    if (!Files::Write(path, bytes)) throw AssetFailure{.text = std::strerror(errno), .isDisk = true};
}

void SaveFetched(const HttpRequest& request, const AssetEntry& entry)
{
    if (request.Text().size() != entry.size || Hex(Sha256(request.Bytes())) != entry.digest)
        throw std::runtime_error("not what the manifest says");
    SaveFile(AssetCatalogue::FetchedFilePath(entry), request.Text());
}

// ---- the pending catalogue, which the next call of Switch() will use

const AssetCatalogue* pending = nullptr;
const AssetCatalogue* pendingFor = nullptr; // the current catalogue when `pending` was found

// The manifest of the last switch, and that of an update whose files may still be missing.
std::string SwitchedManifest() { return FetchedFiles::Folder() + AssetCatalogue::Current().FetchedManifestName(); }
std::string PendingManifest() { return SwitchedManifest() + ".coming"; }

const AssetCatalogue& CreateCatalogue(const std::string& manifest) // throws if the manifest is invalid
{
    const AssetCatalogue& catalogue = AssetCatalogue::Current().WithManifest(manifest);
    if (!catalogue.List().Find(AssetUpdates::FirstScene)) throw std::runtime_error("the first scene is missing");
    return catalogue;
}

// Returns null if there is no such manifest, or if it is invalid. An invalid one is deleted, so that Switch() can't put
// it in the place of a valid one.
const AssetCatalogue* LoadCatalogue(const std::string& path)
{
    const auto manifest = AssetUpdates::Server.empty() ? std::nullopt : Files::Read(path);
    try
    {
        return manifest ? &CreateCatalogue(*manifest) : nullptr;
    }
    catch (const std::exception& failure)
    {
        Log::Write(LogLevel::Warning, fmt::format("{} is left out: {}", path, failure.what()), "Assets");
        std::error_code ignored;
        std::filesystem::remove(path, ignored);
        return nullptr;
    }
}

// Returns the current catalogue if no other is pending.
const AssetCatalogue& PendingCatalogue()
{
    const AssetCatalogue& current = AssetCatalogue::Current();
    if (pendingFor == &current) return *pending;
    pendingFor = &current;
    pending = LoadCatalogue(PendingManifest());
    if (!pending) pending = LoadCatalogue(SwitchedManifest());
    if (!pending) pending = &current;
    return *pending;
}

// Returns the assets with this label or address, and all that they need, whose files must still be fetched.
std::vector<const AssetEntry*> FindMissing(const AssetCatalogue& catalogue, const std::string& labelOrAddress)
{
    std::set<const AssetEntry*> needed;
    for (const AssetEntry& entry : catalogue.List().All())
    {
        if (entry.label != labelOrAddress && entry.address != labelOrAddress) continue;
        const auto group = catalogue.List().WithDependencies(entry);
        needed.insert(group.begin(), group.end());
    }
    std::vector<const AssetEntry*> missing(needed.begin(), needed.end());
    std::erase_if(missing, [&](const AssetEntry* entry) {
        return catalogue.IsBundled(*entry) || Files::Exists(AssetCatalogue::FetchedFilePath(*entry));
    });
    return missing;
}

// Returns the names and sizes of all fetched files that the saved manifests list, and of these manifests.
std::map<std::string, uint64_t, std::less<>> ListFetchedFiles()
{
    std::map<std::string, uint64_t, std::less<>> sizes;
    for (const std::string& path : {PendingManifest(), SwitchedManifest()})
        if (const AssetCatalogue* catalogue = LoadCatalogue(path))
        {
            sizes[path.substr(FetchedFiles::Folder().size())] = FetchedFiles::IsManifest;
            for (const AssetEntry& entry : catalogue->List().All())
                if (!catalogue->IsBundled(entry)) sizes[std::string(entry.digest)] = entry.size;
        }
    return sizes;
}
}

// ---- one transfer

float AssetTransfer::Progress() const
{
    if (_done && !Failed()) return 1;
    return _size ? float(double(_fetched) / double(_size)) : 0;
}

// Returns true once the file is saved, or the manifest used. Throws if that fails.
bool AssetTransfer::Advance(File& file)
{
    const HttpRequest& request = *file.request;
    if (!request.Done()) return false;
    if (!request.Error().empty()) throw AssetFailure{.text = request.Error(), .isRemote = true};
    if (request.Status() != 200)
        throw AssetFailure{.text = fmt::format("The server answered {}", request.Status()), .isRemote = true};
    if (!file.entry)
    {
        _useManifest(*this, request.Text());
        return true;
    }
    if (!file.saving)
        file.saving = Pool::Run([request = file.request, entry = file.entry] { SaveFetched(*request, *entry); });
    if (!file.saving->Ended()) return false;
    file.saving->Result(); // throws if it has failed
    _fetched += file.entry->size;
    return true;
}

// The same, but a failure ends the whole transfer.
bool AssetTransfer::TryAdvance(File& file)
{
    AssetFailure reason;
    try
    {
        return Advance(file);
    }
    catch (const AssetFailure& failure)
    {
        reason = failure;
    }
    catch (const std::exception& failure)
    {
        reason.text = failure.what();
    }
    const std::string_view name = file.entry ? file.entry->address : Manifest::FileName;
    _failures = {{_title + " failed"}, {std::string(name)}, std::move(reason)};
    return false;
}

void AssetTransfer::Update()
{
    if (_sizeTask && !_sizeTask->Ended()) return;
    if (const auto task = std::exchange(_sizeTask, {})) _size = task->Result();
    for (; _running.size() < MaxParallel && !_waiting.empty(); _waiting.pop_front())
    {
        const AssetEntry* entry = _waiting.front();
        _running.push_back({.request = Request(entry->file, entry->size), .entry = entry});
    }
    for (size_t i = 0; i < _running.size() && _failures.empty();)
        if (TryAdvance(_running[i]))
            _running.erase(_running.begin() + ptrdiff_t(i));
        else
            ++i;
    const bool isComplete = _running.empty() && _waiting.empty();
    if (!isComplete && _failures.empty()) return;
    for (const File& file : _running) // after a failure
        file.request->Abort();
    _done = true;
    Completed.RaiseGuarded("Asset transfer", *this);
}

void AssetTransfer::Wait()
{
    while (!_done)
    {
        for (const File& file : _running)
            file.request->ApplyResult();
        Update();
        if (!_done) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

// ---- requests

AssetUpdates::Transfer AssetUpdates::Begin(std::string title)
{
    Frame::AddToStep(FrameStep::MainQueue, [] {
        const auto current = transfers; // handlers may begin others
        for (const Transfer& transfer : current)
            if (!transfer->Done()) transfer->Update();
        std::erase_if(transfers, [](const Transfer& transfer) { return transfer->Done(); });
    });
    auto transfer = std::make_shared<AssetTransfer>();
    transfer->_title = std::move(title);
    transfers.push_back(transfer);
    return transfer;
}

void AssetUpdates::RequestManifest(AssetTransfer& transfer)
{
    if (Server.empty()) return;
    transfer._running.push_back({.request = Request(Manifest::FileName, MaxManifestSize), .entry = nullptr});
}

AssetUpdates::Transfer AssetUpdates::Check()
{
    auto transfer = Begin("Check for updates");
    transfer->_useManifest = [](AssetTransfer& self, const std::string& text) {
        if (text != PendingCatalogue().List().Text()) self._names.emplace_back(Manifest::FileName);
    };
    RequestManifest(*transfer);
    return transfer;
}

AssetUpdates::Transfer AssetUpdates::FetchManifest(const std::vector<std::string>& names)
{
    auto transfer = Begin("Update");
    transfer->_useManifest = [](AssetTransfer&, const std::string& text) {
        const AssetCatalogue& catalogue = CreateCatalogue(text);
        SaveFile(PendingManifest(), text);
        pendingFor = &AssetCatalogue::Current();
        pending = &catalogue;
    };
    if (!names.empty()) RequestManifest(*transfer);
    return transfer;
}

AssetUpdates::Transfer AssetUpdates::PrepareDownload(const std::string& labelOrAddress)
{
    auto transfer = Begin("Size of " + labelOrAddress);
    if (Server.empty()) return transfer;
    transfer->_sizeTask = Pool::Run([&catalogue = PendingCatalogue(), sizes = ListFetchedFiles(), labelOrAddress] {
        FetchedFiles::CleanUp(sizes);
        uint64_t size = 0;
        for (const AssetEntry* entry : FindMissing(catalogue, labelOrAddress))
            size += entry->size;
        return size;
    });
    return transfer;
}

AssetUpdates::Transfer AssetUpdates::Download(const std::string& labelOrAddress)
{
    auto transfer = Begin("Download " + labelOrAddress);
    for (const AssetEntry* entry : FindMissing(PendingCatalogue(), labelOrAddress))
    {
        transfer->_size += entry->size;
        transfer->_waiting.push_back(entry);
    }
    return transfer;
}

void AssetUpdates::Switch()
{
    const AssetCatalogue& next = PendingCatalogue();
    if (&next == &AssetCatalogue::Current()) return;
    std::error_code ignored; // if `next` comes from the last switch, there is no pending manifest
    std::filesystem::rename(PendingManifest(), SwitchedManifest(), ignored);
    Assets::Use(next);
    pendingFor = &next; // nothing else is pending now
}
}
