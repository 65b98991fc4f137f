#include "scenes/MainWindows.h"

namespace GameMain
{
void TradeWindows(MainWindows& /*main*/) {}
}
