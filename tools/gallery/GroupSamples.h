#pragma once
#include <cstdint>

namespace DevServer
{
class GameVisitor;
}

// These send the server's packets for a player in a full party, in a guild, and at war.
void TellParty(DevServer::GameVisitor& player);
void TellGuild(DevServer::GameVisitor& player);
void TellWars(DevServer::GameVisitor& player); // two wars of the guild from TellGuild()
void TellThirdWar(DevServer::GameVisitor& player);
