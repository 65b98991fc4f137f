#include "screens/crafts/DialogCollection.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
void HandIn(const CollectionItemData& item, const BagItemSnapshot& stack)
{
    if (stack.IsStillThere())
        GameRequests::Instance().SendCollectionAddPacket(uint32_t(item.CollectionId), uint16_t(stack.Cell));
}
}

GameItemData MakeSample(const CollectionItemData& item)
{
    return {.Vnum = uint32_t(item.ItemId), .Count = 1, .Sockets = {uint32_t(item.ItemSocket0), 0, 0}, .Attr = {}};
}

bool Matches(const CollectionItemData& needed, const GameItemData& item)
{
    const bool isAnySocketAllowed = needed.ItemSocket0 == 0;
    const bool matchesSocket = isAnySocketAllowed || item.Sockets[0] == uint32_t(needed.ItemSocket0);
    return item.Vnum == uint32_t(needed.ItemId) && matchesSocket;
}

// ---- a single matching stack

void DialogCollectionAdd::Created()
{
    SetClickActions(*_buttonOk, *this, {[this] { Confirm(); }});
    SetClickActions(*_buttonCancel, *this, {[this] { Host()->SetActive(false); }});
}

void DialogCollectionAdd::SetItem(const CollectionItemData& item)
{
    Host()->SetActive(true); // must come first: it sets up the widgets when they are shown for the first time
    _itemDescription = &item;
    const GamePlayer& player = GamePlayer::Instance();
    const auto [cell, stack] = item.ItemSocket0
                                   ? player.GetItemByIdAndSocket0(uint32_t(item.ItemId), uint32_t(item.ItemSocket0))
                                   : player.GetItemById(uint32_t(item.ItemId));
    _stack = stack ? BagItemSnapshot::At(cell) : BagItemSnapshot{};
    _slot->SetItem(item.ItemId, /*itemCount=*/0, /*hasAttribute=*/false);
    _tooltip->SetInventoryItem(_stack.Cell, INVENTORY);
    _tooltip->ScrollToTop();
}

void DialogCollectionAdd::Confirm()
{
    HandIn(*_itemDescription, _stack);
    Host()->SetActive(false);
}

// ---- several matching stacks

void DialogCollectionSelectItem::Created()
{
    BagPicker::Created();
    SetClickActions(*_buttonOk, *this, {[this] { Confirm(); }});
    SetClickActions(*_buttonCancel, *this, {[this] { Host()->SetActive(false); }});
}

void DialogCollectionSelectItem::Activated()
{
    BagPicker::Activated();
    if (!_item) return;
    _requiredSlot->SetItem(_item->ItemId, /*itemCount=*/0, /*hasAttribute=*/false);
    _requiredTooltip->SetCustomInventoryItem(uint32_t(_item->ItemId), MakeSample(*_item), /*price=*/0, /*seller=*/{},
                                             /*shop=*/{}, /*isCollectionItem=*/true);
    const CollectionItemData& needed = *_item;
    RefreshInventory(
        [&needed](int32_t, const GameItemData& item, const MetaData::ItemData&) { return Matches(needed, item); });
}

void DialogCollectionSelectItem::ShowSelected(bool isSelected)
{
    _selectedPanel->SetActive(isSelected);
    _textMessage->SetActive(!isSelected);
    _buttonOk->Interactable = isSelected;
    if (!isSelected) return _selectedTooltip->Clear();
    _selectedSlot->SetItem(int32_t(_selected.Item.Vnum), /*itemCount=*/0, /*hasAttribute=*/false);
    _selectedTooltip->SetInventoryItem(_selected.Cell, INVENTORY);
    _selectedTooltip->ScrollToTop();
}

void DialogCollectionSelectItem::Confirm()
{
    HandIn(*_item, _selected);
    Host()->SetActive(false);
}
}
