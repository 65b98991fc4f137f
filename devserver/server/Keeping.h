#pragma once
#include "server/World.h"

// What outlives the server: characters with all they have and offer, what their accounts hold, guilds and their buildings. A line for each,
// which people can read and change.
namespace DevServer
{
std::string ReadKept(World& world, const std::string& path); // no file: all is new. The file with what can't be read, if anything: a copy,
                                                             // or `path` itself, which then nobody may write over
bool Keep(const World& world, const std::string& path);      // false: it can't
}
