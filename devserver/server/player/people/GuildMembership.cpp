#include "server/player/people/GuildMembership.h"
#include "core/GameTypes.h"
#include "core/GuildLevels.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
constexpr uint8_t Master = 1, Newcomer = 15;

constexpr int32_t GuildPrice = 200'000;

std::string Joined(const CommandWords& words, size_t from, size_t end)
{
    std::string all;
    for (size_t i = from; i < end; ++i)
        all += (all.empty() ? "" : " ") + words[i];
    return all;
}

PacketGCGuild Board(Guild& guild)
{
    constexpr size_t MostLines = UINT8_MAX;                            // a packet counts them in one byte
    guild.Comments.resize(std::min(guild.Comments.size(), MostLines)); // drops the oldest
    return {.Subheader = GUILD_SUBHEADER_GC_COMMENTS, .GuildComment = guild.Comments};
}
}

void GuildMembership::Start()
{
    On(&GuildMembership::Answer);
    On(&GuildMembership::Found);
    OnCommand("guild", [this](const CommandWords& words) { RunCommand(words); });
    OnCommand("war", [this](const CommandWords& words) { DeclareWar(words); });
    OnCommand("nowar", [this](const CommandWords& words) { RefuseWar(words); });
    PacketGCGuild names{GUILD_SUBHEADER_GC_GUILD_NAME};
    for (const Guild& guild : _world.guilds.all)
        names.GuildName.push_back({guild.Info.GuildID, guild.Info.Name});
    Send(names);
    // The client still has its guild and wars from before the journey.
    Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_REMOVE, .GuildRemove = {{Id()}}});
    SendGuild();
    _world.wars.SendWarsTo(_world, _player);
    const Guild* guild = _world.guilds.Of(Id());
    if (!guild) return;
    _world.guilds.Send(_world, *guild, {.Subheader = GUILD_SUBHEADER_GC_LOGIN, .GuildLogin = {{Id()}}});
}

void GuildMembership::SendGuild()
{
    Guild* guild = _world.guilds.Of(Id());
    if (!guild) return;
    Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_INFO, .GuildInfo = guild->Info});
    Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GRADE, .GuildGrade = guild->Grades});
    Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LIST, .GuildList = guild->Members});
    Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_SKILL_INFO,
                       .GuildSkillInfo = {{.GuildPoint = 800, .MaxGuildPoint = 1000}}});
    Send(Board(*guild));
    for (const PacketGCGuildSubMember& member : guild->Members)
        if (_world.FindByPid(member.PID).pid)
            Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LOGIN, .GuildLogin = {{member.PID}}});
}

bool GuildMembership::HasRight(Guild& guild, uint8_t authority)
{
    const uint8_t grade = guild.Member(Id())->Grade;
    const PacketGCGuildSubGrade* found = FindBy(guild.Grades, grade, &PacketGCGuildSubGrade::GradeNumber);
    if (grade == Master || (found && authority && (found->AuthFlag & authority) == authority)) return true;
    Inform("SAY_NOT_YOUR_RIGHT");
    return false;
}

void GuildMembership::Answer(const PacketCGGuild& request)
{
    if (request._subheader == GUILD_SUBHEADER_CG_GUILD_INVITE_ANSWER) return AnswerInvitation(request);
    Guild* guild = _world.guilds.Of(Id());
    if (!guild) return Inform("SAY_NO_GUILD");
    const auto tell = [&](PacketGCGuild told) { _world.guilds.Send(_world, *guild, told); };
    PacketGCGuildSubGrade* grade = FindBy(guild->Grades, request._grade, &PacketGCGuildSubGrade::GradeNumber);
    switch (request._subheader)
    {
    case GUILD_SUBHEADER_CG_ADD_MEMBER: return Invite(*guild, request._id);
    case GUILD_SUBHEADER_CG_REMOVE_MEMBER:
        if ((request._id != Id() && !HasRight(*guild, GUILD_AUTH_REMOVE_MEMBER)) || !guild->Member(request._id)) return;
        if (request._id == guild->Info.MasterPID) return Inform("SAY_ONE_MASTER");
        if (GameConnection* removed = _world.FindByPid(request._id).player; removed && removed != &_player)
            removed->Inform("SAY_PUT_OUT", {Name()});
        return _world.guilds.RemoveMember(_world, *guild, request._id);
    case GUILD_SUBHEADER_CG_CHANGE_GRADE_NAME:
        if (!grade || !HasRight(*guild, 0)) return;
        grade->Name = request._comment;
        return tell({.Subheader = GUILD_SUBHEADER_GC_GRADE_NAME, .GuildGradeName = {{request._grade, grade->Name}}});
    case GUILD_SUBHEADER_CG_CHANGE_GRADE_AUTHORITY:
        if (!grade || !HasRight(*guild, 0)) return;
        grade->AuthFlag = request._flags;
        return tell({.Subheader = GUILD_SUBHEADER_GC_GRADE_AUTH, .GuildAuth = {{request._grade, grade->AuthFlag}}});
    case GUILD_SUBHEADER_CG_CHANGE_MEMBER_GRADE:
        if (!HasRight(*guild, 0) || !guild->Member(request._id)) return;
        if (!grade) return Inform("SAY_NO_RANK");
        if ((request._grade == Master) != (request._id == guild->Info.MasterPID)) return Inform("SAY_ONE_MASTER");
        guild->Member(request._id)->Grade = request._grade;
        return tell({.Subheader = GUILD_SUBHEADER_GC_CHANGE_MEMBER_GRADE,
                     .GuildChangeMemberGrade = {{request._id, request._grade}}});
    case GUILD_SUBHEADER_CG_OFFER: return OfferExperience(*guild, request._id);
    case GUILD_SUBHEADER_CG_POST_COMMENT:
        if (request._comment.starts_with('!') && !HasRight(*guild, GUILD_AUTH_NOTICE)) return; // a notice
        guild->Comments.insert(guild->Comments.begin(), {_world.NewId(), Name(), request._comment});
        return tell(Board(*guild));
    case GUILD_SUBHEADER_CG_DELETE_COMMENT:
    {
        const auto comment = std::ranges::find(guild->Comments, request._id, &GuildSubComment::CommentId);
        if (comment == guild->Comments.end() || (comment->Name != Name() && !HasRight(*guild, GUILD_AUTH_NOTICE)))
            return;
        guild->Comments.erase(comment);
        return tell(Board(*guild));
    }
    case GUILD_SUBHEADER_CG_REFRESH_COMMENT: return Send(Board(*guild));
    default: return Inform("SAY_GUILD_CANT");
    }
}

