#include "text/Encoding.h"
#include <algorithm>
#include <cstring>

namespace Platform
{
namespace
{
constexpr char32_t Replacement = 0xFFFD; // stands for damaged bytes

// UTF-16 writes a character beyond U+FFFF as a high and a low surrogate, each with 10 of its bits.
bool IsHighSurrogate(char32_t unit) { return unit >= 0xD800 && unit <= 0xDBFF; }
bool IsLowSurrogate(char32_t unit) { return unit >= 0xDC00 && unit <= 0xDFFF; }

// Counts the ASCII bytes at the start; most texts have no others.
size_t CountAscii(std::string_view text)
{
    size_t count = 0;
    for (uint64_t eightBytes; count + sizeof eightBytes <= text.size(); count += sizeof eightBytes)
    {
        std::memcpy(&eightBytes, text.data() + count, sizeof eightBytes);
        if (eightBytes & 0x8080808080808080) break;
    }
    while (count < text.size() && !(text[count] & 0x80))
        count++;
    return count;
}

// Returns how many bytes follow the first one of a character, 0 for a byte that begins none.
int CountContinuationBytes(uint8_t first)
{
    if (first < 0xC2) return 0;
    if (first < 0xE0) return 1;
    if (first < 0xF0) return 2;
    return first < 0xF5 ? 3 : 0;
}
}

char32_t TakeCodePoint(std::string_view& text)
{
    const auto first = uint8_t(text[0]);
    text.remove_prefix(1);
    if (first < 0x80) return first;

    const int continuationBytes = CountContinuationBytes(first);
    if (!continuationBytes || text.empty()) return Replacement;
    // The second byte's range rules out overlong forms, surrogates and what lies beyond U+10FFFF.
    const uint8_t lowest = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    const uint8_t highest = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    if (uint8_t(text[0]) < lowest || uint8_t(text[0]) > highest) return Replacement;
    char32_t point = first & (0x3F >> continuationBytes);
    for (int i = 0; i < continuationBytes; i++)
    {
        const bool isContinuation = !text.empty() && uint8_t(text[0]) >> 6 == 0b10;
        if (!isContinuation) return Replacement;
        point = point << 6 | (uint8_t(text[0]) & 0x3F);
        text.remove_prefix(1);
    }
    return point;
}

void AppendCodePoint(std::string& text, char32_t point)
{
    if (point > 0x10FFFF || IsHighSurrogate(point) || IsLowSurrogate(point)) point = Replacement;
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
        const size_t ascii = CountAscii(text);
        repaired.append(text, 0, ascii);
        text.remove_prefix(ascii);
        if (!text.empty()) AppendCodePoint(repaired, TakeCodePoint(text));
    }
    return repaired;
}

std::string ReadUnicode(std::string_view file)
{
    const auto byte = [&](size_t i) { return i < file.size() ? uint32_t(uint8_t(file[i])) : 0; };
    const bool isLittleEndian = file.starts_with("\xFF\xFE"); // also the start of the UTF-32 mark
    const bool isUtf32 =
        file.starts_with(std::string_view("\xFF\xFE\0\0", 4)) || file.starts_with(std::string_view("\0\0\xFE\xFF", 4));
    const bool isUtf16 = !isUtf32 && (isLittleEndian || file.starts_with("\xFE\xFF"));
    if (!isUtf16 && !isUtf32) return RepairUtf8(file.substr(file.starts_with("\xEF\xBB\xBF") ? 3 : 0));

    const size_t unitSize = isUtf32 ? 4 : 2;
    std::u32string points;
    for (size_t start = unitSize; start < file.size(); start += unitSize) // after the byte order mark
    {
        char32_t unit = 0;
        for (size_t i = 0; i < unitSize; i++)
            unit |= byte(start + i) << 8 * (isLittleEndian ? i : unitSize - 1 - i);
        if (isUtf16 && IsLowSurrogate(unit) && !points.empty() && IsHighSurrogate(points.back()))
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

std::string Substring(std::string_view text, size_t from, size_t count)
{
    while (from-- && !text.empty())
        TakeCodePoint(text);
    std::string_view rest = text;
    while (count-- && !rest.empty())
        TakeCodePoint(rest);
    return std::string(text.substr(0, text.size() - rest.size()));
}
}
