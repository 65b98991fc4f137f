#pragma once
#include "scenes/MainWindows.h"

namespace GameMain
{
void ShowNames(MainWindows& main); // name plates and the small map
}
