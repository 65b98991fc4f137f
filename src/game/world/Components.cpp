#include "world/Components.h"
#include "assets/AssetKinds.h"
#include "world/Fireflies.h"
#include "world/MapAmbientSound.h"
#include "world/MapConfig.h"
#include "world/MapMarks.h"
#include "world/Pathfinding.h"
#include "world/Trees.h"

namespace GameMain
{
void RegisterWorldComponents()
{
    RegisterComponent<MapAmbientSound>("MapAmbientSound");
    LearnAssetKind<SectorGrids>();
    RegisterComponent<MapConfig>("MapConfig");
    RegisterComponent<MapEnvironment>("MapEnvironment");
    RegisterComponent<MapPortal>("MapPortal");
    RegisterComponent<MapArea>("MapArea");
    RegisterComponent<Fireflies>("Fireflies");
    RegisterComponent<TreeLodGroup>("TreeLodGroup");
    RegisterComponent<ImportedTree>("ImportedTree");
    RegisterComponent<MapHeight>("MapHeight");
    RegisterComponent<MapAttribute>("MapAttribute");
    RegisterComponent<MapWater>("MapWater");
    RegisterComponent<Pathfinding>("Pathfinding");
}
}
