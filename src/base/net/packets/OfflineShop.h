#pragma once
#include "core/Items.h"
#include "net/Packet.h"

// Parts of packets about offline shops, which stay open while their owner is away. Both sides send them. `Fields` lists
// what is sent: see net/Fields.h.
//
// OwnerId is the PID of a shop's owner, and names the shop. ItemId is an entry of the shop; the kind of the item is
// Vnum.
namespace VuriZaz
{
struct OfflineshopPriceInfo
{
    uint64_t Gold = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Gold); }
};
using OfflineshopValuesInfo = OfflineshopPriceInfo; // earnings of the shop

struct OfflineshopShopInfo
{
    uint32_t OwnerId = 0, Duration = 0; // Duration in minutes
    std::string Name{};
    uint32_t Count = 0; // of the items that follow
    static void Fields(auto& self, auto&& wire) { wire(self.OwnerId, self.Duration, text<65>(self.Name), self.Count); }
};

struct OfflineshopItemInfoEx
{
    uint32_t Vnum = 0, Count = 0;
    std::array<uint32_t, ITEM_SOCKET_SLOT_MAX_NUM> Sockets{};
    ItemAttributes Attributes{};
    EnumShopExpirationType ExpirationType = EXPIRE_NONE;
    GameItemData ToGameItemData() const
    {
        return {.Vnum = Vnum, .Count = uint8_t(Count), .Sockets = Sockets, .Attr = Attributes};
    }
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Vnum, self.Count, self.Sockets, self.Attributes, as<uint32_t>(self.ExpirationType));
    }
};

struct OfflineshopItemInfo // offered in a shop
{
    uint32_t OwnerId = 0, ItemId = 0;
    std::string OwnerName{}, OwnerShopName{}; // not sent; known from the market search
    OfflineshopPriceInfo PriceInfo{};
    OfflineshopItemInfoEx Item{};
    static void Fields(auto& self, auto&& wire) { wire(self.OwnerId, self.ItemId, self.PriceInfo, self.Item); }
};

struct OfflineshopShopItemInfo // to be offered
{
    ItemPos Pos{};
    OfflineshopPriceInfo PriceInfo{};
    static void Fields(auto& self, auto&& wire) { wire(self.Pos, self.PriceInfo); }
};

struct OfflineshopFilterInfo // a search in the market; 0 or empty = any
{
    uint8_t Type = 0, SubType = 0;
    std::string Name{};
    OfflineshopPriceInfo PriceStart{}, PriceEnd{};
    uint32_t LevelStart = 0, LevelEnd = 0;
    uint32_t WearableFlag = 0; // bits of EnumItemWearableFlag
    ItemAttributes Attributes{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Type, self.SubType, text<66>(self.Name), self.PriceStart, self.PriceEnd, self.LevelStart,
             self.LevelEnd, self.WearableFlag, self.Attributes);
    }
};

struct OfflineshopOfferInfo // a buyer's offer of another price
{
    uint32_t OfferId = 0, OwnerId = 0, ItemId = 0;
    uint32_t OffererId = 0; // the buyer
    OfflineshopPriceInfo PriceInfo{};
    bool IsNoticed = false, IsAccepted = false; // by the shop's owner
    std::string BuyerName{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.OfferId, self.OwnerId, self.ItemId, self.OffererId, self.PriceInfo, boolIs1(self.IsNoticed),
             boolIs1(self.IsAccepted), text<CharacterNameSize>(self.BuyerName));
    }
};
struct OfflineshopMyOfferExtraInfo // not used
{
    OfflineshopItemInfo Item{};
    std::string Name{};
    static void Fields(auto& self, auto&& wire) { wire(self.Item, text<66>(self.Name)); }
};

struct OfflineshopAuctionInfo
{
    uint32_t OwnerId = 0;
    std::string OwnerName{};
    uint32_t Duration = 0;
    OfflineshopPriceInfo InitPrice{}; // lowest price at the start
    OfflineshopItemInfoEx Item{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.OwnerId, text<CharacterNameSize>(self.OwnerName), self.Duration, self.InitPrice, self.Item);
    }
};
struct OfflineshopAuctionOfferInfo // not used
{
    OfflineshopPriceInfo Price{};
    uint32_t OwnerId = 0, BuyerId = 0;
    std::string BuyerName{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Price, self.OwnerId, self.BuyerId, text<CharacterNameSize>(self.BuyerName));
    }
};
struct OfflineshopAuctionListElement // not used
{
    OfflineshopAuctionInfo Auction{};
    OfflineshopPriceInfo ActualBest{}; // highest bid so far
    uint32_t OfferCount = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Auction, self.ActualBest, self.OfferCount); }
};

OPEN_ENUMERATION(EnumOfflineShopError, uint8_t, ERROR_CANNOT_CREATE_SHOP, ERROR_CANNOT_CHANGE_NAME,
                 ERROR_CANNOT_FORCE_CLOSE, ERROR_CANNOT_OPEN_SHOP, ERROR_CANNOT_OPEN_SHOP_OWNER, ERROR_CANNOT_ADD_ITEM,
                 ERROR_CANNOT_BUY_ITEM, ERROR_CANNOT_REMOVE_ITEM, ERROR_CANNOT_EDIT_ITEM, ERROR_CANNOT_REMOVE_LAST_ITEM,
                 ERROR_CANNOT_FILTER, ERROR_CANNOT_SEARCH_YET, ERROR_OFFER_CREATE, ERROR_CANNOT_CREATE_OFFER,
                 ERROR_CANNOT_ACCEPT_OFFER, ERROR_CANNOT_OPEN_SAFEBOX, ERROR_CANNOT_SAFEBOX_GET_ITEM,
                 ERROR_CANNOT_SAFEBOX_GET_VALUTES, ERROR_CANNOT_SAFEBOX_CLOSE, ERROR_RECV_ITEM_SAFEBOX,
                 ERROR_AUCTION_CANNOT_SEND_LIST, ERROR_AUCTION_CANNOT_OPEN_AUCTION, ERROR_AUCTION_CANNOT_CREATE_AUCTION,
                 ERROR_AUCTION_CANNOT_ADD_OFFER, ERROR_CANNOT_DO_NOW, ERROR_CANT_CREATE_SHOP_OUTSIDE_VILLAGES,
                 ERROR_CANT_CREATE_SHOP_HERE, ERROR_CANT_CREATE_SHOP_NEARBY_NPC, ERROR_CANT_CREATE_SHOP_NEARBY_SHOP,
                 ERROR_SHOP_ITEM_LIMIT, ERROR_SHOP_ITEM_PRICE_CHANGED, ERROR_SHOP_ITEM_CHANGED)
struct OfflineshopError
{
    EnumOfflineShopError MessageId = ERROR_CANNOT_CREATE_SHOP;
    bool IsClose = false; // closes the window too
    static void Fields(auto& self, auto&& wire) { wire(self.MessageId, boolNonZero(self.IsClose)); }
};
}
