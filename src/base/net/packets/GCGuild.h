#pragma once
#include "core/Enumerations.h"
#include "net/Packet.h"

// Packets from the server (GC) about guilds, their wars and lands. `Fields` lists what is sent: see net/Fields.h.
//
// PacketGCGuild has many forms, by its Subheader; the structs GuildSubX and PacketGCGuildSubX are their parts. A grade
// is a rank of the guild.
namespace VuriZaz
{
OPEN_ENUMERATION(EnumGuildPacketSubType, uint8_t, GUILD_SUBHEADER_GC_LOGIN, GUILD_SUBHEADER_GC_LOGOUT,
                 GUILD_SUBHEADER_GC_LIST, GUILD_SUBHEADER_GC_GRADE, GUILD_SUBHEADER_GC_ADD, GUILD_SUBHEADER_GC_REMOVE,
                 GUILD_SUBHEADER_GC_GRADE_NAME, GUILD_SUBHEADER_GC_GRADE_AUTH, GUILD_SUBHEADER_GC_INFO,
                 GUILD_SUBHEADER_GC_COMMENTS, GUILD_SUBHEADER_GC_CHANGE_EXP, GUILD_SUBHEADER_GC_CHANGE_MEMBER_GRADE,
                 GUILD_SUBHEADER_GC_SKILL_INFO, GUILD_SUBHEADER_GC_CHANGE_MEMBER_GENERAL,
                 GUILD_SUBHEADER_GC_GUILD_INVITE, GUILD_SUBHEADER_GC_WAR, GUILD_SUBHEADER_GC_GUILD_NAME,
                 GUILD_SUBHEADER_GC_GUILD_WAR_LIST, GUILD_SUBHEADER_GC_GUILD_WAR_END_LIST, GUILD_SUBHEADER_GC_WAR_POINT,
                 GUILD_SUBHEADER_GC_MONEY_CHANGE)

struct GuildSubLogin // also for a logout or a removal
{
    uint32_t PlayerId = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.PlayerId); }
};
using GuildSubLogout = GuildSubLogin;
using GuildSubRemove = GuildSubLogin;

