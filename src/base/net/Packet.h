#pragma once
#include "net/Fields.h"
#include "net/Opcode.h"
#include "net/PacketPrinter.h"
#include "runtime/ComponentType.h"
#include <memory>

// Records have defaults for all fields, texts and lists too: `PacketCGExchange{EXCHANGE_SUBHEADER_CG_CANCEL}` is complete.
namespace VuriZaz
{
// How long a packet is. `static constexpr auto Framing = PacketSize::Dynamic;` in a record says that its length travels behind
// the header byte, as 16 bits that count the whole packet. `Loose`: it travels, but only the fields tell where the packet ends.
enum class PacketSize : uint8_t { Static, Dynamic, Loose };

template<class T> consteval PacketSize SizeOf()
{
    if constexpr (requires { PacketSize(T::Framing); }) return T::Framing;
    else return PacketSize::Static;
}

namespace Detail
{
std::vector<uint8_t> Pack(const std::string& name, uint8_t header, PacketSize size, const void* packet, void (*write)(const void*, PacketWriter&));
}

// The bytes of a packet, header first. Empty if it can't be sent; that is logged.
template<class T> std::vector<uint8_t> Pack(const T& packet, uint8_t header = T::Header)
{
    return Detail::Pack(TypeName<T>(), header, SizeOf<T>(), &packet, [](const void* p, PacketWriter& writer) { writer(*static_cast<const T*>(p)); });
}

// A packet that has arrived. Several headers may bring the same record.
class IncomingPacket
{
public:
    virtual ~IncomingPacket() = default;
    virtual std::string Print() const = 0;
    virtual std::vector<uint8_t> Pack() const = 0;

    template<class T> const T& As() const; // throws if it is another record
    const uint8_t OpCode;                  // Opcode::Response from a server, Opcode::Request from a client
    std::shared_ptr<void> Counted;         // by its connection among what nobody has handled, until it is gone

protected:
    explicit IncomingPacket(uint8_t header) : OpCode(header) {}
};

template<class T> struct ArrivedPacket final : IncomingPacket
{
    explicit ArrivedPacket(uint8_t header) : IncomingPacket(header) {}
    std::string Print() const override { return VuriZaz::Print(record); }
    std::vector<uint8_t> Pack() const override { return VuriZaz::Pack(record, OpCode); }
    T record;
};
template<class T> const T& IncomingPacket::As() const { return dynamic_cast<const ArrivedPacket<T>&>(*this).record; }
}
