#include "net/PacketHeaderMap.h"
#include "core/Log.h"
#include "net/packets/Catalogues.h"

namespace VuriZaz
{
const PacketHeaderMap& PacketHeaderMap::All()
{
    static const PacketHeaderMap map = [] {
        PacketHeaderMap made;
        RegisterAllPackets(made);
        return made;
    }();
    return map;
}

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
    // Agreed sizes of records that have grown since. The channel uses their fields instead.
    static constexpr std::pair<Opcode::Response, int32_t> Agreed[] = {
        {HEADER_GC_LOGIN_SUCCESS3, 254}, {HEADER_GC_LOGIN_FAILURE, 9}, {HEADER_GC_PLAYER_DELETE_SUCCESS, 0},
        {HEADER_GC_SAFEBOX_SET, 41},     {HEADER_GC_OBSERVER_MOVE, 0}, {HEADER_GC_TARGET_CREATE_NEW, 74},
        {HEADER_GC_MALL_SET, 41},        {HEADER_GC_COLLECTION, 0}};
    if (!Knows(header))
    {
        LogUnknown(header, EnumName(header));
        return std::nullopt;
    }
    if (IsDynamicPacket(header)) return 0;
    for (const auto& [its, size] : Agreed)
        if (its == header) return size;
    return int32_t(_responses[header].emptySize());
}

// The length in a packet includes the header byte and itself.
static PacketHeaderMap::ParseResult Parse(const auto& entry, std::span<const uint8_t> received)
{
    constexpr size_t Prefix = 3;
    std::span<const uint8_t> body = received.subspan(1);
    if (entry.size != PacketFraming::Static)
    {
        if (received.size() < Prefix) return {};
        const size_t length = received[1] | received[2] << 8;
        if (length < Prefix) throw PacketError(fmt::format("A packet of {} bytes", length));
        if (received.size() < length) return {};
        body = received.subspan(Prefix);
        if (entry.size == PacketFraming::Dynamic)
        {
            PacketReader reader(body.first(length - Prefix));
            return {length, entry.read(received[0], reader)};
        }
    }
    try
    {
        PacketReader reader(body);
        auto packet = entry.read(received[0], reader);
        return {received.size() - reader.Left(), std::move(packet)};
    }
    catch (const EndOfData&)
    {
        return {};
    }
}

PacketHeaderMap::ParseResult PacketHeaderMap::ParseResponse(std::span<const uint8_t> received) const
{
    if (received.empty()) return {};
    const auto header = Opcode::Response(received[0]);
    if (header == Opcode::HEADER_GC_NONE) return {1};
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
