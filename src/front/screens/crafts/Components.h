#pragma once

namespace GameMain
{
// Makes the windows of crafting, collections, the atlas and what is received known to templates; at start-up.
void RegisterCraftScreens();
}
