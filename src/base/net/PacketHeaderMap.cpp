#include "net/PacketHeaderMap.h"
#include "core/Log.h"
#include "net/packets/Catalogues.h"

namespace VuriZaz
{
const PacketHeaderMap& PacketHeaderMap::All()
{
    static const PacketHeaderMap all = [] {
        PacketHeaderMap map;
        RegisterAllPackets(map);
        return map;
    }();
    return all;
}

// Returns the logged text.
static std::string LogUnknown(uint8_t header, std::string_view name)
{
    std::string text = "Unhandled packet: " + (name.empty() ? std::to_string(header) : std::string(name));
    Log::Error(text);
    return text;
}

static void InsertOnce(auto& entry, const auto& added, std::string_view name)
{
    if (entry.read) throw std::logic_error(fmt::format("{} has a record already", name));
    entry = added;
}
void PacketHeaderMap::Insert(Opcode::Response header, Entry entry)
{
    InsertOnce(_responses[header], entry, EnumName(header));
}
void PacketHeaderMap::Insert(Opcode::Request header, Entry entry)
{
    InsertOnce(_requests[header], entry, EnumName(header));
}

std::optional<int32_t> PacketHeaderMap::GetSize(Opcode::Response header) const
{
    using enum Opcode::Response;
    // These packets have got more fields since older clients, whose sizes are kept here. Nothing is read by them: a
    // packet ends with its last field or at the length that it carries, and only tests ask for its size.
    static constexpr std::pair<Opcode::Response, int32_t> OlderSizes[] = {
        {HEADER_GC_LOGIN_SUCCESS3, 254}, {HEADER_GC_LOGIN_FAILURE, 9}, {HEADER_GC_PLAYER_DELETE_SUCCESS, 0},
        {HEADER_GC_SAFEBOX_SET, 41},     {HEADER_GC_OBSERVER_MOVE, 0}, {HEADER_GC_TARGET_CREATE_NEW, 74},
        {HEADER_GC_MALL_SET, 41},        {HEADER_GC_COLLECTION, 0}};
    if (!Knows(header))
    {
        LogUnknown(header, EnumName(header));
        return std::nullopt;
    }
    if (IsDynamicPacket(header)) return 0;
    for (const auto& [olderHeader, size] : OlderSizes)
        if (olderHeader == header) return size;
    return int32_t(_responses[header].emptySize());
}

static constexpr size_t HeaderSize = 1;
static constexpr size_t PrefixSize = HeaderSize + 2; // with the length of the whole packet

// Reads a packet that ends with its last field.
static PacketHeaderMap::ParseResult ParseByFields(const auto& entry, std::span<const uint8_t> received,
                                                  size_t prefixSize)
{
    try
    {
        PacketReader reader(received.subspan(prefixSize));
        auto packet = entry.read(received[0], reader);
        return {received.size() - reader.Left(), std::move(packet)};
    }
    catch (const EndOfData&)
    {
        return {}; // the rest hasn't arrived yet
    }
}

static PacketHeaderMap::ParseResult Parse(const auto& entry, std::span<const uint8_t> received)
{
    if (entry.framing == PacketFraming::Static) return ParseByFields(entry, received, HeaderSize);
    if (received.size() < PrefixSize) return {};
    const size_t length = received[1] | received[2] << 8;
    if (length < PrefixSize) throw PacketError(fmt::format("A packet of {} bytes", length));
    if (received.size() < length) return {};
    if (entry.framing == PacketFraming::IgnoredLength) return ParseByFields(entry, received, PrefixSize);
    PacketReader reader(received.subspan(PrefixSize, length - PrefixSize));
    return {length, entry.read(received[0], reader)};
}

PacketHeaderMap::ParseResult PacketHeaderMap::ParseResponse(std::span<const uint8_t> received) const
{
    if (received.empty()) return {};
    const auto header = Opcode::Response(received[0]);
    if (header == Opcode::HEADER_GC_NONE) return {.size = 1}; // a byte to skip
    if (!Knows(header)) throw UnknownPacket(LogUnknown(header, EnumName(header)));
    return Parse(_responses[header], received);
}

PacketHeaderMap::ParseResult PacketHeaderMap::ParseRequest(std::span<const uint8_t> received) const
{
    if (received.empty()) return {};
    const auto header = Opcode::Request(received[0]);
    if (!_requests[header].read) throw UnknownPacket(LogUnknown(header, EnumName(header)));
    return Parse(_requests[header], received);
}
}
