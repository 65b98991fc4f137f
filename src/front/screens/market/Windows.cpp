#include "scenes/MainWindows.h"

namespace GameMain
{
void MarketWindows(MainWindows& /*main*/) {}
}
