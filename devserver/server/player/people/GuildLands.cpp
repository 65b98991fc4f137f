#include "server/player/people/GuildLands.h"
#include "data/WorldTables.h"
#include "net/packets/GCGuild.h"
#include "runtime/Fields.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
using GameMain::MetaData::GuildBuilding;

namespace
{
constexpr float RoomOfHouse = 10; // units around its centre
}

void GuildLands::Start()
{
    OnCommand("build", [this](const CommandWords& words) { Answer(words); });
    SendLands();
}

// Sends only the lands of the present map, because a land doesn't say on which map it lies.
void GuildLands::SendLands()
{
    Send(PacketGCLandList{_world.guilds.LandsOn(_world, _world.atlas.MapAt(_body->Destination()))});
}

void GuildLands::Answer(const CommandWords& words)
{
    const Guild* guild = _world.guilds.Of(Id());
    if (!guild || guild->Info.MasterPID != Id()) return Inform("SAY_MASTER_DECIDES");
    if (words.Count() == 8 && words[1] == "c") return Build(words);
    if (words.Count() == 3 && words[1] == "d") return TearDown(NumberAt(words, 2));
    Inform("SAY_CANT_BUILD");
}

void GuildLands::Build(const CommandWords& words)
{
    constexpr float Units = 100;
    const GuildBuilding* building = GuildBuilding::GetEntityByKeyKey_Id(int32_t(NumberAt(words, 2)));
    if (!building || !building->IsEnable || building->Type == "BUILDIN") return Inform("SAY_UNKNOWN_BUILDING");
    const glm::vec2 place =
        _world.atlas.MapOriginAt(_body->Destination()) + glm::vec2(NumberAt(words, 3), NumberAt(words, 4)) / Units;
    if (!OwnsLandAt(place)) return Inform("SAY_NOT_YOUR_LAND");
    if (building->Type != "OBJECT" && IsBuiltUp(place)) return Inform("SAY_GROUND_TAKEN");
    const std::vector<GivenItem> materials = MaterialsOf(*building);
    const auto has = [&](const GivenItem& item) {
        return _player.inventory.ContainerOf(INVENTORY)->Count(item.Vnum) >= int32_t(item.Count);
    };
    if (building->Price > Point(POINT_GOLD)) return Inform("SAY_NO_GOLD");
    if (!std::ranges::all_of(materials, has)) return Inform("SAY_NO_MATERIALS");
    _player.inventory.Pay(building->Price);
    for (const GivenItem& item : materials)
        _player.inventory.TakeOwned(item.Vnum, item.Count);
    _world.Add(TYPE_BUILDING, uint32_t(building->Id), place, _world.NewVid()).fixedAngle =
        int32_t(NumberAt(words, 7) % 360);
    _world.RefreshViews();
    if (building->Type != "OBJECT") _world.ClearArea(place, RoomOfHouse, TYPE_PC);
}

void GuildLands::TearDown(uint32_t vid)
{
    const WorldEntity* building = _world.FindEntity(vid);
    if (!building || building->type != TYPE_BUILDING || !OwnsLandAt(building->Destination()))
        return Inform("SAY_NO_BUILDING");
    _world.Remove(vid);
    _world.RefreshViews();
}

bool GuildLands::IsBuiltUp(glm::vec2 place) const
{
    return std::ranges::any_of(_world.entities, [&](const auto& pair) {
        const WorldEntity& one = *pair.second;
        const GuildBuilding* building =
            one.type == TYPE_BUILDING ? GuildBuilding::GetEntityByKeyKey_Id(int32_t(one.race)) : nullptr;
        return building && building->Type != "OBJECT" && glm::distance(one.Destination(), place) < RoomOfHouse;
    });
}

bool GuildLands::OwnsLandAt(glm::vec2 place)
{
    const Guild* guild = _world.guilds.Of(Id());
    return guild && _world.guilds.OwnsLandAt(_world, *guild, place);
}
}