struct PacketGCGuildSubMember
{
    uint32_t PID = 0;
    uint8_t Grade = 0, IsGeneral = 0, Job = 0, Level = 0; // Job is the race: EnumRace
    uint32_t Offer = 0;                                   // experience given to the guild
    bool NameFlag = false;                                // true = the name follows
    std::string Name{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.PID, self.Grade, self.IsGeneral, self.Job, self.Level, self.Offer, boolIs1(self.NameFlag));
        if (self.NameFlag) wire(text<CharacterNameSize>(self.Name));
    }
};
struct PacketGCGuildSubGrade
{
    uint8_t GradeNumber = 0;
    std::string Name{};
    uint8_t AuthFlag = 0; // bits of EnumGuildAuth: what members of this rank may do
    static void Fields(auto& self, auto&& wire) { wire(self.GradeNumber, text<9>(self.Name), self.AuthFlag); }
};
struct GuildSubGradeName
{
    uint8_t GradeNumber = 0;
    std::string GradeName{};
    static void Fields(auto& self, auto&& wire) { wire(self.GradeNumber, text<9>(self.GradeName)); }
};
struct GuildSubAuth
{
    uint8_t GradeNumber = 0, AuthorityFlag = 0; // as AuthFlag above
    static void Fields(auto& self, auto&& wire) { wire(self.GradeNumber, self.AuthorityFlag); }
};
struct PacketGCGuildSubInfo
{
    uint16_t MemberCount = 0, MaxMemberCount = 0;
    uint32_t GuildID = 0, MasterPID = 0, Exp = 0;
    uint8_t Level = 0;
    std::string Name{};
    uint32_t Gold = 0;
    bool HasLand = false;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.MemberCount, self.MaxMemberCount, self.GuildID, self.MasterPID, self.Exp, self.Level,
             text<GuildNameSize>(self.Name), self.Gold, boolNonZero(self.HasLand));
    }
};
struct GuildSubComment
{
    uint32_t CommentId = 0;
    std::string Name{}; // of the author
    std::string Comment{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.CommentId, text<CharacterNameSize>(self.Name), text<51>(self.Comment));
    }
};
struct GuildSubChangeExp
{
    uint8_t Level = 0;
    uint32_t Exp = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Level, self.Exp); }
};
struct GuildSubChangeMemberGrade
{
    uint32_t PlayerId = 0;
    uint8_t Grade = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.PlayerId, self.Grade); }
};
struct GuildSubSkillInfo
{
    uint8_t SkillPoint = 0;
    std::array<uint8_t, 12> SkillLevel{};
    // The guild's energy for using skills.
    uint16_t GuildPoint = 0, MaxGuildPoint = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.SkillPoint, self.SkillLevel, self.GuildPoint, self.MaxGuildPoint);
    }
};
struct GuildSubChangeMemberGeneral
{
    uint32_t PlayerId = 0;
    uint8_t Flag = 0; // 1 = is a general now
    static void Fields(auto& self, auto&& wire) { wire(self.PlayerId, self.Flag); }
};
struct GuildSubInvite
{
    uint32_t GuildId = 0;
    std::string GuildName{};
    static void Fields(auto& self, auto&& wire) { wire(self.GuildId, text<GuildNameSize>(self.GuildName)); }
};
struct PacketGCGuildWar
{
    uint32_t GuildSelf = 0, GuildOpp = 0; // the player's guild and its opponent
    uint8_t Type = 0;                     // kind of war: 0 = on the map, 1 = arena, 2 = capture the flag
    EnumGuildWarState WarState = GUILD_WAR_NONE;
    static void Fields(auto& self, auto&& wire) { wire(self.GuildSelf, self.GuildOpp, self.Type, self.WarState); }
};
struct GuildSubName
{
    uint32_t GuildId = 0;
    std::string Name{}; // 12 bytes without a NUL
    static void Fields(auto& self, auto&& wire) { wire(self.GuildId, text(self.Name, 12)); }
};
struct GuildSubWarList
{
    uint32_t SrcGuildId = 0, DstGuildId = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.SrcGuildId, self.DstGuildId); }
};
struct PacketGCGuildWarPoint
{
    uint32_t GainGuildID = 0; // the guild whose score has changed
    uint32_t OpponentGuildID = 0;
    int32_t Point = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.GainGuildID, self.OpponentGuildID, self.Point); }
};
struct GuildSubMoneyChange
{
    uint32_t Money = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Money); }
};

