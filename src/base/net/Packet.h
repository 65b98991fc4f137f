#pragma once
#include "net/Fields.h"
#include "net/Opcode.h"
#include "net/PacketPrinter.h"
#include "runtime/ComponentType.h"
#include <memory>

// A packet type is a plain struct, also called a record, with its `Header` byte, its fields, and `Fields`, which lists
// them (see net/Fields.h). In names, CG means from the client to a server, and GC from a server to the client.
// A VID is the number of a character or item in the world, a PID that of a player's character, and a vnum the kind of
// an item. All fields have defaults: `PacketCGExchange{EXCHANGE_SUBHEADER_CG_CANCEL}` is complete.
namespace VuriZaz
{
// How a receiver finds the end of a packet. A packet type chooses another value than Static with
// `static constexpr auto Framing = PacketFraming::Dynamic;`.
enum class PacketFraming : uint8_t {
    Static,        // by its fields
    Dynamic,       // the size of the whole packet follows the header byte, in 16 bits
    IgnoredLength, // the size is sent, too, but is only the least that must arrive: the packet ends with its fields
};

template<class T> consteval PacketFraming FramingOf()
{
    if constexpr (requires { PacketFraming(T::Framing); })
        return T::Framing;
    else
        return PacketFraming::Static;
}

namespace Detail
{
// Does the work of Pack() without knowing the type of the packet. `name` is for the log.
std::vector<uint8_t> Pack(const std::string& name, uint8_t header, PacketFraming framing, const void* packet,
                          void (*write)(const void*, PacketWriter&));
}

// Returns the bytes of a packet, header first. If it can't be sent, logs the reason and returns nothing.
template<class T> std::vector<uint8_t> Pack(const T& packet, uint8_t header = T::Header)
{
    return Detail::Pack(TypeName<T>(), header, FramingOf<T>(), &packet,
                        [](const void* p, PacketWriter& writer) { writer(*static_cast<const T*>(p)); });
}

// A received packet of any type. `As` gives access to its fields. Several headers may have the same packet type.
class IncomingPacket
{
public:
    virtual ~IncomingPacket() = default;
    virtual std::string Print() const = 0;
    virtual std::vector<uint8_t> Pack() const = 0;

    template<class T> const T& As() const; // throws std::bad_cast if it has another type
    const uint8_t OpCode;                  // Opcode::Response from a server, Opcode::Request from a client
    std::shared_ptr<void> UnhandledMark;   // while this exists, the connection counts the packet as unhandled

protected:
    explicit IncomingPacket(uint8_t header) : OpCode(header) {}
};

template<class T> struct TypedIncomingPacket final : IncomingPacket
{
    explicit TypedIncomingPacket(uint8_t header) : IncomingPacket(header) {}
    std::string Print() const override { return VuriZaz::Print(record); }
    std::vector<uint8_t> Pack() const override { return VuriZaz::Pack(record, OpCode); }
    T record; // the packet's fields
};
template<class T> const T& IncomingPacket::As() const
{
    return dynamic_cast<const TypedIncomingPacket<T>&>(*this).record;
}
}
