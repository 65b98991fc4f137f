#pragma once
#include "net/packets/OfflineShop.h"

namespace VuriZaz
{
OPEN_ENUMERATION(EnumNewOfflineshopSubHeader, uint8_t, SUBHEADER_CG_SHOP_CREATE_NEW, SUBHEADER_CG_SHOP_CHANGE_NAME,
                 SUBHEADER_CG_SHOP_FORCE_CLOSE, SUBHEADER_CG_SHOP_REQUEST_SHOPLIST, SUBHEADER_CG_SHOP_OPEN,
                 SUBHEADER_CG_SHOP_OPEN_OWNER, SUBHEADER_CG_SHOP_BUY_ITEM, SUBHEADER_CG_SHOP_ADD_ITEM,
                 SUBHEADER_CG_SHOP_REMOVE_ITEM, SUBHEADER_CG_SHOP_EDIT_ITEM, SUBHEADER_CG_SHOP_FILTER_REQUEST,
                 SUBHEADER_CG_SHOP_OFFER_CREATE, SUBHEADER_CG_SHOP_OFFER_ACCEPT, SUBHEADER_CG_SHOP_OFFER_CANCEL,
                 SUBHEADER_CG_SHOP_REQUEST_OFFER_LIST, SUBHEADER_CG_SHOP_SAFEBOX_OPEN,
                 SUBHEADER_CG_SHOP_SAFEBOX_GET_ITEM, SUBHEADER_CG_SHOP_SAFEBOX_GET_VALUTES,
                 SUBHEADER_CG_SHOP_SAFEBOX_CLOSE, SUBHEADER_CG_AUCTION_LIST_REQUEST, SUBHEADER_CG_AUCTION_OPEN_REQUEST,
                 SUBHEADER_CG_MY_AUCTION_OPEN_REQUEST, SUBHEADER_CG_CREATE_AUCTION, SUBHEADER_CG_AUCTION_ADD_OFFER,
                 SUBHEADER_CG_EXIT_FROM_AUCTION, SUBHEADER_CG_CLOSE_BOARD, SUBHEADER_CG_CLICK_ENTITY)

// All requests about offline shops and auctions. Its functions SendX only create the packet for a request; it is sent
// with `Send(PacketCGNewOfflineshop::SendBuyItem(...))`. `Fields` lists what is sent, see net/Fields.h.
struct PacketCGNewOfflineshop
{
    static constexpr auto Header = Opcode::Request::HEADER_CG_NEW_OFFLINESHOP;
    static constexpr auto Framing = PacketFraming::Dynamic;
    static constexpr uint32_t MaxItems = 255; // of a new shop
    using Self = PacketCGNewOfflineshop;
    EnumNewOfflineshopSubHeader _subHeader = SUBHEADER_CG_CLOSE_BOARD;
    uint32_t OwnerId = 0; // the shop's or auction's owner; for SUBHEADER_CG_CLICK_ENTITY the VID of the shop
    uint32_t ItemId = 0;  // the item's entry in the shop or its storage, not the kind of item
    uint32_t OfferId = 0;
    uint32_t RefItemId = 0; // vnum of the item that the buyer saw in this entry
    OfflineshopPriceInfo Price{};
    bool IsSearch = false; // bought from the market search
    std::string Name{};
    ItemPos Pos{};
    uint32_t Duration = 0; // of an auction, in the server's own unit
    OfflineshopShopInfo Shop{};
    std::vector<OfflineshopShopItemInfo> Items{};
    OfflineshopFilterInfo Filter{};
    OfflineshopOfferInfo Offer{};

