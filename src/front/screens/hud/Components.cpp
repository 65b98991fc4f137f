#include "screens/Screens.h"
#include "screens/hud/MessageBubble.h"
#include "screens/hud/TargetWindows.h"

namespace GameMain
{
static void RegisterNames() { RegisterComponent<MessageBubble>("MessageBubble"); }

void RegisterHudScreens()
{
    RegisterNames();
    RegisterTarget();
}
}
