#pragma once
#include "scenes/MainWindows.h"

namespace GameMain
{
void AddNameAndMapWindows(MainWindows& main); // name plates and the small map
}
