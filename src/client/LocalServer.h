#pragma once

// A server to play against inside the program itself: `--server local`. It ends with the game.
struct LocalServer
{
    static bool IsHere(); // does it find its world?
    static void Start();  // from then on `Options::Given.server` is its address
};
