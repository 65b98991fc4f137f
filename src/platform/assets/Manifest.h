#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Platform
{
struct AssetEntry
{
    std::string_view address; // an exact key, never a path
    std::string_view kind;
    std::string_view file; // below the asset folder
    uint64_t size;
    std::string_view digest; // SHA-256, 64 lower-case hex digits
    std::string_view label;  // assets with the same label are downloaded together
    std::vector<std::string_view> dependencies;
};

std::string ManifestLine(const AssetEntry& entry);

// The list of all assets, as the asset compiler writes it: one line each, the fields above separated by tabs. It never
// changes, so any thread may read it.
class Manifest
{
public:
    static constexpr std::string_view FileName = "manifest.txt";

    explicit Manifest(std::string text); // throws std::runtime_error with the number of a broken line
    const AssetEntry* Find(std::string_view address) const
    {
        const auto found = _byAddress.find(address);
        return found == _byAddress.end() ? nullptr : found->second;
    }
    const std::string& Text() const { return _text; }
    std::span<const AssetEntry> All() const { return _entries; }
    // Returns all that the asset needs, and the asset itself last. Unknown addresses are left out.
    std::vector<const AssetEntry*> WithDependencies(const AssetEntry& entry) const;

private:
    const std::string _text; // the entries point into it
    std::vector<AssetEntry> _entries;
    std::unordered_map<std::string_view, const AssetEntry*> _byAddress;
};
}
