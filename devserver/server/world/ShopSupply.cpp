#include "server/world/ShopSupply.h"
#include "server/world/World.h"

namespace DevServer
{
// Gives goods the sockets of new items: places for stones, or the lifetime.
static void CompleteGoods(std::vector<OfflineshopItemInfo>& goods)
{
    for (OfflineshopItemInfo& offer : goods)
        if (offer.Item.Sockets == decltype(offer.Item.Sockets){})
            offer.Item.Sockets = MakeItem(offer.Item.Vnum, 1).Sockets;
}

void ShopSupply::CompleteSockets(World& world)
{
    for (auto& [owner, shop] : world.offlineShops)
        CompleteGoods(shop.Items);
    for (auto& [owner, goods] : _stocks)
        CompleteGoods(goods);
}

void ShopSupply::Step(World& world, Milliseconds now)
{
    Refill(world, now);
    CloseExpired(world, now);
}

void ShopSupply::Refill(World& world, Milliseconds now)
{
    constexpr Milliseconds Hour = 3'600'000;
    if (now < _lastRefill + Hour) return;
    _lastRefill = now;
    for (const auto& [owner, goods] : _stocks)
    {
        world.offlineShops[owner].Items = goods;
        world.RefreshOfflineShop(owner);
    }
}

// The owners of closed shops can fetch what is left.
void ShopSupply::CloseExpired(World& world, Milliseconds now)
{
    constexpr Milliseconds Minute = 60'000;
    for (; now >= _countedUntil + Minute; _countedUntil += Minute)
        for (auto& [owner, shop] : world.offlineShops)
        {
            const bool isOfPlayer = !_stocks.contains(owner);
            if (!shop.IsOpen() || !isOfPlayer || !shop.Info.Duration) continue;
            if (--shop.Info.Duration) continue;
            shop.ReturnAll();
            world.RefreshOfflineShop(owner);
        }
}
}
