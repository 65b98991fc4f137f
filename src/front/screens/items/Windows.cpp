#include "scenes/MainWindows.h"

namespace GameMain
{
void ItemWindows(MainWindows& /*main*/) {}
}
