#include "scenes/MainWindows.h"

namespace GameMain
{
void CraftingWindows(MainWindows& /*main*/) {}
}
