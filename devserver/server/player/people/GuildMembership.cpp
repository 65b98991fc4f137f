#include "server/player/people/GuildMembership.h"
#include "core/GameTypes.h"
#include "core/GuildLevels.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
constexpr uint8_t MasterGrade = 1, NewcomerGrade = 15;

constexpr uint8_t OnlyMaster = 0; // instead of a right that grades can have

constexpr int32_t GuildPrice = 200'000; // gold

std::string JoinWords(const CommandWords& words, size_t from, size_t end)
{
    std::string text;
    for (size_t i = from; i < end; ++i)
        text += (text.empty() ? "" : " ") + words[i];
    return text;
}

// Returns the packet with the comments on the guild's board. Drops the oldest ones that don't fit into it.
PacketGCGuild BoardPacket(Guild& guild)
{
    constexpr size_t MaxComments = UINT8_MAX; // a packet counts them in one byte
    guild.Comments.resize(std::min(guild.Comments.size(), MaxComments));
    return {.Subheader = GUILD_SUBHEADER_GC_COMMENTS, .GuildComment = guild.Comments};
}
}

void GuildMembership::Start()
{
    On(&GuildMembership::HandleRequest);
    On(&GuildMembership::CreateGuild);
    OnCommand("guild", [this](const CommandWords& words) { HandleCommand(words); });
    OnCommand("war", [this](const CommandWords& words) { DeclareWar(words); });
    OnCommand("nowar", [this](const CommandWords& words) { RefuseWar(words); });
    PacketGCGuild names{GUILD_SUBHEADER_GC_GUILD_NAME};
    for (const Guild& guild : _world.guilds.all)
        names.GuildName.push_back({guild.Info.GuildID, guild.Info.Name});
    Send(names);
    // The client may still have its guild and wars from the last map.
    Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_REMOVE, .GuildRemove = {{Id()}}});
    SendGuild();
    _world.wars.SendWarsTo(_world, _player);
    SendToGuild({.Subheader = GUILD_SUBHEADER_GC_LOGIN, .GuildLogin = {{Id()}}});
}

void GuildMembership::SendToGuild(const PacketGCGuild& packet)
{
    if (const Guild* guild = _world.guilds.Of(Id())) _world.guilds.Send(_world, *guild, packet);
}

void GuildMembership::SendGuild()
{
    Guild* guild = _world.guilds.Of(Id());
    if (!guild) return;
    Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_INFO, .GuildInfo = guild->Info});
    Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GRADE, .GuildGrade = guild->Grades});
    Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LIST, .GuildList = guild->Members});
    // This server has no guild skills that could use up these points.
    Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_SKILL_INFO,
                       .GuildSkillInfo = {{.GuildPoint = 800, .MaxGuildPoint = 1000}}});
    Send(BoardPacket(*guild));
    for (const PacketGCGuildSubMember& member : guild->Members)
        if (_world.FindByPid(member.PID).pid)
            Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LOGIN, .GuildLogin = {{member.PID}}});
}

bool GuildMembership::HasRight(Guild& guild, uint8_t authority)
{
    const uint8_t number = guild.Member(Id())->Grade;
    const PacketGCGuildSubGrade* grade = FindBy(guild.Grades, number, &PacketGCGuildSubGrade::GradeNumber);
    const bool hasGradeRight = grade && authority != OnlyMaster && (grade->AuthFlag & authority) == authority;
    if (number == MasterGrade || hasGradeRight) return true;
    Inform("SAY_NOT_YOUR_RIGHT");
    return false;
}

