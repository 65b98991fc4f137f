#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/GameSafeBox.h"
#include "model/ItemManager.h"
#include "screens/items/UITooltip.h"

// Where an item lies.
namespace GameMain
{
void UITooltip::AddItemData(uint32_t itemId, Sockets, Attributes)
{
    if (!_itemData) _itemData = ItemManager::Get(itemId);
    if (!_itemData) return;
    SetTitle(TR::LocalizeItem(_itemData->GetLocaleName(), false));
    AppendDescription(TR::LocalizeItem(_itemData->GetLocaleDesc(), true));
}

void UITooltip::SetCustomInventoryItem(uint32_t itemId, const GameItemData& item, int64_t, std::string_view, std::string_view, bool isCollectionItem)
{
    Clear();
    _isCollectionItem = isCollectionItem;
    _itemData = ItemManager::Get(itemId);
    if (!_itemData) return;
    _itemId = int32_t(itemId);
    const std::array<int32_t, ITEM_SOCKET_SLOT_MAX_NUM> sockets{int32_t(item.Sockets[0]), int32_t(item.Sockets[1]), int32_t(item.Sockets[2])};
    AddItemData(itemId, sockets, item.Attr);
    ShowTooltip();
}

void UITooltip::SetInventoryItem(int32_t cell, EnumWindow window)
{
    const GameItemData* item = GamePlayer::Instance().GetItemData(window, uint16_t(cell));
    SetCustomInventoryItem(item ? item->Vnum : 0, item ? *item : GameItemData());
}

void UITooltip::SetSafeboxItem(int32_t slot)
{
    const GameItemData* item = GameSafeBox::Instance().GetItemData(uint8_t(slot));
    SetCustomInventoryItem(item ? item->Vnum : 0, item ? *item : GameItemData());
}

void UITooltip::SetSafeboxMallItem(int32_t slot)
{
    const GameItemData* item = GameSafeBox::Instance().GetMallItemData(uint8_t(slot));
    SetCustomInventoryItem(item ? item->Vnum : 0, item ? *item : GameItemData());
}
}
