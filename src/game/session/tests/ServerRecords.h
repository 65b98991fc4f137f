#pragma once
#include "TradeRecords.h"
#include "server/world/World.h"

// The records of the server about players, in the same form as the reports of their clients.
namespace GameMain::Testing
{
// All items and gold of the character, also those in the storage and in the offline shop.
ItemAmounts CountOwnedItems(DevServer::World& world, const DevServer::Account& account,
                            const DevServer::Character& character);
// Returns the contents that TradingPlayer::ReadWindows() should find. `shown` tells which offline shop is open.
WindowContents ExpectedWindows(DevServer::World& world, const DevServer::Character& character,
                               const WindowContents& shown);
// The party, the guild, friends, and whether the player can act and attack the other one.
WindowContents ExpectedRelations(DevServer::World& world, DevServer::GameConnection& player,
                                 DevServer::GameConnection& other);
std::string DescribeDifferences(WindowContents shown, WindowContents expected); // empty = none
}
