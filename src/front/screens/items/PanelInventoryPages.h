#pragma once
#include "core/ItemPos.h"
#include "screens/items/UIEquipmentSlot.h"
#include "ui/slots/UISlotList.h"

namespace GameMain
{
class UIInventory;
class UITooltip;

// A page of the bag's window with a slot for each worn item. Items can be taken off, and others dropped on their slots.
class WornItemsPage : public Component
{
public:
    // Sets the bag that sends the requests, and its tooltip.
    void SetOwner(Ref<UIInventory> inventory, Ref<UITooltip> tooltip);
    void RefreshMyEquipments();

    void Created() override;
    void Activated() override { RefreshMyEquipments(); }
    void Widgets(auto&& bind) { bind("Slots", _slotList); }

protected:
    void AddSlot(int32_t cell, Ref<UISlot> slot);

private:
    // Events of the slots, with bag cells.
    void OnSelectEmptySlot(int32_t cell);
    void OnSelectItemSlot(int32_t cell);
    void OnDoubleTapReleased(int32_t cell);
    void OnDoubleTapRecognized(int32_t cell);
    void OnOverInItem(int32_t cell);
    void OnOverOutItem();

    std::vector<int32_t> _cells; // bag cell of each slot
    Ref<UISlotList> _slotList;
    Ref<UIInventory> _uiInventory;
    Ref<UITooltip> _tooltip;
    bool _isDoubleTapHandled = false; // the release of a double tap has used the item already
};

// `Cell` is the enumeration of the page's cells.
template<class Cell> class WornItemsPageOf final : public WornItemsPage
{
public:
    void Created() override
    {
        for (const auto& entry : _slots)
            AddSlot(entry.Cell(), entry.Slot);
        WornItemsPage::Created();
    }
    static void Fields(auto& self, auto&& field) { field("Slot", self._slots); }

private:
    std::vector<UIEquipmentSlot<Cell>> _slots;
};
using PanelInventoryEquipment = WornItemsPageOf<EnumInventoryEquipmentSlot>;
using PanelInventoryCostume = WornItemsPageOf<EnumInventoryCostumeSlot>;
}
