#include "world/Components.h"
#include "assets/AssetKinds.h"
#include "world/MapAmbientSound.h"
#include "world/MapConfig.h"
#include "world/Pathfinding.h"

namespace GameMain
{
void RegisterWorldComponents()
{
    RegisterComponent<MapAmbientSound>("MapAmbientSound");
    LearnAssetKind<SectorGrids>();
    RegisterComponent<MapConfig>("MapConfig");
    RegisterComponent<MapHeight>("MapHeight");
    RegisterComponent<MapAttribute>("MapAttribute");
    RegisterComponent<MapWater>("MapWater");
    RegisterComponent<Pathfinding>("Pathfinding");
}
}
