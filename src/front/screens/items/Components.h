#pragma once

namespace GameMain
{
// Makes the screens that show items known to templates; at start-up.
void RegisterItemScreens();
}
