#include "screens/Screens.h"

namespace GameMain
{
void RegisterTalkScreens() {}
}
