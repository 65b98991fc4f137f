#include "screens/items/PopupEquipment.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"
#include "screens/items/ItemSlots.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
using MetaData::ItemData;

template<EnumArmorSubTypes SubType> bool IsArmour(const ItemData& item)
{
    return item.Type == ITEM_TYPE_ARMOR && item.GetArmorType() == SubType;
}
template<EnumCostumeSubTypes SubType> bool IsCostume(const ItemData& item)
{
    return item.Type == ITEM_TYPE_COSTUME && item.GetCostumeType() == SubType;
}
template<EnumItemType Type> bool HasType(const ItemData& item) { return item.Type == Type; }
bool IsQuiver(const ItemData& item) { return item.Type == ITEM_TYPE_WEAPON && item.SubType == WEAPON_QUIVER; }
bool IsWeapon(const ItemData& item)
{
    return item.Type == ITEM_TYPE_WEAPON && item.SubType != WEAPON_QUIVER && item.SubType != WEAPON_NUM_TYPES &&
           item.SubType != WEAPON_NONE;
}

constexpr EquipmentPicker::EquipmentCell EquipmentCells[] = {
    {Equipment_Body, "PRIVATESHOPSEARCH_ARMOR", &IsArmour<ARMOR_BODY>},
    {Equipment_Head, "PRIVATESHOPSEARCH_HEAD", &IsArmour<ARMOR_HEAD>},
    {Equipment_Shoes, "PRIVATESHOPSEARCH_FOOTS", &IsArmour<ARMOR_FOOTS>},
    {Equipment_Wrist, "PRIVATESHOPSEARCH_WRIST", &IsArmour<ARMOR_WRIST>},
    {Equipment_Weapon, "PRIVATESHOPSEARCH_WEAPON", &IsWeapon},
    {Equipment_Neck, "PRIVATESHOPSEARCH_NECK", &IsArmour<ARMOR_NECK>},
    {Equipment_Ear, "PRIVATESHOPSEARCH_EAR", &IsArmour<ARMOR_EAR>},
    {Equipment_Unique1, "PRIVATESHOPSEARCH_UNIQUE", &HasType<ITEM_TYPE_UNIQUE>},
    {Equipment_Unique2, "PRIVATESHOPSEARCH_UNIQUE", &HasType<ITEM_TYPE_UNIQUE>},
    {Equipment_Arrow, "PRIVATESHOPSEARCH_ARROW", &IsQuiver}, // arrows themselves are in the list of weapons
    {Equipment_Shield, "PRIVATESHOPSEARCH_SHIELD", &IsArmour<ARMOR_SHIELD>},
    // Despite its name, this is the text key of "Ring".
    {Equipment_Ring1, "PRIVATESHOPSEARCH_USESPECIAL", &HasType<ITEM_TYPE_RING>},
    {Equipment_Ring2, "PRIVATESHOPSEARCH_USESPECIAL", &HasType<ITEM_TYPE_RING>},
    {Equipment_Belt, "PRIVATESHOPSEARCH_BELT", &HasType<ITEM_TYPE_BELT>},
};
constexpr EquipmentPicker::EquipmentCell CostumeCells[] = {
    {Costume_Slot_Body, "PRIVATESHOPSEARCH_COSTUMEBODY", &IsCostume<COSTUME_BODY>},
    {Costume_Slot_Hair, "PRIVATESHOPSEARCH_COSTUMEHAIR", &IsCostume<COSTUME_HAIR>},
    {Costume_Slot_Mount, "PRIVATESHOPSEARCH_COSTUME_MOUNT", &IsCostume<COSTUME_MOUNT>},
    {Costume_Slot_Acce, "PRIVATESHOPSEARCH_COSTUME_ACCE", &IsCostume<COSTUME_ACCE>},
    {Costume_Slot_Weapon, "PRIVATESHOPSEARCH_COSTUME", &IsCostume<COSTUME_WEAPON>}, // has no text of its own
};
}

const EquipmentPicker::EquipmentCell& FindEquipmentCell(EnumInventoryEquipmentSlot cell)
{
    return *std::ranges::find(EquipmentCells, int32_t(cell), &EquipmentPicker::EquipmentCell::Cell);
}
const EquipmentPicker::EquipmentCell& FindEquipmentCell(EnumInventoryCostumeSlot cell)
{
    return *std::ranges::find(CostumeCells, int32_t(cell), &EquipmentPicker::EquipmentCell::Cell);
}

void EquipmentPicker::AddSlot(const EquipmentCell& cell, Ref<UISlot> slot)
{
    slot->SetSlotNumber(int32_t(_cells.size()));
    _cells.push_back(cell);
    _slotList->AddSlot(slot);
}

void EquipmentPicker::Created()
{
    _slotList->SetStyle(EnumSlotStyle::SLOT_STYLE_SELECT);
    _slotList->SetSelectItemSlotEvent(*this, [this](int32_t slot) { OnSelectEquipment(slot); });
    _slotList->SetSelectEmptySlotEvent(*this, [this](int32_t slot) { OnSelectEquipment(slot); });
    _inventory->SetSelectInventoryPageEvent(*this, [this](int32_t) {
        ResetSelectedItem();
        RefreshInventory();
    });
    _inventory->SelectItemSlotEvent.Add(
        *this, [this](int32_t local, int32_t listCell) { OnSelectInventoryItem(local, listCell); });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] { _needsRefresh = true; });
    SetClickActions(*_buttonEquip, *this, {[this] { OnEquip(); }});
    SetClickActions(*_buttonUnequip, *this, {[this] { OnUnequip(); }});
    _buttonEquip->Interactable = false;
    _buttonUnequip->Interactable = false;
}

