#pragma once
#include "server/world/WorldEntity.h"
#include "server/world/WorldRecords.h"

namespace DevServer
{
class World;

// Refills the offline shops of companions, and closes those of players when their time is over.
class ShopSupply
{
public:
    // Makes this shop of the world's file a companion's, which always gets the same goods.
    void AddStock(const OfflineShop& shop) { _stocks[shop.Info.OwnerId] = shop.Items; }
    void CompleteSockets(World& world); // once the tables are loaded, as the world's file may leave them out
    void Step(World& world, Milliseconds now);

private:
    void Refill(World& world, Milliseconds now);
    void CloseExpired(World& world, Milliseconds now);

    std::map<uint32_t, std::vector<OfflineshopItemInfo>> _stocks; // by owner
    Milliseconds _lastRefill = Now();
    Milliseconds _countedUntil = _lastRefill; // the shops' durations are reduced up to this time, in whole minutes
};
}
