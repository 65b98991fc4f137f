#pragma once
#include "server/World.h"

// What outlives the server: characters with all they have and offer, what their accounts hold, guilds and their buildings. A line for each,
// which people can read and change.
namespace DevServer
{
void ReadKept(World& world, const std::string& path);   // no file: all is new. Lines that can't be read are told and left out: a copy stays
bool Keep(const World& world, const std::string& path); // false: it can't, or would write over what couldn't be read
}