void EquipmentPicker::LateUpdate(float)
{
    if (!std::exchange(_needsRefresh, false)) return;
    RefreshMyEquipments();
    if (!_selectedCell) return;
    RefreshInventory();
    if (!_selectedItem) ShowTooltipOfWornItem();
}

void EquipmentPicker::RefreshMyEquipments()
{
    for (size_t slot = 0; slot < _cells.size(); ++slot)
    {
        const GameItemData* item = GamePlayer::Instance().GetItemData(ItemPos(_cells[slot].Cell));
        const ItemData* kind = item ? ItemManager::Get(item->Vnum) : nullptr;
        // Costumes are chosen by their looks, so their bonuses aren't marked.
        const bool showsBonus = kind && kind->Type != ITEM_TYPE_COSTUME && item->Attr[0].Type != APPLY_NONE;
        ShowWornItem(*_slotList, int32_t(slot), kind ? uint32_t(kind->Id) : 0, /*count=*/0, showsBonus);
        if (_selectedCell == &_cells[slot])
            _slotList->SelectSlotEffect(int32_t(slot)); // drawing a new item has removed the frame
    }
}

void EquipmentPicker::RefreshInventory()
{
    _list.Fill([this](int32_t, const GameItemData&, const ItemData& kind) {
        return kind.CanEquip() && _selectedCell && _selectedCell->Accepts(kind);
    });
    _list.Show(*_inventory);
    for (uint8_t page = 0; page < UIInventory::PageCount; ++page)
    {
        const bool isCurrent = page == _inventory->GetInventoryPage();
        _inventory->SetInventoryPageInteractable(page, !isCurrent && page <= _list.MaxPage());
    }

    if (!_selectedItem) return;
    const CustomSlot* entry = _list.At(_selectedItemGlobalIndex);
    const bool isStillThere =
        entry && entry->Cell == _selectedItem->Cell && entry->GetItemData().Vnum == _selectedItem->GetItemData().Vnum;
    if (!isStillThere) ResetSelectedItem();
}

void EquipmentPicker::ResetSelectedItem()
{
    _inventory->DeselectAllEffectSlot();
    if (std::exchange(_selectedItem, std::nullopt)) _tooltip->HidePanel();
    _selectedItemGlobalIndex = -1;
    _buttonEquip->Interactable = false;
}

void EquipmentPicker::OnSelectEquipment(int32_t slot)
{
    for (const Ref<UISlot>& other : _slotList->GetSlots())
        other->DeselectEffect();
    _slotList->SelectSlotEffect(slot);
    _selectedCell = &_cells.at(size_t(slot));
    _textInventoryHeader->SetText(TR::LocalizeGame(_selectedCell->TitleKey));
    _listArea->SetActive(true);
    _inventory->SetInventoryPage(0, false); // also fills and draws the list, through the event for a new page
    ShowTooltipOfWornItem();
}

void EquipmentPicker::ShowTooltipOfWornItem()
{
    const bool isWorn = GamePlayer::Instance().GetItemIndex(_selectedCell->Cell);
    _buttonUnequip->Interactable = isWorn;
    if (!isWorn) return _tooltip->HidePanel();
    _tooltip->SetPanelActive(true);
    _tooltip->SetInventoryItem(_selectedCell->Cell, EQUIPMENT);
}

void EquipmentPicker::OnSelectInventoryItem(int32_t local, int32_t listCell)
{
    ResetSelectedItem();
    const CustomSlot* entry = _list.At(listCell);
    if (!entry) return;
    _selectedItemGlobalIndex = listCell;
    _selectedItem = *entry;
    _inventory->SelectEffectSlot(local, false);
    _tooltip->SetPanelActive(true);
    _tooltip->SetCustomInventoryItem(entry->GetItemData().Vnum, entry->GetItemData());
    _tooltip->ScrollToTop();
    _buttonEquip->Interactable = true;
    _buttonUnequip->Interactable = false;
}

void EquipmentPicker::OnEquip()
{
    if (_selectedItem && GamePlayer::Instance().GetItemIndex(_selectedItem->Cell))
    {
        const int32_t bagCell = _selectedItem->Cell;
        // Rings only use the first of their cells: the second one is also that of sashes.
        const bool hasTwoCells =
            _selectedCell && (_selectedCell->Cell == Equipment_Unique1 || _selectedCell->Cell == Equipment_Unique2);
        if (hasTwoCells) // a request to use the item would let the server choose the cell
            GameRequests::Instance().SendItemMovePacket(bagCell, _selectedCell->Cell, /*count=*/0); // 0 = all
        else
            GameRequests::Instance().SendItemUsePacket(bagCell);
    }
    ResetSelectedItem(); // a second tap before the reply would take the item off again
    if (_selectedCell) ShowTooltipOfWornItem();
}

void EquipmentPicker::OnUnequip()
{
    if (_selectedCell && GamePlayer::Instance().GetItemIndex(_selectedCell->Cell))
        GameRequests::Instance().SendItemUsePacket(_selectedCell->Cell); // using a worn item takes it off
}
}
