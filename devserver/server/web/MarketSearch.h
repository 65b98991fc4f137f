#pragma once
#include "server/world/Items.h"
#include "server/world/WorldRecords.h"
#include "text/Json.h"

namespace DevServer
{
int64_t MinLevelFor(const ItemData& kind); // the level that a player needs to use the item; 0 = none

// A search in all offline shops, with the fields of the market's web service. -1 or an empty list allows everything.
class MarketSearch
{
public:
    explicit MarketSearch(const Platform::Json& request) : _request(request) {}
    // Returns the matching offers, cheapest first.
    std::vector<const OfflineshopItemInfo*> Find(const std::map<uint32_t, OfflineShop>& shops) const;

private:
    bool Matches(const OfflineshopItemInfo& offer) const;
    bool MatchesKind(const ItemData& kind) const;
    // Whether the value lies between these two fields of the request.
    bool IsInRange(const char* minField, const char* maxField, int64_t value) const;
    int32_t Number(std::string_view field) const;
    const Platform::Json::Array& List(std::string_view field) const;

    const Platform::Json& _request;
};

// Returns an offer in the format of the market's web service. The shop's name contains its owner's.
Platform::Json OfferToJson(const OfflineshopItemInfo& offer, const OfflineShop& shop);
}
