#include "core/GameTypes.h"
#include "entities/IGameEntity.h"
#include "model/GameExchange.h"
#include "model/GamePlayer.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"
#include "model/ItemManager.h"
#include "screens/items/ItemTooltipText.h"
#include "text/TextLayout.h"
#include "world/MapManager.h"

// Tooltips of the items in the different windows.
namespace GameMain
{
void UITooltip::AddItemData(uint32_t itemId, Sockets sockets, Attributes attributes)
{
    if (!_itemData)
    {
        _itemData = ItemManager::Get(itemId);
        _itemId = int32_t(itemId);
    }
    if (_itemData) ItemTooltipText(*this, *_itemData, sockets, attributes, _isCollectionItem).AddItemData();
}

bool UITooltip::Describe(const GameItemData* item, const std::function<void()>& writeFirstLines)
{
    Clear();
    _itemData = item ? ItemManager::Get(item->Vnum) : nullptr;
    if (!_itemData) return false;
    _itemId = _itemData->Id;
    if (writeFirstLines) writeFirstLines();
    AddItemData(item->Vnum, ToTooltipSockets(item->Sockets), item->Attr);
    return true;
}

void UITooltip::AppendPrice(std::string_view key, int64_t price)
{
    glm::vec4 colour = LOW_PRICE_COLOR;
    if (price >= HIGH_PRICE)
        colour = HIGH_PRICE_COLOR;
    else if (price >= MIDDLE_PRICE)
        colour = MIDDLE_PRICE_COLOR;
    CreateText(TR::LocalizeGame(key, ToMoneyStr(price)), colour);
}

void UITooltip::AppendSellingPrice(int64_t price)
{
    if (_itemData->IsAntiFlag(ANTI_SELL))
        CreateText(TR::LocalizeGame("TOOLTIP_ANTI_SELL"), DISABLE_COLOR);
    else
        AppendPrice("TOOLTIP_SELLPRICE", price);
    AppendSpace();
}

void UITooltip::OfferChestContents(const GameItemData& item)
{
    if (_sidePanels && _itemData->Type == ITEM_TYPE_GIFTBOX) _sidePanels->OfferChestContents(item);
}

void UITooltip::SetInventoryItem(int32_t cell, EnumWindow window)
{
    constexpr glm::vec4 Yellow{1, 0.92156863f, 0.015686275f, 1}, Cyan{0, 1, 1, 1};
    const GamePlayer& player = GamePlayer::Instance();
    const ItemPos pos(window, uint16_t(cell));
    const GameItemData* item = player.GetItemData(pos);
    const GameShop* shop = GameShop::Instantiated() ? &GameShop::Instance() : nullptr;
    const bool isTraderOpen = shop && shop->IsOpen() && !shop->IsPrivateShop();
    const auto writeSellingPrice = [&] {
        if (isTraderOpen) AppendSellingPrice(player.GetItemSellPrice(pos));
    };
    if (!Describe(item, writeSellingPrice)) return;

    const bool isOnMarketMap =
        MapManager::Instantiated() && GameMap::IsPrivateShopMap(MapManager::Instance().GetMapName());
    if (_sidePanels && window == INVENTORY && isOnMarketMap && !_itemData->IsAntiFlag(ANTI_MYSHOP))
        // Without the name if that is in the panel's header.
        _sidePanels->OfferPriceSearch(*item, _appendItemName ? _itemName : "");
    OfferChestContents(*item);
    if (const Ref<IGameEntity> actor = player.GetMainActor(); actor && actor->IsGameMaster())
    {
        AppendSpace();
        CreateText(fmt::format("ItemId: {}", item->Vnum), Yellow);
        CreateText(fmt::format("Count: {}", item->Count), Cyan);
    }
    ShowTooltip();
}

void UITooltip::SetShopItem(int32_t slot)
{
    const GameShop& shop = GameShop::Instance();
    const GameShopItemData* offer = shop.GetItemData(slot);
    GameItemData item; // stays empty without an offer
    if (offer)
    {
        item = {.Vnum = offer->Vnum, .Count = 1, .Sockets = {}, .Attr = offer->Attr};
        std::ranges::copy(offer->Sockets, item.Sockets.begin());
    }
    if (!Describe(&item)) return;
    AppendSpace();
    const bool costsGold = shop.GetTab(size_t(slot / GameShop::TabSize)).CoinType == SHOP_COIN_TYPE_GOLD;
    if (costsGold)
        AppendPrice("TOOLTIP_BUYPRICE", offer->Price);
    else
    {
        constexpr const char* CourtTokenKey = "80017";
        const std::string token = Escape(TR::LocalizeItem(CourtTokenKey, false));
        CreateText(fmt::format("{}: {}", token, offer->Price), LOW_PRICE_COLOR);
    }
    ShowTooltip();
}

void UITooltip::SetSafeboxItem(int32_t slot)
{
    const GameItemData* item = GameSafeBox::Instance().GetItemData(uint8_t(slot));
    if (!Describe(item)) return;
    OfferChestContents(*item);
    ShowTooltip();
}

void UITooltip::SetSafeboxMallItem(int32_t slot)
{
    const GameItemData* item = GameSafeBox::Instance().GetMallItemData(uint8_t(slot));
    if (!Describe(item)) return;
    OfferChestContents(*item);
    ShowTooltip();
}

void UITooltip::SetCustomInventoryItem(uint32_t itemId, const GameItemData& item, int64_t price,
                                       std::string_view seller, std::string_view shop, bool isCollectionItem)
{
    GameItemData shown = item;
    shown.Vnum = itemId;
    const auto writePrice = [&] {
        _isCollectionItem = isCollectionItem; // here, because Describe() begins with Clear()
        if (price == 0) return;
        AppendPrice("TOOLTIP_SELLPRICE", price);
        AppendSpace();
    };
    if (!Describe(&shown, writePrice)) return;
    const auto writeName = [this](const char* key, std::string_view name) {
        CreateText(TR::LocalizeInterface(key) + ": " + Escape(name), NORMAL_COLOR);
    };
    if (!seller.empty())
    {
        AppendSpace();
        AppendSpace();
        writeName("PRIVATESHOPSEARCH_SELLER", seller);
    }
    if (!shop.empty()) writeName("PRIVATE_SHOP_NAME", shop);
    OfferChestContents(shown);
    ShowTooltip();
}

void UITooltip::SetExchangeItem(const TradeItem* offer)
{
    const GameItemData item = offer ? offer->ToGameItemData() : GameItemData();
    if (Describe(&item)) ShowTooltip();
}
void UITooltip::SetExchangeOwnerItem(int32_t slot)
{
    SetExchangeItem(GameExchange::Instance().Self.GetItem(uint32_t(slot)));
}
void UITooltip::SetExchangeTargetItem(int32_t slot)
{
    SetExchangeItem(GameExchange::Instance().Target.GetItem(uint32_t(slot)));
}

void UITooltip::SetPrivateShopBuilderItem(EnumWindow window, int32_t cell)
{
    const GameItemData* item = GamePlayer::Instance().GetItemData(window, uint16_t(cell));
    const auto writePrice = [&] { AppendSellingPrice(GameShop::Instance().GetPrivateShopItemPrice(window, cell)); };
    if (Describe(item, writePrice)) ShowTooltip();
}

void UITooltip::AddRefineItemData(uint32_t itemId, Sockets sockets, Attributes attributes)
{
    Initialize();
    AddItemData(itemId, sockets, attributes);
}
}
