#pragma once
#include "net/Packet.h"

namespace VuriZaz
{
struct UnknownPacket : PacketError
{
    using PacketError::PacketError;
};

// Knows the packet type of each header byte, for both directions, and splits received bytes into packets.
class PacketHeaderMap
{
public:
    static const PacketHeaderMap& All();

    // Registers packet types under their own headers: `map.Add<PacketGCMove, PacketGCStun>();`
    template<class... Packets> void Add() { (AddWithHeader<Packets>(Packets::Header), ...); }
    template<class Packet> void AddWithHeader(auto header)
    {
        Insert(header, {&ReadPacket<Packet>, FramingOf<Packet>(), &EmptySize<Packet>});
    }

    bool Knows(Opcode::Response header) const { return _responses[header].read; }
    // Returns the number of bytes after the header byte; 0 = none, or a variable number. Eight packets that have grown
    // keep the size of older clients. Nothing for an unknown header, which is logged.
    std::optional<int32_t> GetSize(Opcode::Response header) const;
    bool IsDynamicPacket(Opcode::Response header) const { return _responses[header].framing != PacketFraming::Static; }

    struct ParseResult
    {
        size_t size = 0;                                  // bytes of the first packet; 0 = wait for more bytes
        std::unique_ptr<IncomingPacket> packet = nullptr; // null although there is a size = skip these bytes
    };
    // Both read the first packet of the received bytes. They throw UnknownPacket, which is logged already, or another
    // PacketError. After either, the connection must close.
    ParseResult ParseResponse(std::span<const uint8_t> received) const;
    ParseResult ParseRequest(std::span<const uint8_t> received) const; // for bytes from a client

private:
    struct Entry // all null for an unknown header
    {
        std::unique_ptr<IncomingPacket> (*read)(uint8_t header, PacketReader&) = nullptr;
        PacketFraming framing = PacketFraming::Static;
        size_t (*emptySize)() = nullptr; // returns the size with empty texts and lists
    };
    template<class Packet> static size_t EmptySize()
    {
        PacketWriter writer;
        const Packet empty{};
        writer(empty);
        return writer.Size();
    }
    template<class Packet> static std::unique_ptr<IncomingPacket> ReadPacket(uint8_t header, PacketReader& reader)
    {
        auto packet = std::make_unique<TypedIncomingPacket<Packet>>(header);
        reader(packet->record);
        return packet;
    }
    void Insert(Opcode::Response header, Entry entry);
    void Insert(Opcode::Request header, Entry entry);

    std::array<Entry, 256> _responses, _requests; // by header byte
};
}
