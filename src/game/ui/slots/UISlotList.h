#pragma once
#include "core/Enumerations.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
ENUMERATION(EnumSlotStyle, uint8_t, SLOT_STYLE_NONE,
            SLOT_STYLE_PICK_UP, // a tap shows the tooltip, a hold picks up, a double tap uses
            SLOT_STYLE_SELECT)  // a tap selects

// A list of slots that the player taps, and from and to which they drag items. Events carry the slot's number, which is
// its index in the list. MouseController holds the dragged object: the owner of the list attaches it in its handler of
// SelectItemSlotEvent. A drop raises the select event of the slot under the finger.
//
//     _list->SetSelectItemSlotEvent(*this, [this](int32_t slot) { ... }); // replaces all handlers; `.Add` adds one
class UISlotList : public UpdateableBehaviour, public HoverHandler, public MoveHandler, public PressHandler
{
public:
    using SlotEvent = Delegate<int32_t>;
    SlotEvent SelectEmptySlotEvent, SelectItemSlotEvent, OverInItemEvent;
    SlotEvent UnselectItemSlotEvent;  // the finger of a second tap was released; UseSlotEvent may follow
    SlotEvent UnselectEmptySlotEvent; // never raised
    SlotEvent UseSlotEvent;           // a double tap; -1 = beside all slots
    Delegate<> OverOutItemEvent;

#define SLOT_EVENT_SETTER(Event)                                                                                       \
    template<Owner O, class F> void Set##Event(const O& owner, F handler)                                              \
    {                                                                                                                  \
        (Event).RemoveAll();                                                                                           \
        (Event).Add(owner, std::move(handler));                                                                        \
    }
    SLOT_EVENT_SETTER(SelectEmptySlotEvent)
    SLOT_EVENT_SETTER(SelectItemSlotEvent)
    SLOT_EVENT_SETTER(UnselectItemSlotEvent)
    SLOT_EVENT_SETTER(UnselectEmptySlotEvent)
    SLOT_EVENT_SETTER(OverInItemEvent)
    SLOT_EVENT_SETTER(OverOutItemEvent)
    SLOT_EVENT_SETTER(UseSlotEvent)

    // ---- slots. Numbers that don't exist are ignored.
    virtual const std::vector<Ref<UISlot>>& GetSlots() { return _slots; }
    void AddSlot(Ref<UISlot> slot) { _slots.push_back(slot); }
    Ref<UISlot> GetSlot(int32_t index);   // null beyond the end
    Ref<UISlot> Item(int32_t slotNumber); // the slot with this GetSlotNumber(); null = none
    void SetItem(int32_t slotNumber, int32_t itemIndex, int32_t itemCount, bool hasAttribute);
    void Clear(int32_t slotNumber);
    void SetNumberLine(int32_t slotNumber, std::string_view text)
    {
        CallOnSlot(slotNumber, &UISlot::SetNumberLine, text);
    }
    void SetSkill(int32_t slotNumber, int32_t skillIndex, int32_t grade, int32_t level)
    {
        CallOnSlot(slotNumber, &UISlot::SetSkill, skillIndex, grade, level);
    }
    void ActivateEffect(int32_t slotNumber) { CallOnSlot(slotNumber, &UISlot::ActivateEffect); }
    void DeactivateEffect(int32_t slotNumber) { CallOnSlot(slotNumber, &UISlot::DeactivateEffect); }
    void ActivateSlot(int32_t slotNumber) { CallOnSlot(slotNumber, &UISlot::ActivateSlot); }
    void DeactivateSlot(int32_t slotNumber) { CallOnSlot(slotNumber, &UISlot::DeactivateSlot); }
    void SelectSlotEffect(int32_t slotNumber) { CallOnSlot(slotNumber, &UISlot::SelectEffect); }
    void DeselectSlotEffect(int32_t slotNumber) { CallOnSlot(slotNumber, &UISlot::DeselectEffect); }
    void SelectSellSlotEffect(int32_t slotNumber) { CallOnSlot(slotNumber, &UISlot::SelectSellEffect); }
    void DeselectSellSlotEffect(int32_t slotNumber) { CallOnSlot(slotNumber, &UISlot::DeselectSellEffect); }
    virtual void RefreshSlot() {}

