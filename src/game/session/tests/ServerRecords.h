#pragma once
#include "TradeRecords.h"
#include "server/world/World.h"

// What the server stores about players, in the form in which their clients report it.
namespace GameMain::Testing
{
// All items and gold of the character, also those in the storage and in the offline shop.
ItemAmounts CountOwnedItems(DevServer::World& world, const DevServer::Account& account,
                            const DevServer::Character& character);
// What TradingPlayer::ReadWindows() should return. `shown` tells which offline shop is open.
WindowContents ExpectedWindows(DevServer::World& world, const DevServer::Character& character,
                               const WindowContents& shown);
// The party, the guild, friends, and whether the player can act and attack the other one.
WindowContents ExpectedRelations(DevServer::World& world, DevServer::GameConnection& player,
                                 DevServer::GameConnection& other);
std::string DescribeDifferences(WindowContents shown, WindowContents expected); // empty = none
}
