#include "scenes/MainWindows.h"

namespace GameMain
{
void SettingWindows(MainWindows& /*main*/) {}
}
