#include "net/GamePacket.h"
#include "net/Fields.h"
#include "text/CodePages.h"

namespace VuriZaz
{
namespace
{
// UTF-16 writes characters from here on as two units: a high surrogate, then a low one. Each has 10 bits of the
// character's distance from FirstPair.
constexpr char32_t FirstPair = 0x10000, HighSurrogate = 0xD800, LowSurrogate = 0xDC00;
constexpr char32_t PayloadBits = 0x3FF;
bool IsHighSurrogate(char32_t unit) { return (unit & ~PayloadBits) == HighSurrogate; }
bool IsLowSurrogate(char32_t unit) { return (unit & ~PayloadBits) == LowSurrogate; }

std::vector<uint16_t> ToUtf16(std::string_view text)
{
    std::vector<uint16_t> units;
    for (const char32_t character : ToCodePoints(text))
        if (character < FirstPair)
            units.push_back(uint16_t(character));
        else
        {
            units.push_back(uint16_t(HighSurrogate + ((character - FirstPair) >> 10)));
            units.push_back(uint16_t(LowSurrogate + (character & PayloadBits)));
        }
    return units;
}

std::string FromUtf16(std::span<const uint8_t> bytes)
{
    std::u32string characters;
    for (size_t i = 0; i < bytes.size(); i += 2)
    {
        const char32_t unit = bytes[i] | char32_t(bytes[i + 1]) << 8;
        if (IsLowSurrogate(unit) && !characters.empty() && IsHighSurrogate(characters.back()))
            characters.back() = FirstPair + ((characters.back() & PayloadBits) << 10 | (unit & PayloadBits));
        else
            characters += unit;
    }
    return FromCodePoints(characters);
}

// Returns the units with their number before them.
template<class Units> std::vector<uint8_t> WithLength(const Units& units)
{
    PacketWriter writer;
    const size_t length = units.size();
    writer(as<uint16_t>(length));
    writer.Raw(units.data(), length * sizeof(typename Units::value_type));
    return writer.Bytes();
}

// Reads a number of units, then returns the bytes of these units.
std::span<const uint8_t> TakeWithLength(PacketReader& reader, size_t unitSize)
{
    uint16_t length = 0;
    reader(length);
    return reader.Take(length * unitSize);
}
}

GamePacket::GamePacket(const GamePacket& other) : _opcode(other._opcode)
{
    const std::lock_guard lock(other._lock);
    _locked = other._locked;
    _bytes = other._bytes;
    _position = _locked ? 0 : _bytes.size();
}

std::vector<uint8_t> GamePacket::GetBytes() const
{
    const std::lock_guard lock(_lock);
    return _bytes;
}

void GamePacket::Lock()
{
    const std::lock_guard lock(_lock);
    if (!std::exchange(_locked, true)) _position = 0;
}

// ---- position

int64_t GamePacket::Seek(int64_t offset, SeekOrigin origin)
{
    size_t base = 0;
    if (origin == SeekOrigin::Current) base = _position;
    if (origin == SeekOrigin::End) base = _bytes.size();
    if (offset < -int64_t(base) || offset > int64_t(MaxPacketSize))
        throw PacketError("There is no such position in the packet");
    _position = size_t(int64_t(base) + offset);
    return int64_t(_position);
}

int64_t GamePacket::SeekWrite(int64_t offset, SeekOrigin origin)
{
    const std::lock_guard lock(_lock);
    if (_locked) throw PacketError("Cannot SeekWrite on a locked Packet.");
    return Seek(offset, origin);
}

int64_t GamePacket::SeekRead(int64_t offset, SeekOrigin origin)
{
    const std::lock_guard lock(_lock);
    if (!_locked) throw PacketError("Cannot SeekRead on an unlocked Packet.");
    return Seek(offset, origin);
}

size_t GamePacket::RemainingRead() const
{
    const std::lock_guard lock(_lock);
    if (!_locked) throw PacketError("Cannot SeekRead on an unlocked Packet."); // the same error as in SeekRead()
    return _bytes.size() - std::min(_position, _bytes.size());
}

void GamePacket::WriteBytes(std::span<const uint8_t> bytes)
{
    const std::lock_guard lock(_lock);
    if (_locked) throw PacketError("Cannot Write to a locked Packet.");
    const size_t end = _position + bytes.size();
    if (end > _bytes.size()) _bytes.resize(end);
    std::ranges::copy(bytes, _bytes.begin() + ptrdiff_t(_position));
    _position = end;
}

void GamePacket::Read(const std::function<void(PacketReader&)>& read)
{
    const std::lock_guard lock(_lock);
    if (!_locked) throw PacketError("Cannot Read from an unlocked Packet.");
    PacketReader reader(std::span(_bytes).subspan(std::min(_position, _bytes.size())));
    read(reader);
    _position = _bytes.size() - reader.Left();
}

// ---- texts

void GamePacket::WriteString(std::string_view value, size_t padding)
{
    PacketWriter writer;
    writer.Text(value, padding + 1, padding);
    WriteBytes(writer.Bytes());
}

void GamePacket::WriteAscii(std::string_view value, const char* codePage)
{
    WriteBytes(WithLength(ToCodePage(value, codePage)));
}
void GamePacket::WriteUnicode(std::string_view value) { WriteBytes(WithLength(ToUtf16(value))); }

std::string GamePacket::ReadAscii(const char* codePage)
{
    std::string text;
    Read([&](PacketReader& reader) {
        const auto bytes = TakeWithLength(reader, 1);
        text = FromCodePage({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, codePage);
    });
    return text;
}

std::string GamePacket::ReadUnicode()
{
    std::string text;
    Read([&](PacketReader& reader) { text = FromUtf16(TakeWithLength(reader, sizeof(uint16_t))); });
    return text;
}

std::vector<std::string> GamePacket::ReadAsciiArray(size_t count, const char* codePage)
{
    std::vector<std::string> texts;
    while (count--)
        texts.push_back(ReadAscii(codePage));
    return texts;
}

std::vector<std::string> GamePacket::ReadUnicodeArray(size_t count)
{
    std::vector<std::string> texts;
    while (count--)
        texts.push_back(ReadUnicode());
    return texts;
}
}
