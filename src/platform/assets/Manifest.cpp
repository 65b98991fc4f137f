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

// Returns false for a file outside the asset folder. A manifest may come from a server, and its file names become
// paths.
bool IsInsideFolder(std::string_view file)
{
    if (file.find_first_of(std::string_view("\0\\:", 3)) != file.npos) return false;
    return std::ranges::none_of(Split(file, '/'),
                                [](std::string_view part) { return part.empty() || part == "." || part == ".."; });
}

bool IsDigest(std::string_view text)
{
    constexpr size_t Sha256Length = 64; // hex digits
    return text.size() == Sha256Length && text.find_first_not_of("0123456789abcdef") == text.npos;
}
}

// Manifest's constructor reads the same fields.
std::string ManifestLine(const AssetEntry& entry)
{
    std::string line = fmt::format("{}\t{}\t{}\t{}\t{}\t{}", entry.address, entry.kind, entry.file, entry.size,
                                   entry.digest, entry.label);
    for (const std::string_view address : entry.dependencies)
        line.append("\t").append(address);
    return line += "\n";
}

Manifest::Manifest(std::string text) : _text(std::move(text))
{
    std::string_view rest = _text;
    for (int number = 1; !rest.empty(); ++number)
    {
        const auto fail = [&](const char* reason) {
            throw std::runtime_error(fmt::format("{} line {}: {}", FileName, number, reason));
        };
        const size_t end = rest.find('\n');
        if (end == rest.npos) fail("cut off");
        const auto fields = Split(rest.substr(0, end), '\t');
        rest.remove_prefix(end + 1);
        constexpr size_t FixedFields = 6; // the dependencies follow
        if (fields.size() < FixedFields || fields[0].empty()) fail("fields are missing");
        AssetEntry entry{.address = fields[0],
                         .kind = fields[1],
                         .file = fields[2],
                         .size = 0,
                         .digest = fields[4],
                         .label = fields[5],
                         .dependencies = {fields.begin() + FixedFields, fields.end()}};
        if (!ReadNumber(fields[3], entry.size)) fail("no size");
        if (!IsDigest(entry.digest)) fail("no digest");
        if (!IsInsideFolder(entry.file)) fail("a file outside the asset folder");
        _entries.push_back(std::move(entry));
    }
    _byAddress.reserve(_entries.size());
    for (const AssetEntry& entry : _entries)
        if (!_byAddress.emplace(entry.address, &entry).second)
            throw std::runtime_error(fmt::format("{}: {} stands there twice", FileName, entry.address));
}

std::vector<const AssetEntry*> Manifest::WithDependencies(const AssetEntry& entry) const
{
    std::vector<const AssetEntry*> result;
    std::unordered_set<const AssetEntry*> visited;
    const auto visit = [&](auto& self, const AssetEntry& current) -> void {
        if (!visited.insert(&current).second) return;
        for (std::string_view address : current.dependencies)
            if (const AssetEntry* needed = Find(address)) self(self, *needed);
        result.push_back(&current);
    };
    visit(visit, entry);
    return result;
}
}
