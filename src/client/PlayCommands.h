#pragma once

// What scripts can do in a game that has its own server:
//
//     server point EXP 290          tells it something, see `help` at its console
//     walk map_a1/gate-map_b1       holds the stick until the player's character is there, or has left the map
//     walk body                     the same for a soul
//     choose Smith                  touches whoever has that name; twice to speak to him
//     lay Key on Brass Chest        drags one item onto another, where a window shows both
//     finish 300 Strays             goes on until the list of quests shows the pay for it, for at most so many seconds
//
// and with what it shows:
//
//     check bag                     is all of it to be read and pressed, on screens of all sizes and in all languages?
//     without UIActionBar: why      a class of a screen that play never opens
//     written Lv | VIP: why         words that stay as they are in each language
//     complete windows              fails unless all other ones have been seen by `check`
//
// With `--language invented` `check` only reads, and `complete` tells all texts that stand in no table.
struct PlayCommands
{
    static void Add();

private:
    static void AddForScreens();
};
