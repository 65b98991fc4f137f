#include "scenes/MainWindows.h"

namespace GameMain
{
void GroupWindows(MainWindows& /*main*/) {}
}
