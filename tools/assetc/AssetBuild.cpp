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
constexpr const char* KeysFile = "keys.txt"; // beside the manifest: address, tab, key

std::string ReadOrNothing(const fs::path& file) { return Files::Read(file).value_or(""); }

Manifest ReadManifest(const fs::path& folder)
{
    try
    {
        return Manifest(ReadOrNothing(folder / Manifest::FileName));
    }
    catch (const std::exception&)
    {
        return Manifest(""); // everything is made anew
    }
}

std::map<std::string, std::string> ReadKeys(const fs::path& folder)
{
    std::map<std::string, std::string> keys;
    const std::string text = ReadOrNothing(folder / KeysFile);
    for (size_t from = 0, tab, end;
         (tab = text.find('\t', from)) != text.npos && (end = text.find('\n', tab)) != text.npos; from = end + 1)
        keys[text.substr(from, tab - from)] = text.substr(tab + 1, end - tab - 1);
    return keys;
}
}

AssetBuild::AssetBuild(const fs::path& sources, fs::path output)
    : _sources(fs::canonical(sources)), _output(std::move(output)), _keys(ReadKeys(_output)),
      _before(ReadManifest(_output))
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

void AssetBuild::RunStep(const std::string& code, void (*step)(AssetBuild&))
{
    _code = code;
    step(*this);
}

void AssetBuild::Add(Product product)
{
    std::string content = fmt::format("{}\n{}\n{}\n{}\n", _code, product.kind, product.label, product.recipe);
    for (const fs::path& source : product.sources)
        content += fmt::format("{} {} {}\n", source.native(), fs::file_size(source),
                               fs::last_write_time(source).time_since_epoch().count());
    const std::string address = product.address;
    const auto [place, isNew] = _all.try_emplace(address, Work{std::move(product), Hex(Md5(BytesOf(content)))});
    if (!isNew) throw std::runtime_error(address + " is made twice");
}

std::vector<AssetBuild::Work*> AssetBuild::Changed()
{
    std::vector<Work*> changed;
    for (auto& [address, work] : _all)
    {
        const AssetEntry* old = _before.Find(address);
        std::error_code missing;
        if (!old || _keys[address] != work.key || fs::file_size(_output / address, missing) != old->size)
            changed.push_back(&work);
        else
        {
            work.size = old->size;
            work.digest = old->digest;
        }
    }
    return changed;
}

void AssetBuild::Make(Work& work)
{
    try
    {
        work.bytes = work.product.make();
        if (work.product.kind.empty()) XmlFile({work.product.address, work.bytes}); // throws where it is broken
        work.size = work.bytes.size();
        work.digest = Hex(Sha256(BytesOf(work.bytes)));
    }
    catch (const std::exception& failure)
    {
        work.error = failure.what();
    }
}

bool AssetBuild::Finish()
{
    const std::vector<Work*> changed = Changed();
    if (changed.empty() && _all.size() == _before.All().size()) return true;
    Jobs::Complete(Jobs::For(changed.size(), 1, [&changed](size_t begin, size_t end) {
        for (; begin < end; ++begin)
            Make(*changed[begin]);
    }));
    bool good = true;
    for (const Work* work : changed)
        if (!work->error.empty())
        {
            fmt::print(stderr, "error: {}: {}\n", work->product.address, work->error);
            good = false;
        }
    for (const Work* work : changed)
        good = good && Files::Write(_output / work->product.address, work->bytes);
    std::string keys;
    for (const auto& [address, work] : _all)
        keys += fmt::format("{}\t{}\n", address, work.key);
    good = good && Files::Write(_output / Manifest::FileName, MakeManifest()) && Files::Write(_output / KeysFile, keys);
    if (good) RemoveOld();
    if (good) fmt::print("{} assets, {} made\n", _all.size(), changed.size());
    return good;
}

// An XML file needs all assets that it names.
std::string AssetBuild::MakeManifest() const
{
    std::string manifest;
    for (const auto& [address, work] : _all)
    {
        const Product& p = work.product;
        AssetEntry entry{address, p.kind, address, work.size, work.digest, p.label, {}};
        if (!p.kind.empty())
        {
            manifest += ManifestLine(entry);
            continue;
        }
        const XmlFile xml({address, work.bytes.empty() ? ReadOrNothing(_output / address) : work.bytes});
        std::set<std::string_view> needed;
        for (const std::string_view text : xml.Texts())
            if (const auto found = _all.find(std::string(text)); found != _all.end() && text != address)
                needed.insert(found->first);
        entry.kind = xml.Kind();
        entry.dependencies.assign(needed.begin(), needed.end());
        manifest += ManifestLine(entry);
    }
    return manifest;
}

void AssetBuild::RemoveOld() const
{
    for (const AssetEntry& old : _before.All())
        if (!_all.contains(std::string(old.address))) fs::remove(_output / old.file);
}
