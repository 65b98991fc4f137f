#pragma once
#include "net/PacketReader.h"
#include "net/PacketWriter.h"

// Texts of any letters with their length before them, as 16 bits. The game's own records have Latin-1 (text<25> in Fields.h).
// What is longer than 65535 is refused.
namespace VuriZaz
{
void WriteAscii(PacketWriter& writer, std::string_view text); // UTF-8; bytes are counted
std::string ReadAscii(PacketReader& reader);
void WriteUnicode(PacketWriter& writer, std::string_view text); // UTF-16, low byte first; its units are counted
std::string ReadUnicode(PacketReader& reader);
}
