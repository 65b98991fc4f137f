#include "net/GamePacket.h"
#include "net/Fields.h"
#include "text/CodePages.h"

namespace VuriZaz
{
namespace
{
constexpr char32_t FirstPair = 0x10000; // from here on, characters take two units: a high one, then a low one
bool IsHigh(char32_t unit) { return unit >> 10 == 0x36; }
bool IsLow(char32_t unit) { return unit >> 10 == 0x37; }

std::vector<uint16_t> ToUnits(std::string_view text)
{
    std::vector<uint16_t> units;
    for (const char32_t point : ToCodePoints(text))
    {
        if (point >= FirstPair) units.push_back(uint16_t(0xD800 + ((point - FirstPair) >> 10)));
        units.push_back(point >= FirstPair ? uint16_t(0xDC00 + (point & 0x3FF)) : uint16_t(point));
    }
    return units;
}

std::string FromUnits(std::span<const uint8_t> bytes)
{
    std::u32string points;
    for (size_t at = 0; at < bytes.size(); at += 2)
    {
        const char32_t unit = bytes[at] | char32_t(bytes[at + 1]) << 8;
        if (IsLow(unit) && !points.empty() && IsHigh(points.back()))
            points.back() = FirstPair + ((points.back() & 0x3FF) << 10 | (unit & 0x3FF));
        else
            points += unit;
    }
    return FromCodePoints(points);
}

template<class Units> std::vector<uint8_t> WithLength(const Units& units)
{
    PacketWriter writer;
    const size_t length = units.size();
    writer(as<uint16_t>(length));
    writer.Raw(units.data(), length * sizeof(typename Units::value_type));
    return writer.Bytes();
}

std::span<const uint8_t> TakeWithLength(PacketReader& reader, size_t unit)
{
    uint16_t length = 0;
    reader(length);
    return reader.Take(length * unit);
}
}

GamePacket::GamePacket(const GamePacket& other) : _opcode(other._opcode)
{
    const std::lock_guard hold(other._lock);
    _locked = other._locked;
    _bytes = other._bytes;
    _position = _locked ? 0 : _bytes.size();
}

std::vector<uint8_t> GamePacket::GetBytes() const
{
    const std::lock_guard hold(_lock);
    return _bytes;
}

void GamePacket::Lock()
{
    const std::lock_guard hold(_lock);
    if (!std::exchange(_locked, true)) _position = 0;
}

// ---- position

int64_t GamePacket::Seek(int64_t offset, SeekOrigin origin)
{
    const size_t base = origin == SeekOrigin::Begin ? 0 : origin == SeekOrigin::Current ? _position : _bytes.size();
    if (offset < -int64_t(base) || offset > int64_t(LongestPacket))
        throw PacketError("There is no such place in the packet");
    _position = size_t(int64_t(base) + offset);
    return int64_t(_position);
}

int64_t GamePacket::SeekWrite(int64_t offset, SeekOrigin origin)
{
    const std::lock_guard hold(_lock);
    if (_locked) throw PacketError("Cannot SeekWrite on a locked Packet.");
    return Seek(offset, origin);
}

int64_t GamePacket::SeekRead(int64_t offset, SeekOrigin origin)
{
    const std::lock_guard hold(_lock);
    if (!_locked) throw PacketError("Cannot SeekRead on an unlocked Packet.");
    return Seek(offset, origin);
}

size_t GamePacket::RemainingRead() const
{
    const std::lock_guard hold(_lock);
    if (!_locked) throw PacketError("Cannot SeekRead on an unlocked Packet.");
    return _bytes.size() - std::min(_position, _bytes.size());
}

void GamePacket::Put(std::span<const uint8_t> bytes)
{
    const std::lock_guard hold(_lock);
    if (_locked) throw PacketError("Cannot Write to a locked Packet.");
    const size_t end = _position + bytes.size();
    if (end > _bytes.size()) _bytes.resize(end);
    std::ranges::copy(bytes, _bytes.begin() + ptrdiff_t(_position));
    _position = end;
}

void GamePacket::Read(const std::function<void(PacketReader&)>& read)
{
    const std::lock_guard hold(_lock);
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
    Put(writer.Bytes());
}

void GamePacket::WriteAscii(std::string_view value, const char* codePage)
{
    Put(WithLength(ToCodePage(value, codePage)));
}
void GamePacket::WriteUnicode(std::string_view value) { Put(WithLength(ToUnits(value))); }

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
    Read([&](PacketReader& reader) { text = FromUnits(TakeWithLength(reader, sizeof(uint16_t))); });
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
