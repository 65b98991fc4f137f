#include "app/developer/Components.h"
#include "app/developer/AStarTest.h"
#include "app/developer/DebugDrawers.h"
#include "app/developer/LegacyTerrain.h"

namespace GameMain
{
void RegisterDeveloperComponents()
{
    RegisterComponent<AStarTest>("AStarTest");
    RegisterComponent<BoneDebug>("BoneDebug");
    RegisterComponent<EntityCollisionDrawer>("EntityCollisionDrawer");
    RegisterComponent<MapAttributeDrawer>("MapAttributeDrawer");
    RegisterComponent<MapLoaderView>("MapLoaderView");
    RegisterComponent<TestAnimation>("TestAnimation");
    RegisterComponent<TestMovement>("TestMovement");
}
}
