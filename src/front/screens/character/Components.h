#pragma once

namespace GameMain
{
// Makes the quick bar, the windows of the character and his own state known to templates; at start-up.
void RegisterCharacterScreens();
}
