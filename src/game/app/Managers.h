#pragma once

namespace GameMain
{
// The process-wide objects of the game, which exist as long as the application does.
struct Managers
{
    static void Create(); // in an order in which each may use those before it; who exists already stays
    static void Release();
};
}