void GuildMembership::HandleRequest(const PacketCGGuild& request)
{
    if (request._subheader == GUILD_SUBHEADER_CG_GUILD_INVITE_ANSWER) return AnswerInvitation(request);
    Guild* guild = _world.guilds.Of(Id());
    if (!guild) return Inform("SAY_NO_GUILD");
    switch (request._subheader)
    {
    case GUILD_SUBHEADER_CG_ADD_MEMBER: return Invite(*guild, request._id);
    case GUILD_SUBHEADER_CG_REMOVE_MEMBER: return RemoveMember(*guild, request._id);
    case GUILD_SUBHEADER_CG_CHANGE_GRADE_NAME: return RenameGrade(*guild, request._grade, request._comment);
    case GUILD_SUBHEADER_CG_CHANGE_GRADE_AUTHORITY: return ChangeGradeRights(*guild, request._grade, request._flags);
    case GUILD_SUBHEADER_CG_CHANGE_MEMBER_GRADE: return ChangeGradeOf(*guild, request._id, request._grade);
    case GUILD_SUBHEADER_CG_OFFER: return OfferExperience(*guild, request._id);
    case GUILD_SUBHEADER_CG_POST_COMMENT: return PostComment(*guild, request._comment);
    case GUILD_SUBHEADER_CG_DELETE_COMMENT: return DeleteComment(*guild, request._id);
    case GUILD_SUBHEADER_CG_REFRESH_COMMENT: return Send(BoardPacket(*guild));
    default: return Inform("SAY_GUILD_CANT");
    }
}

// ---- grades and board

void GuildMembership::RenameGrade(Guild& guild, uint8_t grade, const std::string& name)
{
    PacketGCGuildSubGrade* found = FindBy(guild.Grades, grade, &PacketGCGuildSubGrade::GradeNumber);
    if (!found || !HasRight(guild, OnlyMaster)) return;
    found->Name = name;
    SendToGuild({.Subheader = GUILD_SUBHEADER_GC_GRADE_NAME, .GuildGradeName = {{grade, name}}});
}

void GuildMembership::ChangeGradeRights(Guild& guild, uint8_t grade, uint8_t rights)
{
    PacketGCGuildSubGrade* found = FindBy(guild.Grades, grade, &PacketGCGuildSubGrade::GradeNumber);
    if (!found || !HasRight(guild, OnlyMaster)) return;
    found->AuthFlag = rights;
    SendToGuild({.Subheader = GUILD_SUBHEADER_GC_GRADE_AUTH, .GuildAuth = {{grade, rights}}});
}

void GuildMembership::PostComment(Guild& guild, const std::string& text)
{
    const bool isNotice = text.starts_with('!');
    if (isNotice && !HasRight(guild, GUILD_AUTH_NOTICE)) return;
    guild.Comments.insert(guild.Comments.begin(), {_world.NewId(), Name(), text});
    SendToGuild(BoardPacket(guild));
}

void GuildMembership::DeleteComment(Guild& guild, uint32_t id)
{
    const auto comment = std::ranges::find(guild.Comments, id, &GuildSubComment::CommentId);
    if (comment == guild.Comments.end()) return;
    if (comment->Name != Name() && !HasRight(guild, GUILD_AUTH_NOTICE)) return;
    guild.Comments.erase(comment);
    SendToGuild(BoardPacket(guild));
}

// ---- members

void GuildMembership::RemoveMember(Guild& guild, uint32_t pid)
{
    if (pid != Id() && !HasRight(guild, GUILD_AUTH_REMOVE_MEMBER)) return;
    if (!guild.Member(pid)) return;
    if (pid == guild.Info.MasterPID) return Inform("SAY_ONE_MASTER");
    GameConnection* removed = _world.FindByPid(pid).player;
    if (removed && removed != &_player) removed->Inform("SAY_PUT_OUT", {Name()});
    _world.guilds.RemoveMember(_world, guild, pid);
}

// Only the master has the master's grade, and no other one.
void GuildMembership::ChangeGradeOf(Guild& guild, uint32_t pid, uint8_t grade)
{
    if (!HasRight(guild, OnlyMaster) || !guild.Member(pid)) return;
    if (!FindBy(guild.Grades, grade, &PacketGCGuildSubGrade::GradeNumber)) return Inform("SAY_NO_RANK");
    if ((grade == MasterGrade) != (pid == guild.Info.MasterPID)) return Inform("SAY_ONE_MASTER");
    guild.Member(pid)->Grade = grade;
    SendToGuild({.Subheader = GUILD_SUBHEADER_GC_CHANGE_MEMBER_GRADE, .GuildChangeMemberGrade = {{pid, grade}}});
}

