#pragma once
#include <cstdint>

namespace DevServer
{
class GameConnection;
}

// These send the server's packets for a player in a full party, in a guild, and at war.
void TellParty(DevServer::GameConnection& player);
void SendToGuild(DevServer::GameConnection& player);
void TellWars(DevServer::GameConnection& player); // two wars of the guild from TellGuild()
void TellThirdWar(DevServer::GameConnection& player);
