#pragma once
#include "core/Enumerations.h"
#include "net/Packet.h"

// Packets from the account and game servers (GC), from the first handshake until the player's character begins to load.
// `Fields` lists what is sent: see net/Fields.h.
namespace VuriZaz
{
OPEN_ENUMERATION(EnumNetworkPhase, uint8_t, PHASE_CLOSE, PHASE_HANDSHAKE, PHASE_LOGIN, PHASE_SELECT, PHASE_LOADING,
                 PHASE_GAME, PHASE_DEAD, PHASE_DBCLIENT_CONNECTING, PHASE_DBCLIENT, PHASE_P2P, PHASE_AUTH)

struct PacketGCHandshake
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_HANDSHAKE;
    uint32_t Handshake = 0;       // repeated in the reply
    uint32_t Time = 0, Delta = 0; // milliseconds; both together estimate the server's clock
    static void Fields(auto& self, auto&& wire) { wire(self.Handshake, self.Time, self.Delta); }
};

struct PacketGCBlank // the server has accepted a time sync
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_HANDSHAKE_OK;
    static void Fields(auto&, auto&&) {}
};

struct PacketKeyAgreement
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_KEY_AGREEMENT;
    uint16_t AgreedLength = 0, DataLength = 0; // servers count these differently; AgreedLength 0 = refused
    std::array<uint8_t, 64> Data{};            // begins with the server's public key, 32 bytes
    static void Fields(auto& self, auto&& wire) { wire(self.AgreedLength, self.DataLength, secret(self.Data)); }
};

// All later packets are encrypted.
struct PacketKeyAgreementCompleted
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_KEY_AGREEMENT_COMPLETED;
    std::array<uint8_t, 3> Data{}; // not used
    static void Fields(auto& self, auto&& wire) { wire(self.Data); }
};

struct PacketGCPhase
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PHASE;
    EnumNetworkPhase Type = PHASE_CLOSE;
    static void Fields(auto& self, auto&& wire) { wire(self.Type); }
};

struct PacketGCPing // the client replies with a PacketCGPong
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PING;
    int32_t Size = 0; // number of valid bytes in Data
    std::array<uint8_t, 8192> Data{};
    static void Fields(auto& self, auto&& wire) { wire(self.Size, self.Data); }
};

struct PacketGCBindUDP // not used
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_BINDUDP;
    uint32_t Address = 0;
    uint16_t Port = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Address, self.Port); }
};

struct PacketGCAuthSuccess
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_AUTH_SUCCESS;
    uint32_t LoginKey = 0; // for the login at the game server
    uint8_t Result = 0;    // 0 = refused
    static void Fields(auto& self, auto&& wire) { wire(secret(self.LoginKey), self.Result); }
};

// A slot of the character list.
struct SimplePlayerInformation
{
    uint32_t Id = 0; // 0 = empty
    std::string Name{};
    EnumRace Job = MAIN_RACE_WARRIOR_M;
    uint8_t Level = 0;
    uint32_t PlayMinutes = 0; // total time played
    uint8_t Stat_STR = 0, Stat_VIT = 0, Stat_DEX = 0, Stat_INT = 0;
    uint16_t MainPartId = 0; // armour, as in PacketGCCharacterAdditionalInfo::Parts
    bool ChangeName = false; // the character needs a new name before it can play
    int16_t HairPartId = 0, AccePartId = 0;
    std::array<uint8_t, 4> Dummy{}; // not used, like the position
    int32_t X = 0, Y = 0;
    uint32_t Addr = 0; // IPv4 of its game server, the first part in the lowest byte
    uint16_t Port = 0;
    uint8_t SkillGroup = 0; // 1 or 2; 0 = not chosen yet
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Id, text<CharacterNameSize>(self.Name), as<uint8_t>(self.Job), self.Level, self.PlayMinutes,
             self.Stat_STR, self.Stat_VIT, self.Stat_DEX, self.Stat_INT, self.MainPartId, boolIs1(self.ChangeName),
             self.HairPartId, self.AccePartId, self.Dummy, self.X, self.Y, self.Addr, self.Port, self.SkillGroup);
    }
};

struct GuildNameField // a wrapper, as text fields can't be elements of an array
{
    std::string Value{};
    static void Fields(auto& self, auto&& wire) { wire(text<GuildNameSize>(self.Value)); }
};

struct PacketGCLoginSuccess // also under HEADER_GC_LOGIN_SUCCESS3
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_LOGIN_SUCCESS4;
    std::array<SimplePlayerInformation, 5> SimplePlayerInformation{};
    std::array<uint32_t, 5> GuildIds{}; // by character slot, like the other lists
    std::array<GuildNameField, 5> GuildNames{};
    uint32_t Handle = 0, RandomKey = 0; // not used
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.SimplePlayerInformation, self.GuildIds, self.GuildNames, self.Handle, secret(self.RandomKey));
    }
};

