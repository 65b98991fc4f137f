#include "screens/Screens.h"
#include "screens/hud/LogConsole.h"
#include "screens/hud/PanelHUD.h"
#include "screens/hud/PanelMiniMap.h"
#include "screens/hud/TargetWindows.h"

namespace GameMain
{
static void RegisterNameAndMapScreens()
{
    RegisterComponent<LogConsole>("LogConsole");
    RegisterComponent<MessageBubble>("MessageBubble");
    RegisterComponent<NamePlate>("NamePlate");
    RegisterComponent<PanelHUD>("PanelHUD");
    RegisterComponent<MiniMapPicture>("MiniMapPicture");
    RegisterComponent<MiniMapDots>("MiniMapDots");
    RegisterComponent<PanelMiniMap>("PanelMiniMap");
}

void RegisterHudScreens()
{
    RegisterNameAndMapScreens();
    RegisterTargetScreens();
}
}
