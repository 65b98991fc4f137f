#include "screens/items/PopupEquipment.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
using MetaData::ItemData;

template<EnumArmorSubTypes Kind> bool IsArmour(const ItemData& item)
{
    return item.Type == ITEM_TYPE_ARMOR && item.GetArmorType() == Kind;
}
template<EnumCostumeSubTypes Kind> bool IsCostume(const ItemData& item)
{
    return item.Type == ITEM_TYPE_COSTUME && item.GetCostumeType() == Kind;
}
template<EnumItemType Kind> bool Is(const ItemData& item) { return item.Type == Kind; }
bool IsQuiver(const ItemData& item) { return item.Type == ITEM_TYPE_WEAPON && item.SubType == WEAPON_QUIVER; }
bool IsWeapon(const ItemData& item)
{
    return item.Type == ITEM_TYPE_WEAPON && item.SubType != WEAPON_QUIVER && item.SubType != WEAPON_NUM_TYPES &&
           item.SubType != WEAPON_NONE;
}

constexpr EquipmentPicker::Place Equipment[] = {{216, "PRIVATESHOPSEARCH_ARMOR", &IsArmour<ARMOR_BODY>},
                                                {217, "PRIVATESHOPSEARCH_HEAD", &IsArmour<ARMOR_HEAD>},
                                                {218, "PRIVATESHOPSEARCH_FOOTS", &IsArmour<ARMOR_FOOTS>},
                                                {219, "PRIVATESHOPSEARCH_WRIST", &IsArmour<ARMOR_WRIST>},
                                                {220, "PRIVATESHOPSEARCH_WEAPON", &IsWeapon},
                                                {221, "PRIVATESHOPSEARCH_NECK", &IsArmour<ARMOR_NECK>},
                                                {222, "PRIVATESHOPSEARCH_EAR", &IsArmour<ARMOR_EAR>},
                                                {223, "PRIVATESHOPSEARCH_UNIQUE", &Is<ITEM_TYPE_UNIQUE>},
                                                {224, "PRIVATESHOPSEARCH_UNIQUE", &Is<ITEM_TYPE_UNIQUE>},
                                                {225, "PRIVATESHOPSEARCH_ARROW", &IsQuiver},
                                                {226, "PRIVATESHOPSEARCH_SHIELD", &IsArmour<ARMOR_SHIELD>},
                                                {237, "PRIVATESHOPSEARCH_USESPECIAL", &Is<ITEM_TYPE_RING>},
                                                {238, "PRIVATESHOPSEARCH_USESPECIAL", &Is<ITEM_TYPE_RING>},
                                                {239, "PRIVATESHOPSEARCH_BELT", &Is<ITEM_TYPE_BELT>}};
constexpr EquipmentPicker::Place Costumes[] = {{235, "PRIVATESHOPSEARCH_COSTUMEBODY", &IsCostume<COSTUME_BODY>},
                                               {236, "PRIVATESHOPSEARCH_COSTUMEHAIR", &IsCostume<COSTUME_HAIR>},
                                               {237, "PRIVATESHOPSEARCH_COSTUME_MOUNT", &IsCostume<COSTUME_MOUNT>},
                                               {238, "PRIVATESHOPSEARCH_COSTUME_ACCE", &IsCostume<COSTUME_ACCE>},
                                               {240, "PRIVATESHOPSEARCH_COSTUME", &IsCostume<COSTUME_WEAPON>}};
}

const EquipmentPicker::Place& PlaceOf(EnumInventoryEquipmentSlot cell)
{
    return *std::ranges::find(Equipment, int32_t(cell), &EquipmentPicker::Place::cell);
}
const EquipmentPicker::Place& PlaceOf(EnumInventoryCostumeSlot cell)
{
    return *std::ranges::find(Costumes, int32_t(cell), &EquipmentPicker::Place::cell);
}

void EquipmentPicker::AddCell(const Place& place, Ref<UISlot> slot)
{
    slot->SetSlotNumber(int32_t(_places.size()));
    _places.push_back(place);
    _slotList->AddSlot(slot);
}

