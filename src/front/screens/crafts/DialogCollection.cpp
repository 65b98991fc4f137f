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

GameItemData SampleOf(const CollectionItemData& item)
{
    return {.Vnum = uint32_t(item.ItemId), .Count = 1, .Sockets = {uint32_t(item.ItemSocket0), 0, 0}, .Attr = {}};
}

bool Fits(const CollectionItemData& needed, const GameItemData& item)
{
    return item.Vnum == uint32_t(needed.ItemId) &&
           (!needed.ItemSocket0 || item.Sockets[0] == uint32_t(needed.ItemSocket0));
}

// ---- a single fitting stack

void DialogCollectionAdd::Created()
{
    SetClicks(*_buttonOk, *this, {[this] { Confirm(); }});
    SetClicks(*_buttonCancel, *this, {[this] { Host()->SetActive(false); }});
}

void DialogCollectionAdd::SetItem(const CollectionItemData& item)
{
    Host()->SetActive(true); // the first activation creates its widgets
    _itemDescription = &item;
    const GamePlayer& player = GamePlayer::Instance();
    const auto found = item.ItemSocket0
                           ? player.GetItemByIdAndSocket0(uint32_t(item.ItemId), uint32_t(item.ItemSocket0))
                           : player.GetItemById(uint32_t(item.ItemId));
    _stack = found.second ? BagItemSnapshot::At(found.first) : BagItemSnapshot{};
    _slot->SetItem(item.ItemId, 0, false);
    _tooltip->SetInventoryItem(_stack.Cell, INVENTORY);
    _tooltip->ScrollToTop();
}

void DialogCollectionAdd::Confirm()
{
    HandIn(*_itemDescription, _stack);
    Host()->SetActive(false);
}

// ---- several fitting stacks

void DialogCollectionSelectItem::Created()
{
    BagPicker::Created();
    SetClicks(*_buttonOk, *this, {[this] { Confirm(); }});
    SetClicks(*_buttonCancel, *this, {[this] { Host()->SetActive(false); }});
}

void DialogCollectionSelectItem::Activated()
{
    BagPicker::Activated();
    if (!_item) return;
    _requiredSlot->SetItem(_item->ItemId, 0, false);
    _requiredTooltip->SetCustomInventoryItem(uint32_t(_item->ItemId), SampleOf(*_item), 0, {}, {}, true);
    const CollectionItemData& needed = *_item;
    RefreshInventory(
        [&needed](int32_t, const GameItemData& item, const MetaData::ItemData&) { return Fits(needed, item); });
}

void DialogCollectionSelectItem::ShowSelected(bool isChosen)
{
    _selectedPanel->SetActive(isChosen);
    _textMessage->SetActive(!isChosen);
    _buttonOk->Interactable = isChosen;
    if (!isChosen) return _selectedTooltip->Clear();
    _selectedSlot->SetItem(int32_t(_selected.Item.Vnum), 0, false);
    _selectedTooltip->SetInventoryItem(_selected.Cell, INVENTORY);
    _selectedTooltip->ScrollToTop();
}

void DialogCollectionSelectItem::Confirm()
{
    HandIn(*_item, _selected);
    Host()->SetActive(false);
}
}
