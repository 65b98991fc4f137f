#include "scenes/MainWindows.h"

namespace GameMain
{
void CharacterWindows(MainWindows& /*main*/) {}
}
