#pragma once
#include "net/Packet.h"
#include <cmath>

// Packets from the server (GC) about characters in view: appearance, state, warps and duels. `Fields` lists what is
// sent: see net/Fields.h.
namespace VuriZaz
{
// An angle in degrees. The server's angles start at the opposite direction and turn the other way. The conversion is
// its own inverse. Above 540 the result is negative, as std::fmod keeps the sign.
auto mirroredAngle(auto& value)
{
    constexpr auto mirror = [](float angle) { return std::fmod(180.0f - angle + 360.0f, 360.0f); };
    return mapped<float>(value, mirror, mirror);
}

// A character comes into view. For players and NPCs, name and appearance follow in a PacketGCCharacterAdditionalInfo.
struct PacketGCCharacterAdd
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHARACTER_ADD;
    uint32_t VID = 0;
    float Angle = 0, X = 0, Y = 0, Z = 0;
    uint8_t Type = 0; // EnumActorType
    uint16_t Race = 0;
    uint8_t MovingSpeed = 0, AttackSpeed = 0; // percent
    uint8_t StateFlag = 0;                    // bits of EnumEntityStateFlag
    std::array<uint32_t, 2> AffectFlag{};     // a bit for each affect
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, mirroredAngle(self.Angle), hundredths(self.X), hundredths(self.Y), hundredths(self.Z), self.Type,
             self.Race, self.MovingSpeed, self.AttackSpeed, self.StateFlag, self.AffectFlag);
    }
    // Replaces the position, cut to whole units. The session doesn't use this: it converts the position itself, with
    // its fractions.
    void SetPosition(float x, float y)
    {
        X = std::trunc(x);
        Y = std::trunc(y);
    }
};

struct PacketGCCharacterAdditionalInfo
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHAR_ADDITIONAL_INFO;
    uint32_t VID = 0; // the character announced last
    std::string Name{};
    std::array<uint16_t, 5> Parts{}; // armour, weapon, unused, hair, sash
    uint8_t Empire = 0;              // EnumEmpire
    uint32_t GuildId = 0, Level = 0;
    int16_t Alignment = 0;  // the player's reputation
    uint8_t PkMode = 0;     // EnumPkMode: whom the player may attack
    uint32_t MountVnum = 0; // 0 = on foot
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, text<CharacterNameSize>(self.Name), self.Parts, self.Empire, self.GuildId, self.Level,
             self.Alignment, self.PkMode, self.MountVnum);
    }
};

struct PacketGCCharacterAdd2 // combines both; not used
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHARACTER_ADD2;
    uint32_t VID = 0;
    std::string Name{};
    float Angle = 0;
    int32_t X = 0, Y = 0, Z = 0;
    uint8_t Type = 0;
    uint16_t Race = 0;
    std::array<uint16_t, 5> Parts{};
    uint8_t MovingSpeed = 0, AttackSpeed = 0, StateFlag = 0;
    std::array<uint32_t, 2> AffectFlag{};
    uint8_t Empire = 0;
    uint32_t GuildId = 0;
    int16_t Alignment = 0;
    uint8_t PkMode = 0;
    uint32_t MountVnum = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, text<CharacterNameSize>(self.Name), self.Angle, self.X, self.Y, self.Z, self.Type, self.Race,
             self.Parts, self.MovingSpeed, self.AttackSpeed, self.StateFlag, self.AffectFlag, self.Empire, self.GuildId,
             self.Alignment, self.PkMode, self.MountVnum);
    }
};

struct PacketGCCharacterUpdate // the fields have the same meaning as above
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHARACTER_UPDATE;
    uint32_t VID = 0;
    std::array<uint16_t, 5> Part{};
    uint8_t MovingSpeed = 0, AttackSpeed = 0, StateFlag = 0;
    std::array<uint32_t, 2> AffectFlag{};
    uint32_t GuildId = 0;
    int16_t Alignment = 0;
    uint8_t PkMode = 0;
    uint32_t MountVnum = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, self.Part, self.MovingSpeed, self.AttackSpeed, self.StateFlag, self.AffectFlag, self.GuildId,
             self.Alignment, self.PkMode, self.MountVnum);
    }
};
struct PacketGCCharacterUpdate2 : PacketGCCharacterUpdate
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHARACTER_UPDATE2;
};

struct PacketGCCharacterDelete
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHARACTER_DEL;
    uint32_t VID = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID); }
};

// Observers; the client ignores them

struct PacketGCObserverMove
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_OBSERVER_MOVE;
    uint32_t VID = 0;
    int16_t X = 0, Y = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.X, self.Y); }
};
struct PacketGCObserverAdd : PacketGCObserverMove // not used
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_OBSERVER_ADD;
};
struct PacketGCObserverRemove // not used
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_OBSERVER_REMOVE;
    uint32_t VID = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID); }
};

// Warps and duels

struct PacketGCWarp // moves the player to another map, perhaps on another server
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_WARP;
    int32_t X = 0, Y = 0; // destination, in hundredths of a map unit
    uint32_t Addr = 0;    // IPv4, the first part in the lowest byte
    uint16_t Port = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.X, self.Y, self.Addr, self.Port); }
};

struct PacketGCPVP // changes the relation between two players
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PVP;
    uint32_t SrcVID = 0, DstVID = 0;
    uint8_t Mode = 0; // EnumPVPMode
    static void Fields(auto& self, auto&& wire) { wire(self.SrcVID, self.DstVID, self.Mode); }
};

struct PacketGCDuelStart
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_DUEL_START;
    static constexpr auto Framing = PacketFraming::Dynamic;
    static void Fields(auto&, auto&&) {} // whatever it contains isn't read
};
}
