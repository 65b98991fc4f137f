#include "scenes/MainWindows.h"

namespace GameMain
{
void HudWindows(MainWindows& /*main*/) {}
}
