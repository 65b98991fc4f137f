#include "data/WorldTables.h"
#include "runtime/Fields.h"
#include "server/connections/GameConnection.h"

// Guild lands and the ground of buildings.
namespace DevServer
{
using GameMain::MetaData::GuildBuilding;

std::vector<GuildLand> World::LandsOf(const std::string& map)
{
    constexpr int32_t Side = 40;
    std::vector<GuildLand> found;
    for (uint32_t id = 1; const Land& land : lands)
    {
        const auto place = atlas.Find(land.Place);
        if (place && atlas.MapAt(place->at) == map)
        {
            const glm::ivec2 corner = glm::ivec2(place->at - atlas.BaseAt(place->at)) - Side / 2;
            const Guild* guild = FindGuild(land.Guild);
            found.push_back({id, corner.x, corner.y, Side, Side, guild ? guild->Info.GuildID : 0});
        }
        ++id;
    }
    return found;
}

bool World::IsLandOf(const Guild& guild, glm::vec2 place)
{
    const glm::vec2 at = place - atlas.BaseAt(place);
    const auto holds = [&](const GuildLand& land) {
        return land.GuildId == guild.Info.GuildID && at.x >= float(land.X) && at.y >= float(land.Y) &&
               at.x <= float(land.X + land.Width) && at.y <= float(land.Y + land.Height);
    };
    return std::ranges::any_of(LandsOf(atlas.MapAt(place)), holds);
}

std::vector<GivenItem> MaterialsOf(const GuildBuilding& building) // "90010,20/90011,15"
{
    std::vector<GivenItem> all;
    for (std::string_view rest = building.Material; !rest.empty();)
    {
        const std::string_view entry = rest.substr(0, rest.find('/'));
        rest.remove_prefix(std::min(rest.size(), entry.size() + 1));
        const size_t comma = std::min(entry.find(','), entry.size());
        GivenItem& item = all.emplace_back();
        ReadField(entry.substr(0, comma), item.Vnum);
        ReadField(entry.substr(std::min(comma + 1, entry.size())), item.Count);
    }
    return all;
}

// Moves creatures of the type `who` out of the place where a house is built or a player revives.
void World::ClearGround(glm::vec2 place, float room, EnumActorType who)
{
    const Moment now = Now();
    for (const auto& [vid, one] : entities)
    {
        const glm::vec2 away = one->PositionAt(now) - place;
        if (one->type != who || glm::length(away) >= room) continue;
        const glm::vec2 to = place + (glm::length(away) > 0.1f * room ? glm::normalize(away) : glm::vec2(0, 1)) * room;
        one->Stand(atlas.Reach(place, to));
        if (one->player)
            one->player->view.AnnounceAgain(); // a house would stop a player from sliding out
        else
            SendToViewers(*one, PacketGCSyncPosition{{{vid, one->Destination().x, one->Destination().y}}});
    }
}
}
