#include "server/world/Wars.h"
#include "net/packets/GCChat.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
PacketGCGuild StatePacket(uint32_t receiver, uint32_t enemy, uint8_t kind, EnumGuildWarState state)
{
    return {.Subheader = GUILD_SUBHEADER_GC_WAR, .GuildWar = {{receiver, enemy, kind, state}}};
}

PacketGCGuild PointsPacket(uint32_t guild, uint32_t enemy, int32_t points)
{
    return {.Subheader = GUILD_SUBHEADER_GC_WAR_POINT, .GuildWarPoint = {{guild, enemy, points}}};
}

// Sends a notice about two guilds to everybody. `key`: of a quest text.
void Announce(const World& world, std::string_view key, const Guild& first, const Guild& second)
{
    world.SendToAll(PacketGCChat{
        .Type = CHAT_TYPE_NOTICE, .Message = Token(key, {first.Info.Name, second.Info.Name}), .Buffer = {}});
}

void InformMaster(const World& world, const Guild& guild, std::string_view key,
                  std::initializer_list<std::string> arguments = {})
{
    if (GameConnection* master = world.FindByPid(guild.Info.MasterPID).player) master->Inform(key, arguments);
}
}

// ---- declarations

Wars::War* Wars::Find(uint32_t guild, uint32_t other)
{
    const auto found =
        std::ranges::find_if(_wars, [&](const War& war) { return war.Includes(guild) && war.Includes(other); });
    return found == _wars.end() ? nullptr : &*found;
}

bool Wars::IsDeclared(const Guild& from, const Guild& to) const
{
    return std::ranges::any_of(_declarations, [&](const Declaration& declaration) {
        return declaration.IsBetween(from.Info.GuildID, to.Info.GuildID);
    });
}

std::optional<Wars::Declaration> Wars::TakeDeclaration(uint32_t from, uint32_t to)
{
    const auto found = std::ranges::find_if(
        _declarations, [&](const Declaration& declaration) { return declaration.IsBetween(from, to); });
    if (found == _declarations.end()) return {};
    const Declaration declaration = *found;
    _declarations.erase(found);
    return declaration;
}

void Wars::Declare(World& world, GameConnection& master, const Guild& own, const Guild& other, Kind kind)
{
    constexpr Milliseconds TimeToAccept = 60'000;
    const uint32_t ownId = own.Info.GuildID, otherId = other.Info.GuildID;
    if (Find(ownId, otherId)) return master.Inform("SAY_CANT_DECLARE");
    const OnlineCharacter otherMaster = world.FindByPid(other.Info.MasterPID);
    const bool isCompanion = !otherMaster.player;
    if (!otherMaster.pid) return master.Inform("SAY_WAR_AWAY", {other.Info.Name});
    if (isCompanion && kind != Open) return master.Inform("SAY_WAR_STAYS", {other.Info.Name});

    const auto theirDeclaration = TakeDeclaration(otherId, ownId);
    if (isCompanion || (theirDeclaration && theirDeclaration->kind == kind)) return Prepare(world, own, other, kind);
    TakeDeclaration(ownId, otherId); // the new one replaces it
    _declarations.push_back({.from = ownId, .to = otherId, .kind = kind, .end = Now() + TimeToAccept});
    Guilds::Send(world, own, StatePacket(ownId, otherId, kind, GUILD_WAR_SEND_DECLARE));
    Guilds::Send(world, other, StatePacket(otherId, ownId, kind, GUILD_WAR_RECV_DECLARE));
    master.Inform("SAY_WAR_ASKED", {other.Info.Name});
}

void Wars::Accept(World& world, GameConnection& master, const Guild& own, const Guild& other)
{
    if (const auto declaration = TakeDeclaration(other.Info.GuildID, own.Info.GuildID))
        Prepare(world, other, own, declaration->kind);
    else
        master.Inform("SAY_WAR_LATE", {other.Info.Name});
}

void Wars::Refuse(World& world, const Guild& own, const Guild& other)
{
    const uint32_t ownId = own.Info.GuildID, otherId = other.Info.GuildID;
    TakeDeclaration(ownId, otherId);
    if (!TakeDeclaration(otherId, ownId)) return;
    Guilds::Send(world, other, StatePacket(otherId, ownId, 0, GUILD_WAR_REFUSE)); // the kind doesn't matter here
    InformMaster(world, other, "SAY_WAR_REFUSED", {own.Info.Name});
}

void Wars::EndDeclarations(World& world, Milliseconds now)
{
    std::erase_if(_declarations, [&](const Declaration& declaration) {
        if (now < declaration.end) return false;
        const Guild *from = world.guilds.Find(declaration.from), *to = world.guilds.Find(declaration.to);
        if (from && to) InformMaster(world, *from, "SAY_WAR_REFUSED", {to->Info.Name});
        return true;
    });
}

// Starts a war that both masters want; on the battlefield, the fighters gather first. There is only one battlefield, so
// only one war at a time can use it.
void Wars::Prepare(World& world, const Guild& own, const Guild& other, Kind kind)
{
    const auto isOnBattlefield = [](const War& war) { return war.kind != Open; };
    if (kind != Open && std::ranges::any_of(_wars, isOnBattlefield))
    {
        for (const Guild* guild : {&own, &other})
            InformMaster(world, *guild, "SAY_WAR_TAKEN");
        return;
    }
    War& war = _wars.emplace_back();
    war.guilds = {own.Info.GuildID, other.Info.GuildID};
    war.kind = kind;
    if (kind == Open)
        Start(world, war);
    else
        CallMembers(world, war);
}

// ---- running wars

