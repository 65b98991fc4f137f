#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GameOfflineShop.h"
#include "model/events/PopupEvents.h"
#include "model/events/ShopEvents.h"
#include "session/GameNetworkStream.h"
#include "world/MapManager.h"

namespace GameMain
{
namespace
{
constexpr std::string_view ErrorTexts[]{
    // indexed by EnumOfflineShopError
    "GAME_SHOP_CANNOT_CREATE_SHOP",
    "GAME_SHOP_CANNOT_CHANGE_NAME",
    "GAME_SHOP_CANNOT_FORCE_CLOSE",
    "GAME_SHOP_CANNOT_OPEN_SHOP",
    "GAME_SHOP_CANNOT_OPEN_SHOP_OWNER",
    "GAME_SHOP_CANNOT_ADD_ITEM",
    "GAME_SHOP_CANNOT_BUY_ITEM",
    "GAME_SHOP_CANNOT_REMOVE_ITEM",
    "GAME_SHOP_CANNOT_EDIT_ITEM",
    "GAME_SHOP_CANNOT_REMOVE_LAST_ITEM",
    "GAME_SHOP_CANNOT_FILTER",
    "GAME_SHOP_CANNOT_SEARCH_YET",
    "GAME_SHOP_CANNOT_CREATE_OFFER",
    "GAME_SHOP_CANNOT_CREATE_OFFER",
    "GAME_SHOP_CANNOT_ACCEPT_OFFER",
    "GAME_SHOP_CANNOT_OPEN_SAFEBOX",
    "GAME_SHOP_CANNOT_SAFEBOX_GET_ITEM",
    "GAME_SHOP_CANNOT_SAFEBOX_GET_VALUTES",
    "GAME_SHOP_CANNOT_SAFEBOX_CLOSE",
    "GAME_SHOP_CANNOT_RECV_ITEM_SAFEBOX",
    "GAME_SHOP_AUCTION_CANNOT_SEND_LIST",
    "GAME_SHOP_AUCTION_CANNOT_OPEN_AUCTION",
    "GAME_SHOP_AUCTION_CANNOT_CREATE_AUCTION",
    "GAME_SHOP_AUCTION_CANNOT_ADD_OFFER",
    "GAME_SHOP_CANNOT_DO_NOW",
    "GAME_SHOP_CANNOT_DO_NOW",
    "ERROR_CANT_CREATE_SHOP_HERE",
    "ERROR_CANT_CREATE_SHOP_NEARBY_NPC",
    "ERROR_CANT_CREATE_SHOP_NEARBY_SHOP",
    "ERROR_SHOP_ITEM_LIMIT",
    "ERROR_SHOP_ITEM_PRICE_CHANGED",
    "ERROR_SHOP_ITEM_CHANGED",
};

void ShowError(const OfflineshopError& error)
{
    if (error.MessageId < std::size(ErrorTexts))
        PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame(ErrorTexts[error.MessageId]));
    if (error.MessageId == ERROR_CANNOT_CREATE_SHOP)
    {
        GameOfflineShop::Instance().ClearTempItems();
        ShopEvents::Instance().OfflineShopRefresh(false); // removes them from the window
    }
    if (error.IsClose) ShopEvents::Instance().CloseOfflineShop();
}

void CreateShopEntity(const PacketOfflineshopSubShopInsertShopEntity& shop)
{
    constexpr uint32_t ShopRace = 30000;
    const glm::vec2 place = MapManager::Instance().GlobalToLocalPosition({shop.X, shop.Y});
    EntityCreateData data;
    data.Type = TYPE_SHOP;
    data.StateFlags = ADD_CHARACTER_STATE_SPAWN;
    data.VID = shop.VID;
    data.Race = ShopRace;
    data.PosX = place.x;
    data.PosZ = place.y;
    data.Name = shop.Name;
    CharacterManager::Instance().CreateShop(data);
}

// OpenShop() raises a refresh event. It must still see a newly opened shop as not the player's own, but a refreshed one
// as the player's own.
void OpenOwnShop(const PacketOfflineshopSubShopOpenOwner& shop, bool isRefresh)
{
    GameOfflineShop& shops = GameOfflineShop::Instance();
    shops.SetBuilding(false);
    if (isRefresh)
        shops.SetMyShop(true);
    else
        shops.ClearTempItems();
    shops.OpenShop(shop.ShopInfo, shop.Items, false, true);
    if (isRefresh) return;
    shops.SetMyShop(true);
    ShopEvents::Instance().ShowOfflineShop(true, false);
}
}

template<> void GameNetworkStream::Recv(const PacketGCNewOfflineshop& packet)
{
    GameOfflineShop& shops = GameOfflineShop::Instance();
    const auto& screens = ShopEvents::Instance();
    const auto openNone = [&](bool isBuilding) {
        shops.SetBuilding(isBuilding);
        shops.SetMyShop(false);
    };
    switch (packet.SubHeader)
    {
    case SUBHEADER_GC_SHOP_LIST: openNone(false); break;
    case SUBHEADER_GC_SHOP_OPEN:
    case SUBHEADER_GC_SHOP_REFRESH:
        openNone(false);
        shops.OpenShop(packet.ShopOpen->ShopInfo, packet.ShopOpen->Items, packet.SubHeader == SUBHEADER_GC_SHOP_OPEN,
                       false);
        break;
    case SUBHEADER_GC_SHOP_OPEN_OWNER: OpenOwnShop(*packet.ShopOpenOwner, false); break;
    case SUBHEADER_GC_SHOP_REFRESH_OWNER: OpenOwnShop(*packet.ShopOpenOwner, true); break;
    case SUBHEADER_GC_SHOP_OPEN_OWNER_NO_SHOP:
        openNone(true);
        screens.ShowOfflineShop(true, true);
        break;
    case SUBHEADER_GC_SHOP_BUY_ITEM_FROM_SEARCH:
        shops.RemoveItemFromResult(packet.BuyItemFromSearch->OwnerId, packet.BuyItemFromSearch->ItemId);
        screens.RefreshFilterResultOfflineShop();
        break;
    case SUBHEADER_GC_SHOP_FILTER_RESULT:
        shops.SetFilterResult(packet.FilterResult);
        screens.RefreshFilterResultOfflineShop();
        break;
    case SUBHEADER_GC_SHOP_SAFEBOX_REFRESH:
        shops.SetSafebox({packet.SafeboxRefresh->Values.Gold, packet.SafeboxRefresh->Items});
        screens.RefreshSafeboxOfflineShop();
        break;
    case SUBHEADER_GC_INSERT_SHOP_ENTITY: CreateShopEntity(*packet.InsertShopEntity); break;
    case SUBHEADER_GC_REMOVE_SHOP_ENTITY: CharacterManager::Instance().DestroyShop(packet.RemoveShopEntity); break;
    case SUBHEADER_GC_SHOP_ERROR: ShowError(*packet.ShopError); break;
    default: break;
    }
}

void GameNetworkStream::HandleOfflineShops() { On<PacketGCNewOfflineshop>({Phase_Game}); }
}
