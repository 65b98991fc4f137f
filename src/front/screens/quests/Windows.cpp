#include "scenes/MainWindows.h"

namespace GameMain
{
void QuestWindows(MainWindows& /*main*/) {}
}
