#pragma once
#include "net/packets/OfflineShop.h"

// Packets from the server (GC) about offline shops and auctions. `Fields` lists what is sent: see net/Fields.h.
namespace VuriZaz
{
OPEN_ENUMERATION(EnumOfflineShopSubHeader, uint8_t, SUBHEADER_GC_SHOP_LIST, SUBHEADER_GC_SHOP_OPEN,
                 SUBHEADER_GC_SHOP_OPEN_OWNER, SUBHEADER_GC_SHOP_OPEN_OWNER_NO_SHOP, SUBHEADER_GC_SHOP_CLOSE,
                 SUBHEADER_GC_SHOP_BUY_ITEM_FROM_SEARCH, SUBHEADER_GC_OFFER_LIST, SUBHEADER_GC_SHOP_FILTER_RESULT,
                 SUBHEADER_GC_SHOP_SAFEBOX_REFRESH, SUBHEADER_GC_AUCTION_LIST, SUBHEADER_GC_OPEN_MY_AUCTION,
                 SUBHEADER_GC_OPEN_MY_AUCTION_NO_AUCTION, SUBHEADER_GC_OPEN_AUCTION, SUBHEADER_GC_INSERT_SHOP_ENTITY,
                 SUBHEADER_GC_REMOVE_SHOP_ENTITY, SUBHEADER_GC_SHOP_REFRESH, SUBHEADER_GC_SHOP_REFRESH_OWNER,
                 SUBHEADER_GC_SHOP_ERROR)

struct PacketOfflineshopSubShopOpen
{
    OfflineshopShopInfo ShopInfo{};
    std::vector<OfflineshopItemInfo> Items{}; // ShopInfo.Count of them
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.ShopInfo);
        wire(times(self.Items, self.ShopInfo.Count));
    }
};
struct PacketOfflineshopSubShopOpenOwner // the player's own shop
{
    OfflineshopShopInfo ShopInfo{};
    std::vector<OfflineshopItemInfo> Items{}, SoldItems{};
    std::vector<OfflineshopOfferInfo> Offers{};
    // All counts come first, then the lists.
    static void Fields(auto& self, auto&& wire)
    {
        auto soldCount = uint32_t(self.SoldItems.size()), offerCount = uint32_t(self.Offers.size());
        wire(self.ShopInfo, soldCount, offerCount);
        wire(times(self.Items, self.ShopInfo.Count), times(self.SoldItems, soldCount), times(self.Offers, offerCount));
    }
};
struct PacketOfflineshopSubShopBuyItemFromSearch // a found item has been sold: remove it from the results
{
    uint32_t OwnerId = 0, ItemId = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.OwnerId, self.ItemId); }
};
struct OfflineshopSafeboxItem
{
    uint32_t Id = 0; // names the item in requests, as ItemId
    OfflineshopItemInfoEx Item{};
    static void Fields(auto& self, auto&& wire) { wire(self.Id, self.Item); }
};
struct PacketOfflineshopSubShopSafeboxRefresh
{
    OfflineshopValuesInfo Values{};
    std::vector<OfflineshopSafeboxItem> Items{};
    static void Fields(auto& self, auto&& wire) { wire(self.Values, counted<uint32_t>(self.Items)); }
};
struct PacketOfflineshopSubShopAuctionOpen
{
    OfflineshopAuctionInfo Auction{};
    uint32_t OfferCount = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Auction, self.OfferCount); }
};
struct PacketOfflineshopSubShopInsertShopEntity // a shop in the world
{
    uint32_t VID = 0;
    std::string Name{};
    uint32_t Type = 0; // not used
    float X = 0, Y = 0, Z = 0;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.VID, text<65>(self.Name), self.Type, hundredths(self.X), hundredths(self.Y), hundredths(self.Z));
    }
};

struct PacketGCNewOfflineshop // only the field that belongs to SubHeader is used
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_NEW_OFFLINESHOP;
    static constexpr auto Framing = PacketFraming::IgnoredLength;
    EnumOfflineShopSubHeader SubHeader = SUBHEADER_GC_SHOP_CLOSE;
    std::vector<OfflineshopShopInfo> ShopList{};
    std::optional<PacketOfflineshopSubShopOpen> ShopOpen{};
    std::optional<PacketOfflineshopSubShopOpenOwner> ShopOpenOwner{};
    std::optional<PacketOfflineshopSubShopBuyItemFromSearch> BuyItemFromSearch{};
    std::vector<OfflineshopItemInfo> FilterResult{};
    std::optional<PacketOfflineshopSubShopSafeboxRefresh> SafeboxRefresh{};
    std::optional<PacketOfflineshopSubShopAuctionOpen> MyAuction{}, OpenAuction{};
    std::optional<PacketOfflineshopSubShopInsertShopEntity> InsertShopEntity{};
    uint32_t RemoveShopEntity = 0; // its VID
    uint32_t Count = 0;            // of offers or auctions, which aren't sent
    std::optional<OfflineshopError> ShopError{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.SubHeader);
        switch (self.SubHeader)
        {
        case SUBHEADER_GC_SHOP_LIST: return wire(counted<uint32_t>(self.ShopList));
        case SUBHEADER_GC_SHOP_OPEN:
        case SUBHEADER_GC_SHOP_REFRESH: return wire(self.ShopOpen);
        case SUBHEADER_GC_SHOP_OPEN_OWNER:
        case SUBHEADER_GC_SHOP_REFRESH_OWNER: return wire(self.ShopOpenOwner);
        case SUBHEADER_GC_SHOP_OPEN_OWNER_NO_SHOP:
        case SUBHEADER_GC_SHOP_CLOSE:
        case SUBHEADER_GC_OPEN_MY_AUCTION_NO_AUCTION: return;
        case SUBHEADER_GC_SHOP_BUY_ITEM_FROM_SEARCH: return wire(self.BuyItemFromSearch);
        case SUBHEADER_GC_OFFER_LIST:
        case SUBHEADER_GC_AUCTION_LIST: return wire(self.Count);
        case SUBHEADER_GC_SHOP_FILTER_RESULT: return wire(counted<uint32_t>(self.FilterResult));
        case SUBHEADER_GC_SHOP_SAFEBOX_REFRESH: return wire(self.SafeboxRefresh);
        case SUBHEADER_GC_OPEN_MY_AUCTION: return wire(self.MyAuction);
        case SUBHEADER_GC_OPEN_AUCTION: return wire(self.OpenAuction);
        case SUBHEADER_GC_INSERT_SHOP_ENTITY: return wire(self.InsertShopEntity);
        case SUBHEADER_GC_REMOVE_SHOP_ENTITY: return wire(self.RemoveShopEntity);
        case SUBHEADER_GC_SHOP_ERROR: return wire(self.ShopError);
        default: throw PacketError("An offline-shop packet of type " + std::to_string(self.SubHeader));
        }
    }
};
}
