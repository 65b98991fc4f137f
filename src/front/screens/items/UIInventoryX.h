// An inventory for mouse control. The game opens UIInventory instead: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "screens/items/UIEquipmentSlot.h"
#include "ui/logic/UILogicSlotList.h"
#include "ui/logic/UILogicText.h"

namespace GameMain
{
// The worn items, on a logic window. The numbers of its slots are the bag's cells.
class UIInventoryEquipment final : public UILogicWindow
{
public:
    struct InventoryEquipment
    {
        EnumInventoryEquipmentSlot SlotType{};
        Ref<UILogicSlot> Slot;
        static void Fields(auto& self, auto&& field)
        {
            field("Type", self.SlotType);
            field("Slot", self.Slot);
        }
    };

    void SetItem(int32_t slotNumber, int32_t itemId, int32_t itemCount);
    UILogicSlotList& GetSlotLogic() const { return *_slotEquipment; }
    void Refresh() {} // does nothing: the owner sets the items

    void Created() override;
    void Widgets(auto&& bind) { bind("Slots", _slotEquipment); }
    static void Fields(auto& self, auto&& field)
    {
        UILogic::Fields(self, field);
        field("Slot", self._slots);
    }

private:
    Ref<UILogicSlotList> _slotEquipment;
    std::vector<InventoryEquipment> _slots;
};

// The bag on logic windows, for a mouse: does what UIInventory does, but shows a single page. It listens to no events:
// its owner refreshes it and drives the window manager.
class UIInventoryX final : public UILogicWindow
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/InventoryX";

    void RefreshItemSlot();
    void RefreshBagSlotWindow();
    void RefreshEquipSlotWindow();
    void RefreshStatus(); // updates the money

    void UseItem(int32_t cell);
    // Does the same for a slot number of either window. The lists never call it, but code that drives the mouse may.
    void UseItemSlot(int32_t local);
    void DropSrcItemToDestItemInInventory(int32_t srcItemId, int32_t srcItemSlotPos, int32_t dstItemSlotPos);
    void SendMoveItemPacket(int32_t srcSlotPos, int32_t dstSlotPos, int32_t srcItemCount);
    int32_t InventoryLocalSlotPosToGlobalSlotPos(int32_t local) const;

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Slots", _slotItem);
        bind("Gold/Amount", _textMoney);
    }
    static void Fields(auto& self, auto&& field)
    {
        UILogic::Fields(self, field);
        field("Equipment", self._windowEquipment);
        field("Page", self._inventoryPageIndex);
    }

private:
    void AddHandlers(UILogicSlotList& list);
    void SelectItemSlot(int32_t local);
    void SelectEmptySlot(int32_t local);

    Ref<UILogicGridSlotList> _slotItem;
    Ref<UIInventoryEquipment> _windowEquipment;
    Ref<UILogicText> _textMoney;
    int32_t _inventoryPageIndex = 0;
};
}
