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
constexpr size_t AtOnce = 6;
constexpr size_t LongestManifest = 64 << 20;
std::vector<std::shared_ptr<AssetTransfer>> transfers;

std::shared_ptr<HttpRequest> Get(std::string_view file, size_t size)
{
    const double limit = 30 + double(size) / 50'000; // seconds; slower than 50 KB/s counts as no connection
    return Http::Send({.method = "GET",
                       .url = fmt::format("{}/{}", AssetUpdates::Server, file),
                       .headers = {},
                       .body = {},
                       .maxBytes = size,
                       .limit = limit});
}

void SaveFile(const std::string& path, const std::string& bytes)
{
    if (!Files::Write(path, bytes)) throw AssetFailure{.text = std::strerror(errno), .isDisk = true};
}

void Save(const HttpRequest& request, const AssetEntry& entry)
{
    if (request.Text().size() != entry.size || Hex(Sha256(request.Bytes())) != entry.digest)
        throw std::runtime_error("not what the manifest says");
    SaveFile(AssetCatalogue::FetchedFile(entry), request.Text());
}

// ---- the catalogue after the next switch

const AssetCatalogue *switchedFrom = nullptr, *newest = nullptr;

std::string Kept() { return FetchedFiles::Folder() + AssetCatalogue::Now().FetchedManifest(); }
std::string Coming() { return Kept() + ".coming"; }

const AssetCatalogue& Take(const std::string& manifest) // throws if the manifest is wrong
{
    const AssetCatalogue& fresh = AssetCatalogue::Now().With(manifest);
    if (!fresh.List().Find(AssetUpdates::FirstScene)) throw std::runtime_error("the first scene is missing");
    return fresh;
}

const AssetCatalogue* TakeSaved(const std::string& path)
{
    const auto text = AssetUpdates::Server.empty() ? std::nullopt : Files::Read(path);
    try
    {
        return text ? &Take(*text) : nullptr;
    }
    catch (const std::exception& failure)
    {
        Log::Write(LogLevel::Warning, fmt::format("{} is left out: {}", path, failure.what()), "Assets");
        return nullptr;
    }
}

const AssetCatalogue& Newest()
{
    const AssetCatalogue& now = AssetCatalogue::Now();
    if (std::exchange(switchedFrom, &now) == &now) return *newest;
    newest = TakeSaved(Coming());
    if (!newest) newest = TakeSaved(Kept());
    if (!newest) newest = &now;
    return *newest;
}

std::vector<const AssetEntry*> Missing(const AssetCatalogue& catalogue, const std::string& what)
{
    std::set<const AssetEntry*> all;
    for (const AssetEntry& entry : catalogue.List().All())
        if (entry.label == what || entry.address == what)
            for (const AssetEntry* needed : catalogue.List().WithDependencies(entry))
                all.insert(needed);
    std::vector<const AssetEntry*> missing(all.begin(), all.end());
    std::erase_if(missing, [&](const AssetEntry* entry) {
        return catalogue.CameWithProgram(*entry) || Files::Exists(AssetCatalogue::FetchedFile(*entry));
    });
    return missing;
}

// Returns the names and sizes of all fetched files that the saved manifests list, and of these manifests.
std::map<std::string, uint64_t, std::less<>> NamesOfFetched()
{
    std::map<std::string, uint64_t, std::less<>> names;
    for (const std::string& path : {Coming(), Kept()})
        if (const AssetCatalogue* catalogue = TakeSaved(path))
        {
            names[path.substr(FetchedFiles::Folder().size())] = FetchedFiles::IsManifest;
            for (const AssetEntry& entry : catalogue->List().All())
                if (!catalogue->CameWithProgram(entry)) names[std::string(entry.digest)] = entry.size;
        }
    return names;
}
}

// ---- one transfer

float AssetTransfer::Percent() const
{
    return _done && !Failed() ? 1 : _size ? float(double(_fetched) / double(_size)) : 0;
}

bool AssetTransfer::Finished(Part& part)
{
    const HttpRequest& request = *part.request;
    if (!request.Done()) return false;
    if (!request.Error().empty()) throw AssetFailure{request.Error(), true};
    if (request.Status() != 200) throw AssetFailure{fmt::format("The server answered {}", request.Status()), true};
    if (!part.entry)
    {
        _takeManifest(*this, request.Text());
        return true;
    }
    if (!part.saving) part.saving = Pool::Run([request = part.request, entry = part.entry] { Save(*request, *entry); });
    if (!part.saving->Ended()) return false;
    part.saving->Result();
    _fetched += part.entry->size;
    return true;
}