void GuildMembership::Invite(Guild& guild, uint32_t vid)
{
    const OnlineCharacter guest = _world.FindByVid(vid);
    if (!guest.pid || !HasRight(guild, GUILD_AUTH_ADD_MEMBER)) return;
    if (_world.guilds.Of(guest.pid)) return Inform("SAY_OTHERS_GUILD", {guest.name});
    if (guild.IsFull()) return Inform("SAY_GUILD_FULL");
    if (!guest.player) return _world.guilds.AddMember(_world, guild, guest, Newcomer);
    if (Invitations::Refuses(guest, Invitations::Refusal::Guild)) return Inform("SAY_WONT_JOIN", {guest.name});
    guest.player->CurrentCharacter()->invitations[{Invitation::Guild, guild.Info.GuildID}] = Id();
    guest.player->Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_INVITE,
                                     .GuildInvite = {{guild.Info.GuildID, guild.Info.Name}}});
    Inform("SAY_ASKED", {guest.name});
}

void GuildMembership::AnswerInvitation(const PacketCGGuild& request)
{
    const auto guild =
        std::ranges::find(_world.guilds.all, request._id, [](const Guild& one) { return one.Info.GuildID; });
    const uint32_t asker = _player.invitations.Take(Invitation::Guild, request._id);
    if (!asker || guild == _world.guilds.all.end()) return;
    if (!request._grade) return _player.invitations.Decline(asker, "SAY_WONT_JOIN");
    if (_world.guilds.Of(Id())) return Inform("SAY_HAVE_GUILD");
    if (guild->Members.empty()) return Inform("SAY_GUILD_ENDED", {guild->Info.Name});
    if (guild->IsFull()) return Inform("SAY_GUILD_FULL"); // others may have joined since the invitation
    _world.guilds.AddMember(_world, *guild, _player.AsOnlineCharacter(), Newcomer);
    SendGuild();
    _world.wars.SendWarsTo(_world, _player);
}

void GuildMembership::OfferExperience(Guild& guild, uint32_t experience)
{
    if (int64_t(experience) > Point(POINT_EXP)) return Inform("SAY_NO_EXPERIENCE");
    SetPoint(POINT_EXP, Point(POINT_EXP) - int32_t(experience));
    guild.Member(Id())->Offer += experience;
    guild.Info.Exp += (experience + 99) / 100; // guilds count experience in hundreds
    while (guild.Info.Level < MaxGuildLevel && guild.Info.Exp >= GuildExperience(guild.Info.Level))
        ++guild.Info.Level;
    _world.guilds.Send(
        _world, guild,
        {.Subheader = GUILD_SUBHEADER_GC_CHANGE_EXP, .GuildChangeExp = {{guild.Info.Level, guild.Info.Exp}}});
}

void GuildMembership::AskForName()
{
    Inform("SAY_GUILD_PRICE", {ToMoneyStr(GuildPrice)}); // players have to know the price before they pay
    if (Point(POINT_GOLD) >= GuildPrice) Send(PacketGCRequestMakeGuild{});
}

