#include "locale/LocalizationProvider.h"
#include "core/Log.h"
#include "core/TextExtensions.h"
#include "machine/Options.h"

namespace GameMain
{
size_t PlaceholderLength(std::string_view text)
{
    if (text.size() < 2 || text[0] != '%') return 0;
    if (text[1] >= 'a' && text[1] <= 'z') return 2;
    // "%.2f", with any character for the decimal point: some languages have one of their own.
    std::string_view rest = text.substr(1);
    TakeCodePoint(rest);
    const bool isNumber = rest.size() > 1 && rest[0] >= '0' && rest[0] <= '9' && rest[1] == 'f';
    return isNumber ? text.size() - rest.size() + 2 : 0;
}

std::string ConvertPlaceholders(std::string_view text)
{
    if (text.find('%') == std::string_view::npos) return std::string(text);
    std::string result;
    int index = 0; // of the next argument
    while (!text.empty())
    {
        const size_t length = PlaceholderLength(text);
        if (length == 2) // "%s" or "%d"
            result += fmt::format("{{{}}}", index++);
        else if (length)
            result += fmt::format("{{{}:F{}}}", index++, /*decimals*/ text[length - 2]);
        else
            result += text[0];
        text.remove_prefix(std::max<size_t>(length, 1));
    }
    return ReplaceAll(std::move(result), "%%", "%");
}

const std::string& LocalizationProvider::FindOrLookUp(bool isArabic, std::string_view key, bool emptyIfNotFound)
{
    static const std::string empty;
    if (const auto found = _cache.find(key); found != _cache.end()) return found->second;
    if (IsBlank(key))
    {
        Log::Error("Localization key is null or empty!");
        return empty;
    }
    std::string text = _lookUp(key);
    if (IsBlank(text))
    {
        const bool isKey = key.find(' ') == key.npos; // some callers pass a finished text instead of a key
        if (!emptyIfNotFound && isKey && Options::Given.missingTexts) Log::Error("There is no text {}", key);
        text = emptyIfNotFound ? "" : key;
    }
    if (isArabic) text = ToArabic(text);
    return _cache.emplace(key, std::move(text)).first->second;
}

std::string LocalizationProvider::Localize(bool isArabic, bool emptyIfNotFound, std::string_view key,
                                           std::span<const FormatArg> args)
{
    std::string text = Format(ConvertPlaceholders(FindOrLookUp(isArabic, key, emptyIfNotFound)), args);
    return isArabic ? ToArabic(text) : text; // the arguments need shaping, too
}

std::string LocalizationProvider::Localize(bool isArabic, std::string_view key)
{
    // Quotes may still be doubled after the table was read. Only this overload makes them single.
    return ReplaceAll(ConvertPlaceholders(FindOrLookUp(isArabic, key, false)), "\"\"", "\"");
}
}
