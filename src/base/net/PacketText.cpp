// Texts in packets are Latin-1: one byte a character.
#include "net/PacketReader.h"
#include "net/PacketWriter.h"
#include "text/Encoding.h"
#include <algorithm>

namespace VuriZaz
{
std::string PacketReader::Text(size_t size)
{
    const auto field = Take(size);
    const auto* begin = reinterpret_cast<const char*>(field.data());
    return FromLatin1({begin, std::find(begin, begin + size, '\0')});
}

void PacketWriter::Text(std::string_view text, size_t size, size_t maxLength)
{
    const std::string bytes = ToLatin1(text);
    if (bytes.size() > maxLength)
        throw PacketError("A text of " + std::to_string(bytes.size()) + " characters in a field for " +
                          std::to_string(maxLength));
    Raw(bytes.data(), bytes.size());
    const size_t padding = size - bytes.size();
    _bytes.resize(_bytes.size() + padding);
}
}
