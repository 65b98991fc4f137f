#pragma once
#include "server/World.h"

// What outlives the server: characters with all they have and offer, what their accounts hold, guilds and their buildings. A line for each,
// which people can read and change.
namespace DevServer
{
// No file: all is new. Lines that can't be read are told and left out: a copy stays. False: the file would be lost if it was written now.
bool ReadKept(World& world, const std::string& path);
bool Keep(const World& world, const std::string& path);
}