    static Self SendShopCreate(OfflineshopShopInfo shopInfo, std::vector<OfflineshopShopItemInfo> items)
    {
        shopInfo.Count = uint32_t(items.size());
        return {._subHeader = SUBHEADER_CG_SHOP_CREATE_NEW, .Shop = std::move(shopInfo), .Items = std::move(items)};
    }
    static Self SendChangeName(std::string name)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_CHANGE_NAME, .Name = std::move(name)};
    }
    static Self SendForceCloseShop() { return {SUBHEADER_CG_SHOP_FORCE_CLOSE}; }
    static Self SendRequestShopList() { return {SUBHEADER_CG_SHOP_REQUEST_SHOPLIST}; }
    // Opens a shop by a click on it. SUBHEADER_CG_SHOP_OPEN isn't used.
    static Self SendOpenShop(uint32_t vid) { return {._subHeader = SUBHEADER_CG_CLICK_ENTITY, .OwnerId = vid}; }
    static Self SendOpenShopOwner() { return {SUBHEADER_CG_SHOP_OPEN_OWNER}; }
    static Self SendBuyItem(uint32_t ownerId, uint32_t itemId, OfflineshopPriceInfo price, uint32_t refItemId,
                            bool isSearch)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_BUY_ITEM,
                .OwnerId = ownerId,
                .ItemId = itemId,
                .RefItemId = refItemId,
                .Price = price,
                .IsSearch = isSearch};
    }
    static Self SendAddItem(OfflineshopShopItemInfo info)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_ADD_ITEM, .Price = info.PriceInfo, .Pos = info.Pos};
    }
    static Self SendRemoveItem(uint32_t itemId)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_REMOVE_ITEM, .ItemId = itemId};
    }
    static Self SendEditItem(uint32_t itemId, OfflineshopPriceInfo info)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_EDIT_ITEM, .ItemId = itemId, .Price = info};
    }
    static Self SendFilterRequest(OfflineshopFilterInfo info)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_FILTER_REQUEST, .Filter = std::move(info)};
    }
    static Self SendOfferCreate(OfflineshopOfferInfo info)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_OFFER_CREATE, .Offer = std::move(info)};
    }
    static Self SendOfferAccept(uint32_t offerId)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_OFFER_ACCEPT, .OfferId = offerId};
    }
    static Self SendOfferCancel(uint32_t offerId, uint32_t ownerId)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_OFFER_CANCEL, .OwnerId = ownerId, .OfferId = offerId};
    }
    static Self SendOfferListRequest() { return {SUBHEADER_CG_SHOP_REQUEST_OFFER_LIST}; }
    static Self SendSafeboxOpen() { return {SUBHEADER_CG_SHOP_SAFEBOX_OPEN}; }
    static Self SendSafeboxGetItem(uint32_t itemId)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_SAFEBOX_GET_ITEM, .ItemId = itemId};
    }
    static Self SendSafeboxGetValues(OfflineshopValuesInfo info)
    {
        return {._subHeader = SUBHEADER_CG_SHOP_SAFEBOX_GET_VALUTES, .Price = info};
    }
    static Self SendSafeboxClose() { return {SUBHEADER_CG_SHOP_SAFEBOX_CLOSE}; }
    static Self SendAuctionListRequest() { return {SUBHEADER_CG_AUCTION_LIST_REQUEST}; }
    static Self SendAuctionOpen(uint32_t ownerId)
    {
        return {._subHeader = SUBHEADER_CG_AUCTION_OPEN_REQUEST, .OwnerId = ownerId};
    }
    static Self SendAuctionOpenMy() { return {SUBHEADER_CG_MY_AUCTION_OPEN_REQUEST}; }
    static Self SendAuctionCreate(ItemPos pos, OfflineshopPriceInfo priceInfo, uint32_t duration)
    {
        return {._subHeader = SUBHEADER_CG_CREATE_AUCTION, .Price = priceInfo, .Pos = pos, .Duration = duration};
    }
    static Self SendAuctionAddOffer(uint32_t ownerId, OfflineshopPriceInfo info)
    {
        return {._subHeader = SUBHEADER_CG_AUCTION_ADD_OFFER, .OwnerId = ownerId, .Price = info};
    }
    static Self SendAuctionExitFrom(uint32_t ownerId)
    {
        return {._subHeader = SUBHEADER_CG_EXIT_FROM_AUCTION, .OwnerId = ownerId};
    }
    static Self SendCloseBoard() { return {SUBHEADER_CG_CLOSE_BOARD}; }

    static void Fields(auto& self, auto&& wire)
    {
        wire(self._subHeader);
        switch (self._subHeader)
        {
        case SUBHEADER_CG_SHOP_CREATE_NEW:
            wire(self.Shop);
            if (self.Shop.Count > MaxItems) throw PacketError("A shop holds 255 items");
            return wire(times(self.Items, self.Shop.Count));
        case SUBHEADER_CG_SHOP_CHANGE_NAME: return wire(text<25>(self.Name)); // shorter than in Shop
        case SUBHEADER_CG_SHOP_BUY_ITEM:
            return wire(self.OwnerId, self.ItemId, self.RefItemId, self.Price, boolIs1(self.IsSearch));
        case SUBHEADER_CG_SHOP_ADD_ITEM: return wire(self.Pos, self.Price);
        case SUBHEADER_CG_SHOP_REMOVE_ITEM:
        case SUBHEADER_CG_SHOP_SAFEBOX_GET_ITEM: return wire(self.ItemId);
        case SUBHEADER_CG_SHOP_EDIT_ITEM: return wire(self.ItemId, self.Price);
        case SUBHEADER_CG_SHOP_FILTER_REQUEST: return wire(self.Filter);
        case SUBHEADER_CG_SHOP_OFFER_CREATE: return wire(self.Offer);
        case SUBHEADER_CG_SHOP_OFFER_ACCEPT: return wire(self.OfferId);
        case SUBHEADER_CG_SHOP_OFFER_CANCEL: return wire(self.OfferId, self.OwnerId);
        case SUBHEADER_CG_SHOP_SAFEBOX_GET_VALUTES: return wire(self.Price);
        case SUBHEADER_CG_AUCTION_OPEN_REQUEST:
        case SUBHEADER_CG_EXIT_FROM_AUCTION:
        case SUBHEADER_CG_CLICK_ENTITY: return wire(self.OwnerId);
        case SUBHEADER_CG_CREATE_AUCTION: return wire(self.Duration, self.Pos, self.Price);
        case SUBHEADER_CG_AUCTION_ADD_OFFER: return wire(self.OwnerId, self.Price);
        default: return; // no further fields
        }
    }
};
}
