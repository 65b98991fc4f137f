#include "entities/GameEntity.h"
#include "screens/hud/HudWindows.h"
#include "screens/hud/LogConsole.h"
#include "screens/hud/TargetWindows.h"

namespace GameMain
{
void AddHudWindows(MainWindows& main)
{
    AddNameAndMapWindows(main);
    AddTargetWindows(main);
    main.Add<LogConsole>(MainCanvas::CanvasHud, "Panels");
    GameEntity::GameMasterAppeared.Add(main, [&main] { main.Get<LogConsole>(); }); // the first Get() creates it
}
}
