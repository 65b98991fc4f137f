#pragma once
#include <string>

namespace Platform
{
// The folders for this player's files: the desktop's for settings, caches and logs, or one folder for all of them.
// The first file that is written into a folder creates it.
class Folders
{
public:
    static std::string Settings();
    static std::string Caches(); // files that can be fetched again
    static std::string Logs();
    static std::string Data(); // files that the player would miss
    static std::string Game(); // files that came with the program, read-only
    // For tests and for a second player on one machine; empty = the desktop's again.
    static void KeepAllIn(std::string folder);
};
}
