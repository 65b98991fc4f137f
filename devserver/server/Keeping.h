#pragma once
#include "server/World.h"

// What outlives the server: characters with all they have and offer, what their accounts hold, and the guilds. A line for each account
// and each guild, which people can read and change.
namespace DevServer
{
void ReadKept(World& world, const std::string& path); // no file: all is new. Lines that can't be read are told and left out
void Keep(const World& world, const std::string& path);
}
