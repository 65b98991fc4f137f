#pragma once

// Commands for scripts that play the game with a server of its own:
//
//     server point EXP 290        runs a command of the server's console, see `help` there
//     walk map_a1/gate-map_b1     pushes the stick until the player's character is there, or has left the map
//     walk body                   the same for the soul of a dead character on the way to its body
//     choose Smith                taps the character with this name; the second tap talks to it
//     touch Pickaxe               taps an item in an open window
//     lay Key on Brass Chest      drags one item onto another, where a window shows both
//     thumb down                  puts a second finger on the stick, until `thumb up`; `thumb ahead` pushes it forward
//     finish 300 Strays           waits until the list of quests shows the reward of "Strays", for at most 300 seconds
//
// and that check what it shows:
//
//     check bag                   fails unless everything can be read and pressed, in all languages and screen sizes
//     without UIActionBar: why    leaves out a class of screens that play never opens
//     written Lv | VIP: why       allows words that are the same in each language
//     complete windows            fails unless `check` has seen all other screens
//
// With `--language invented`, which shows all texts from tables in brackets, `check` only reads, and `complete` lists
// the texts without brackets.
struct PlayCommands
{
    static void Add();

private:
    static void AddForScreens();
};
