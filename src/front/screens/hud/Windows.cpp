#include "scenes/MainWindows.h"
#include "screens/hud/TargetWindows.h"

namespace GameMain
{
void HudWindows(MainWindows& main) { ShowTarget(main); }
}
