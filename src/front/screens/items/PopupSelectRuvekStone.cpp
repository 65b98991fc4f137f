#include "screens/items/PopupSelectRuvekStone.h"
#include "locale/TR.h"
#include "model/CustomInventory.h"
#include "model/events/PopupEvents.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
void PopupSelectRuvekStone::Created()
{
    _inventory->SetSelectInventoryPageEvent(*this, [this](int32_t) { Refresh(); });
    _inventory->SetSelectItemSlotEvent(*this,
                                       [this](int32_t local, int32_t listCell) { OnSelectItem(local, listCell); });
    _inventory->SetSelectEmptySlotEvent(*this, [this](int32_t) { ResetSelectedItem(); });
    SetClickActions(*_buttonClose, *this, {[this] { Reply(NoStone); }});
    SetClickActions(*_buttonSelect, *this, {[this] { OnSelect(); }});
}

void PopupSelectRuvekStone::Refresh()
{
    RefreshInventory();
    ResetSelectedItem();
}

void PopupSelectRuvekStone::RefreshInventory()
{
    _stones.Fill([](int32_t, const GameItemData&, const MetaData::ItemData& kind) { return kind.IsRuvek(); });
    _stones.Show(*_inventory);
    for (uint8_t page = 0; page < UIInventory::PageCount; ++page)
    {
        const bool isCurrent = page == _inventory->GetInventoryPage();
        _inventory->SetInventoryPageInteractable(page, !isCurrent);
        _inventory->SetInventoryPageVisible(page, isCurrent || page <= _stones.MaxPage());
    }
}

void PopupSelectRuvekStone::ResetSelectedItem()
{
    _selected = {};
    _tooltip->HidePanel();
    _buttonSelect->Interactable = false;
    _inventory->DeselectAllEffectSlot();
}

void PopupSelectRuvekStone::OnSelectItem(int32_t local, int32_t listCell)
{
    ResetSelectedItem();
    const CustomSlot* stone = _stones.At(listCell);
    if (!stone) return;
    _selected = {stone->Cell, stone->GetItemData()};
    _inventory->SelectEffectSlot(local, false);
    _tooltip->SetPanelActive(true);
    _itemIcon->SetItem(int32_t(_selected.Item.Vnum), 0, false);
    _tooltip->SetInventoryItem(_selected.Cell, INVENTORY);
    _tooltip->ScrollToTop();
    _buttonSelect->Interactable = true;
}

void PopupSelectRuvekStone::OnSelect()
{
    if (!_selected.IsStillThere()) return Refresh(); // the stone has moved or is gone
    if (_selected.Cell != NoStone) return Reply(_selected.Cell);
    // A stone in the first cell moves to a free one, because the reply would mean that the player gives none.
    constexpr uint8_t StoneHeight = 1, WholeStack = 0;
    const int32_t freeCell = UIInventory::CopyBagGrid().GetEmptyInventory(StoneHeight);
    if (freeCell < 0)
        return PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("CANNOT_PICK_ITEM_INVENTORY_FULL"));
    GameRequests::Instance().SendItemMovePacket(_selected.Cell, freeCell, WholeStack);
    if (GameRequests::CanActMainInstance()) Reply(freeCell); // otherwise the stone hasn't moved
}

void PopupSelectRuvekStone::Reply(int32_t cell)
{
    GameRequests::Instance().SendScriptSelectItemPacket(uint16_t(cell));
    Host()->SetActive(false);
}
}
