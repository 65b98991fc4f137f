#pragma once
#include "core/Enumerations.h"
#include "tables/TableRow.h"

namespace GameMain::MetaData
{
// A building that guilds can put on their land.
struct GuildBuilding final : TableRow<GuildBuilding>
{
    COLUMN(int32_t, Id)             // also the race of its model
    COLUMN(std::string_view, Type)  // "HEADQUARTER", "FACILITY", "OBJECT"; "BUILDIN" has no preview
    COLUMN(std::string_view, Model) // not used, like the limits
    COLUMN(int32_t, RotationLimitX)
    COLUMN(int32_t, RotationLimitY)
    COLUMN(int32_t, RotationLimitZ)
    COLUMN(int64_t, Price)
    COLUMN(std::string_view, Material) // "90010,20/90011,10": item IDs and counts
    COLUMN(bool, IsEnable)             // listed for players
    KEY(Key_Id, Id)
};

// Position of a map in the world.
struct AtlasInfo final : TableRow<AtlasInfo>
{
    COLUMN(std::string_view, MapName)
    COLUMN(int32_t, BaseX) // corner, in units
    COLUMN(int32_t, BaseY)
    COLUMN(int32_t, SizeX) // in sectors of 256 units
    COLUMN(int32_t, SizeY)
};

// Level range and empire of a map. The row's name is the map's name in lower case, except that map_devilscatacomb is
// called map_devilcatacomb.
struct AtlasConfig final : TableRow<AtlasConfig>
{
    COLUMN(int32_t, LevelStart) // of its monsters; 0 = the map shows none
    COLUMN(int32_t, LevelEnd)
    COLUMN(uint8_t, EmpireId, EnumEmpire)
};
}