void EquipmentPicker::Created()
{
    _slotList->SetStyle(EnumSlotStyle::SLOT_STYLE_SELECT);
    _slotList->SetSelectItemSlotEvent(*this, [this](int32_t number) { OnSelectEquipment(number); });
    _slotList->SetSelectEmptySlotEvent(*this, [this](int32_t number) { OnSelectEquipment(number); });
    _inventory->SetSelectInventoryPageEvent(*this, [this](int32_t) {
        ResetSelectedItem();
        RefreshInventory();
    });
    _inventory->SelectItemSlotEvent.Add(
        *this, [this](int32_t local, int32_t listCell) { OnSelectInventoryItem(local, listCell); });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] { _isOld = true; });
    SetClicks(*_buttonEquip, *this, {[this] { OnEquip(); }});
    SetClicks(*_buttonUnequip, *this, {[this] { OnUnequip(); }});
    _buttonEquip->Interactable = _buttonUnequip->Interactable = false;
}

void EquipmentPicker::LateUpdate(float)
{
    if (!std::exchange(_isOld, false)) return;
    RefreshMyEquipments();
    if (!_selected) return;
    RefreshInventory();
    if (!_selectedItem) ShowWornItem();
}

void EquipmentPicker::RefreshMyEquipments()
{
    for (size_t number = 0; number < _places.size(); ++number)
    {
        const GameItemData* item = GamePlayer::Instance().GetItemData(ItemPos(_places[number].cell));
        const ItemData* kind = item ? ItemManager::Get(item->Vnum) : nullptr;
        const bool showsBonus = kind && kind->Type != ITEM_TYPE_COSTUME && item->Attr[0].Type != APPLY_NONE;
        GameMain::ShowWornItem(*_slotList, int32_t(number), kind ? uint32_t(kind->Id) : 0, 0, showsBonus);
        if (_selected == &_places[number])
            _slotList->SelectSlotEffect(int32_t(number)); // a new item is drawn without the frame
    }
}

void EquipmentPicker::RefreshInventory()
{
    _list.Fill([this](int32_t, const GameItemData&, const ItemData& kind) {
        return kind.CanEquip() && _selected && _selected->fits(kind);
    });
    _list.Show(*_inventory);
    for (uint8_t page = 0; page < UIInventory::PageCount; ++page)
        _inventory->SetInventoryPageInteractable(page,
                                                 page != _inventory->GetInventoryPage() && page <= _list.MaxPage());
    if (!_selectedItem) return;
    const CustomSlot* entry = _list.At(_selectedItemGlobalIndex); // another item may have moved there
    if (!entry || entry->Cell != _selectedItem->Cell || entry->GetItemData().Vnum != _selectedItem->GetItemData().Vnum)
        ResetSelectedItem();
}

void EquipmentPicker::ResetSelectedItem()
{
    _inventory->DeselectAllEffectSlot();
    if (std::exchange(_selectedItem, std::nullopt)) _tooltip->HidePanel();
    _selectedItemGlobalIndex = -1;
    _buttonEquip->Interactable = false;
}

void EquipmentPicker::OnSelectEquipment(int32_t number)
{
    for (const Ref<UISlot>& slot : _slotList->GetSlots())
        slot->DeselectEffect();
    _slotList->SelectSlotEffect(number);
    _selected = &_places.at(size_t(number));
    _textInventoryHeader->SetText(TR::LocalizeGame(_selected->header));
    _listArea->SetActive(true);
    _inventory->SetInventoryPage(0, false); // also draws the page
    ShowWornItem();
}

void EquipmentPicker::ShowWornItem()
{
    const bool isWorn = GamePlayer::Instance().GetItemIndex(_selected->cell);
    _buttonUnequip->Interactable = isWorn;
    if (!isWorn) return _tooltip->HidePanel();
    _tooltip->SetPanelActive(true);
    _tooltip->SetInventoryItem(_selected->cell, EQUIPMENT);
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
        const int32_t item = _selectedItem->Cell;
        if (_selected && (_selected->cell == Equipment_Unique1 || _selected->cell == Equipment_Unique2))
            // If it were used, the server would choose one of the two cells.
            GameRequests::Instance().SendItemMovePacket(item, _selected->cell, 0);
        else
            GameRequests::Instance().SendItemUsePacket(item);
    }
    ResetSelectedItem(); // a second tap before the answer would take it off again
    if (_selected) ShowWornItem();
}

void EquipmentPicker::OnUnequip()
{
    if (_selected && GamePlayer::Instance().GetItemIndex(_selected->cell))
        GameRequests::Instance().SendItemUsePacket(_selected->cell);
}
}
