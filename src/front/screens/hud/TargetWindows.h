#pragma once

namespace GameMain
{
class MainWindows;

// The target, affects, short messages and the PvP mode.
void RegisterTargetScreens();
void AddTargetWindows(MainWindows& main);
}
