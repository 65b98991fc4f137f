#pragma once
#include "net/packets/OfflineShop.h"
#include "text/Json.h"

namespace GameMain
{
// A page of offers, as the market's web service sends it.
struct MarketPage
{
    std::string NextUrl, PreviousUrl; // empty if there is no such page
    int32_t Current = 0, Last = -1;   // -1 = unknown
    std::vector<OfflineshopItemInfo> Offers;

    void Read(const Json& content); // throws if the content is invalid, but keeps what it has read before the error
};
}
