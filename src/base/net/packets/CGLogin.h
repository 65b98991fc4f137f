#pragma once
#include "core/Enumerations.h"
#include "net/Packet.h"

// Packets from the client (CG), from the first handshake until its character enters the world. `Fields` lists what is
// sent: see net/Fields.h.
namespace VuriZaz
{
struct PacketCGHandshake
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_HANDSHAKE;
    uint32_t Handshake = 0, Time = 0; // as the server sent them
    uint32_t Delta = 0;               // milliseconds of the client's clock since the last handshake
    static void Fields(auto& self, auto&& wire) { wire(self.Handshake, self.Time, self.Delta); }
};

// Replies to a handshake that arrives later than the one at the start of the connection. Same fields as there.
struct PacketCGTimeSync
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_TIME_SYNC;
    uint32_t Handshake = 0, Time = 0, Delta = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Handshake, self.Time, self.Delta); }
};

struct PacketCGKeyAgreement
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_KEY_AGREEMENT;
    uint16_t AgreedLength = 0, DataLength = 0; // both the length of the public key
    std::array<uint8_t, 256> Data{};           // begins with the public key
    static void Fields(auto& self, auto&& wire) { wire(self.AgreedLength, self.DataLength, secret(self.Data)); }
};

struct PacketCGPong
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_PONG;
    std::array<uint8_t, 256> Data{}; // not used: the client sends zeros
    static void Fields(auto& self, auto&& wire) { wire(self.Data); }
};

struct PacketCGClientVersion
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_CLIENT_VERSION2;
    std::string Name{};   // of the platform, in lower case
    uint32_t Version = 0; // see VersionNumber()
    std::string DeviceUID{};
    static void Fields(auto& self, auto&& wire) { wire(text<33>(self.Name), self.Version, text<65>(self.DeviceUID)); }

    // Converts the first two numbers: 2.5.1 becomes 2005. Throws a PacketError without a second one.
    static uint32_t VersionNumber(std::string_view version);
};

struct PacketCGLogin3 // at the account server
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_LOGIN3;
    std::string Username{}, Password{};
    std::array<uint32_t, 4> SecurityKey{}; // random, the same in the login at the game server
    static void Fields(auto& self, auto&& wire)
    {
        wire(text<31>(self.Username), secret(text<33>(self.Password)), secret(self.SecurityKey));
    }
};

struct PacketCGLogin2 // at the game server
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_LOGIN2;
    std::string Username{};
    uint32_t LoginKey = 0; // granted by the account server
    std::array<uint32_t, 4> SecurityKey{};
    std::string Password{}; // only sent without a login key
    static void Fields(auto& self, auto&& wire)
    {
        wire(text<31>(self.Username));
        // There are two forms, and the packet doesn't tell which one it is. A reader expects the one with a key, as the
        // account server always grants one.
        const bool hasKey = self.LoginKey != 0 || wire.Reading;
        if (hasKey)
            wire(secret(self.LoginKey), secret(self.SecurityKey));
        else
            wire(secret(text<33>(self.Password)));
    }
};

struct PacketCGEmpire
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_EMPIRE;
    EnumEmpire Empire = EMPIRE_NONE;
    static void Fields(auto& self, auto&& wire) { wire(as<uint8_t>(self.Empire)); }
};

struct PacketCGPlayerCreate
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_PLAYER_CREATE;
    uint8_t Index = 0; // character slot
    std::string Name{};
    uint16_t Race = 0;                                          // EnumRace
    uint8_t Shape = 0;                                          // chosen appearance
    uint8_t StatVit = 0, StatInt = 0, StatStr = 0, StatDex = 0; // all 0 = the server chooses them
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Index, text<CharacterNameSize>(self.Name), self.Race, self.Shape, self.StatVit, self.StatInt,
             self.StatStr, self.StatDex);
    }
};

struct PacketCGDestroyCharacter
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_PLAYER_DESTROY;
    uint8_t Index = 0;  // character slot
    std::string Code{}; // confirms the deletion
    static void Fields(auto& self, auto&& wire) { wire(self.Index, secret(text<9>(self.Code))); }
};

struct PacketCGPlayerSelect
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_PLAYER_SELECT;
    uint8_t Slot = 0; // character slot
    static void Fields(auto& self, auto&& wire) { wire(self.Slot); }
};

struct PacketCGEnterGame
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_ENTERGAME;
    static void Fields(auto&, auto&&) {}
};
}
