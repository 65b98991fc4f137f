#include "server/connections/GameConnection.h"

// Players, companions, parties and guilds.
namespace DevServer
{
std::vector<Person> World::Everybody() const
{
    std::vector<Person> all;
    for (GameConnection* player : players)
        all.push_back(player->Me());
    for (const Companion& companion : companions)
        all.push_back({companion.Id, companion.Id, companion.Name, companion.Level});
    return all;
}

GameConnection* World::FindPlayer(const std::string& name) const { return Find(&Person::name, name).player; }

// ---- parties

Party* World::PartyOf(uint32_t pid)
{
    const auto found = std::ranges::find_if(parties, [&](const Party& party) { return party.members.contains(pid); });
    return found == parties.end() ? nullptr : &*found;
}

bool World::AreInParty(const WorldEntity& a, const WorldEntity& b) const
{
    const uint32_t first = Find(&Person::vid, a.Vid()).pid, second = Find(&Person::vid, b.Vid()).pid;
    return std::ranges::any_of(
        parties, [&](const Party& party) { return party.members.contains(first) && party.members.contains(second); });
}

// A party ends without its leader, or with one member left.
void World::RemoveFromParty(uint32_t pid)
{
    Party* party = PartyOf(pid);
    if (!party) return;
    const auto members = party->members;
    party->members.erase(pid);
    party->left.insert(pid);
    const bool isOver = party->leader == pid || party->members.size() < 2;
    if (isOver) std::erase_if(parties, [&](const Party& one) { return &one == party; });
    for (const auto& [member, seat] : members)
        if (isOver || member == pid) ShowGroups(member);
    TellParties();
}

void World::TellParties() const
{
    for (GameConnection* player : players)
        player->party.Update();
}

void World::ShowGroups(uint32_t pid)
{
    WorldEntity* body = FindEntity(Find(&Person::pid, pid).vid);
    if (!body) return;
    const Guild* guild = GuildOf(pid);
    const uint8_t state = PartyOf(pid) ? ADD_CHARACTER_STATE_PARTY : 0;
    body->looks.StateFlag = uint8_t((body->looks.StateFlag & ~ADD_CHARACTER_STATE_PARTY) | state);
    body->looks.GuildId = guild ? guild->Info.GuildID : 0;
    if (Character* player = body->player ? body->player->CurrentCharacter() : nullptr)
    {
        if (!guild && player->pkMode == PK_MODE_GUILD) player->pkMode = PK_MODE_PEACE; // this mode is for members
        body->looks.PkMode = player->pkMode;
    }
    SendToViewers(*body, body->looks);
}

// Removes a deleted character from its party and guild, and closes its shop.
void World::Forget(uint32_t pid)
{
    RemoveFromParty(pid);
    if (Guild* guild = pid ? GuildOf(pid) : nullptr) RemoveFromGuild(*guild, pid);
    const auto shop = offlineShops.find(pid);
    if (shop == offlineShops.end()) return;
    shop->second.Items.clear();
    RefreshOfflineShop(pid);
    offlineShops.erase(shop);
    RefreshViews();
}

// ---- guilds

void Guild::CompleteGrades()
{
    constexpr const char* Usual[] = {"Master", "Captain", "Warden", "Scout",  "Smith",  "Singer",  "Squire", "Rider",
                                     "Healer", "Archer",  "Herald", "Keeper", "Hunter", "Recruit", "Member"};
    constexpr uint8_t All = GUILD_AUTH_ADD_MEMBER | GUILD_AUTH_REMOVE_MEMBER | GUILD_AUTH_NOTICE | GUILD_AUTH_SKILL;
    for (uint8_t number = 1; number <= std::size(Usual); ++number)
        if (std::ranges::find(Grades, number, &PacketGCGuildSubGrade::GradeNumber) == Grades.end())
            Grades.push_back({number, Usual[number - 1], number == 1 ? All : uint8_t()});
    std::ranges::sort(Grades, {}, &PacketGCGuildSubGrade::GradeNumber);
}

Guild* World::GuildOf(uint32_t pid)
{
    const auto found = std::ranges::find_if(guilds, [&](Guild& guild) { return guild.Member(pid); });
    return found == guilds.end() ? nullptr : &*found;
}

Guild* World::FindGuild(std::string_view name)
{
    const auto found = std::ranges::find_if(
        guilds, [&](const Guild& guild) { return guild.Info.Name == name && !guild.Members.empty(); });
    return found == guilds.end() ? nullptr : &*found;
}

Guild* World::FindGuild(uint32_t id)
{
    const auto found = std::ranges::find(guilds, id, [](const Guild& guild) { return guild.Info.GuildID; });
    return found == guilds.end() ? nullptr : &*found;
}

void World::SendToGuild(const Guild& guild, const PacketGCGuild& told) const
{
    for (const PacketGCGuildSubMember& member : guild.Members)
        if (const Person person = Find(&Person::pid, member.PID); person.player) person.player->Send(told);
}

void World::AddToGuild(Guild& guild, const Person& person, uint8_t grade)
{
    guild.Members.push_back({person.pid, grade, 0, person.job, person.level, 0, true, person.name});
    SendToGuild(guild, {.Subheader = GUILD_SUBHEADER_GC_LIST, .GuildList = {guild.Members.back()}});
    // New members are in the game.
    SendToGuild(guild, {.Subheader = GUILD_SUBHEADER_GC_LOGIN, .GuildLogin = {{person.pid}}});
    TellGuildSize(guild);
    ShowGroups(person.pid);
}

void World::RemoveFromGuild(Guild& guild, uint32_t pid)
{
    if (GameConnection* player = Find(&Person::pid, pid).player) wars.Release(*player, guild.Info.GuildID);
    SendToGuild(guild, {.Subheader = GUILD_SUBHEADER_GC_REMOVE, .GuildRemove = {{pid}}});
    std::erase_if(guild.Members, [=](const auto& member) { return member.PID == pid; });
    TellGuildSize(guild);
    ShowGroups(pid);
}

// The old and the new master exchange their grades.
void World::SetGuildMaster(Guild& guild, uint32_t pid)
{
    PacketGCGuildSubMember &old = *guild.Member(guild.Info.MasterPID), &next = *guild.Member(pid);
    std::swap(old.Grade, next.Grade);
    guild.Info.MasterPID = pid;
    SendToGuild(guild, {.Subheader = GUILD_SUBHEADER_GC_INFO, .GuildInfo = guild.Info});
    for (const PacketGCGuildSubMember* one : {&old, &next})
        SendToGuild(guild, {.Subheader = GUILD_SUBHEADER_GC_CHANGE_MEMBER_GRADE,
                            .GuildChangeMemberGrade = {{one->PID, one->Grade}}});
}

// Removes all members and buildings, and frees the land. The guild stays in the list, so that its ID isn't used again.
void World::EndGuild(Guild& guild)
{
    std::vector<uint32_t> buildings;
    for (const auto& [vid, one] : entities)
        if (one->type == TYPE_BUILDING && IsLandOf(guild, one->Destination())) buildings.push_back(vid);
    for (const uint32_t vid : buildings)
        Remove(vid);
    while (!guild.Members.empty())
        RemoveFromGuild(guild, guild.Members.back().PID);
    for (Land& land : lands)
        if (land.Guild == guild.Info.Name) land.Guild.clear();
    for (GameConnection* player : players)
        player->guildLands.SendLands();
    RefreshViews();
}

void World::TellGuildSize(Guild& guild) const
{
    guild.Info.MemberCount = uint16_t(guild.Members.size());
    SendToGuild(guild, {.Subheader = GUILD_SUBHEADER_GC_INFO, .GuildInfo = guild.Info});
}

// Fills in the IDs and levels of members, as the world's file only names them.
void World::KnowGuildMembers()
{
    for (Guild& guild : guilds)
    {
        guild.Info.GuildID = NewId();
        guild.Info.MemberCount = uint16_t(guild.Members.size());
        for (PacketGCGuildSubMember& member : guild.Members)
            for (const Account& account : accounts)
                for (const Character& character : account.characters)
                    if (character.info.Id && character.info.Name == member.Name)
                    {
                        member.PID = character.info.Id;
                        member.Level = character.info.Level;
                    }
        guild.Info.MasterPID = guild.Members.front().PID;
        guild.CompleteGrades();
    }
}
}
