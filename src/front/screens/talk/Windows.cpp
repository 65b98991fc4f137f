#include "scenes/MainWindows.h"

namespace GameMain
{
void TalkWindows(MainWindows& /*main*/) {}
}
