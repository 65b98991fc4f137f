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
constexpr float HouseRadius = 10; // units

bool IsHouse(const GuildBuilding& building) { return building.Type != "OBJECT"; } // others are small: trees, lamps ...
}

void GuildLands::Start()
{
    OnCommand("build", [this](const CommandWords& words) { HandleCommand(words); });
    SendLands();
}

// Sends only the lands of the present map, because a land doesn't say on which map it lies.
void GuildLands::SendLands()
{
    Send(PacketGCLandList{_world.guilds.LandsOn(_world, _world.atlas.MapAt(_body->Destination()))});
}

// "build c ID X Y 0 0 ANGLE" builds, "build d VID" tears down. X and Y are hundredths of units from the map's origin.
void GuildLands::HandleCommand(const CommandWords& words)
{
    const Guild* guild = _world.guilds.Of(Id());
    if (!guild || guild->Info.MasterPID != Id()) return Inform("SAY_MASTER_DECIDES");
    if (words.Count() == 8 && words[1] == "c") return Build(words);
    if (words.Count() == 3 && words[1] == "d") return TearDown(NumberAt(words, 2));
    Inform("SAY_CANT_BUILD");
}

void GuildLands::Build(const CommandWords& words)
{
    const GuildBuilding* building = GuildBuilding::GetEntityByKeyKey_Id(int32_t(NumberAt(words, 2)));
    // "BUILDIN" belongs to the land and can't be built.
    if (!building || !building->IsEnable || building->Type == "BUILDIN") return Inform("SAY_UNKNOWN_BUILDING");
    const glm::vec2 offset = glm::vec2(NumberAt(words, 3), NumberAt(words, 4)) / float(HundredthsPerUnit);
    const glm::vec2 position = _world.atlas.MapOriginAt(_body->Destination()) + offset;
    if (!OwnsLandAt(position)) return Inform("SAY_NOT_YOUR_LAND");
    if (IsHouse(*building) && IsOccupied(position)) return Inform("SAY_GROUND_TAKEN");
    if (!PayFor(*building)) return;
    WorldEntity& entity = _world.Add(TYPE_BUILDING, uint32_t(building->Id), position, _world.NewVid());
    entity.fixedAngle = int32_t(NumberAt(words, 7) % 360);
    _world.RefreshViews();
    if (IsHouse(*building)) _world.ClearArea(position, HouseRadius, TYPE_PC);
}

bool GuildLands::PayFor(const GuildBuilding& building)
{
    const std::vector<GivenItem> materials = MaterialsOf(building);
    const auto isInBag = [&](const GivenItem& item) {
        return _player.inventory.ContainerOf(INVENTORY)->Count(item.Vnum) >= int32_t(item.Count);
    };
    if (building.Price > Point(POINT_GOLD))
    {
        Inform("SAY_NO_GOLD");
        return false;
    }
    if (!std::ranges::all_of(materials, isInBag))
    {
        Inform("SAY_NO_MATERIALS");
        return false;
    }
    _player.inventory.Pay(building.Price);
    for (const GivenItem& item : materials)
        _player.inventory.Take(item.Vnum, item.Count);
    return true;
}

void GuildLands::TearDown(uint32_t vid)
{
    const WorldEntity* building = _world.FindEntity(vid);
    if (!building || building->type != TYPE_BUILDING || !OwnsLandAt(building->Destination()))
        return Inform("SAY_NO_BUILDING");
    _world.Remove(vid);
    _world.RefreshViews();
}

bool GuildLands::IsOccupied(glm::vec2 position) const
{
    return std::ranges::any_of(_world.entities, [&](const auto& entry) {
        const WorldEntity& entity = *entry.second;
        if (entity.type != TYPE_BUILDING || glm::distance(entity.Destination(), position) >= HouseRadius) return false;
        const GuildBuilding* building = GuildBuilding::GetEntityByKeyKey_Id(int32_t(entity.race));
        return building && IsHouse(*building);
    });
}

bool GuildLands::OwnsLandAt(glm::vec2 position)
{
    const Guild* guild = _world.guilds.Of(Id());
    return guild && _world.guilds.OwnsLandAt(_world, *guild, position);
}
}
