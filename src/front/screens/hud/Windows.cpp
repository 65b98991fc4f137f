#include "screens/hud/HudWindows.h"

namespace GameMain
{
void HudWindows(MainWindows& main) { ShowNames(main); }
}
