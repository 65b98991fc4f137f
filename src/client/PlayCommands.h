#pragma once

// Script commands for a game that has its own server:
//
//     server point EXP 290          runs a command of its console, see `help` there
//     walk map_a1/gate-map_b1       holds the stick until the player's character is there, or has left the map
//     walk body                     the same for a soul on the way to its body
//     choose Smith                  taps the character with this name; the second tap talks to it
//     lay Key on Brass Chest        drags one item onto another, where a window shows both
//     finish 300 Strays             waits until the list of quests shows the reward of "Strays", for at most 300
//     seconds
//
// and for what it shows:
//
//     check bag                     fails unless everything can be read and pressed, on screens of all sizes and in all
//     languages without UIActionBar: why      leaves out a class of a screen that play never opens written Lv | VIP:
//     why         allows words that are the same in each language complete windows              fails unless `check`
//     has seen all other screens
//
// With `--language invented`, `check` only reads, and `complete` lists all texts that no table has.
struct PlayCommands
{
    static void Add();

private:
    static void AddForScreens();
};
