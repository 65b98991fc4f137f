#pragma once
#include "screens/items/BagList.h"
#include "screens/items/UIEquipmentSlot.h"
#include "screens/items/UITooltip.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
// The worn items. A tap on a slot lists the items of the bag that can be worn there instead.
class EquipmentPicker : public PopupSub
{
public:
    // A cell for a worn item, and the kinds of items that belong there.
    struct EquipmentCell
    {
        int32_t Cell;
        const char* TitleKey; // text above the list
        bool (*Accepts)(const MetaData::ItemData& kind);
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
    void AddSlot(const EquipmentCell& cell, Ref<UISlot> slot);

private:
    void RefreshMyEquipments();
    void RefreshInventory();
    void ShowTooltipOfWornItem();
    void ResetSelectedItem();
    void OnSelectEquipment(int32_t slot);
    void OnSelectInventoryItem(int32_t local, int32_t listCell);
    void OnEquip();
    void OnUnequip();

    std::vector<EquipmentCell> _cells;            // one for each slot
    const EquipmentCell* _selectedCell = nullptr; // null until a slot was selected
    BagList _list;                                // items that can be worn in the selected cell
    int32_t _selectedItemGlobalIndex = -1;        // list cell
    std::optional<CustomSlot> _selectedItem;      // the item of the list as it was when it was selected
    bool _needsRefresh = true;

    Ref<UISlotList> _slotList;
    Ref<UIInventory> _inventory;
    Ref<UITooltip> _tooltip;
    Ref<Label> _textInventoryHeader;
    Ref<Object> _listArea;
    Ref<Button> _buttonEquip, _buttonUnequip;
};

const EquipmentPicker::EquipmentCell& FindEquipmentCell(EnumInventoryEquipmentSlot cell);
const EquipmentPicker::EquipmentCell& FindEquipmentCell(EnumInventoryCostumeSlot cell);

// `Cell` is the enumeration of the cells.
template<class Cell> class EquipmentPickerOf final : public EquipmentPicker
{
public:
    void Created() override
    {
        for (const auto& entry : _slots)
            AddSlot(FindEquipmentCell(entry.Type), entry.Slot);
        EquipmentPicker::Created();
    }
    static void Fields(auto& self, auto&& field) { field("Slot", self._slots); }

private:
    std::vector<UIEquipmentSlot<Cell>> _slots;
};
using PopupEquipment = EquipmentPickerOf<EnumInventoryEquipmentSlot>;
using PopupEquipmentCostume = EquipmentPickerOf<EnumInventoryCostumeSlot>;
}
