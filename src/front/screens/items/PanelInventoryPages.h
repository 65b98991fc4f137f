#pragma once
#include "core/ItemPos.h"
#include "screens/items/UIEquipmentSlot.h"
#include "ui/slots/UISlotList.h"

namespace GameMain
{
class UIInventory;
class UITooltip;

// The worn items, with a cell for each piece. A piece can be taken off, and another one dragged onto its cell.
class WornItemsPage : public Component
{
public:
    // The bag that sends the requests, and its tooltip.
    void SetOwner(Ref<UIInventory> inventory, Ref<UITooltip> tooltip);
    void RefreshMyEquipments();

    void Created() override;
    void Activated() override { RefreshMyEquipments(); }
    void Widgets(auto&& bind) { bind("Slots", _slotList); }

protected:
    void AddCell(int32_t cell, Ref<UISlot> slot);

private:
    int32_t GetSlot(int32_t number) const; // the bag cell, -1 for none
    void OnSelectEmptySlot(int32_t cell);
    void OnSelectItemSlot(int32_t cell);
    void OnUseSlot(int32_t cell, bool isSecondEvent);
    void OnOverInItem(int32_t cell);
    void OnOverOutItem();

    std::vector<int32_t> _cells;
    Ref<UISlotList> _slotList;
    Ref<UIInventory> _uiInventory;
    Ref<UITooltip> _tooltip;
    bool _hasUsed = false; // the first of the two events of a double tap has used the item
};

template<class Cell> class WornItemsOf final : public WornItemsPage
{
public:
    void Created() override
    {
        for (const auto& entry : _slots)
            AddCell(entry.Cell(), entry.Slot);
        WornItemsPage::Created();
    }
    static void Fields(auto& self, auto&& field) { field("Slot", self._slots); }

private:
    std::vector<UIEquipmentSlot<Cell>> _slots;
};
using PanelInventoryEquipment = WornItemsOf<EnumInventoryEquipmentSlot>;
using PanelInventoryCostume = WornItemsOf<EnumInventoryCostumeSlot>;
}
