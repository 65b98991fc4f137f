#pragma once
#include "net/Packet.h"

namespace VuriZaz
{
struct UnknownPacket : PacketError
{
    using PacketError::PacketError;
};

// Finds the record for each header byte, in both directions.
class PacketHeaderMap
{
public:
    static const PacketHeaderMap& All();

    // Each catalogue adds its records: `map.Add<PacketGCMove, PacketGCStun>();`
    template<class... Records> void Add() { (AddWithHeader<Records>(Records::Header), ...); }
    template<class Record> void AddWithHeader(auto header)
    {
        Insert(header, {&ReadRecord<Record>, FramingOf<Record>(), &EmptySize<Record>});
    }

    bool Knows(Opcode::Response header) const { return _responses[header].read; }
    // Bytes behind the header byte, 0 = variable; logs unknown headers.
    std::optional<int32_t> GetSize(Opcode::Response header) const;
    bool IsDynamicPacket(Opcode::Response header) const { return _responses[header].size != PacketFraming::Static; }

    // The first packet of the received bytes, and its size. Size 0 = wait for more bytes. A size without a packet =
    // skip these bytes.
    struct ParseResult
    {
        size_t size = 0;
        std::unique_ptr<IncomingPacket> packet = nullptr;
    };
    // Both throw UnknownPacket, which is logged already, or another PacketError. After either, the connection must
    // close.
    ParseResult ParseResponse(std::span<const uint8_t> received) const;
    ParseResult ParseRequest(std::span<const uint8_t> received) const; // for bytes from a client

private:
    struct Entry
    {
        std::unique_ptr<IncomingPacket> (*read)(uint8_t header, PacketReader&) = nullptr;
        PacketFraming size = PacketFraming::Static;
        size_t (*emptySize)() = nullptr; // size with empty texts and lists
    };
    template<class Record> static size_t EmptySize()
    {
        PacketWriter writer;
        const Record empty{};
        writer(empty);
        return writer.Size();
    }
    template<class Record> static std::unique_ptr<IncomingPacket> ReadRecord(uint8_t header, PacketReader& reader)
    {
        auto packet = std::make_unique<TypedIncomingPacket<Record>>(header);
        reader(packet->record);
        return packet;
    }
    void Insert(Opcode::Response header, Entry entry);
    void Insert(Opcode::Request header, Entry entry);

    std::array<Entry, 256> _responses, _requests;
};
}