void GuildMembership::Invite(Guild& guild, uint32_t vid)
{
    const OnlineCharacter guest = _world.FindByVid(vid);
    if (!guest.pid || !HasRight(guild, GUILD_AUTH_ADD_MEMBER)) return;
    if (_world.guilds.Of(guest.pid)) return Inform("SAY_OTHERS_GUILD", {guest.name});
    if (guild.IsFull()) return Inform("SAY_GUILD_FULL");
    if (!guest.player) return _world.guilds.AddMember(_world, guild, guest, NewcomerGrade);
    if (Invitations::Refuses(guest, Invitations::Refusal::Guild)) return Inform("SAY_WONT_JOIN", {guest.name});
    guest.player->CurrentCharacter()->invitations[{Invitation::Guild, guild.Info.GuildID}] = Id();
    guest.player->Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_INVITE,
                                     .GuildInvite = {{guild.Info.GuildID, guild.Info.Name}}});
    Inform("SAY_ASKED", {guest.name});
}

void GuildMembership::AnswerInvitation(const PacketCGGuild& request)
{
    const auto idOf = [](const Guild& entry) { return entry.Info.GuildID; };
    const auto guild = std::ranges::find(_world.guilds.all, request._id, idOf);
    const uint32_t inviter = _player.invitations.Take(Invitation::Guild, request._id);
    if (!inviter || guild == _world.guilds.all.end()) return;
    const bool isAccepted = request._grade; // the client uses this field for the answer
    if (!isAccepted) return _player.invitations.Decline(inviter, "SAY_WONT_JOIN");
    if (_world.guilds.Of(Id())) return Inform("SAY_HAVE_GUILD");
    // Guilds that have ended stay in the list, without members.
    if (guild->Members.empty()) return Inform("SAY_GUILD_ENDED", {guild->Info.Name});
    if (guild->IsFull()) return Inform("SAY_GUILD_FULL"); // others may have joined since the invitation
    _world.guilds.AddMember(_world, *guild, _player.AsOnlineCharacter(), NewcomerGrade);
    SendGuild();
    _world.wars.SendWarsTo(_world, _player);
}

void GuildMembership::OfferExperience(Guild& guild, uint32_t experience)
{
    if (int64_t(experience) > Point(POINT_EXP)) return Inform("SAY_NO_EXPERIENCE");
    SetPoint(POINT_EXP, Point(POINT_EXP) - int32_t(experience));
    constexpr uint32_t Hundred = 100; // guilds count experience in hundreds; the rest counts with the next offer
    PacketGCGuildSubMember& member = *guild.Member(Id());
    guild.Info.Exp += (member.Offer + experience) / Hundred - member.Offer / Hundred;
    member.Offer += experience;
    SendToGuild({.Subheader = GUILD_SUBHEADER_GC_LIST, .GuildList = {member}});
    while (guild.Info.Level < MaxGuildLevel && guild.Info.Exp >= GuildExperience(guild.Info.Level))
        ++guild.Info.Level; // uses up no experience: each level needs a higher total
    SendToGuild({.Subheader = GUILD_SUBHEADER_GC_CHANGE_EXP, .GuildChangeExp = {{guild.Info.Level, guild.Info.Exp}}});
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

// ---- beginning and end

void GuildMembership::RequestName()
{
    Inform("SAY_GUILD_PRICE", {ToMoneyStr(GuildPrice)}); // players have to know the price before they pay
    if (Point(POINT_GOLD) >= GuildPrice) Send(PacketGCRequestMakeGuild{});
}

void GuildMembership::CreateGuild(const PacketCGGuildAnswerMake& request)
{
    if (_world.guilds.Of(Id()) || request._name.empty()) return Inform("SAY_CANT_FOUND");
    if (_world.guilds.Find(request._name)) return Inform("SAY_GUILD_EXISTS");
    if (!_player.inventory.Pay(GuildPrice)) return Inform("SAY_NO_GOLD");
    Guild& guild = _world.guilds.all.emplace_back();
    guild.Info = {
        .MaxMemberCount = 32, .GuildID = _world.NewId(), .MasterPID = Id(), .Level = 1, .Name = request._name};
    guild.AddMissingGrades();
    guild.Info.HasLand = TakeFreeLand(guild);
    _world.SendToAll(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_NAME,
                                   .GuildName = {{guild.Info.GuildID, guild.Info.Name}}});
    _world.guilds.AddMember(_world, guild, _player.AsOnlineCharacter(), MasterGrade);
    Guilds::SendLands(_world);
    SendGuild();
}