void Wars::Start(World& world, War& war)
{
    war.state = War::Running;
    war.stateEnd = Now() + Duration;
    Announce(world, "SAY_WAR", *world.guilds.Find(war.guilds[0]), *world.guilds.Find(war.guilds[1]));
    for (GameConnection* player : world.players)
        SendWarsTo(world, *player); // clients may get known wars again
}

bool Wars::IsInWar(uint32_t guild) const
{
    return std::ranges::any_of(_wars, [&](const War& war) { return war.Includes(guild); });
}

bool Wars::AreEnemies(const WorldEntity& a, const WorldEntity& b) const
{
    const uint32_t guildA = a.visibleState.GuildId, guildB = b.visibleState.GuildId;
    if (guildA == guildB) return false;
    const auto takesPart = [](const War& war, const WorldEntity& one) {
        return war.kind == Open || (one.player && IsFighter(war, one.player->Id()));
    };
    return std::ranges::any_of(_wars, [&](const War& war) {
        return war.state == War::Running && war.Includes(guildA) && war.Includes(guildB) && takesPart(war, a) &&
               takesPart(war, b);
    });
}

void Wars::OnKill(World& world, const WorldEntity& attacker, const WorldEntity& victim)
{
    if (!AreEnemies(attacker, victim)) return;
    War& war = *Find(attacker.visibleState.GuildId, victim.visibleState.GuildId);
    const size_t side = war.SideOf(attacker.visibleState.GuildId);
    const PacketGCGuild points = PointsPacket(war.guilds[side], war.guilds[1 - side], ++war.points[side]);
    for (const uint32_t id : war.guilds)
        Guilds::Send(world, *world.guilds.Find(id), points);
}

// Tells the client who its enemies are, and how the guild's wars stand. Wars on the battlefield only concern their
// fighters.
void Wars::SendWarsTo(World& world, GameConnection& player)
{
    PayLate(player); // the prize of an earlier war
    const Guild* guild = world.guilds.Of(player.Id());
    for (War& war : _wars)
    {
        if (war.state != War::Running) continue;
        if (war.kind == Open || IsFighter(war, player.Id()))
            player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_LIST,
                                      .GuildWarList = {{war.guilds[0], war.guilds[1]}}});
        if (!guild || !war.Includes(guild->Info.GuildID)) continue;
        const size_t ownSide = war.SideOf(guild->Info.GuildID);
        player.Send(StatePacket(war.guilds[ownSide], war.guilds[1 - ownSide], war.kind, GUILD_WAR_ON_WAR));
        for (size_t side = 0; side < 2; ++side)
            player.Send(PointsPacket(war.guilds[side], war.guilds[1 - side], war.points[side]));
        war.sentCounts = NotSent; // so that the player gets them, too
    }
}

void Wars::SendEndTo(GameConnection& player, uint32_t guild) const
{
    for (const War& war : _wars)
        if (war.state == War::Running && war.Includes(guild))
            player.Send(StatePacket(guild, war.guilds[1 - war.SideOf(guild)], war.kind, GUILD_WAR_END));
}

// Sends the numbers of fighters to the members of both guilds, if they have changed. In an open war, all members in the
// game fight.
void Wars::SendCounts(World& world, War& war)
{
    const auto count = [&](size_t side) {
        if (war.kind != Open)
            return size_t(std::ranges::count_if(
                war.fighters, [&](const auto& entry) { return entry.second.side == side && !entry.second.isOut; }));
        const auto isOnline = [&](const auto& member) { return world.FindByPid(member.PID).pid != 0; };
        return size_t(std::ranges::count_if(world.guilds.Find(war.guilds[side])->Members, isOnline));
    };
    const std::array counts{count(0), count(1)};
    if (std::exchange(war.sentCounts, counts) == counts) return;
    // The last number is that of observers: there are none.
    const std::string command = fmt::format("WarUC {} {} {} {} 0", war.guilds[0], counts[0], war.guilds[1], counts[1]);
    for (GameConnection* player : world.players)
    {
        const Guild* guild = world.guilds.Of(player->Id());
        if (guild && war.Includes(guild->Info.GuildID)) player->SendCommand(command);
    }
}

static std::optional<size_t> SideWithMore(const std::array<int32_t, 2>& points)
{
    if (points[0] == points[1]) return {};
    return points[1] > points[0] ? 1 : 0;
}

void Wars::Step(World& world, Milliseconds now)
{
    EndDeclarations(world, now);
    for (War& war : _wars)
    {
        if (war.kind != Open) StepBattlefield(world, war, now);
        if (war.state != War::Running) continue;
        SendCounts(world, war);
        if (now >= war.stateEnd) End(world, war, SideWithMore(war.points));
    }
    std::erase_if(_wars, [&](const War& war) { return war.state == War::Over && now >= war.stateEnd; });
}

void Wars::End(World& world, War& war, std::optional<size_t> winner)
{
    constexpr Milliseconds TimeToLeave = 8000; // until the fighters are sent home
    war.state = War::Over;
    war.stateEnd = war.kind == Open ? 0 : Now() + TimeToLeave;
    const Guild* guilds[] = {world.guilds.Find(war.guilds[0]), world.guilds.Find(war.guilds[1])};
    world.SendToAll(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_END_LIST,
                                  .GuildWarEndList = {{war.guilds[0], war.guilds[1]}}});
    for (size_t side = 0; side < 2; ++side)
        Guilds::Send(world, *guilds[side],
                     StatePacket(war.guilds[side], war.guilds[1 - side], war.kind, GUILD_WAR_END));
    const size_t first = winner.value_or(0); // the winner's name comes first
    Announce(world, winner ? "SAY_WAR_WON" : "SAY_WAR_DRAW", *guilds[first], *guilds[1 - first]);
    if (winner && war.kind != Open) Reward(world, war, *winner);
}
}