void AssetTransfer::Step()
{
    if (_looking && !_looking->Ended()) return;
    if (const auto looked = std::exchange(_looking, {})) _size = looked->Result();
    for (; _running.size() < AtOnce && !_waiting.empty(); _waiting.pop_front())
        _running.push_back({Get(_waiting.front()->file, _waiting.front()->size), _waiting.front()});
    for (size_t i = 0; i < _running.size() && _failures.empty();)
    {
        const auto fail = [&](AssetFailure why) {
            const AssetEntry* entry = _running[i].entry;
            _failures = {
                {_title + " failed"}, {std::string(entry ? entry->address : Manifest::FileName)}, std::move(why)};
        };
        try
        {
            if (Finished(_running[i]))
                _running.erase(_running.begin() + ptrdiff_t(i));
            else
                ++i;
        }
        catch (const AssetFailure& why)
        {
            fail(why);
        }
        catch (const std::exception& why)
        {
            fail({why.what()});
        }
    }
    if (_failures.empty() && !(_running.empty() && _waiting.empty())) return;
    for (const Part& part : _running)
        part.request->Abort();
    _done = true;
    Completed.RaiseGuarded("Asset transfer", *this);
}

void AssetTransfer::Wait()
{
    while (!_done)
    {
        for (const Part& part : _running)
            part.request->Settle();
        Step();
        if (!_done) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

// ---- requests

AssetUpdates::Transfer AssetUpdates::Begin(std::string title)
{
    Frame::AddToStep(FrameStep::MainQueue, [] {
        const auto all = transfers; // handlers may begin others
        for (const Transfer& transfer : all)
            if (!transfer->Done()) transfer->Step();
        std::erase_if(transfers, [](const Transfer& transfer) { return transfer->Done(); });
    });
    auto transfer = std::make_shared<AssetTransfer>();
    transfer->_title = std::move(title);
    transfers.push_back(transfer);
    return transfer;
}

void AssetUpdates::AskForManifest(AssetTransfer& transfer)
{
    if (!Server.empty()) transfer._running.push_back({Get(Manifest::FileName, LongestManifest), nullptr});
}

AssetUpdates::Transfer AssetUpdates::Check()
{
    auto transfer = Begin("Check for updates");
    transfer->_takeManifest = [](AssetTransfer& self, const std::string& text) {
        if (text != Newest().List().Text()) self._names.emplace_back(Manifest::FileName);
    };
    AskForManifest(*transfer);
    return transfer;
}

AssetUpdates::Transfer AssetUpdates::Update(const std::vector<std::string>& names)
{
    auto transfer = Begin("Update");
    transfer->_takeManifest = [](AssetTransfer&, const std::string& text) {
        const AssetCatalogue& fresh = Take(text);
        Newest();
        SaveFile(Coming(), text);
        newest = &fresh;
    };
    if (!names.empty()) AskForManifest(*transfer);
    return transfer;
}

AssetUpdates::Transfer AssetUpdates::DownloadSize(const std::string& what)
{
    auto transfer = Begin("Size of " + what);
    if (Server.empty()) return transfer;
    transfer->_looking = Pool::Run([&catalogue = Newest(), names = NamesOfFetched(), what] {
        FetchedFiles::CleanUp(names);
        uint64_t size = 0;
        for (const AssetEntry* entry : Missing(catalogue, what))
            size += entry->size;
        return size;
    });
    return transfer;
}

AssetUpdates::Transfer AssetUpdates::Download(const std::string& what)
{
    auto transfer = Begin("Download " + what);
    for (const AssetEntry* entry : Missing(Newest(), what))
    {
        transfer->_size += entry->size;
        transfer->_waiting.push_back(entry);
    }
    return transfer;
}

void AssetUpdates::Switch()
{
    const AssetCatalogue& next = Newest();
    if (&next == &AssetCatalogue::Now()) return;
    std::error_code ignored; // the newest manifest may be the kept one
    std::filesystem::rename(Coming(), Kept(), ignored);
    Assets::Use(next);
    switchedFrom = &next;
}
}
