#include "net/PacketTexts.h"
#include "net/Fields.h"
#include "text/CodePages.h"

namespace VuriZaz
{
namespace
{
constexpr char32_t FirstPair = 0x10000; // what lies above takes two units: a high one, then a low one
bool IsHigh(char32_t unit) { return unit >> 10 == 0x36; }
bool IsLow(char32_t unit) { return unit >> 10 == 0x37; }

void WriteLength(PacketWriter& writer, size_t length) { writer(as<uint16_t>(length)); }
}

void WriteAscii(PacketWriter& writer, std::string_view text, const char* codePage)
{
    const std::string bytes = ToCodePage(text, codePage);
    WriteLength(writer, bytes.size());
    writer.Raw(bytes.data(), bytes.size());
}

std::string ReadAscii(PacketReader& reader, const char* codePage)
{
    uint16_t length = 0;
    reader(length);
    const auto bytes = reader.Take(length);
    return FromCodePage({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, codePage);
}

void WriteUnicode(PacketWriter& writer, std::string_view text)
{
    std::vector<uint16_t> units;
    for (const char32_t point : ToCodePoints(text))
    {
        if (point >= FirstPair) units.push_back(uint16_t(0xD800 + ((point - FirstPair) >> 10)));
        units.push_back(point >= FirstPair ? uint16_t(0xDC00 + (point & 0x3FF)) : uint16_t(point));
    }
    WriteLength(writer, units.size());
    writer.Raw(units.data(), units.size() * sizeof(uint16_t));
}

std::string ReadUnicode(PacketReader& reader)
{
    uint16_t length = 0;
    reader(length);
    const auto bytes = reader.Take(size_t(length) * sizeof(uint16_t));
    std::u32string points;
    for (size_t at = 0; at < bytes.size(); at += 2)
    {
        const char32_t unit = bytes[at] | char32_t(bytes[at + 1]) << 8;
        if (IsLow(unit) && !points.empty() && IsHigh(points.back())) points.back() = FirstPair + ((points.back() & 0x3FF) << 10 | (unit & 0x3FF));
        else points += unit;
    }
    return FromCodePoints(points);
}

std::vector<std::string> ReadAsciiArray(PacketReader& reader, size_t count, const char* codePage)
{
    std::vector<std::string> texts;
    while (count--) texts.push_back(ReadAscii(reader, codePage));
    return texts;
}

std::vector<std::string> ReadUnicodeArray(PacketReader& reader, size_t count)
{
    std::vector<std::string> texts;
    while (count--) texts.push_back(ReadUnicode(reader));
    return texts;
}
}
