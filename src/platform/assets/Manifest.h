#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Platform
{
// An asset in the manifest. The texts belong to the manifest.
struct AssetEntry
{
    std::string_view address;                   // an exact key, never a path
    std::string_view kind;                      // "template", "image", ...: see AssetReader
    std::string_view file;                      // path within the asset folder
    uint64_t size;                              // bytes
    std::string_view digest;                    // SHA-256, 64 lower-case hex digits
    std::string_view label;                     // assets with the same label are downloaded together
    std::vector<std::string_view> dependencies; // addresses
};

std::string ManifestLine(const AssetEntry& entry); // for writing a manifest

// The list of all assets, as the asset compiler writes it: one line each, the fields above separated by tabs. It never
// changes, so any thread may read it.
class Manifest
{
public:
    static constexpr std::string_view FileName = "manifest.txt";

    explicit Manifest(std::string text); // throws std::runtime_error with the number of the invalid line
    const AssetEntry* Find(std::string_view address) const
    {
        const auto found = _byAddress.find(address);
        return found == _byAddress.end() ? nullptr : found->second;
    }
    const std::string& Text() const { return _text; }
    std::span<const AssetEntry> All() const { return _entries; }
    // Returns the asset and all that it needs, each after its own dependencies. Unknown addresses are left out.
    std::vector<const AssetEntry*> WithDependencies(const AssetEntry& entry) const;

private:
    const std::string _text; // the entries point into it
    std::vector<AssetEntry> _entries;
    std::unordered_map<std::string_view, const AssetEntry*> _byAddress;
};
}
