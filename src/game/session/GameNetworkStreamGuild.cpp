#include "entities/CharacterManager.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "model/GamePlayer.h"
#include "model/events/GuildEvents.h"
#include "model/events/TargetEvents.h"
#include "net/packets/GCCommunity.h"
#include "session/GameNetworkStream.h"

namespace GameMain
{
namespace
{
const GuildMemberData* FindOtherMember(uint32_t playerId)
{
    const GameGuild& guild = GameGuild::Instance();
    return guild.IsMainPlayer(playerId) ? nullptr : guild.GetMemberData(playerId);
}

// The server may leave out the name of a member that it has sent before.
void RegisterMembers(const std::vector<PacketGCGuildSubMember>& members)
{
    GameGuild& guild = GameGuild::Instance();
    for (const PacketGCGuildSubMember& member : members)
    {
        const GuildMemberData* known = guild.GetMemberData(member.PID);
        const std::string name = member.Name.empty() && known ? known->Name : member.Name;
        guild.RegisterMember({.PlayerId = member.PID,
                              .Name = name,
                              .Grade = member.Grade,
                              .Job = member.Job,
                              .Level = member.Level,
                              .GeneralFlag = member.IsGeneral,
                              .Offer = member.Offer});
        const bool isOwnCharacter = name == GamePlayer::Instance().GetName();
        if (!isOwnCharacter) GameMessenger::Instance().AppendGuildMember(name);
        TargetEvents::Instance().RefreshTargetBoardByName(name);
    }
}

void RemoveMember(uint32_t playerId)
{
    GameGuild& guild = GameGuild::Instance();
    if (guild.IsMainPlayer(playerId))
    {
        guild.Leave();
        GameNetworkStream::Instance().SetGuildId(0);
    }
    else if (const GuildMemberData* member = guild.GetMemberData(playerId))
    {
        const std::string name = member->Name;
        guild.RemoveMember(playerId);
        TargetEvents::Instance().RefreshTargetBoardByName(name);
    }
}

void UpdateBoard(const std::vector<GuildSubComment>& comments)
{
    GameGuild& guild = GameGuild::Instance();
    guild.ClearComments();
    for (uint32_t index = 0; const GuildSubComment& comment : comments)
        guild.RegisterComment({index++, comment.CommentId, comment.Name, comment.Comment});
    GuildEvents::Instance().OnGuildBoardCommentRefresh();
}

void ChangeOwnWar(const PacketGCGuildWar& war)
{
    const auto& events = GuildEvents::Instance();
    switch (war.WarState)
    {
    case GUILD_WAR_SEND_DECLARE: events.OnGuildWarSendDeclare(war.GuildOpp); break;
    case GUILD_WAR_RECV_DECLARE: events.OnGuildWarRecvDeclare(war.GuildOpp, war.Type); break;
    case GUILD_WAR_ON_WAR:
        events.OnGuildWarStart(war.GuildSelf, war.GuildOpp);
        GameGuild::Instance().StartGuildWar(war.GuildOpp);
        break;
    case GUILD_WAR_END:
        events.OnGuildWarEnd(war.GuildSelf, war.GuildOpp);
        GameGuild::Instance().EndGuildWar(war.GuildOpp);
        break;
    default: break;
    }
}

// The wars between all guilds decide which players can attack each other.
void SetWars(const std::vector<GuildSubWarList>& wars, bool isOver)
{
    CharacterManager& characters = CharacterManager::Instance();
    for (const GuildSubWarList& war : wars)
    {
        if (isOver)
            characters.RemoveGVGKey(war.SrcGuildId, war.DstGuildId);
        else
            characters.InsertGVGKey(war.SrcGuildId, war.DstGuildId);
        characters.ChangeGVG(war.SrcGuildId, war.DstGuildId);
    }
}
}

template<> void GameNetworkStream::Recv(const PacketGCGuild& packet)
{
    const auto& events = GuildEvents::Instance();
    GameGuild& guild = GameGuild::Instance();
    switch (packet.Subheader)
    {
    case GUILD_SUBHEADER_GC_LOGIN:
        if (const auto* member = FindOtherMember(packet.GuildLogin->PlayerId))
            GameMessenger::Instance().GuildMemberLogin(member->Name);
        break;
    case GUILD_SUBHEADER_GC_LOGOUT:
        if (const auto* member = FindOtherMember(packet.GuildLogout->PlayerId))
            GameMessenger::Instance().GuildMemberLogout(member->Name);
        break;
    case GUILD_SUBHEADER_GC_LIST: RegisterMembers(packet.GuildList); break;
    case GUILD_SUBHEADER_GC_GRADE:
        for (const PacketGCGuildSubGrade& grade : packet.GuildGrade)
            guild.SetGradeData(grade.GradeNumber, {grade.Name, grade.AuthFlag});
        break;
    case GUILD_SUBHEADER_GC_REMOVE: RemoveMember(packet.GuildRemove->PlayerId); break;
    case GUILD_SUBHEADER_GC_GRADE_NAME:
        guild.SetGradeName(packet.GuildGradeName->GradeNumber, packet.GuildGradeName->GradeName);
        break;
    case GUILD_SUBHEADER_GC_GRADE_AUTH:
        guild.SetGradeAuthority(packet.GuildAuth->GradeNumber, packet.GuildAuth->AuthorityFlag);
        break;
    case GUILD_SUBHEADER_GC_INFO: guild.SetGuildInfo(*packet.GuildInfo); break;
    case GUILD_SUBHEADER_GC_COMMENTS: UpdateBoard(packet.GuildComment); break;
    case GUILD_SUBHEADER_GC_CHANGE_EXP:
        guild.SetGuildExp(packet.GuildChangeExp->Level, packet.GuildChangeExp->Exp);
        break;
    case GUILD_SUBHEADER_GC_CHANGE_MEMBER_GRADE:
        guild.ChangeGuildMemberGrade(packet.GuildChangeMemberGrade->PlayerId, packet.GuildChangeMemberGrade->Grade);
        break;
    case GUILD_SUBHEADER_GC_SKILL_INFO: guild.SetGuildSkill(*packet.GuildSkillInfo); break;
    case GUILD_SUBHEADER_GC_CHANGE_MEMBER_GENERAL:
        guild.ChangeGuildMemberGeneralFlag(packet.GuildChangeMemberGeneral->PlayerId,
                                           packet.GuildChangeMemberGeneral->Flag);
        break;
    case GUILD_SUBHEADER_GC_GUILD_INVITE:
        events.OnGuildInvite(packet.GuildInvite->GuildId, packet.GuildInvite->GuildName);
        break;
    case GUILD_SUBHEADER_GC_WAR: ChangeOwnWar(*packet.GuildWar); break;
    case GUILD_SUBHEADER_GC_GUILD_NAME:
        for (const GuildSubName& named : packet.GuildName)
            guild.RegisterGuildName(named.GuildId, named.Name);
        CharacterManager::Instance().RefreshAllPCTextTail(); // some players may have appeared before their guild's name
        break;
    case GUILD_SUBHEADER_GC_GUILD_WAR_LIST: SetWars(packet.GuildWarList, false); break;
    case GUILD_SUBHEADER_GC_GUILD_WAR_END_LIST: SetWars(packet.GuildWarEndList, true); break;
    case GUILD_SUBHEADER_GC_WAR_POINT:
        events.OnGuildWarPoint(packet.GuildWarPoint->GainGuildID, packet.GuildWarPoint->OpponentGuildID,
                               packet.GuildWarPoint->Point);
        break;
    case GUILD_SUBHEADER_GC_MONEY_CHANGE: guild.SetGuildMoney(packet.MoneyChange->Money); break;
    default: break;
    }
}

template<> void GameNetworkStream::Recv(const PacketGCRequestMakeGuild&)
{
    GuildEvents::Instance().OnGuildCreateRequest();
}

template<> void GameNetworkStream::Recv(const PacketGCLandList& packet)
{
    GameGuild& guild = GameGuild::Instance();
    const auto player = GamePlayer::Instance().GetMainActor();
    guild.ClearLandList();
    guild.ClearMyLandList();
    for (const GuildLand& land : packet.Lands)
    {
        guild.AddLand(land);
        if (player && player->GetGuildID() == land.GuildId) guild.AddMyLand(land);
    }
    GuildEvents::Instance().OnLandListReceive();
}

void GameNetworkStream::RegisterGuildHandlers()
{
    On<PacketGCGuild>({Phase_Game});
    On<PacketGCRequestMakeGuild>({Phase_Game});
    On<PacketGCLandList>({Phase_Game});
}
}
