#pragma once
#include "net/PacketReader.h"
#include "net/PacketWriter.h"
#include <fmt/format.h>

// Texts of any letters with their length before them, as 16 bits. The game's own records have Latin-1 (text<25> in Fields.h).
// What is longer than 65535 is refused.
namespace VuriZaz
{
void WriteAscii(PacketWriter& writer, std::string_view text, const char* codePage = "UTF-8"); // bytes are counted
std::string ReadAscii(PacketReader& reader, const char* codePage = "UTF-8");
void WriteUnicode(PacketWriter& writer, std::string_view text); // UTF-16, low byte first; its units are counted
std::string ReadUnicode(PacketReader& reader);

// Several of them one after another, their number isn't told. Of a range of any values, each as it is printed.
void WriteAsciiArray(PacketWriter& writer, const auto& values, const char* codePage = "UTF-8")
{
    for (const auto& value : values) WriteAscii(writer, fmt::format("{}", value), codePage);
}
void WriteUnicodeArray(PacketWriter& writer, const auto& values)
{
    for (const auto& value : values) WriteUnicode(writer, fmt::format("{}", value));
}
std::vector<std::string> ReadAsciiArray(PacketReader& reader, size_t count, const char* codePage = "UTF-8");
std::vector<std::string> ReadUnicodeArray(PacketReader& reader, size_t count);
}
