#pragma once

// What scripts can do in a game that has its own server:
//
//     server point EXP 290          tells it something, see `help` at its console
//     walk map_a1/gate-map_b1       holds the stick until the player's character is there, or has left the map
//     walk body                     the same for a soul
//     choose Smith                  touches whoever has that name; twice to speak to him
struct PlayCommands
{
    static void Add();
};