    EnumSlotType GetType() const { return _type; }
    EnumSlotStyle GetStyle() const { return _style; }
    void SetStyle(EnumSlotStyle style) { _style = style; }
    void SetType(EnumSlotType type) { _type = type; }
    // Use mode: the dragged item can be used on other items. Usable item: the item under the finger accepts it. The
    // list's owner sets both.
    void SetUseMode(bool flag) { _isUseMode = flag; }
    void SetUsableItem(bool flag) { _isUsableItem = flag; }
    bool IsUseMode() const { return _isUseMode; }
    bool IsUsableItem() const { return _isUsableItem; }

    // ---- screen positions, in pixels
    Ref<UISlot> GetPickedSlot();                            // at the last finger position
    virtual Ref<UISlot> GetPickedSlot2(glm::vec2 position); // where something dropped there would go
    // Selects the slot there and returns its number. Without a slot, it detaches the dragged object and returns -1.
    int32_t UpdateSelectedPosition(glm::vec2 position);

    // ---- mouse events, for drivers of windows
    bool OnMouseLeftButtonDown();
    bool OnMouseLeftButtonUp() { return false; }
    void OnMouseOverIn();
    void OnMouseOverOut();
    void OnMouseOver2();

    void Created() override;
    void PointerEnter(const PointerEvent& event) override;
    void PointerMove(const PointerEvent& event) override;
    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent& event) override;
    void OnUpdate(float time) override;
    void OnDisabled() override;
    void FieldsSet() override; // numbers its slots
    static void Fields(auto& self, auto&& field)
    {
        field("Slots", self._slots);
        field("Type", self._type);
        field("Style", self._style);
    }

protected:
    template<class... A, class... B>
    void CallOnSlot(int32_t slotNumber, void (UISlot::*function)(A...), const B&... arguments)
    {
        if (const Ref<UISlot> slot = GetSlot(slotNumber)) ((*slot).*function)(arguments...);
    }
    virtual void OnUpdatePickingSlot() {}
    bool HasFingerMovedAway() const; // from where it came down

    std::vector<Ref<UISlot>> _slots;

private:
    static constexpr float DoubleTapThreshold = 0.3f; // seconds between the two presses
    static constexpr float HoldTime = 0.25f;          // seconds until a press picks up the item
    void SelectSlot(UISlot& slot);
    int32_t SelectOrDetach(Ref<UISlot> slot); // as UpdateSelectedPosition(), for the slot under the finger or null
    void FinishOtherTaps(const Ref<UISlot>& pressed);
    Routine WaitForDoubleTap();
    void FinishTaps();
    void OnSingleTap();
    void ShowTooltipOfPress();
    void OnDoubleTap();
    void HandleRelease(glm::vec2 position, bool isLastFinger, bool wasDragging);
    void UpdateHold(float time);
    void OnHold(glm::vec2 position);

    // The list that a finger touched last; it receives objects dragged out of others.
    static inline Ref<UISlotList> _selected;
    EnumSlotType _type = SLOT_TYPE_NONE;
    EnumSlotStyle _style = EnumSlotStyle::SLOT_STYLE_PICK_UP;
    bool _isUseMode = false, _isUsableItem = false;
    int32_t _tooltipSlotIndex = -1; // number of the slot whose tooltip is shown; -1 = none

    int _finger = -1; // ID of the last finger that has pressed the list
    glm::vec2 _pressPosition{0};
    glm::vec2 _holdPosition{0};   // of the last finger that has moved or pressed here
    Ref<UISlot> _pressedSlot;     // null = the press was beside all slots
    int32_t _tapCount = 0;        // presses that aren't decided yet: one tap, or a double tap
    RoutineHandle _enumeratorTap; // runs WaitForDoubleTap()
    bool _holdStart = false;      // the finger is down and may still pick up the item
    float _holdStartTime = 0;     // seconds since the press
};
}
