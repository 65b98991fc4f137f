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

// The tooltips of items by where they are.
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

bool UITooltip::Describe(const GameItemData* item, const std::function<void()>& before)
{
    Clear();
    _itemData = item ? ItemManager::Get(item->Vnum) : nullptr;
    if (!_itemData) return false;
    _itemId = _itemData->Id;
    if (before) before();
    const std::array<int32_t, ITEM_SOCKET_SLOT_MAX_NUM> sockets{int32_t(item->Sockets[0]), int32_t(item->Sockets[1]),
                                                                int32_t(item->Sockets[2])};
    AddItemData(item->Vnum, sockets, item->Attr);
    return true;
}

void UITooltip::AppendPrice(std::string_view key, int64_t price)
{
    CreateText(TR::LocalizeGame(key, ToMoneyStr(price)), price > 499999  ? HIGH_PRICE_COLOR
                                                         : price > 49999 ? MIDDLE_PRICE_COLOR
                                                                         : LOW_PRICE_COLOR);
}

void UITooltip::AppendSellingPrice(int64_t price)
{
    if (_itemData->IsAntiFlag(ANTI_SELL))
        CreateText(TR::LocalizeGame("TOOLTIP_ANTI_SELL"), DISABLE_COLOR);
    else
        AppendPrice("TOOLTIP_SELLPRICE", price);
    AppendSpace();
}

void UITooltip::OfferContents(const GameItemData& item)
{
    if (_sidePanels && _itemData->Type == ITEM_TYPE_GIFTBOX) _sidePanels->OfferChestContents(item);
}

void UITooltip::SetInventoryItem(int32_t cell, EnumWindow window)
{
    const GamePlayer& player = GamePlayer::Instance();
    const ItemPos place(window, uint16_t(cell));
    const GameItemData* item = player.GetItemData(place);
    const GameShop* shop = GameShop::Instantiated() ? &GameShop::Instance() : nullptr;
    const bool isTrader = shop && shop->IsOpen() && !shop->IsPrivateShop();
    if (!Describe(item, [&] {
            if (isTrader) AppendSellingPrice(player.GetItemSellPrice(place));
        }))
        return;
    const bool isAtMarket =
        MapManager::Instantiated() && GameMap::IsPrivateShopMap(MapManager::Instance().GetMapName());
    if (_sidePanels && window == INVENTORY && isAtMarket && !_itemData->IsAntiFlag(ANTI_MYSHOP))
        _sidePanels->OfferPriceSearch(*item, _appendItemName ? _itemName : "");
    OfferContents(*item);
    if (const Ref<IGameEntity> actor = player.GetMainActor(); actor && actor->IsGameMaster())
    {
        AppendSpace();
        CreateText(fmt::format("ItemId: {}", item->Vnum), {1, 0.92156863f, 0.015686275f, 1});
        CreateText(fmt::format("Count: {}", item->Count), {0, 1, 1, 1});
    }
    ShowTooltip();
}

void UITooltip::SetShopItem(int32_t slot)
{
    const GameShopItemData* offer = GameShop::Instance().GetItemData(slot);
    const auto& sockets = offer ? offer->Sockets : GameShopItemData().Sockets;
    const GameItemData item{offer ? offer->Vnum : 0,
                            1,
                            0,
                            0,
                            {uint32_t(sockets[0]), uint32_t(sockets[1]), uint32_t(sockets[2])},
                            offer ? offer->Attr : ItemAttributes()};
    if (!Describe(&item)) return;
    AppendSpace();
    if (GameShop::Instance().GetTab(size_t(slot / GameShop::TabSize)).CoinType == SHOP_COIN_TYPE_GOLD)
        AppendPrice("TOOLTIP_BUYPRICE", offer->Price);
    else
        // Court tokens
        CreateText(fmt::format("{}: {}", Escape(TR::LocalizeItem("80017", false)), offer->Price), LOW_PRICE_COLOR);
    ShowTooltip();
}

void UITooltip::SetSafeboxItem(int32_t slot)
{
    const GameItemData* item = GameSafeBox::Instance().GetItemData(uint8_t(slot));
    if (!Describe(item)) return;
    OfferContents(*item);
    ShowTooltip();
}

void UITooltip::SetSafeboxMallItem(int32_t slot)
{
    const GameItemData* item = GameSafeBox::Instance().GetMallItemData(uint8_t(slot));
    if (!Describe(item)) return;
    OfferContents(*item);
    ShowTooltip();
}

void UITooltip::SetCustomInventoryItem(uint32_t itemId, const GameItemData& item, int64_t price,
                                       std::string_view seller, std::string_view shop, bool isCollectionItem)
{
    GameItemData shown = item;
    shown.Vnum = itemId;
    if (!Describe(&shown, [&] {
            _isCollectionItem = isCollectionItem;
            if (price == 0) return;
            AppendPrice("TOOLTIP_SELLPRICE", price);
            AppendSpace();
        }))
        return;
    const auto write = [this](const char* key, std::string_view name) {
        CreateText(TR::LocalizeInterface(key) + ": " + Escape(name), NORMAL_COLOR);
    };
    if (!seller.empty())
    {
        AppendSpace();
        AppendSpace();
        write("PRIVATESHOPSEARCH_SELLER", seller);
    }
    if (!shop.empty()) write("PRIVATE_SHOP_NAME", shop);
    OfferContents(shown);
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
    const auto price = [=, this] { AppendSellingPrice(GameShop::Instance().GetPrivateShopItemPrice(window, cell)); };
    if (Describe(GamePlayer::Instance().GetItemData(window, uint16_t(cell)), price)) ShowTooltip();
}

void UITooltip::AddRefineItemData(uint32_t itemId, Sockets sockets, Attributes attributes)
{
    Initialize();
    AddItemData(itemId, sockets, attributes);
}
}