struct PacketGCGuild // only the field that belongs to Subheader is used
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_GUILD;
    static constexpr auto Framing = PacketFraming::Dynamic;
    EnumGuildPacketSubType Subheader = GUILD_SUBHEADER_GC_LOGIN;
    std::optional<GuildSubLogin> GuildLogin{}, GuildLogout{}, GuildRemove{};
    std::vector<PacketGCGuildSubMember> GuildList{};
    std::vector<PacketGCGuildSubGrade> GuildGrade{};
    std::optional<GuildSubGradeName> GuildGradeName{};
    std::optional<GuildSubAuth> GuildAuth{};
    std::vector<GuildSubComment> GuildComment{};
    std::optional<GuildSubChangeExp> GuildChangeExp{};
    std::optional<GuildSubSkillInfo> GuildSkillInfo{};
    std::optional<GuildSubChangeMemberGeneral> GuildChangeMemberGeneral{};
    std::optional<GuildSubInvite> GuildInvite{};
    std::optional<PacketGCGuildWar> GuildWar{};
    std::optional<PacketGCGuildSubInfo> GuildInfo{};
    std::optional<GuildSubChangeMemberGrade> GuildChangeMemberGrade{};
    std::vector<GuildSubName> GuildName{};
    std::vector<GuildSubWarList> GuildWarList{}, GuildWarEndList{};
    std::optional<GuildSubMoneyChange> MoneyChange{};
    std::optional<PacketGCGuildWarPoint> GuildWarPoint{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Subheader);
        switch (self.Subheader)
        {
        case GUILD_SUBHEADER_GC_LOGIN: return wire(self.GuildLogin);
        case GUILD_SUBHEADER_GC_LOGOUT: return wire(self.GuildLogout);
        case GUILD_SUBHEADER_GC_REMOVE: return wire(self.GuildRemove);
        case GUILD_SUBHEADER_GC_LIST: return wire(rest(self.GuildList));
        case GUILD_SUBHEADER_GC_GRADE:
            wire(counted<uint8_t>(self.GuildGrade));
            return RejectDuplicates(self.GuildGrade);
        case GUILD_SUBHEADER_GC_GRADE_NAME: return wire(self.GuildGradeName);
        case GUILD_SUBHEADER_GC_GRADE_AUTH: return wire(self.GuildAuth);
        case GUILD_SUBHEADER_GC_INFO: return wire(self.GuildInfo);
        case GUILD_SUBHEADER_GC_COMMENTS: return wire(counted<uint8_t>(self.GuildComment));
        case GUILD_SUBHEADER_GC_CHANGE_EXP: return wire(self.GuildChangeExp);
        case GUILD_SUBHEADER_GC_CHANGE_MEMBER_GRADE: return wire(self.GuildChangeMemberGrade);
        case GUILD_SUBHEADER_GC_SKILL_INFO: return wire(self.GuildSkillInfo);
        case GUILD_SUBHEADER_GC_CHANGE_MEMBER_GENERAL: return wire(self.GuildChangeMemberGeneral);
        case GUILD_SUBHEADER_GC_GUILD_INVITE: return wire(self.GuildInvite);
        case GUILD_SUBHEADER_GC_WAR: return wire(self.GuildWar);
        case GUILD_SUBHEADER_GC_GUILD_NAME: return wire(rest(self.GuildName));
        case GUILD_SUBHEADER_GC_GUILD_WAR_LIST: return wire(rest(self.GuildWarList));
        case GUILD_SUBHEADER_GC_GUILD_WAR_END_LIST: return wire(rest(self.GuildWarEndList));
        case GUILD_SUBHEADER_GC_WAR_POINT: return wire(self.GuildWarPoint);
        case GUILD_SUBHEADER_GC_MONEY_CHANGE: return wire(self.MoneyChange);
        // Also for GUILD_SUBHEADER_GC_ADD, whose fields are unknown.
        default: throw PacketError("A guild packet of type " + std::to_string(self.Subheader));
        }
    }

private:
    // The number identifies a grade, so a list that has one twice is invalid.
    static void RejectDuplicates(const std::vector<PacketGCGuildSubGrade>& grades)
    {
        std::array<bool, 256> isKnown{}; // by grade number
        for (const PacketGCGuildSubGrade& grade : grades)
        {
            if (isKnown[grade.GradeNumber]) throw PacketError("A guild grade comes twice");
            isKnown[grade.GradeNumber] = true;
        }
    }
};

struct GuildLand // a plot of land that a guild can own
{
    uint32_t Id = 0;
    int32_t X = 0, Y = 0, Width = 0, Height = 0; // map units
    uint32_t GuildId = 0;                        // the owner; 0 = none
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Id, hundredths(self.X), hundredths(self.Y), hundredths(self.Width), hundredths(self.Height),
             self.GuildId);
    }
};
struct PacketGCLandList
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_LAND_LIST;
    static constexpr auto Framing = PacketFraming::Dynamic;
    std::vector<GuildLand> Lands{};
    static void Fields(auto& self, auto&& wire) { wire(rest(self.Lands)); }
};
}
