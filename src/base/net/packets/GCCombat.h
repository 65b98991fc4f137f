#pragma once
#include "net/Packet.h"

// Packets from the server (GC) about movement and combat of characters in view. `Fields` lists what is sent: see
// net/Fields.h.
namespace VuriZaz
{
struct PacketGCMove
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHARACTER_MOVE;
    uint8_t Func = 0, Arg = 0; // EnumFunc and its argument
    uint8_t Rot = 0;           // in steps of 5 degrees
    uint32_t VID = 0;
    float X = 0, Y = 0;
    uint32_t Time = 0, Duration = 0; // server clock, milliseconds
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Func, self.Arg, self.Rot, self.VID, hundredths(self.X), hundredths(self.Y), self.Time, self.Duration);
    }
};

struct PacketGCSyncPositionElement
{
    uint32_t VID = 0;
    float X = 0, Y = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID, hundredths(self.X), hundredths(self.Y)); }
};
struct PacketGCSyncPosition // corrects positions
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_SYNC_POSITION;
    static constexpr auto Framing = PacketFraming::Dynamic;
    std::vector<PacketGCSyncPositionElement> Elements{};
    static void Fields(auto& self, auto&& wire) { wire(rest(self.Elements)); }
};

struct PacketGCOwnership
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_OWNERSHIP;
    uint32_t OwnerVID = 0; // the character whose hits push the victim
    uint32_t VictimVID = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.OwnerVID, self.VictimVID); }
};

struct PacketGCStun
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_STUN;
    uint32_t VID = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID); }
};

struct PacketGCDead
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_DEAD;
    uint32_t VID = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID); }
};

struct PacketGCTarget
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_TARGET;
    uint32_t VID = 0; // the player's current target; 0 = none
    uint8_t HpPercent = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.HpPercent); }
};

struct PacketGCDamageInfo
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_DAMAGE_INFO;
    uint32_t VID = 0; // the victim
    uint8_t Flag = 0; // bits of EnumDamageFlag
    int32_t Damage = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.Flag, self.Damage); }
};

struct PacketGCChangeSpeed
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHANGE_SPEED;
    uint32_t VID = 0;
    uint16_t MovingSpeed = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.MovingSpeed); }
};

struct PacketGCWalkMode
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_WALK_MODE;
    uint32_t VID = 0;
    uint8_t Mode = 0; // 0 = runs, otherwise walks
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.Mode); }
};

struct PacketGCCreateFly // a projectile
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CREATE_FLY;
    uint8_t Type = 0; // index of its effect
    uint32_t StartVID = 0, EndVID = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Type, self.StartVID, self.EndVID); }
};

struct PacketGCFlyTargeting // the target of the next projectile; replaces all earlier targets
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_FLY_TARGETING;
    uint32_t ShooterVID = 0, TargetVID = 0; // TargetVID 0 = the target is the point X, Y
    int32_t X = 0, Y = 0;                   // in hundredths of a map unit
    static void Fields(auto& self, auto&& wire) { wire(self.ShooterVID, self.TargetVID, self.X, self.Y); }
};
struct PacketGCAddFlyTargeting : PacketGCFlyTargeting // a further target
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_ADD_FLY_TARGETING;
};

struct PacketGCDigMotion
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_DIG_MOTION;
    uint32_t VID = 0, TargetVID = 0; // the miner and the vein
    uint8_t Count = 0;               // of digging motions
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.TargetVID, self.Count); }
};

// ---- packets that the game doesn't use yet

struct PacketGCMotion
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MOTION;
    uint32_t VID = 0, VictimVID = 0;
    uint16_t Motion = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.VictimVID, self.Motion); }
};

struct PacketGCPosition
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHARACTER_POSITION;
    uint32_t VID = 0;
    uint8_t Position = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.Position); }
};

struct PacketGCMount
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MOUNT;
    uint32_t VID = 0, MountVID = 0;
    uint8_t Pos = 0;
    uint32_t X = 0, Y = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.VID, self.MountVID, self.Pos, self.X, self.Y); }
};
}
