// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which
// implementation to use" in docs/architecture.md.
#pragma once
#include "core/Delegate.h"
#include "core/Enumerations.h"
#include "ui/Layout.h"
#include "ui/logic/UILogicSlot.h"

namespace GameMain
{
// A logic window of slots. Its events come from the window manager's mouse and carry the slot's number.
class UILogicSlotList : public UILogicWindow
{
public:
    using SlotEvent = std::function<void(int32_t)>;
    // Each event has one handler, which gets the slot's number.
    void SetSelectEmptySlotEvent(SlotEvent event) { _selectEmptySlot = std::move(event); }
    void SetSelectItemSlotEvent(SlotEvent event) { _selectItemSlot = std::move(event); }
    // These two are raised only by the functions below.
    void SetUnselectItemSlotEvent(SlotEvent event) { _unselectItemSlot = std::move(event); }
    void SetUnselectEmptySlotEvent(SlotEvent event) { _unselectEmptySlot = std::move(event); }
    void SetUseSlotEvent(SlotEvent event) { _useSlot = std::move(event); } // a click without a drag
    void SetOverInItemEvent(SlotEvent event) { _overInItem = std::move(event); }
    void SetOverOutItemEvent(std::function<void()> event) { _overOutItem = std::move(event); }

    void OnUnselectItemSlot(int32_t slotNumber) const { Raise(_unselectItemSlot, slotNumber); }
    void OnUnselectEmptySlot(int32_t slotNumber) const { Raise(_unselectEmptySlot, slotNumber); }
    // As in UISlotList, but for derived classes; none reads them yet.
    void SetUseMode(bool flag) { _isUseMode = flag; }
    void SetUsableItem(bool flag) { _isUsableItem = flag; }

    EnumUIType UIType() const override { return EnumUIType::Slot; }
    EnumUILayer Layer() const override { return EnumUILayer::TopMost; }

    const std::vector<Ref<UILogicSlot>>& GetSlots() const { return _slots; }
    void AddSlot(Ref<UILogicSlot> slot) { _slots.push_back(slot); }
    Ref<UILogicSlot> GetSlot(int32_t index) const;   // null beyond the end
    Ref<UILogicSlot> Item(int32_t slotNumber) const; // the first slot with this number; null = none
    // By index in the list. Indices that don't exist are ignored.
    void SetItem(int32_t index, int32_t itemIndex, int32_t itemCount);
    void SetSkill(int32_t index, int32_t skillIndex, int32_t skillGrade, int32_t skillLevel);
    void Clear(int32_t index);

    Ref<UILogicSlot> GetPickedSlot() const; // under the window manager's mouse
    bool OnMouseLeftButtonDown() override;
    bool OnMouseLeftButtonUp() override; // drops the dragged icon
    void OnMouseOverIn() override;
    void OnMouseOverOut() override;
    void OnMouseOver2() override;
    void Deactivated() override; // ends the hover
    static void Fields(auto& self, auto&& field)
    {
        UILogic::Fields(self, field);
        field("Slots", self._slots);
    }

protected:
    std::vector<Ref<UILogicSlot>> _slots;
    bool _isUseMode = false, _isUsableItem = false;

private:
    static void Raise(const SlotEvent& event, int32_t slotNumber)
    {
        if (event) event(slotNumber);
    }
    void TakeDrop(); // of the window manager's icon
    SlotEvent _selectEmptySlot, _selectItemSlot, _unselectEmptySlot, _unselectItemSlot, _useSlot, _overInItem;
    std::function<void()> _overOutItem;
    int32_t _tooltipSlotIndex = -1; // number of the slot whose tooltip is shown; -1 = none
};

// Creates its slots from a template among its children. Its object needs a GridLayout.
class UILogicGridSlotList final : public UILogicSlotList
{
public:
    EnumUIType UIType() const override { return EnumUIType::GridSlot; }
    void SetTemplate(Ref<Object> slot, glm::vec2 size)
    {
        _template = slot;
        _size = size;
    }
    void Init(); // creates all slots anew, named Slot_0 and so on; the caller sets their numbers
    void Created() override;
    static void Fields(auto& self, auto&& field)
    {
        UILogicSlotList::Fields(self, field);
        field("Size", self._size);
        field("Template", self._template);
    }

private:
    glm::vec2 _size{0}; // columns, rows
    Ref<Object> _template;
};
}
