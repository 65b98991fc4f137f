#pragma once
#include "net/packets/OfflineShop.h"
#include "text/Json.h"

namespace GameMain
{
// What the market answers: a page of offers.
struct MarketPage
{
    std::string NextUrl, PreviousUrl; // empty without such a page
    int32_t Current = 0, Last = -1;   // -1: not told
    std::vector<OfflineshopItemInfo> Offers;

    void Read(const Json& content); // throws where it makes no sense; what was read before stays
};
}
