#include "AssetBuild.h"
#include "assets/XmlFile.h"
#include "machine/Files.h"
#include "runtime/Jobs.h"
#include "text/Crypto.h"
#include <fmt/format.h>
#include <sstream>

using namespace Platform;
namespace fs = std::filesystem;

namespace
{
constexpr const char* KeysFile = "keys.txt"; // beside the manifest; each line: address, tab, key

std::string ReadOrNothing(const fs::path& file) { return Files::Read(file).value_or(""); }

Manifest ReadManifest(const fs::path& folder)
{
    try
    {
        return Manifest(ReadOrNothing(folder / Manifest::FileName));
    }
    catch (const std::exception&)
    {
        return Manifest(""); // unreadable: everything is made again
    }
}

std::map<std::string, std::string> ReadKeys(const fs::path& folder)
{
    std::map<std::string, std::string> keys;
    std::istringstream lines(ReadOrNothing(folder / KeysFile));
    for (std::string address, key; std::getline(lines, address, '\t') && std::getline(lines, key);)
        keys[address] = key;
    return keys;
}
}

AssetBuild::AssetBuild(const fs::path& sources, fs::path output)
    : _sources(fs::canonical(sources)), _output(std::move(output)), _oldKeys(ReadKeys(_output)),
      _oldManifest(ReadManifest(_output))
{
    for (const auto& file : fs::recursive_directory_iterator(_sources))
        if (const std::string name = file.path().filename();
            file.is_regular_file() && name.front() != '.' && name.back() != '~' && !name.ends_with(".md"))
            _files.insert(fs::relative(file.path(), _sources));
}

std::vector<std::string> AssetBuild::Take(std::string_view folder)
{
    std::vector<std::string> taken;
    std::erase_if(_files, [&](const std::string& file) {
        const bool inside = file.starts_with(folder) && (folder.empty() || file[folder.size()] == '/');
        if (inside) taken.push_back(file);
        return inside;
    });
    return taken;
}

std::vector<std::string> AssetBuild::TakeLines(std::string_view folder)
{
    std::vector<std::string> taken;
    for (const std::string& file : Take(folder))
    {
        std::istringstream lines(ReadOrNothing(Path(file)));
        for (std::string line; std::getline(lines, line);)
            if (!line.empty() && line[0] != '#') taken.push_back(line);
    }
    return taken;
}

void AssetBuild::RunStep(const std::string& codeDigest, void (*step)(AssetBuild&))
{
    _codeDigest = codeDigest;
    step(*this);
}

void AssetBuild::Add(Product product)
{
    std::string content = fmt::format("{}\n{}\n{}\n{}\n", _codeDigest, product.kind, product.label, product.recipe);
    for (const fs::path& source : product.sources)
        content += fmt::format("{} {} {}\n", source.native(), fs::file_size(source),
                               fs::last_write_time(source).time_since_epoch().count());
    const std::string address = product.address;
    const auto [job, isNew] = _jobs.try_emplace(address, Job{std::move(product), Hex(Md5(BytesOf(content)))});
    if (!isNew) throw std::runtime_error(address + " is made twice");
}

std::vector<AssetBuild::Job*> AssetBuild::FindChanged()
{
    std::vector<Job*> changed;
    for (auto& [address, job] : _jobs)
    {
        const AssetEntry* old = _oldManifest.Find(address);
        std::error_code missing;
        if (!old || _oldKeys[address] != job.key || fs::file_size(_output / address, missing) != old->size)
            changed.push_back(&job);
        else
        {
            job.size = old->size;
            job.digest = old->digest;
        }
    }
    return changed;
}

void AssetBuild::Make(Job& job)
{
    try
    {
        job.bytes = job.product.make();
        if (job.product.kind.empty()) XmlFile({job.product.address, job.bytes}); // throws for invalid XML
        job.size = job.bytes.size();
        job.digest = Hex(Sha256(BytesOf(job.bytes)));
    }
    catch (const std::exception& failure)
    {
        job.error = failure.what();
    }
}

bool AssetBuild::Finish()
{
    const std::vector<Job*> changed = FindChanged();
    if (changed.empty() && _jobs.size() == _oldManifest.All().size()) return true;
    Jobs::Complete(Jobs::For(changed.size(), 1, [&changed](size_t begin, size_t end) {
        for (; begin < end; ++begin)
            Make(*changed[begin]);
    }));
    bool hasFailed = false;
    for (const Job* job : changed)
        if (!job->error.empty())
        {
            fmt::print(stderr, "error: {}: {}\n", job->product.address, job->error);
            hasFailed = true;
        }
    if (hasFailed || !WriteAll(changed)) return false;
    RemoveOld();
    fmt::print("{} assets, {} made\n", _jobs.size(), changed.size());
    return true;
}

bool AssetBuild::WriteAll(const std::vector<Job*>& changed) const
{
    for (const Job* job : changed)
        if (!Files::Write(_output / job->product.address, job->bytes)) return false;
    std::string keys;
    for (const auto& [address, job] : _jobs)
        keys += fmt::format("{}\t{}\n", address, job.key);
    return Files::Write(_output / Manifest::FileName, MakeManifest()) && Files::Write(_output / KeysFile, keys);
}

std::string AssetBuild::MakeManifest() const
{
    std::string manifest;
    for (const auto& [address, job] : _jobs)
    {
        const Product& product = job.product;
        manifest += product.kind.empty()
                        ? DescribeXml(job)
                        : ManifestLine({address, product.kind, address, job.size, job.digest, product.label, {}});
    }
    return manifest;
}

// Returns the line of an XML file, which depends on all assets that its texts name.
std::string AssetBuild::DescribeXml(const Job& job) const
{
    const std::string& address = job.product.address;
    const XmlFile xml({address, job.bytes.empty() ? ReadOrNothing(_output / address) : job.bytes});
    std::set<std::string_view> needed;
    for (const std::string_view text : xml.Texts())
        if (const auto found = _jobs.find(std::string(text)); found != _jobs.end() && text != address)
            needed.insert(found->first);
    return ManifestLine(
        {address, xml.Kind(), address, job.size, job.digest, job.product.label, {needed.begin(), needed.end()}});
}

void AssetBuild::RemoveOld() const
{
    for (const AssetEntry& old : _oldManifest.All())
        if (!_jobs.contains(std::string(old.address))) fs::remove(_output / old.file);
}
