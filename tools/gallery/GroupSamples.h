#pragma once
#include <cstdint>

namespace DevServer
{
class GameVisitor;
}

// What the server tells so that somebody stands in a full party, in a guild, and at war.
void TellParty(DevServer::GameVisitor& player);
void TellGuild(DevServer::GameVisitor& player);
void TellWars(DevServer::GameVisitor& player); // two, of the guild that TellGuild has told of
void TellThirdWar(DevServer::GameVisitor& player);
