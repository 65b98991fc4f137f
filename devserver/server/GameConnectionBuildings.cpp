#include "data/WorldTables.h"
#include "net/packets/GCGuild.h"
#include "runtime/Fields.h"
#include "server/GameConnection.h"

// Guild lands and their buildings.
namespace DevServer
{
using GameMain::MetaData::GuildBuilding;

static constexpr float RoomOfHouse = 10; // units around its centre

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

// Sends only the lands of the present map, because a land doesn't say on which map it lies.
void GameConnection::TellLands() { Send(PacketGCLandList{_world.LandsOf(_world.atlas.MapAt(_body->Goal()))}); }

bool World::IsLandOf(const Guild& guild, glm::vec2 place)
{
    const glm::vec2 at = place - atlas.BaseAt(place);
    const auto holds = [&](const GuildLand& land) {
        return land.GuildId == guild.Info.GuildID && at.x >= float(land.X) && at.y >= float(land.Y) &&
               at.x <= float(land.X + land.Width) && at.y <= float(land.Y + land.Height);
    };
    return std::ranges::any_of(LandsOf(atlas.MapAt(place)), holds);
}

bool GameConnection::OwnsLandAt(glm::vec2 place)
{
    const Guild* guild = _world.GuildOf(Id());
    return guild && _world.IsLandOf(*guild, place);
}

void GameConnection::ChangeBuildings(const CommandWords& words)
{
    const Guild* guild = _world.GuildOf(Id());
    if (!guild || guild->Info.MasterPID != Id()) return Inform("SAY_MASTER_DECIDES");
    if (words.Count() == 8 && words[1] == "c") return Build(words);
    if (words.Count() == 3 && words[1] == "d") return TearDown(NumberIn(words, 2));
    Inform("SAY_CANT_BUILD");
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

bool GameConnection::IsBuiltUp(glm::vec2 place) const
{
    return std::ranges::any_of(_world.entities, [&](const auto& pair) {
        const WorldEntity& one = *pair.second;
        const GuildBuilding* building =
            one.type == TYPE_BUILDING ? GuildBuilding::GetEntityByKeyKey_Id(int32_t(one.race)) : nullptr;
        return building && building->Type != "OBJECT" && glm::distance(one.Goal(), place) < RoomOfHouse;
    });
}

void GameConnection::Build(const CommandWords& words)
{
    constexpr float Units = 100;
    const GuildBuilding* building = GuildBuilding::GetEntityByKeyKey_Id(int32_t(NumberIn(words, 2)));
    if (!building || !building->IsEnable || building->Type == "BUILDIN") return Inform("SAY_UNKNOWN_BUILDING");
    const glm::vec2 place =
        _world.atlas.BaseAt(_body->Goal()) + glm::vec2(NumberIn(words, 3), NumberIn(words, 4)) / Units;
    if (!OwnsLandAt(place)) return Inform("SAY_NOT_YOUR_LAND");
    if (building->Type != "OBJECT" && IsBuiltUp(place)) return Inform("SAY_GROUND_TAKEN");
    const std::vector<GivenItem> materials = MaterialsOf(*building);
    const auto has = [&](const GivenItem& item) {
        return ContainerOf(INVENTORY)->Count(item.Vnum) >= int32_t(item.Count);
    };
    if (building->Price > Point(POINT_GOLD)) return Inform("SAY_NO_GOLD");
    if (!std::ranges::all_of(materials, has)) return Inform("SAY_NO_MATERIALS");
    Pay(building->Price);
    for (const GivenItem& item : materials)
        TakeFromBag(item.Vnum, item.Count);
    _world.Add(TYPE_BUILDING, uint32_t(building->Id), place, _world.NewVid()).facing =
        int32_t(NumberIn(words, 7) % 360);
    _world.RefreshViews();
    if (building->Type != "OBJECT") ClearGround(place, RoomOfHouse, TYPE_PC);
}

// Moves creatures of the type `who` out of the place where a house is built or a player revives.
void GameConnection::ClearGround(glm::vec2 place, float room, EnumActorType who)
{
    const Moment now = Now();
    for (const auto& [vid, one] : _world.entities)
    {
        const glm::vec2 away = one->PlaceAt(now) - place;
        if (one->type != who || glm::length(away) >= room) continue;
        const glm::vec2 to = place + (glm::length(away) > 0.1f * room ? glm::normalize(away) : glm::vec2(0, 1)) * room;
        one->Stand(_world.atlas.Reach(place, to));
        if (one->player)
            one->player->Reappear(); // a house would stop a player from sliding out
        else
            _world.SendToViewers(*one, PacketGCSyncPosition{{{vid, one->Goal().x, one->Goal().y}}});
    }
}

void GameConnection::TearDown(uint32_t vid)
{
    const WorldEntity* building = _world.FindEntity(vid);
    if (!building || building->type != TYPE_BUILDING || !OwnsLandAt(building->Goal())) return Inform("SAY_NO_BUILDING");
    _world.Remove(vid);
    _world.RefreshViews();
}
}
