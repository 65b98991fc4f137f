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
    // in the order of EnumOfflineShopError; two texts stand for two errors each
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
    const glm::vec2 position = MapManager::Instance().GlobalToLocalPosition({shop.X, shop.Y});
    EntityCreateData data;
    data.Type = TYPE_SHOP;
    data.StateFlags = ADD_CHARACTER_STATE_SPAWN;
    data.VID = shop.VID;
    data.Race = ShopRace;
    data.PosX = position.x;
    data.PosZ = position.y;
    data.Name = shop.Name;
    CharacterManager::Instance().CreateShop(data);
}

void OpenOwnShop(const PacketOfflineshopSubShopOpenOwner& shop)
{
    GameOfflineShop& shops = GameOfflineShop::Instance();
    shops.SetBuilding(false);
    shops.ClearTempItems();
    shops.OpenShop(shop.ShopInfo, shop.Items, /*isShown*/ false, /*isOwner*/ true);
    shops.SetMyShop(true); // after OpenShop(), which refreshes the window that was open before
    ShopEvents::Instance().ShowOfflineShop(/*isOwner*/ true, /*hasNoShop*/ false);
}

void RefreshOwnShop(const PacketOfflineshopSubShopOpenOwner& shop)
{
    GameOfflineShop& shops = GameOfflineShop::Instance();
    shops.SetBuilding(false);
    shops.SetMyShop(true);
    shops.OpenShop(shop.ShopInfo, shop.Items, /*isShown*/ false, /*isOwner*/ true);
}
}

template<> void GameNetworkStream::Recv(const PacketGCNewOfflineshop& packet)
{
    GameOfflineShop& shops = GameOfflineShop::Instance();
    const auto& events = ShopEvents::Instance();
    switch (packet.SubHeader)
    {
    case SUBHEADER_GC_SHOP_LIST: // no screen shows the list itself
        shops.SetBuilding(false);
        shops.SetMyShop(false);
        break;
    case SUBHEADER_GC_SHOP_OPEN:
    case SUBHEADER_GC_SHOP_REFRESH:
        shops.SetBuilding(false);
        shops.SetMyShop(false);
        shops.OpenShop(packet.ShopOpen->ShopInfo, packet.ShopOpen->Items,
                       /*isShown*/ packet.SubHeader == SUBHEADER_GC_SHOP_OPEN, /*isOwner*/ false);
        break;
    case SUBHEADER_GC_SHOP_OPEN_OWNER: OpenOwnShop(*packet.ShopOpenOwner); break;
    case SUBHEADER_GC_SHOP_REFRESH_OWNER: RefreshOwnShop(*packet.ShopOpenOwner); break;
    case SUBHEADER_GC_SHOP_OPEN_OWNER_NO_SHOP: // the player sets up a new shop
        shops.SetBuilding(true);
        shops.SetMyShop(false);
        events.ShowOfflineShop(/*isOwner*/ true, /*hasNoShop*/ true);
        break;
    case SUBHEADER_GC_SHOP_BUY_ITEM_FROM_SEARCH:
        shops.RemoveItemFromResult(packet.BuyItemFromSearch->OwnerId, packet.BuyItemFromSearch->ItemId);
        events.RefreshFilterResultOfflineShop();
        break;
    case SUBHEADER_GC_SHOP_FILTER_RESULT:
        shops.SetFilterResult(packet.FilterResult);
        events.RefreshFilterResultOfflineShop();
        break;
    case SUBHEADER_GC_SHOP_SAFEBOX_REFRESH:
        shops.SetSafebox({packet.SafeboxRefresh->Values.Gold, packet.SafeboxRefresh->Items});
        events.RefreshSafeboxOfflineShop();
        break;
    case SUBHEADER_GC_INSERT_SHOP_ENTITY: CreateShopEntity(*packet.InsertShopEntity); break;
    case SUBHEADER_GC_REMOVE_SHOP_ENTITY: CharacterManager::Instance().DestroyShop(packet.RemoveShopEntity); break;
    case SUBHEADER_GC_SHOP_ERROR: ShowError(*packet.ShopError); break;
    default: break;
    }
}

void GameNetworkStream::RegisterOfflineShopHandlers() { On<PacketGCNewOfflineshop>({Phase_Game}); }
}
