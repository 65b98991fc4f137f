#include "assets/AssetCatalogue.h"
#include "assets/FetchedFiles.h"
#include "log/Log.h"
#include "machine/Files.h"
#include "text/Crypto.h"
#include <fmt/format.h>

namespace Platform
{
namespace
{
std::atomic<const AssetCatalogue*> current = nullptr;
}

AssetCatalogue::AssetCatalogue(std::shared_ptr<AssetSource> source, std::string manifest, const AssetCatalogue* program)
    : _source(std::move(source)), _manifest(std::move(manifest)), _program(program ? program : this)
{
}

const AssetCatalogue& AssetCatalogue::KeepForever()
{
    static auto& all = *new std::vector<std::unique_ptr<const AssetCatalogue>>;
    return *all.emplace_back(this);
}

const AssetCatalogue& AssetCatalogue::Current()
{
    static const AssetCatalogue& empty = (new AssetCatalogue(nullptr, "", nullptr))->KeepForever();
    const AssetCatalogue* catalogue = current.load(std::memory_order_acquire);
    return catalogue ? *catalogue : empty;
}

void AssetCatalogue::Use() const { current.store(this, std::memory_order_release); }

const AssetCatalogue* AssetCatalogue::Open(std::shared_ptr<AssetSource> source)
{
    const AssetCatalogue* catalogue = nullptr;
    try
    {
        auto text = source->Read(std::string(Manifest::FileName));
        if (!text) throw std::runtime_error(fmt::format("no {}", Manifest::FileName));
        catalogue = &(new AssetCatalogue(std::move(source), std::move(*text), nullptr))->KeepForever();
    }
    catch (const std::exception& failure)
    {
        Log::Write(LogLevel::Error, fmt::format("Open - {}", failure.what()), "Assets");
    }
    return catalogue;
}

const AssetCatalogue* AssetCatalogue::Reopen() const
{
    if (!_source || _source->Read(std::string(Manifest::FileName)) == _program->_manifest.Text()) return nullptr;
    return Open(_source);
}

const AssetCatalogue& AssetCatalogue::WithManifest(std::string manifest) const
{
    return (new AssetCatalogue(_source, std::move(manifest), _program))->KeepForever();
}

// ---- files

bool AssetCatalogue::IsBundled(const AssetEntry& entry) const
{
    const AssetEntry* bundled = _program->_manifest.Find(entry.address);
    return bundled && bundled->file == entry.file && bundled->digest == entry.digest;
}

std::string AssetCatalogue::FetchedFilePath(const AssetEntry& entry)
{
    return FetchedFiles::Folder() + std::string(entry.digest);
}

std::string AssetCatalogue::FetchedManifestName() const
{
    return "for-" + Hex(Sha256(BytesOf(_program->_manifest.Text())));
}

AssetFile AssetCatalogue::Read(const AssetEntry& entry) const
{
    auto bytes = IsBundled(entry) ? _source->Read(std::string(entry.file)) : Files::Read(FetchedFilePath(entry));
    if (!bytes) throw std::runtime_error(fmt::format("file {} can't be read", entry.file));
    if (bytes->size() != entry.size)
        throw std::runtime_error(
            fmt::format("file {} has {} bytes, the manifest says {}", entry.file, bytes->size(), entry.size));
    if (Hex(Sha256(BytesOf(*bytes))) != entry.digest)
        throw std::runtime_error(fmt::format("the content of file {} is not that of the manifest", entry.file));
    return {std::string(entry.address), std::move(*bytes)};
}
}
