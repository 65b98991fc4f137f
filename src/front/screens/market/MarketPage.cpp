#include "screens/market/MarketPage.h"
#include "webapi/JsonRecord.h"

namespace GameMain
{
namespace
{
struct Offer : OfflineshopItemInfo
{
    static void Fields(auto& self, auto&& json)
    {
        int32_t price = 0; // the server accepts no price above INT32_MAX
        std::string name;
        json("owner_id", self.OwnerId);
        json("item_id", self.ItemId);
        json("price_yang", price);
        json("vnum", self.Item.Vnum);
        json("count", self.Item.Count);
        for (size_t i = 0; i < self.Item.Attributes.size(); ++i)
        {
            json(fmt::format("attr{}", i), self.Item.Attributes[i].Type);
            json(fmt::format("attrval{}", i), self.Item.Attributes[i].Value);
        }
        for (size_t i = 0; i < self.Item.Sockets.size(); ++i)
            json(fmt::format("socket{}", i), self.Item.Sockets[i]);
        json("name", name);
        self.PriceInfo.Gold = uint64_t(price);
        self.SetNames(name);
    }
    void SetNames(const std::string& name) // "owner@title"; a second @ ends the title
    {
        const size_t ownerEnd = name.find('@');
        if (ownerEnd == name.npos) throw std::runtime_error("A shop without an owner");
        OwnerName = name.substr(0, ownerEnd);
        const size_t titleStart = ownerEnd + 1;
        OwnerShopName = name.substr(titleStart, name.find('@', titleStart) - titleStart);
    }
};
}

void MarketPage::Read(const Json& content)
{
    const API::JsonRecord page = API::JsonRecord(content).Inner("data");
    const Json::Array& rows = page.List("data");
    int32_t total = 0; // isn't shown, but a page without it is invalid
    page("next_page_url", NextUrl);
    page("prev_page_url", PreviousUrl);
    page("total", total);
    page("current_page", Current);
    page("last_page", Last);
    for (const Json& row : rows)
    {
        Offer offer;
        Offer::Fields(offer, API::JsonRecord(row));
        Offers.push_back(std::move(offer));
    }
}
}
