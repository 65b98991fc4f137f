#include "screens/crafts/PopupCostumeTransfer.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
constexpr int32_t Mirror = 70065; // ID of the item that a transfer uses up; the server takes it from the bag

void ShowHint(UISlot& slot, UITooltip& tooltip, const char* text)
{
    slot.Clear();
    tooltip.Clear();
    tooltip.CreateText(TR::LocalizeInterface(text), {});
    tooltip.ShowTooltip();
}

void ShowCostume(UISlot& slot, UITooltip& tooltip, const BagItemSnapshot& costume)
{
    slot.SetItem(int32_t(costume.Item.Vnum), 0, false);
    tooltip.SetInventoryItem(costume.Cell, INVENTORY);
    tooltip.ScrollToTop();
}
}

// ---- selecting a costume

void PopupSelectCostumeItem::Created()
{
    BagPicker::Created();
    SetClickActions(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
    SetClickActions(*_buttonSelect, *this, {[this] { Confirm(); }});
}

void PopupSelectCostumeItem::ShowSelect()
{
    Host()->SetActive(true); // must come first: it sets up the widgets when they are shown for the first time
    _inventory->SetInventoryPageIndex(0);
}

void PopupSelectCostumeItem::ShowSelected(bool isSelected)
{
    _panel->SetActive(isSelected);
    _buttonSelect->Host()->SetActive(isSelected);
    if (isSelected) ShowCostume(*_slot, *_tooltip, _selected);
}

void PopupSelectCostumeItem::Confirm()
{
    if (_selected.IsStillThere() && OnSelectedItem) OnSelectedItem(uint8_t(_selected.Cell));
    Host()->SetActive(false);
}

// ---- the window

void PopupCostumeTransfer::Created()
{
    SetClickActions(*_buttonSelectSource, *this, {[this] { OnClickSelectSource(); }});
    SetClickActions(*_buttonSelectTarget, *this, {[this] { OnClickSelectTarget(); }});
    SetClickActions(*_buttonOk, *this, {[this] { Accept(); }});
    SetClickActions(*_buttonCancel, *this, {[this] { Close(); }});
    SetClickActions(*_buttonClose, *this, {[this] { Close(); }});
}

void PopupCostumeTransfer::Activated()
{
    _popupSelect->Host()->SetActive(false);
    _itemSource = {};
    ShowHint(*_slotSource, *_tooltipSource, "COSTUME_TRANSFER_TOOLTIP_SOURCE_ITEM_DESC");
    ClearTargetItem();
    _buttonSelectSource->Interactable = true;
    _buttonSelectTarget->Interactable = false;
    _slotTransferItem->SetItem(Mirror, 0, false);
}

void PopupCostumeTransfer::ClearTargetItem()
{
    _itemTarget = {};
    ShowHint(*_slotTarget, *_tooltipTarget, "COSTUME_TRANSFER_TOOLTIP_TARGET_ITEM_DESC");
    _buttonOk->Interactable = false;
}

void PopupCostumeTransfer::OnClickSelectSource()
{
    _popupSelect->OnSelectedItem = [this](uint8_t cell) {
        _itemSource = BagItemSnapshot::At(cell);
        RefreshSourceItem();
    };
    _popupSelect->ShowSelect();
    _popupSelect->RefreshInventory([](int32_t, const GameItemData& item, const MetaData::ItemData& kind) {
        return kind.Type == ITEM_TYPE_COSTUME && item.HasAnyAttribute();
    });
    ClearTargetItem();
}

void PopupCostumeTransfer::OnClickSelectTarget()
{
    const MetaData::ItemData* source = ItemManager::Get(_itemSource.Item.Vnum);
    if (!source) return;
    _popupSelect->OnSelectedItem = [this](uint8_t cell) {
        _itemTarget = BagItemSnapshot::At(cell);
        RefreshTargetItem();
    };
    _popupSelect->ShowSelect();
    _popupSelect->RefreshInventory(
        [source, sourceCell = _itemSource.Cell](int32_t cell, const GameItemData&, const MetaData::ItemData& kind) {
            const bool isSameKind = kind.Type == source->Type && kind.GetCostumeType() == source->GetCostumeType();
            return isSameKind && cell != sourceCell;
        });
}

void PopupCostumeTransfer::RefreshSourceItem()
{
    ShowCostume(*_slotSource, *_tooltipSource, _itemSource);
    _buttonOk->Interactable = false;
    _buttonSelectTarget->Interactable = _itemSource.Cell >= 0;
}

void PopupCostumeTransfer::RefreshTargetItem()
{
    ShowCostume(*_slotTarget, *_tooltipTarget, _itemTarget);
    _buttonOk->Interactable = _itemTarget.Cell >= 0;
}

void PopupCostumeTransfer::Accept()
{
    // The cells may hold other costumes by now, and a transfer can't be undone.
    if (_itemSource.IsStillThere() && _itemTarget.IsStillThere())
        GameRequests::Instance().SendItemUseToItemPacket(_itemSource.Cell, _itemTarget.Cell);
    Close();
}
}
