#include "text/Encoding.h"
#include <algorithm>
#include <cstring>

namespace Platform
{
namespace
{
constexpr char32_t Damaged = 0xFFFD;

bool IsTail(uint8_t byte) { return byte >> 6 == 2; }

// Counts the ASCII bytes at the start; most texts have no others.
size_t CountPlain(std::string_view text)
{
    size_t plain = 0;
    for (uint64_t eight; plain + sizeof eight <= text.size(); plain += sizeof eight)
    {
        std::memcpy(&eight, text.data() + plain, sizeof eight);
        if (eight & 0x8080808080808080) break;
    }
    while (plain < text.size() && !(text[plain] & 0x80))
        plain++;
    return plain;
}
}

char32_t TakeCodePoint(std::string_view& text)
{
    const auto first = uint8_t(text[0]);
    text.remove_prefix(1);
    if (first < 0x80) return first;

    // The second byte's range rules out overlong forms, surrogates and what lies beyond U+10FFFF.
    const int tails = first < 0xC2 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : first < 0xF5 ? 3 : 0;
    const uint8_t lowest = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    const uint8_t highest = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    if (!tails || text.empty() || uint8_t(text[0]) < lowest || uint8_t(text[0]) > highest) return Damaged;
    char32_t point = first & (0x3F >> tails);
    for (int i = 0; i < tails; i++)
    {
        if (text.empty() || !IsTail(uint8_t(text[0]))) return Damaged;
        point = point << 6 | (uint8_t(text[0]) & 0x3F);
        text.remove_prefix(1);
    }
    return point;
}

void AppendCodePoint(std::string& text, char32_t point)
{
    if (point > 0x10FFFF || point >> 11 == 0x1B) point = Damaged; // 0x1B: the surrogates
    if (point < 0x80)
        text += char(point);
    else if (point < 0x800)
        text += {char(0xC0 | point >> 6), char(0x80 | (point & 0x3F))};
    else if (point < 0x10000)
        text += {char(0xE0 | point >> 12), char(0x80 | (point >> 6 & 0x3F)), char(0x80 | (point & 0x3F))};
    else
        text += {char(0xF0 | point >> 18), char(0x80 | (point >> 12 & 0x3F)), char(0x80 | (point >> 6 & 0x3F)),
                 char(0x80 | (point & 0x3F))};
}

std::u32string ToCodePoints(std::string_view text)
{
    std::u32string points;
    points.reserve(text.size());
    while (!text.empty())
        points += TakeCodePoint(text);
    return points;
}

std::string FromCodePoints(std::u32string_view points)
{
    std::string text;
    text.reserve(points.size());
    for (const char32_t point : points)
        AppendCodePoint(text, point);
    return text;
}

std::string RepairUtf8(std::string_view text)
{
    std::string repaired;
    repaired.reserve(text.size());
    while (!text.empty())
    {
        const size_t plain = CountPlain(text);
        repaired.append(text, 0, plain);
        text.remove_prefix(plain);
        if (!text.empty()) AppendCodePoint(repaired, TakeCodePoint(text));
    }
    return repaired;
}

std::string ReadUnicode(std::string_view file)
{
    const auto byte = [&](size_t at) { return at < file.size() ? uint32_t(uint8_t(file[at])) : 0; };
    const bool little = file.starts_with("\xFF\xFE"), big = file.starts_with("\xFE\xFF");
    const bool wide =
        file.starts_with(std::string_view("\xFF\xFE\0\0", 4)) || file.starts_with(std::string_view("\0\0\xFE\xFF", 4));
    if (!little && !big && !wide) return RepairUtf8(file.substr(file.starts_with("\xEF\xBB\xBF") ? 3 : 0));

    const size_t size = wide ? 4 : 2;
    std::u32string points;
    for (size_t at = size; at < file.size(); at += size) // after the byte order mark
    {
        char32_t unit = 0;
        for (size_t i = 0; i < size; i++)
            unit |= byte(at + i) << 8 * (little ? i : size - 1 - i);
        const bool pair = !wide && unit >> 10 == 0x37 && !points.empty() && points.back() >> 10 == 0x36;
        if (pair)
            points.back() = 0x10000 + ((points.back() & 0x3FF) << 10 | (unit & 0x3FF));
        else
            points += unit;
    }
    return FromCodePoints(points);
}

size_t Length(std::string_view text)
{
    size_t length = 0;
    for (; !text.empty(); length++)
        TakeCodePoint(text);
    return length;
}

std::string Cut(std::string_view text, size_t from, size_t count)
{
    while (from-- && !text.empty())
        TakeCodePoint(text);
    std::string_view rest = text;
    while (count-- && !rest.empty())
        TakeCodePoint(rest);
    return std::string(text.substr(0, text.size() - rest.size()));
}
}
