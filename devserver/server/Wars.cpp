#include "server/Wars.h"
#include "net/packets/GCChat.h"
#include "server/GameVisitor.h"

namespace DevServer
{
namespace
{
PacketGCGuild State(uint32_t self, uint32_t enemy, uint8_t type, EnumGuildWarState state)
{ return {.Subheader = GUILD_SUBHEADER_GC_WAR, .GuildWar = {{self, enemy, type, state}}}; }

PacketGCGuild Points(uint32_t gains, uint32_t other, int32_t points)
{ return {.Subheader = GUILD_SUBHEADER_GC_WAR_POINT, .GuildWarPoint = {{gains, other, points}}}; }

size_t Present(const World& world, const Guild& guild)
{
    return size_t(std::ranges::count_if(guild.Members, [&](const auto& member) { return world.Find(&Person::pid, member.PID).pid != 0; }));
}
}

void Wars::Declare(World& world, const Guild& own, const Guild& other, uint8_t type)
{
    const uint32_t us = own.Info.GuildID, them = other.Info.GuildID;
    if (AreEnemies(us, them)) return;
    if (_declared.erase({them, us}) || !world.Find(&Person::pid, other.Info.MasterPID).player) return Begin(world, own, other, type);
    _declared.insert({us, them});
    world.TellGuild(own, State(us, them, type, GUILD_WAR_SEND_DECLARE));
    world.TellGuild(other, State(them, us, type, GUILD_WAR_RECV_DECLARE));
}

void Wars::Refuse(const World& world, const Guild& own, const Guild& other)
{
    const uint32_t us = own.Info.GuildID, them = other.Info.GuildID;
    if (_declared.erase({them, us})) world.TellGuild(other, State(them, us, 0, GUILD_WAR_REFUSE));
}

bool Wars::AreEnemies(uint32_t guild, uint32_t other) const
{
    return guild != other && std::ranges::any_of(_wars, [&](const War& war) { return war.Has(guild) && war.Has(other); });
}

void Wars::Begin(World& world, const Guild& own, const Guild& other, uint8_t type)
{
    const uint32_t us = own.Info.GuildID, them = other.Info.GuildID;
    _wars.push_back({.guilds = {us, them}, .type = type, .end = Now() + Lasts});
    world.TellAll(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_LIST, .GuildWarList = {{us, them}}});
    for (const auto& [self, enemy] : {std::pair(&own, them), {&other, us}})
    {
        world.TellGuild(*self, State(self->Info.GuildID, enemy, type, GUILD_WAR_ON_WAR));
        for (const auto& [gains, loses] : {std::pair(us, them), {them, us}}) world.TellGuild(*self, Points(gains, loses, 0));
    }
    world.TellAll(PacketGCChat{.Type = CHAT_TYPE_NOTICE, .Message = Token("SAY_WAR", {own.Info.Name, other.Info.Name}), .Buffer = {}});
    TellMembers(world, us);
}

void Wars::Fall(World& world, const Creature& by, const Creature& victim)
{
    for (War& war : _wars)
    {
        const size_t winner = war.guilds[1] == by.looks.GuildId, loser = 1 - winner;
        if (war.guilds[winner] != by.looks.GuildId || war.guilds[loser] != victim.looks.GuildId) continue;
        const int32_t points = ++war.points[winner];
        for (const uint32_t id : war.guilds)
            if (const Guild* guild = world.FindGuild(id)) world.TellGuild(*guild, Points(war.guilds[winner], war.guilds[loser], points));
    }
}

void Wars::TellPlayer(World& world, GameVisitor& player) const
{
    PacketGCGuild all{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_LIST};
    for (const War& war : _wars) all.GuildWarList.push_back({war.guilds[0], war.guilds[1]});
    if (!_wars.empty()) player.Send(all);
    const Guild* own = world.GuildOf(player.Id());
    for (const War& war : _wars)
    {
        if (!own || !war.Has(own->Info.GuildID)) continue;
        const size_t us = war.guilds[1] == own->Info.GuildID;
        player.Send(State(war.guilds[us], war.guilds[1 - us], war.type, GUILD_WAR_ON_WAR));
        for (size_t side = 0; side < 2; ++side) player.Send(Points(war.guilds[side], war.guilds[1 - side], war.points[side]));
    }
}

void Wars::TellMembers(World& world, uint32_t guild) const
{
    for (const War& war : _wars)
    {
        const Guild *first = world.FindGuild(war.guilds[0]), *second = world.FindGuild(war.guilds[1]);
        if (!war.Has(guild) || !first || !second) continue;
        const std::string told = fmt::format("WarUC {} {} {} {} 0", war.guilds[0], Present(world, *first), war.guilds[1], Present(world, *second));
        for (GameVisitor* player : world.players)
            if (const Guild* own = world.GuildOf(player->Id()); own == first || own == second) player->Command(told);
    }
}

void Wars::Step(World& world, Moment now)
{
    for (size_t i = _wars.size(); i-- > 0;)
    {
        const War war = _wars[i];
        if (now < war.end && std::max(war.points[0], war.points[1]) < PointsToWin) continue;
        _wars.erase(_wars.begin() + ptrdiff_t(i));
        End(world, war);
    }
}

void Wars::End(World& world, const War& war)
{
    world.TellAll(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_END_LIST, .GuildWarEndList = {{war.guilds[0], war.guilds[1]}}});
    const Guild* sides[] = {world.FindGuild(war.guilds[0]), world.FindGuild(war.guilds[1])};
    if (!sides[0] || !sides[1]) return;
    for (size_t i = 0; i < 2; ++i) world.TellGuild(*sides[i], State(war.guilds[i], war.guilds[1 - i], war.type, GUILD_WAR_END));
    const size_t winner = war.points[1] > war.points[0];
    const char* result = war.points[0] == war.points[1] ? "SAY_WAR_DRAW" : "SAY_WAR_WON";
    world.TellAll(PacketGCChat{.Type = CHAT_TYPE_NOTICE, .Message = Token(result, {sides[winner]->Info.Name, sides[1 - winner]->Info.Name}), .Buffer = {}});
}
}
