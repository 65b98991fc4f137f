#include "core/TextExtensions.h"
#include "core/Namespaces.h"
#include <algorithm>

namespace VuriZaz
{
std::string InsertBreaks(std::string_view text, int lineLength)
{
    if (lineLength < 1) return std::string(text);
    const std::u32string source = ToCodePoints(text);
    std::u32string broken;
    int length = 0; // of the current line
    for (size_t i = 0; i < source.size(); ++i)
    {
        if (length == 0 && source[i] == ' ') continue; // lines begin without spaces
        broken += source[i];
        ++length;
        if (length < lineLength || i + 1 == source.size()) continue;
        const bool isWordEnd = IsBlank(FromCodePoints({&source[i + 1], 1}));
        if (!isWordEnd) continue;
        if (broken.back() == ' ') broken.pop_back();
        broken += U"<br>";
        length = 0;
    }
    return FromCodePoints(broken);
}

bool IsArabic(char32_t c) // letters and their joined forms, but not all ligatures
{
    return (c >= 0x600 && c <= 0x6FF) || (c >= 0x750 && c <= 0x77F) || (c >= 0xFB50 && c <= 0xFC3F) ||
           (c >= 0xFE70 && c <= 0xFEFC);
}

std::string Reverse(std::string_view text)
{
    std::u32string points = ToCodePoints(text);
    std::ranges::reverse(points);
    return FromCodePoints(points);
}

std::string ReplaceAll(std::string text, std::string_view search, std::string_view replacement)
{
    size_t found = text.find(search);
    while (found != std::string::npos)
    {
        text.replace(found, search.size(), replacement);
        found = text.find(search, found + replacement.size());
    }
    return text;
}
}
