#include "server/world/Wars.h"
#include "net/packets/GCChat.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
PacketGCGuild State(uint32_t self, uint32_t enemy, uint8_t type, EnumGuildWarState state)
{
    return {.Subheader = GUILD_SUBHEADER_GC_WAR, .GuildWar = {{self, enemy, type, state}}};
}

PacketGCGuild Points(uint32_t gains, uint32_t other, int32_t points)
{
    return {.Subheader = GUILD_SUBHEADER_GC_WAR_POINT, .GuildWarPoint = {{gains, other, points}}};
}

void Proclaim(const World& world, std::string_view key, const Guild& first, const Guild& second)
{
    world.SendToAll(PacketGCChat{
        .Type = CHAT_TYPE_NOTICE, .Message = Token(key, {first.Info.Name, second.Info.Name}), .Buffer = {}});
}
}

// ---- declared, refused, accepted

Wars::War* Wars::Find(uint32_t guild, uint32_t other)
{
    const auto found = std::ranges::find_if(_wars, [&](const War& war) { return war.Has(guild) && war.Has(other); });
    return found == _wars.end() ? nullptr : &*found;
}

std::optional<Wars::Declared> Wars::Take(uint32_t by, uint32_t to)
{
    const auto found =
        std::ranges::find_if(_declared, [&](const Declared& one) { return one.by == by && one.to == to; });
    if (found == _declared.end()) return {};
    const Declared taken = *found;
    _declared.erase(found);
    return taken;
}

void Wars::Declare(World& world, GameConnection& master, const Guild& own, const Guild& other, Kind kind)
{
    constexpr Moment Patience = 60'000;
    const uint32_t us = own.Info.GuildID, them = other.Info.GuildID;
    if (Find(us, them)) return master.Inform("SAY_CANT_DECLARE");
    const Person theirs = world.Find(&Person::pid, other.Info.MasterPID);
    if (!theirs.pid) return master.Inform("SAY_WAR_AWAY", {other.Info.Name});
    if (!theirs.player && kind != Open) return master.Inform("SAY_WAR_STAYS", {other.Info.Name});
    if (const auto asked = Take(them, us); !theirs.player || (asked && asked->kind == kind))
        return Agree(world, own, other, kind);
    Take(us, them);
    _declared.push_back({us, them, kind, Now() + Patience});
    world.SendToGuild(own, State(us, them, kind, GUILD_WAR_SEND_DECLARE));
    world.SendToGuild(other, State(them, us, kind, GUILD_WAR_RECV_DECLARE));
    master.Inform("SAY_WAR_ASKED", {other.Info.Name});
}

void Wars::Accept(World& world, GameConnection& master, const Guild& own, const Guild& other)
{
    if (const auto asked = Take(other.Info.GuildID, own.Info.GuildID))
        Agree(world, other, own, asked->kind);
    else
        master.Inform("SAY_WAR_LATE", {other.Info.Name});
}

void Wars::Refuse(const World& world, const Guild& own, const Guild& other)
{
    const uint32_t us = own.Info.GuildID, them = other.Info.GuildID;
    Take(us, them);
    if (!Take(them, us)) return;
    world.SendToGuild(other, State(them, us, 0, GUILD_WAR_REFUSE));
    if (const Person master = world.Find(&Person::pid, other.Info.MasterPID); master.player)
        master.player->Inform("SAY_WAR_REFUSED", {own.Info.Name});
}

// Starts the war. There is only one battlefield, so only one war at a time can use it.
void Wars::Agree(World& world, const Guild& own, const Guild& other, Kind kind)
{
    if (kind != Open && std::ranges::any_of(_wars, [](const War& war) { return war.kind != Open; }))
    {
        for (const Guild* guild : {&own, &other})
            if (const Person master = world.Find(&Person::pid, guild->Info.MasterPID); master.player)
                master.player->Inform("SAY_WAR_TAKEN");
        return;
    }
    War& war = _wars.emplace_back();
    war.guilds[0] = own.Info.GuildID;
    war.guilds[1] = other.Info.GuildID;
    war.kind = kind;
    if (kind == Open)
        Begin(world, war);
    else
        Call(world, war);
}

// ---- running wars

void Wars::Begin(World& world, War& war)
{
    war.state = War::Rages;
    war.until = Now() + Lasts;
    Proclaim(world, "SAY_WAR", *world.FindGuild(war.guilds[0]), *world.FindGuild(war.guilds[1]));
    for (GameConnection* player : world.players)
        TellPlayer(world, *player); // clients may get known wars again
}

bool Wars::IsInWar(uint32_t guild) const
{
    return std::ranges::any_of(_wars, [&](const War& war) { return war.Has(guild); });
}

