#include "scenes/MainWindows.h"

namespace GameMain
{
void EventWindows(MainWindows& /*main*/) {}
}