bool GuildMembership::TakeFreeLand(const Guild& guild)
{
    const std::string map = _world.atlas.MapAt(_body->Destination());
    const auto isFreeAndHere = [&](const Land& land) {
        const auto area = _world.atlas.Find(land.Place);
        return land.Guild.empty() && area && _world.atlas.MapAt(area->position) == map;
    };
    const auto land = std::ranges::find_if(_world.guilds.lands, isFreeAndHere);
    if (land == _world.guilds.lands.end()) return false;
    land->Guild = guild.Info.Name;
    return true;
}

void GuildMembership::TalkToScribe()
{
    constexpr size_t MasterPage = 0, MemberPage = 1; // the first pages of the scribe's dialog
    const Guild* guild = _world.guilds.Of(Id());
    const Npc* scribe = FindBy(_world.npcs, "/guild", &Npc::Command);
    if (!guild || !scribe) return RequestName();
    const WorldEntity* body = _world.FindNpc(scribe->Race);
    const size_t firstPage = IsMaster(*guild) ? MasterPage : MemberPage;
    _player.dialogs.OpenPages(scribe->Pages, body ? body->Vid() : 0, nullptr, firstPage);
}

// "guild leave", "guild lead Selka", "guild end". A click on the scribe runs "guild" alone.
void GuildMembership::HandleCommand(const CommandWords& words)
{
    Guild* guild = _world.guilds.Of(Id());
    if (words.Count() < 2) return TalkToScribe();
    if (!guild) return Inform("SAY_NO_GUILD");
    const std::string& action = words[1];
    if (action == "leave" && !IsMaster(*guild))
    {
        _world.guilds.RemoveMember(_world, *guild, Id());
        return Inform("SAY_GUILD_LEFT");
    }
    if (!IsMaster(*guild)) return Inform("SAY_MASTER_DECIDES");
    if (action == "leave") return Inform("SAY_ONE_MASTER");
    if (action == "lead") return HandOver(*guild, words.Last());
    if (action == "end") return Disband(*guild);
}

void GuildMembership::Disband(Guild& guild)
{
    if (_world.wars.IsInWar(guild.Info.GuildID)) return Inform("SAY_GUILD_IN_WAR");
    for (const PacketGCGuildSubMember& member : guild.Members)
        if (GameConnection* player = _world.FindByPid(member.PID).player)
            player->Inform("SAY_GUILD_ENDED", {guild.Info.Name});
    _world.guilds.Disband(_world, guild);
}

// ---- wars

// "war Iron Hounds 1" declares a war of kind 1, "war Iron Hounds" accepts theirs. Names of guilds may contain spaces,
// and end with a number: "war Iron 1" means the guild "Iron" unless "Iron 1" has declared a war, or "Iron" is unknown.
void GuildMembership::DeclareWar(const CommandWords& words)
{
    const size_t last = words.Count() - 1;
    std::string name = JoinWords(words, 1, words.Count());
    const std::string nameBeforeKind = JoinWords(words, 1, last);
    const Guild *own = _world.guilds.Of(Id()), *other = _world.guilds.Find(name);
    const bool isAsked = own && other && _world.wars.IsDeclared(*other, *own);
    uint32_t kind = 0;
    const bool isDeclaration =
        !isAsked && words.Read(last, kind) && (!other || (kind <= Wars::Flags && _world.guilds.Find(nameBeforeKind)));
    if (isDeclaration)
    {
        name = nameBeforeKind;
        other = _world.guilds.Find(name);
    }
    if (last && !other) return Inform("SAY_GUILD_UNKNOWN", {name});
    const bool isUnknownKind = isDeclaration && kind > Wars::Flags;
    if (!own || !other || own == other || !IsMaster(*own) || isUnknownKind) return Inform("SAY_CANT_DECLARE");
    if (isDeclaration)
        _world.wars.Declare(_world, _player, *own, *other, Wars::Kind(kind));
    else
        _world.wars.Accept(_world, _player, *own, *other);
}

void GuildMembership::RefuseWar(const CommandWords& words)
{
    const Guild *own = _world.guilds.Of(Id()), *other = _world.guilds.Find(JoinWords(words, 1, words.Count()));
    if (own && other && IsMaster(*own)) _world.wars.Refuse(_world, *own, *other);
}
}
