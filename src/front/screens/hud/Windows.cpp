#include "screens/hud/HudWindows.h"
#include "screens/hud/TargetWindows.h"

namespace GameMain
{
void HudWindows(MainWindows& main)
{
    ShowNames(main);
    ShowTarget(main);
}
}