bool Wars::AreEnemies(const WorldEntity& a, const WorldEntity& b) const
{
    const auto fights = [](const War& war, const WorldEntity& one) {
        return war.kind == Open || (one.player && Admits(war, one.player->Id()));
    };
    return a.looks.GuildId != b.looks.GuildId && std::ranges::any_of(_wars, [&](const War& war) {
               return war.state == War::Rages && war.Has(a.looks.GuildId) && war.Has(b.looks.GuildId) &&
                      fights(war, a) && fights(war, b);
           });
}

void Wars::OnKill(World& world, const WorldEntity& by, const WorldEntity& victim)
{
    if (!AreEnemies(by, victim)) return;
    War& war = *Find(by.looks.GuildId, victim.looks.GuildId);
    const size_t winner = war.guilds[1] == by.looks.GuildId;
    const PacketGCGuild told = Points(war.guilds[winner], war.guilds[1 - winner], ++war.points[winner]);
    for (const uint32_t id : war.guilds)
        world.SendToGuild(*world.FindGuild(id), told);
}

// Tells the client who its enemies are, and how the guild's wars stand. Wars on the battlefield only concern their
// fighters.
void Wars::TellPlayer(World& world, GameConnection& player)
{
    PayLate(player);
    const Guild* own = world.GuildOf(player.Id());
    for (War& war : _wars)
    {
        if (war.state != War::Rages) continue;
        if (war.kind == Open || Admits(war, player.Id()))
            player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_LIST,
                                      .GuildWarList = {{war.guilds[0], war.guilds[1]}}});
        if (!own || !war.Has(own->Info.GuildID)) continue;
        const size_t us = war.guilds[1] == own->Info.GuildID;
        player.Send(State(war.guilds[us], war.guilds[1 - us], war.kind, GUILD_WAR_ON_WAR));
        for (size_t side = 0; side < 2; ++side)
            player.Send(Points(war.guilds[side], war.guilds[1 - side], war.points[side]));
        war.told = Untold;
    }
}

void Wars::Release(GameConnection& player, uint32_t guild) const
{
    for (const War& war : _wars)
        if (war.state == War::Rages && war.Has(guild))
            player.Send(State(guild, war.guilds[war.guilds[0] == guild], war.kind, GUILD_WAR_END));
}

void Wars::TellCounts(World& world, War& war)
{
    const auto count = [&](size_t side) {
        if (war.kind != Open)
            return size_t(std::ranges::count_if(
                war.fighters, [&](const auto& one) { return one.second.side == side && !one.second.isOut; }));
        const auto isHere = [&](const auto& member) { return world.Find(&Person::pid, member.PID).pid != 0; };
        return size_t(std::ranges::count_if(world.FindGuild(war.guilds[side])->Members, isHere));
    };
    const std::array now{count(0), count(1)};
    if (std::exchange(war.told, now) == now) return;
    const std::string told = fmt::format("WarUC {} {} {} {} 0", war.guilds[0], now[0], war.guilds[1], now[1]);
    for (GameConnection* player : world.players)
        if (const Guild* own = world.GuildOf(player->Id()); own && war.Has(own->Info.GuildID)) player->Command(told);
}

void Wars::Step(World& world, Moment now)
{
    std::erase_if(_declared, [&](const Declared& one) {
        if (now < one.until) return false;
        const Guild *by = world.FindGuild(one.by), *to = world.FindGuild(one.to);
        if (const Person master = by && to ? world.Find(&Person::pid, by->Info.MasterPID) : Person(); master.player)
            master.player->Inform("SAY_WAR_REFUSED", {to->Info.Name});
        return true;
    });
    for (War& war : _wars)
    {
        if (war.kind != Open) StepBattlefield(world, war, now);
        if (war.state != War::Rages) continue;
        TellCounts(world, war);
        if (now >= war.until)
            End(world, war,
                war.points[0] == war.points[1] ? std::nullopt : std::optional<size_t>(war.points[1] > war.points[0]));
    }
    std::erase_if(_wars, [&](const War& war) { return war.state == War::IsOver && now >= war.until; });
}

void Wars::End(World& world, War& war, std::optional<size_t> winner)
{
    constexpr Moment ToLook = 8000; // ms until the fighters are sent home
    war.state = War::IsOver;
    war.until = war.kind == Open ? 0 : Now() + ToLook;
    const size_t first = winner.value_or(0);
    const Guild* sides[] = {world.FindGuild(war.guilds[0]), world.FindGuild(war.guilds[1])};
    world.SendToAll(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_END_LIST,
                                  .GuildWarEndList = {{war.guilds[0], war.guilds[1]}}});
    for (size_t i = 0; i < 2; ++i)
        world.SendToGuild(*sides[i], State(war.guilds[i], war.guilds[1 - i], war.kind, GUILD_WAR_END));
    Proclaim(world, winner ? "SAY_WAR_WON" : "SAY_WAR_DRAW", *sides[first], *sides[1 - first]);
    if (winner && war.kind != Open) Reward(world, war, *winner);
}
}
