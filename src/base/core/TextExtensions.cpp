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
    int count = 0;
    for (size_t i = 0; i < source.size(); ++i)
    {
        if (source[i] == ' ' && count == 0) continue;
        broken += source[i];
        if (++count < lineLength || i + 1 == source.size() || !IsBlank(FromCodePoints({&source[i + 1], 1}))) continue;
        if (broken.back() == ' ') broken.pop_back();
        broken += U"<br>";
        count = 0;
    }
    return FromCodePoints(broken);
}

bool IsArabic(char32_t c)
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

std::string ReplaceAll(std::string text, std::string_view what, std::string_view by)
{
    for (size_t at = 0; (at = text.find(what, at)) != std::string::npos; at += by.size())
        text.replace(at, what.size(), by);
    return text;
}
}
