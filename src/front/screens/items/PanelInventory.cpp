#include "screens/items/PanelInventory.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"
#include "model/events/PopupEvents.h"
#include "ui/Clicks.h"

// The display: the grid, the selected item and its actions.
namespace GameMain
{
namespace
{
bool IsUsable(const MetaData::ItemData& item)
{
    constexpr EnumItemType types[] = {
        ITEM_TYPE_USE,     ITEM_TYPE_SPECIAL, ITEM_TYPE_TOOL,      ITEM_TYPE_LOTTERY,   ITEM_TYPE_FISH,
        ITEM_TYPE_ROD,     ITEM_TYPE_UNIQUE,  ITEM_TYPE_SKILLBOOK, ITEM_TYPE_POLYMORPH, ITEM_TYPE_SKILLFORGET,
        ITEM_TYPE_GIFTBOX, ITEM_TYPE_PICK,    ITEM_TYPE_BLEND,     ITEM_TYPE_COSTUME,   ITEM_TYPE_RING,
        ITEM_TYPE_BELT,    ITEM_TYPE_PET,     ITEM_TYPE_MEDIUM};
    return item.IsEquipment() ? item.CanEquip() : std::ranges::find(types, item.Type) != std::end(types);
}
}

void PanelInventory::Created()
{
    _panelEquipment->SetOwner(_inventory, _tooltip);
    _panelCostume->SetOwner(_inventory, _tooltip);
    _inventory->SelectItemSlotEvent.Add(*this,
                                        [this](int32_t local, int32_t cell) { OnSelectInventoryItem(local, cell); });
    _inventory->SelectInventoryPageEvent.Add(*this, [this](int32_t) { ResetSelectedItem(); });
    _inventory->OverInItemEvent.Add(*this, [this](int32_t cell) { OnOverInItem(cell); });
    _inventory->OverOutItemEvent.Add(*this, [this] { OnOverOutItem(); });

    ItemEvents& events = ItemEvents::Instance();
    events.EventRefreshInventory.Add(*this, [this] { _isOld = true; });
    events.EventHighlightItem.Add(*this, [this](EnumWindow, uint16_t cell) { OnHighlightItem(cell); });
    events.EventUpdateItem.Add(*this, [this](ItemPos pos) { OnUpdateItem(pos); });
    PopupEvents::Instance().EventTouchUp.Add(*this, [this] {
        if (IsActive()) OnTouchUp();
    });

    SetClicks(*_buttonUse, *this, {[this] { OnUse(); }});
    SetClicks(*_buttonUpgrade, *this, {[this] { OnUpgrade(); }});
    SetClicks(*_buttonUnstack, *this, {[this] { OnUnstack(); }});
    SetClicks(*_buttonDrop, *this, {[this] { OnDrop(); }});
    SetClicks(*_buttonEquipment, *this, {[this] { TogglePage(_panelEquipment, _panelCostume); }});
    SetClicks(*_buttonCostume, *this, {[this] { TogglePage(_panelCostume, _panelEquipment); }});
    SetClicks(*_buttonEquipmentClose, *this, {[this] { TogglePage(_panelEquipment, _panelCostume); }});
    SetClicks(*_buttonCostumeClose, *this, {[this] { TogglePage(_panelCostume, _panelEquipment); }});
    SetClicks(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
}

void PanelInventory::Activated()
{
    _isOld = true;
    ResetSelectedItem();
    _tooltip->HidePanel();
}

void PanelInventory::LateUpdate(float)
{
    if (!std::exchange(_isOld, false)) return;
    _inventory->RefreshBagSlotWindow();
    if (_selectedItemGlobalIndex < 0) return;
    if (!GamePlayer::Instance().GetItemIndex(_selectedItemGlobalIndex))
        ResetSelectedItem(); // the item is gone
    else
        OnUpdateItem(ItemPos(_selectedItemGlobalIndex)); // another item may be there, such as a refined one
}

void PanelInventory::TogglePage(const Ref<WornItemsPage>& page, const Ref<WornItemsPage>& other)
{
    ResetSelectedItem();
    _tooltip->HidePanel();
    other->Host()->SetActive(false);
    page->Host()->SetActive(!page->Host()->Active());
    Rectangle::Of(*_tooltip->GetPanel())
        ->Read(page->Host()->Active() ? "top right 816 22 360x556" : "top right 584 22 360x556");
}

// ---- the selected item

void PanelInventory::ShowItem(int32_t cell)
{
    if (!GamePlayer::IsEquipmentSlot(cell)) _inventory->SelectEffectSlot(cell, true);
    _tooltip->SetPanelActive(true);
    _tooltip->SetInventoryItem(cell, INVENTORY);
}

void PanelInventory::ResetSelectedItem()
{
    if (_selectedItemIndex >= 0) _inventory->DeselectEffectSlot(_selectedItemIndex, false);
    if (_selectedItemGlobalIndex >= 0) _inventory->DeselectEffectSlot(_selectedItemGlobalIndex, true);
    if (_selectedItemIndex >= 0 || _selectedItemGlobalIndex >= 0) _tooltip->HidePanel();
    _selectedItemIndex = _selectedItemGlobalIndex = -1;
    _trActions->SetActive(false);
}

void PanelInventory::OnSelectInventoryItem(int32_t local, int32_t cell)
{
    ResetSelectedItem();
    _selectedItemIndex = local;
    _selectedItemGlobalIndex = cell;
    if (cell < 0) return;
    ShowItem(cell);
    _tooltip->ScrollToTop();
}

void PanelInventory::OnOverInItem(int32_t cell)
{
    _selectedItemGlobalIndex = cell;
    ShowItem(cell);
    RefreshButtons();
}

void PanelInventory::OnOverOutItem()
{
    if (_selectedItemGlobalIndex >= 0) _inventory->DeselectEffectSlot(_selectedItemGlobalIndex, true);
    _tooltip->HidePanel();
    _trActions->SetActive(false);
}

void PanelInventory::OnUpdateItem(ItemPos pos)
{
    if (pos.Cell != _selectedItemGlobalIndex || !_tooltip->GetPanel()->Active()) return;
    if (!GamePlayer::Instance().GetItemIndex(_selectedItemGlobalIndex)) return ResetSelectedItem(); // the item is gone
    _tooltip->SetInventoryItem(_selectedItemGlobalIndex, INVENTORY);
    if (_trActions->Active()) RefreshButtons(); // a single potion can't be split any more
}

void PanelInventory::OnHighlightItem(uint16_t cell)
{
    if (std::exchange(_isOld, false)) _inventory->RefreshBagSlotWindow(); // the item has only just arrived
    const bool isHere = cell / UIInventory::PageSize == _inventory->GetInventoryPage();
    if (isHere || !_trActions->ActiveInTree())
        _inventory->ShowNew(cell); // the player may still be reading about the selected item
}

// ---- actions

void PanelInventory::RefreshButtons()
{
    const BagItemSnapshot chosen = GetChosen();
    const MetaData::ItemData* item = ItemManager::Get(chosen.Item.Vnum);
    if (!item || !chosen.Item.Count) return _trActions->SetActive(false);
    const bool isBound = item->IsAntiFlag(ANTI_DROP) || item->IsAntiFlag(ANTI_SELL) || item->IsAntiFlag(ANTI_GIVE),
               isUsable = IsUsable(*item);
    if (isBound && !isUsable && chosen.Item.Count <= 1 && !item->IsEquipment()) return _trActions->SetActive(false);
    _buttonUnstack->Host()->SetActive(chosen.Item.Count > 1);
    _buttonDrop->Host()->SetActive(!isBound);
    _buttonUse->Host()->SetActive(isUsable);
    _buttonUpgrade->Host()->SetActive(item->IsEquipment());
    _trActions->SetActive(true);
    PlaceActions();
}

// Puts the upper right corner of the actions at the left edge of the cell, a little above it, but keeps them all on the
// screen.
void PanelInventory::PlaceActions()
{
    const Ref<UISlot> slot =
        _inventory->GetGridSlot()->GetSlot(UIInventory::InventoryGlobalSlotPosToLocalSlotPos(_selectedItemGlobalIndex));
    if (!slot) return;
    Rectangle& bar = *Rectangle::Of(*_trActions);
    Layout::Now(bar);
    const Rectangle& room = *Rectangle::Of(*Host());
    const glm::vec2 cell = room.ScreenToLocal(slot->GetRectTransform().WorldPosition()), size = slot->GetRectSize();
    const glm::vec2 place =
        cell + glm::vec2(size.x - 70, 60 - 0.5f * size.y) - glm::vec2(room.Local().max.x, room.Local().min.y);
    bar.SetPosition({place.x, std::max(place.y, bar.Size().y + 12)});
}
}
