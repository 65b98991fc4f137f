#include "server/GameVisitor.h"

// Who is there, and the groups they form.
namespace DevServer
{
std::vector<Person> World::Everybody() const
{
    std::vector<Person> all;
    for (GameVisitor* player : players) all.push_back(player->Me());
    for (const Companion& companion : companions) all.push_back({companion.Id, companion.Id, companion.Name, companion.Level});
    return all;
}

GameVisitor* World::FindPlayer(const std::string& name) const { return Find(&Person::name, name).player; }

// ---- parties

Party* World::PartyOf(uint32_t pid)
{
    const auto found = std::ranges::find_if(parties, [&](const Party& party) { return party.members.contains(pid); });
    return found == parties.end() ? nullptr : &*found;
}

// Without its leader, or with one member left, it ends.
void World::RemoveFromParty(uint32_t pid)
{
    Party* party = PartyOf(pid);
    if (!party) return;
    TellParty(*party, PacketGCPartyRemove{pid});
    party->members.erase(pid);
    if (party->leader != pid && party->members.size() > 1) return;
    for (const auto& [member, role] : party->members) TellParty(*party, PacketGCPartyRemove{member});
    std::erase_if(parties, [&](const Party& one) { return &one == party; });
}

// ---- guilds

Guild* World::GuildOf(uint32_t pid)
{
    const auto found = std::ranges::find_if(guilds, [&](Guild& guild) { return guild.Member(pid); });
    return found == guilds.end() ? nullptr : &*found;
}

Guild* World::FindGuild(std::string_view name)
{
    const auto found = std::ranges::find(guilds, name, [](const Guild& guild) -> std::string_view { return guild.Info.Name; });
    return found == guilds.end() ? nullptr : &*found;
}

void World::TellGuild(const Guild& guild, const PacketGCGuild& told) const
{
    for (const PacketGCGuildSubMember& member : guild.Members)
        if (const Person person = Find(&Person::pid, member.PID); person.player) person.player->Send(told);
}

void World::AddToGuild(Guild& guild, const Person& person, uint8_t grade)
{
    guild.Members.push_back({person.pid, grade, 0, person.job, person.level, 0, true, person.name});
    TellGuild(guild, {.Subheader = GUILD_SUBHEADER_GC_LIST, .GuildList = {guild.Members.back()}});
    TellGuildSize(guild);
}

void World::RemoveFromGuild(Guild& guild, uint32_t pid)
{
    TellGuild(guild, {.Subheader = GUILD_SUBHEADER_GC_REMOVE, .GuildRemove = {{pid}}});
    std::erase_if(guild.Members, [=](const auto& member) { return member.PID == pid; });
    TellGuildSize(guild);
}

void World::TellGuildSize(Guild& guild) const
{
    guild.Info.MemberCount = uint16_t(guild.Members.size());
    TellGuild(guild, {.Subheader = GUILD_SUBHEADER_GC_INFO, .GuildInfo = guild.Info});
}

// Members that the world's file only names get the numbers of their characters.
void World::KnowGuildMembers()
{
    for (Guild& guild : guilds)
    {
        guild.Info.GuildID = NewId();
        guild.Info.MemberCount = uint16_t(guild.Members.size());
        for (PacketGCGuildSubMember& member : guild.Members)
            for (const Account& account : accounts)
                for (const Character& character : account.characters)
                    if (character.info.Id && character.info.Name == member.Name) member.PID = character.info.Id, member.Level = character.info.Level;
        guild.Info.MasterPID = guild.Members.front().PID;
    }
}
}
