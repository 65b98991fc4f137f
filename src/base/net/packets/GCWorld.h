#pragma once
#include "net/Packet.h"

// Packets from the server (GC) about effects in the world, marks on its map, and targets that quests point to. `Fields`
// lists what is sent: see net/Fields.h.
namespace VuriZaz
{
struct PacketGCSpecialEffect
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SPECIAL_EFFECT;
    uint8_t Type = 0; // number of the effect, 1 to 26
    uint32_t VID = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Type, self.VID); }
};

struct PacketGCSpecificEffect
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SPECIFIC_EFFECT;
    uint32_t VID = 0;
    std::string EffectFile{}; // legacy path, see filelib/FileManager.h
    static void Fields(auto& self, auto&& wire) { wire(self.VID, text<128>(self.EffectFile)); }
};

struct PacketNpcPosition
{
    uint8_t Type = 0; // EnumActorType, which selects its mark on the map
    uint32_t NpcId = 0;
    int32_t X = 0, Y = 0; // map units
    static void Fields(auto& self, auto&& wire) { wire(self.Type, self.NpcId, hundredths(self.X), hundredths(self.Y)); }
};
struct PacketGCNPCPosition
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_NPC_POSITION;
    static constexpr auto Framing = PacketFraming::Dynamic;
    std::vector<PacketNpcPosition> NpcPositions{};
    static void Fields(auto& self, auto&& wire) { wire(counted<uint16_t>(self.NpcPositions)); }
};

struct PacketGCChannel
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHANNEL;
    uint8_t Channel = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Channel); }
};

struct PacketGCMarkDiffData // the client ignores it
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MARK_DIFF_DATA;
    static void Fields(auto&, auto&&) {}
};

// Targets

namespace Network
{
// The type in packets. VuriZaz has an enumeration of the same name without the tutorial.
ENUMERATION(EnumCreateTargetType, uint8_t, CREATE_TARGET_TYPE_NONE, CREATE_TARGET_TYPE_LOCATION,
            CREATE_TARGET_TYPE_CHARACTER, CREATE_TARGET_TYPE_TUTORIAL = 4)
}
struct PacketGCTargetCreateNew
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_TARGET_CREATE_NEW;
    uint32_t Id = 0;
    std::string Name{};
    uint32_t Arg1 = 0, Arg2 = 0; // Arg1 is the VID of the target; for the tutorial both are a position in hundredths
    Network::EnumCreateTargetType Type{};
    uint32_t VID() const { return Arg1; }
    static void Fields(auto& self, auto&& wire) { wire(self.Id, text<65>(self.Name), self.Arg1, self.Arg2, self.Type); }
};

struct PacketGCTargetUpdate
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_TARGET_UPDATE;
    uint32_t Id = 0;
    float X = 0, Y = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Id, hundredths(self.X), hundredths(self.Y)); }
};

struct PacketGCTargetDelete
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_TARGET_DELETE;
    uint32_t Id = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Id); }
};

// Not used

struct PacketGCDungeon
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_DUNGEON;
    static constexpr auto Framing = PacketFraming::Dynamic;
    uint8_t Subheader = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Subheader); }
};

struct PacketGCUnk213
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_UNK_213;
    uint8_t Unk = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Unk); }
};
}
