#include "assets/Manifest.h"
#include "text/ReadNumber.h"
#include <algorithm>
#include <fmt/format.h>
#include <stdexcept>
#include <unordered_set>

namespace Platform
{
namespace
{
std::vector<std::string_view> Split(std::string_view text, char divider)
{
    std::vector<std::string_view> parts;
    for (size_t end; (end = text.find(divider)) != text.npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

// Checks a file name. Only these names ever become paths, and a manifest may come from a server.
bool StaysInside(std::string_view file)
{
    if (file.find_first_of(std::string_view("\0\\:", 3)) != file.npos) return false;
    return std::ranges::none_of(Split(file, '/'),
                                [](std::string_view part) { return part.empty() || part == "." || part == ".."; });
}

bool IsDigest(std::string_view text)
{
    return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == text.npos;
}
}

std::string ManifestLine(const AssetEntry& e)
{
    std::string line = fmt::format("{}\t{}\t{}\t{}\t{}\t{}", e.address, e.kind, e.file, e.size, e.digest, e.label);
    for (const std::string_view address : e.dependencies)
        line.append("\t").append(address);
    return line += "\n";
}

Manifest::Manifest(std::string text) : _text(std::move(text))
{
    std::string_view rest = _text;
    for (int number = 1; !rest.empty(); ++number)
    {
        const auto fail = [&](const char* what) {
            throw std::runtime_error(fmt::format("{} line {}: {}", FileName, number, what));
        };
        const size_t end = rest.find('\n');
        if (end == rest.npos) fail("cut off");
        const auto parts = Split(rest.substr(0, end), '\t');
        rest.remove_prefix(end + 1);
        if (parts.size() < 6 || parts[0].empty()) fail("fields are missing");
        AssetEntry entry{parts[0], parts[1], parts[2], 0, parts[4], parts[5], {parts.begin() + 6, parts.end()}};
        if (!ReadNumber(parts[3], entry.size)) fail("no size");
        if (!IsDigest(entry.digest)) fail("no digest");
        if (!StaysInside(entry.file)) fail("a file outside the asset folder");
        _entries.push_back(std::move(entry));
    }
    _byAddress.reserve(_entries.size());
    for (const AssetEntry& entry : _entries)
        if (!_byAddress.emplace(entry.address, &entry).second)
            throw std::runtime_error(fmt::format("{}: {} stands there twice", FileName, entry.address));
}

std::vector<const AssetEntry*> Manifest::WithDependencies(const AssetEntry& entry) const
{
    std::vector<const AssetEntry*> all;
    std::unordered_set<const AssetEntry*> seen;
    const auto visit = [&](auto& self, const AssetEntry& e) -> void {
        if (!seen.insert(&e).second) return;
        for (std::string_view address : e.dependencies)
            if (const AssetEntry* needed = Find(address)) self(self, *needed);
        all.push_back(&e);
    };
    visit(visit, entry);
    return all;
}
}
