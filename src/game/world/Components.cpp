#include "world/Components.h"
#include "world/MapConfig.h"
#include "world/Pathfinding.h"

namespace GameMain
{
void RegisterWorldComponents()
{
    RegisterComponent<MapConfig>("MapConfig");
    RegisterComponent<MapHeight>("MapHeight");
    RegisterComponent<MapAttribute>("MapAttribute");
    RegisterComponent<MapWater>("MapWater");
    RegisterComponent<Pathfinding>("Pathfinding");
}
}
