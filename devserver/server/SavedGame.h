#pragma once
#include "server/world/World.h"

// The saved game: accounts with their characters and shops, guilds with their buildings, and the limited rewards of
// quests. Each record is a line that people can read and edit.
namespace DevServer
{
// Returns "" if everything was read, else the file that has the unread lines. That is a copy or, if there is none,
// `path` itself, which must not be overwritten then.
std::string LoadSavedGame(World& world, const std::string& path);
bool SaveGame(const World& world, const std::string& path); // false if the file can't be written
}
