#pragma once

namespace GameMain
{
class MainWindows;

// The target, blessings, short messages and the PvP mode.
void RegisterTarget();
void AddTargetWindows(MainWindows& main);
}