void GuildMembership::Found(const PacketCGGuildAnswerMake& request)
{
    if (_world.guilds.Of(Id()) || request._name.empty()) return Inform("SAY_CANT_FOUND");
    if (_world.guilds.Find(request._name)) return Inform("SAY_GUILD_EXISTS");
    if (!_player.inventory.Pay(GuildPrice)) return Inform("SAY_NO_GOLD");
    Guild& guild = _world.guilds.all.emplace_back();
    guild.Info = {
        .MaxMemberCount = 32, .GuildID = _world.NewId(), .MasterPID = Id(), .Level = 1, .Name = request._name};
    guild.AddMissingGrades();
    guild.Info.HasLand = Settle(guild);
    _world.SendToAll(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_NAME,
                                   .GuildName = {{guild.Info.GuildID, guild.Info.Name}}});
    _world.guilds.AddMember(_world, guild, _player.AsOnlineCharacter(), Master);
    SendGuild();
}

// Gives the guild the first free land of this map. Returns false if there is none.
bool GuildMembership::Settle(const Guild& guild)
{
    const auto isFree = [&](const Land& land) {
        const auto place = _world.atlas.Find(land.Place);
        return land.Guild.empty() && place &&
               _world.atlas.MapAt(place->position) == _world.atlas.MapAt(_body->Destination());
    };
    const auto land = std::ranges::find_if(_world.guilds.lands, isFree);
    if (land == _world.guilds.lands.end()) return false;
    land->Guild = guild.Info.Name;
    for (GameConnection* player : _world.players)
        player->guildLands.SendLands();
    return true;
}

void GuildMembership::TalkToScribe()
{
    constexpr size_t ForMaster = 0, ForMember = 1; // pages
    const Guild* guild = _world.guilds.Of(Id());
    const Npc* scribe = FindBy(_world.npcs, "/guild", &Npc::Command);
    if (!guild || !scribe) return AskForName();
    const WorldEntity* body = _world.FindNpc(scribe->Race);
    _player.dialogs.OpenPages(scribe->Pages, body ? body->Vid() : 0, nullptr,
                              guild->Info.MasterPID == Id() ? ForMaster : ForMember);
}

// "guild leave", "guild lead Selka", "guild end"
void GuildMembership::RunCommand(const CommandWords& words)
{
    Guild* guild = _world.guilds.Of(Id());
    if (words.Count() < 2) return TalkToScribe();
    if (!guild) return Inform("SAY_NO_GUILD");
    const bool isMaster = guild->Info.MasterPID == Id();
    if (words[1] == "leave" && !isMaster)
    {
        _world.guilds.RemoveMember(_world, *guild, Id());
        return Inform("SAY_GUILD_LEFT");
    }
    if (!isMaster) return Inform("SAY_MASTER_DECIDES");
    if (words[1] == "leave") return Inform("SAY_ONE_MASTER");
    if (words[1] == "lead") return HandOver(*guild, words.Last());
    if (words[1] != "end") return;
    if (_world.wars.IsInWar(guild->Info.GuildID)) return Inform("SAY_GUILD_IN_WAR");
    for (const PacketGCGuildSubMember& member : guild->Members)
        if (GameConnection* player = _world.FindByPid(member.PID).player)
            player->Inform("SAY_GUILD_ENDED", {guild->Info.Name});
    _world.guilds.Disband(_world, *guild);
}

// Makes another member the master. That player has to be online.
void GuildMembership::HandOver(Guild& guild, const std::string& name)
{
    const OnlineCharacter next = _world.FindByName(name);
    if (!next.player || next.player == &_player || !guild.Member(next.pid)) return Inform("SAY_NO_MEMBER");
    _world.guilds.SetMaster(_world, guild, next.pid);
    for (const PacketGCGuildSubMember& member : guild.Members)
        if (GameConnection* player = _world.FindByPid(member.PID).player) player->Inform("SAY_GUILD_LED", {name});
}

// "war Iron Hounds 1" declares a war of kind 1, "war Iron Hounds" accepts theirs. Names of guilds may contain spaces.
void GuildMembership::DeclareWar(const CommandWords& words)
{
    const size_t last = words.Count() - 1;
    const auto named = [&](size_t end) { return _world.guilds.Find(Joined(words, 1, end)); };
    const Guild *own = _world.guilds.Of(Id()), *whole = named(words.Count()), *other = whole ? whole : named(last);
    uint32_t kind = 0;
    const bool hasKind = words.Read(last, kind);
    if (last && !other) return Inform("SAY_GUILD_UNKNOWN", {Joined(words, 1, hasKind ? last : words.Count())});
    if (!own || !other || own == other || own->Info.MasterPID != Id() || kind > Wars::Flags)
        return Inform("SAY_CANT_DECLARE");
    if (whole)
        _world.wars.Accept(_world, _player, *own, *other);
    else
        _world.wars.Declare(_world, _player, *own, *other, Wars::Kind(kind));
}

void GuildMembership::RefuseWar(const CommandWords& words)
{
    const Guild *own = _world.guilds.Of(Id()), *other = _world.guilds.Find(Joined(words, 1, words.Count()));
    if (own && other && own->Info.MasterPID == Id()) _world.wars.Refuse(_world, *own, *other);
}
}
