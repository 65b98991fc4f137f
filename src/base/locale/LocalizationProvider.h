#pragma once
#include "core/Namespaces.h"
#include "text/Format.h"
#include <unordered_map>

namespace GameMain
{
// Texts of one kind in the current language. Each is looked up, and shaped if it is Arabic, once per language.
class LocalizationProvider
{
public:
    using LookUp = std::string (*)(std::string_view key);
    explicit LocalizationProvider(LookUp lookUp) : _lookUp(lookUp) {}

    // A missing text is replaced by its key, or by an empty text if the first call for this key set `emptyIfNotFound`.
    std::string Localize(bool isArabic, bool emptyIfNotFound, std::string_view key, std::span<const FormatArg> args);
    std::string Localize(bool isArabic, std::string_view key); // placeholders stay for the caller to fill
    void ClearCache() { _cache.clear(); }

private:
    const std::string& FindOrLookUp(bool isArabic, std::string_view key, bool emptyIfNotFound);

    // Finds keys in the cache without making a std::string.
    struct Hash : std::hash<std::string_view>
    {
        using is_transparent = void;
    };
    std::unordered_map<std::string, std::string, Hash, std::equal_to<>> _cache; // texts by key
    LookUp _lookUp;
};

// Turns the placeholders of C into those of Format(): "%s has %.2f%%" becomes "{0} has {1:F2}%".
std::string ConvertPlaceholders(std::string_view text);
size_t PlaceholderLength(std::string_view text); // in bytes; 0 unless `text` begins with a placeholder such as "%s"
}
