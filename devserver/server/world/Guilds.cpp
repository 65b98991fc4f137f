#include "server/world/Guilds.h"
#include "data/WorldTables.h"
#include "runtime/Fields.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void Guild::AddMissingGrades()
{
    constexpr const char* Names[] = {"Master", "Captain", "Warden", "Scout",  "Smith",  "Singer",  "Squire", "Rider",
                                     "Healer", "Archer",  "Herald", "Keeper", "Hunter", "Recruit", "Member"};
    constexpr uint8_t AllRights =
        GUILD_AUTH_ADD_MEMBER | GUILD_AUTH_REMOVE_MEMBER | GUILD_AUTH_NOTICE | GUILD_AUTH_SKILL;
    for (uint8_t number = 1; number <= std::size(Names); ++number)
        if (std::ranges::find(Grades, number, &PacketGCGuildSubGrade::GradeNumber) == Grades.end())
            Grades.push_back({number, Names[number - 1], number == 1 ? AllRights : uint8_t()});
    std::ranges::sort(Grades, {}, &PacketGCGuildSubGrade::GradeNumber);
}

Guild* Guilds::Of(uint32_t pid)
{
    const auto found = std::ranges::find_if(all, [&](Guild& guild) { return guild.Member(pid); });
    return found == all.end() ? nullptr : &*found;
}

Guild* Guilds::Find(std::string_view name)
{
    const auto found = std::ranges::find_if(
        all, [&](const Guild& guild) { return guild.Info.Name == name && !guild.Members.empty(); });
    return found == all.end() ? nullptr : &*found;
}

Guild* Guilds::Find(uint32_t id)
{
    const auto found = std::ranges::find(all, id, [](const Guild& guild) { return guild.Info.GuildID; });
    return found == all.end() ? nullptr : &*found;
}

// ---- members

void Guilds::Send(const World& world, const Guild& guild, const PacketGCGuild& packet)
{
    for (const PacketGCGuildSubMember& member : guild.Members)
        if (GameConnection* player = world.FindByPid(member.PID).player) player->Send(packet);
}

static void SendMemberCount(const World& world, Guild& guild)
{
    guild.Info.MemberCount = uint16_t(guild.Members.size());
    Guilds::Send(world, guild, {.Subheader = GUILD_SUBHEADER_GC_INFO, .GuildInfo = guild.Info});
}

void Guilds::AddMember(World& world, Guild& guild, const OnlineCharacter& newcomer, uint8_t grade)
{
    // Not a general; has given the guild no experience yet; the packet contains the name.
    guild.Members.push_back({newcomer.pid, grade, 0, newcomer.race, newcomer.level, 0, true, newcomer.name});
    Send(world, guild, {.Subheader = GUILD_SUBHEADER_GC_LIST, .GuildList = {guild.Members.back()}});
    Send(world, guild, {.Subheader = GUILD_SUBHEADER_GC_LOGIN, .GuildLogin = {{newcomer.pid}}}); // shown as online
    SendMemberCount(world, guild);
    world.SendVisibleState(newcomer.pid);
}

void Guilds::RemoveMember(World& world, Guild& guild, uint32_t pid)
{
    if (GameConnection* player = world.FindByPid(pid).player) world.wars.SendEndTo(*player, guild.Info.GuildID);
    Send(world, guild, {.Subheader = GUILD_SUBHEADER_GC_REMOVE, .GuildRemove = {{pid}}}); // also to the member
    std::erase_if(guild.Members, [=](const auto& member) { return member.PID == pid; });
    SendMemberCount(world, guild);
    world.SendVisibleState(pid);
}

// The old and the new master exchange their grades.
void Guilds::SetMaster(const World& world, Guild& guild, uint32_t pid)
{
    PacketGCGuildSubMember &oldMaster = *guild.Member(guild.Info.MasterPID), &newMaster = *guild.Member(pid);
    std::swap(oldMaster.Grade, newMaster.Grade);
    guild.Info.MasterPID = pid;
    Send(world, guild, {.Subheader = GUILD_SUBHEADER_GC_INFO, .GuildInfo = guild.Info});
    for (const PacketGCGuildSubMember* member : {&oldMaster, &newMaster})
        Send(world, guild,
             {.Subheader = GUILD_SUBHEADER_GC_CHANGE_MEMBER_GRADE,
              .GuildChangeMemberGrade = {{member->PID, member->Grade}}});
}

// Removes all buildings and members, and frees the land.
void Guilds::Disband(World& world, Guild& guild)
{
    std::vector<uint32_t> buildings;
    for (const auto& [vid, entity] : world.entities)
        if (entity->type == TYPE_BUILDING && OwnsLandAt(world, guild, entity->Destination())) buildings.push_back(vid);
    for (const uint32_t vid : buildings)
        world.Remove(vid);
    while (!guild.Members.empty())
        RemoveMember(world, guild, guild.Members.back().PID);
    for (Land& land : lands)
        if (land.Guild == guild.Info.Name) land.Guild.clear();
    SendLands(world);
    world.RefreshViews();
}

// ---- lands and buildings

void Guilds::SendLands(const World& world)
{
    for (GameConnection* player : world.players)
        player->guildLands.SendLands();
}

std::vector<GuildLand> Guilds::LandsOn(const World& world, const std::string& map)
{
    constexpr int32_t Side = 40; // units
    std::vector<GuildLand> found;
    for (uint32_t id = 1; const Land& land : lands)
    {
        const auto place = world.atlas.Find(land.Place);
        if (place && world.atlas.MapAt(place->position) == map)
        {
            const glm::vec2 centre = place->position - world.atlas.MapOriginAt(place->position);
            const glm::ivec2 corner = glm::ivec2(centre) - Side / 2;
            const Guild* owner = Find(land.Guild);
            found.push_back({id, corner.x, corner.y, Side, Side, owner ? owner->Info.GuildID : 0});
        }
        ++id;
    }
    return found;
}

bool Guilds::OwnsLandAt(const World& world, const Guild& guild, glm::vec2 position)
{
    const glm::vec2 onMap = position - world.atlas.MapOriginAt(position);
    const auto isOwnLandHere = [&](const GuildLand& land) {
        return land.GuildId == guild.Info.GuildID && onMap.x >= float(land.X) && onMap.y >= float(land.Y) &&
               onMap.x <= float(land.X + land.Width) && onMap.y <= float(land.Y + land.Height);
    };
    return std::ranges::any_of(LandsOn(world, world.atlas.MapAt(position)), isOwnLandHere);
}

// The table has items and their counts as "90010,20/90011,15".
std::vector<GivenItem> MaterialsOf(const GameMain::MetaData::GuildBuilding& building)
{
    std::vector<GivenItem> materials;
    for (std::string_view rest = building.Material; !rest.empty();)
    {
        const std::string_view entry = rest.substr(0, rest.find('/'));
        rest.remove_prefix(std::min(rest.size(), entry.size() + 1));
        const size_t comma = std::min(entry.find(','), entry.size());
        GivenItem& item = materials.emplace_back();
        ReadField(entry.substr(0, comma), item.Vnum);
        ReadField(entry.substr(std::min(comma + 1, entry.size())), item.Count);
    }
    return materials;
}
}
