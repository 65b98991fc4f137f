#pragma once
#include <string>

namespace Platform
{
// Where this player's files lie: the desktop's folders for settings, caches and logs, or one folder for all of them.
// They are made by whoever first writes into them.
class Folders
{
public:
    static std::string Settings();
    static std::string Caches(); // what can be fetched again
    static std::string Logs();
    static std::string Data();                 // what the player would miss
    static std::string Game();                 // what came with the program, for reading only
    static void KeepAllIn(std::string folder); // for tests and for a second player on one machine; empty: the desktop's again
};
}
