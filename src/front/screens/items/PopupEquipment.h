#pragma once
#include "screens/items/BagList.h"
#include "screens/items/UIEquipmentSlot.h"
#include "screens/items/UITooltip.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
// The worn items. A tap on a cell lists the items of the bag that can be worn there instead.
class EquipmentPicker : public PopupSub
{
public:
    struct Place // a cell for a worn item, and what fits there
    {
        int32_t cell;
        const char* header;
        bool (*fits)(const MetaData::ItemData&);
    };

    void Created() override;
    void LateUpdate(float) override;
    void Widgets(auto&& bind)
    {
        bind("Slots", _slotList);
        bind("List/Header", _textInventoryHeader);
        bind("List/Bag", _inventory);
        bind("List", _listArea);
        bind("ButtonEquip", _buttonEquip);
        bind("ButtonUnequip", _buttonUnequip);
        bind("TooltipPanel/TooltipScroller/Content/Tooltip", _tooltip);
    }

protected:
    void AddCell(const Place& place, Ref<UISlot> slot);

private:
    void RefreshMyEquipments();
    void RefreshInventory();
    void ShowWornItem();
    void ResetSelectedItem();
    void OnSelectEquipment(int32_t number);
    void OnSelectInventoryItem(int32_t local, int32_t listCell);
    void OnEquip();
    void OnUnequip();

    std::vector<Place> _places;
    const Place* _selected = nullptr;
    BagList _list;
    int32_t _selectedItemGlobalIndex = -1;   // list cell
    std::optional<CustomSlot> _selectedItem; // the item as it was when it was selected
    bool _isOld = true;

    Ref<UISlotList> _slotList;
    Ref<UIInventory> _inventory;
    Ref<UITooltip> _tooltip;
    Ref<Label> _textInventoryHeader;
    Ref<Object> _listArea;
    Ref<Button> _buttonEquip, _buttonUnequip;
};

const EquipmentPicker::Place& PlaceOf(EnumInventoryEquipmentSlot cell);
const EquipmentPicker::Place& PlaceOf(EnumInventoryCostumeSlot cell);

template<class Cell> class EquipmentPickerOf final : public EquipmentPicker
{
public:
    void Created() override
    {
        for (const auto& entry : _slots)
            AddCell(PlaceOf(entry.Type), entry.Slot);
        EquipmentPicker::Created();
    }
    static void Fields(auto& self, auto&& field) { field("Slot", self._slots); }

private:
    std::vector<UIEquipmentSlot<Cell>> _slots;
};
using PopupEquipment = EquipmentPickerOf<EnumInventoryEquipmentSlot>;
using PopupEquipmentCostume = EquipmentPickerOf<EnumInventoryCostumeSlot>;
}
