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
    constexpr EnumItemType usableTypes[] = {
        ITEM_TYPE_USE,     ITEM_TYPE_SPECIAL, ITEM_TYPE_TOOL,      ITEM_TYPE_LOTTERY,   ITEM_TYPE_FISH,
        ITEM_TYPE_ROD,     ITEM_TYPE_UNIQUE,  ITEM_TYPE_SKILLBOOK, ITEM_TYPE_POLYMORPH, ITEM_TYPE_SKILLFORGET,
        ITEM_TYPE_GIFTBOX, ITEM_TYPE_PICK,    ITEM_TYPE_BLEND,     ITEM_TYPE_COSTUME,   ITEM_TYPE_RING,
        ITEM_TYPE_BELT,    ITEM_TYPE_PET,     ITEM_TYPE_MEDIUM};
    return item.IsEquipment() ? item.CanEquip() : std::ranges::find(usableTypes, item.Type) != std::end(usableTypes);
}
}

void PanelInventory::Created()
{
    _panelEquipment->SetOwner(_inventory, _tooltip);
    _panelCostume->SetOwner(_inventory, _tooltip);
    _inventory->SelectItemSlotEvent.Add(*this, [this](int32_t, int32_t cell) { OnSelectInventoryItem(cell); });
    _inventory->SelectInventoryPageEvent.Add(*this, [this](int32_t) { ResetSelectedItem(); });
    _inventory->OverInItemEvent.Add(*this, [this](int32_t cell) { OnOverInItem(cell); });
    _inventory->OverOutItemEvent.Add(*this, [this] { OnOverOutItem(); });

    ItemEvents& events = ItemEvents::Instance();
    events.EventRefreshInventory.Add(*this, [this] { _needsRefresh = true; });
    events.EventHighlightItem.Add(*this, [this](EnumWindow, uint16_t cell) { OnHighlightItem(cell); });
    events.EventUpdateItem.Add(*this, [this](ItemPos pos) { OnUpdateItem(pos); });
    PopupEvents::Instance().EventTouchUp.Add(*this, [this] {
        if (IsActive()) OnTouchUp();
    });

    SetClickActions(*_buttonUse, *this, {[this] { OnUse(); }});
    SetClickActions(*_buttonUpgrade, *this, {[this] { OnUpgrade(); }});
    SetClickActions(*_buttonUnstack, *this, {[this] { OnUnstack(); }});
    SetClickActions(*_buttonDrop, *this, {[this] { OnDrop(); }});
    SetClickActions(*_buttonEquipment, *this, {[this] { TogglePage(_panelEquipment, _panelCostume); }});
    SetClickActions(*_buttonCostume, *this, {[this] { TogglePage(_panelCostume, _panelEquipment); }});
    SetClickActions(*_buttonEquipmentClose, *this, {[this] { TogglePage(_panelEquipment, _panelCostume); }});
    SetClickActions(*_buttonCostumeClose, *this, {[this] { TogglePage(_panelCostume, _panelEquipment); }});
    SetClickActions(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
}

void PanelInventory::Activated()
{
    _needsRefresh = true;
    ResetSelectedItem();
    _tooltip->HidePanel();
}

void PanelInventory::LateUpdate(float)
{
    if (!std::exchange(_needsRefresh, false)) return;
    _inventory->RefreshBagSlotWindow();
    if (_selectedCell < 0) return;
    if (!GamePlayer::Instance().GetItemIndex(_selectedCell))
        ResetSelectedItem(); // the item is gone
    else
        OnUpdateItem(ItemPos(_selectedCell)); // another item may be there, such as a refined one
}

void PanelInventory::TogglePage(const Ref<WornItemsPage>& page, const Ref<WornItemsPage>& otherPage)
{
    ResetSelectedItem();
    _tooltip->HidePanel();
    otherPage->Host()->SetActive(false);
    page->Host()->SetActive(!page->Host()->Active());
    // The tooltip is beside the open page. Without one, it leaves room for the actions beside the bag.
    const char* besidePage = "top right 816 22 360x556";
    const char* besideActions = "top right 584 22 360x556";
    Rectangle::Of(*_tooltip->GetPanel())->Read(page->Host()->Active() ? besidePage : besideActions);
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
    if (_selectedCell >= 0)
    {
        _inventory->DeselectEffectSlot(_selectedCell, true);
        _tooltip->HidePanel();
    }
    _selectedCell = -1;
    _trActions->SetActive(false);
}

void PanelInventory::OnSelectInventoryItem(int32_t cell)
{
    ResetSelectedItem();
    _selectedCell = cell;
    if (cell < 0) return;
    ShowItem(cell);
    _tooltip->ScrollToTop();
}

void PanelInventory::OnOverInItem(int32_t cell)
{
    _selectedCell = cell;
    ShowItem(cell);
    RefreshButtons();
}

void PanelInventory::OnOverOutItem()
{
    if (_selectedCell >= 0) _inventory->DeselectEffectSlot(_selectedCell, true);
    _tooltip->HidePanel();
    _trActions->SetActive(false);
}

void PanelInventory::OnUpdateItem(ItemPos pos)
{
    if (pos.Cell != _selectedCell || !_tooltip->GetPanel()->Active()) return;
    if (!GamePlayer::Instance().GetItemIndex(_selectedCell)) return ResetSelectedItem(); // the item is gone
    _tooltip->SetInventoryItem(_selectedCell, INVENTORY);
    if (_trActions->Active()) RefreshButtons(); // a single potion can't be split any more
}

void PanelInventory::OnHighlightItem(uint16_t cell)
{
    if (std::exchange(_needsRefresh, false)) _inventory->RefreshBagSlotWindow(); // the item has only just arrived
    const bool isOnShownPage = cell / UIInventory::PageSize == _inventory->GetInventoryPage();
    const bool isItemSelected = _trActions->ActiveInTree(); // the player may still be reading about it
    if (isOnShownPage || !isItemSelected) _inventory->HighlightNewItem(cell);
}

// ---- actions

void PanelInventory::RefreshButtons()
{
    const BagItemSnapshot selected = GetSelectedItem();
    const MetaData::ItemData* kind = ItemManager::Get(selected.Item.Vnum);
    const bool canUse = kind && IsUsable(*kind);
    const bool canUpgrade = kind && kind->IsEquipment();
    const bool canSplit = selected.Item.Count > 1;
    // Stricter than the server, which only refuses items with ANTI_DROP.
    const bool canDrop =
        kind && !kind->IsAntiFlag(ANTI_DROP) && !kind->IsAntiFlag(ANTI_SELL) && !kind->IsAntiFlag(ANTI_GIVE);
    if (!kind || !selected.Item.Count || !(canUse || canUpgrade || canSplit || canDrop))
        return _trActions->SetActive(false);
    _buttonUse->Host()->SetActive(canUse);
    _buttonUpgrade->Host()->SetActive(canUpgrade);
    _buttonUnstack->Host()->SetActive(canSplit);
    _buttonDrop->Host()->SetActive(canDrop);
    _trActions->SetActive(true);
    PlaceActions();
}

// Puts the actions to the left of the selected cell, but keeps all of them on the screen.
void PanelInventory::PlaceActions()
{
    constexpr float Gap = 6, HeightAboveMiddle = 60, ScreenMargin = 12; // canvas units
    const Ref<UISlot> slot =
        _inventory->GetGridSlot()->GetSlot(UIInventory::InventoryGlobalSlotPosToLocalSlotPos(_selectedCell));
    if (!slot) return;
    Rectangle& actions = *Rectangle::Of(*_trActions);
    Layout::UpdateNow(actions);
    const Rectangle& panel = *Rectangle::Of(*Host());
    const glm::vec2 slotTopLeft = panel.ScreenToLocal(slot->GetRectTransform().WorldPosition());
    const float slotMiddle = slotTopLeft.y - slot->GetRectSize().y / 2;
    const glm::vec2 topRight(slotTopLeft.x - Gap, slotMiddle + HeightAboveMiddle);
    // The actions are anchored at the lower right corner of the panel.
    const glm::vec2 position = topRight - glm::vec2(panel.Local().max.x, panel.Local().min.y);
    actions.SetPosition({position.x, std::max(position.y, actions.Size().y + ScreenMargin)});
}
}
