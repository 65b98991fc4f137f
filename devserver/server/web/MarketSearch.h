#pragma once
#include "server/world/Items.h"
#include "server/world/WorldRecords.h"
#include "text/Json.h"

namespace DevServer
{
int64_t LevelFor(const ItemData& kind); // the level that the owner needs; 0 = none

// A search in all offline shops, with the fields of the market's web service. -1 or an empty list allows everything.
class MarketSearch
{
public:
    explicit MarketSearch(const Platform::Json& request) : _request(request) {}
    // The cheapest first.
    std::vector<const OfflineshopItemInfo*> Find(const std::map<uint32_t, OfflineShop>& shops) const;

private:
    bool Fits(const OfflineshopItemInfo& offer) const;
    bool FitsKind(const ItemData& kind) const;
    // Whether the value is in this range of the request.
    bool Holds(const char* first, const char* last, int64_t value) const;
    int32_t Number(std::string_view name) const;
    const Platform::Json::Array& List(std::string_view name) const;

    const Platform::Json& _request;
};

// Returns an offer as the market's web service has it. The shop's name contains its owner's.
Platform::Json TellOffer(const OfflineshopItemInfo& offer, const OfflineShop& shop);
}