struct PacketGCLoginFailure
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_LOGIN_FAILURE;
    std::string Status{}; // a short code such as WRONGPWD
    bool IsBlocked = false;
    std::string Reason{}; // of the block
    uint32_t Time = 0;    // its end, Unix seconds; 0 = none given
    static void Fields(auto& self, auto&& wire)
    {
        wire(text<9>(self.Status), boolIs1(self.IsBlocked), text<256>(self.Reason), self.Time);
    }
};

struct PacketGCLoginKey // a new key for the next login at a game server
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_LOGIN_KEY;
    uint32_t LoginKey = 0;
    static void Fields(auto& self, auto&& wire) { wire(secret(self.LoginKey)); }
};

struct PacketGCEmpire
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_EMPIRE;
    EnumEmpire Empire = EMPIRE_NONE;
    static void Fields(auto& self, auto&& wire) { wire(as<uint8_t>(self.Empire)); }
};

struct PacketGCPlayerCreateSuccess
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PLAYER_CREATE_SUCCESS;
    uint8_t AccountCharacterSlot = 0; // 0 to 4
    SimplePlayerInformation SimplePlayerInformation{};
    static void Fields(auto& self, auto&& wire) { wire(self.AccountCharacterSlot, self.SimplePlayerInformation); }
};

struct PacketGCCreateFailure
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PLAYER_CREATE_FAILURE;
    uint8_t Type = 0; // 1 = the name is taken
    static void Fields(auto& self, auto&& wire) { wire(self.Type); }
};

struct PacketGCDestroyCharacterSuccess
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_PLAYER_DELETE_SUCCESS;
    uint8_t AccountIndex = 0; // character slot
    static void Fields(auto& self, auto&& wire) { wire(self.AccountIndex); }
};

struct PacketGCChangeName
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHANGE_NAME;
    uint32_t PID = 0; // the character
    std::string Name{};
    static void Fields(auto& self, auto&& wire) { wire(self.PID, text<CharacterNameSize>(self.Name)); }
};

// The player's own character. With it, the client starts to load the world. Servers send one of these four types; later
// ones have more fields.
struct PacketGCMainCharacter
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MAIN_CHARACTER;
    uint32_t VID = 0;
    uint16_t Race = 0;
    std::string Name{};
    int32_t X = 0, Y = 0, Z = 0;
    uint8_t SkillGroup = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, self.Race, text<CharacterNameSize>(self.Name), hundredths(self.X), hundredths(self.Y),
             hundredths(self.Z), self.SkillGroup);
    }
};

struct PacketGCMainCharacter2_EMPIRE
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MAIN_CHARACTER2_EMPIRE;
    uint32_t VID = 0;
    uint16_t Race = 0;
    std::string Name{};
    int32_t X = 0, Y = 0, Z = 0;
    EnumEmpire Empire = EMPIRE_NONE;
    uint8_t SkillGroup = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, self.Race, text<CharacterNameSize>(self.Name), hundredths(self.X), hundredths(self.Y),
             hundredths(self.Z), as<uint8_t>(self.Empire), self.SkillGroup);
    }
};

struct PacketGCMainCharacter3_BGM
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MAIN_CHARACTER3_BGM;
    uint32_t VID = 0;
    uint16_t Race = 0;
    std::string UserName{}, BgmName{};
    int32_t X = 0, Y = 0, Z = 0;
    EnumEmpire Empire = EMPIRE_NONE;
    uint8_t SkillGroup = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, self.Race, text<CharacterNameSize>(self.UserName), text<25>(self.BgmName), hundredths(self.X),
             hundredths(self.Y), hundredths(self.Z), as<uint8_t>(self.Empire), self.SkillGroup);
    }
};

struct PacketGCMainCharacter4_BGM_VOL
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_MAIN_CHARACTER4_BGM_VOL;
    uint32_t VID = 0;
    uint16_t Race = 0;
    std::string UserName{}, BgmName{};
    float BgmVolume = 0; // played at a fifth of this volume
    int32_t X = 0, Y = 0, Z = 0;
    EnumEmpire Empire = EMPIRE_NONE;
    uint8_t SkillGroup = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, self.Race, text<CharacterNameSize>(self.UserName), text<25>(self.BgmName), self.BgmVolume,
             hundredths(self.X), hundredths(self.Y), hundredths(self.Z), as<uint8_t>(self.Empire), self.SkillGroup);
    }
};
}
