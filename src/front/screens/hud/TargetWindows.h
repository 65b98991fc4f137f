#pragma once

namespace GameMain
{
class MainWindows;

// The target, blessings, short messages and the stance towards other players.
void RegisterTarget();
void ShowTarget(MainWindows& main);
}
