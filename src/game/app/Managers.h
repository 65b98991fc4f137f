#pragma once

namespace GameMain
{
// The process-wide objects of the game, which exist as long as the application does.
struct Managers
{
    static void Create(); // each may use those created before it; existing ones stay
    static void Release();
};
}
