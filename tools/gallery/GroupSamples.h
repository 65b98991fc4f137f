#pragma once
#include <cstdint>

namespace DevServer
{
class GameConnection;
}

// Sample data for party and guild. These functions send a player the packets that the server would send in such a case.
void SendParty(DevServer::GameConnection& player);
void SendGuild(DevServer::GameConnection& player);
void SendWars(DevServer::GameConnection& player); // two wars of the guild from SendGuild()
void SendThirdWar(DevServer::GameConnection& player);
