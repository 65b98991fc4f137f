#pragma once
#include "core/Enumerations.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
ENUMERATION(EnumSlotStyle, uint8_t, SLOT_STYLE_NONE,
            SLOT_STYLE_PICK_UP, // a tap shows, a hold picks up, a double tap uses
            SLOT_STYLE_SELECT)  // a tap selects

// Slots that fingers tap, hold and drop on. Events carry the number of the slot, its place in the list; what is dragged hangs on
// the MouseController, and its drop is the select event of the slot under the finger.
//
//     _list->SetSelectItemSlotEvent(*this, [this](int32_t slot) { ... }); // instead of all handlers; `.Add` joins them
class UISlotList : public UpdateableBehaviour, public HoverHandler, public MoveHandler, public PressHandler
{
public:
    using SlotEvent = Delegate<int32_t>;
    SlotEvent SelectEmptySlotEvent, SelectItemSlotEvent, UnselectItemSlotEvent, UnselectEmptySlotEvent, OverInItemEvent;
    SlotEvent UseSlotEvent; // -1: beside all slots
    Delegate<> OverOutItemEvent;

#define SLOT_EVENT_SETTER(Event)                                                                                                                               \
    template<Owner O, class F> void Set##Event(const O& owner, F handler)                                                                                      \
    {                                                                                                                                                          \
        (Event).RemoveAll();                                                                                                                                   \
        (Event).Add(owner, std::move(handler));                                                                                                                \
    }
    SLOT_EVENT_SETTER(SelectEmptySlotEvent)
    SLOT_EVENT_SETTER(SelectItemSlotEvent)
    SLOT_EVENT_SETTER(UnselectItemSlotEvent)
    SLOT_EVENT_SETTER(UnselectEmptySlotEvent)
    SLOT_EVENT_SETTER(OverInItemEvent)
    SLOT_EVENT_SETTER(OverOutItemEvent)
    SLOT_EVENT_SETTER(UseSlotEvent)

    // ---- its slots. Numbers that it lacks change nothing.
    virtual const std::vector<Ref<UISlot>>& GetSlots() { return _slots; }
    void AddSlot(Ref<UISlot> slot) { _slots.push_back(slot); }
    Ref<UISlot> GetSlot(int32_t place);   // none beyond the end
    Ref<UISlot> Item(int32_t slotNumber); // by the slot's own number
    void SetItem(int32_t slotNumber, int32_t itemIndex, int32_t itemCount, bool hasAttribute);
    void Clear(int32_t slotNumber);
    void SetNumberLine(int32_t slotNumber, std::string_view text) { With(slotNumber, &UISlot::SetNumberLine, text); }
    void SetSkill(int32_t slotNumber, int32_t skillIndex, int32_t grade, int32_t level) { With(slotNumber, &UISlot::SetSkill, skillIndex, grade, level); }
    void ActivateEffect(int32_t slotNumber) { With(slotNumber, &UISlot::ActivateEffect); }
    void DeactivateEffect(int32_t slotNumber) { With(slotNumber, &UISlot::DeactivateEffect); }
    void ActivateSlot(int32_t slotNumber) { With(slotNumber, &UISlot::ActivateSlot); }
    void DeactivateSlot(int32_t slotNumber) { With(slotNumber, &UISlot::DeactivateSlot); }
    void SelectSlotEffect(int32_t slotNumber) { With(slotNumber, &UISlot::SelectEffect); }
    void DeselectSlotEffect(int32_t slotNumber) { With(slotNumber, &UISlot::DeselectEffect); }
    void SelectSellSlotEffect(int32_t slotNumber) { With(slotNumber, &UISlot::SelectSellEffect); }
    void DeselectSellSlotEffect(int32_t slotNumber) { With(slotNumber, &UISlot::DeselectSellEffect); }
    virtual void RefreshSlot() {}

    EnumSlotType GetType() const { return _type; }
    EnumSlotStyle GetStyle() const { return _style; }
    void SetStyle(EnumSlotStyle style) { _style = style; }
    void SetType(EnumSlotType type) { _type = type; }
    // What is dragged can be used on other items; the one under the finger accepts it. Their owner says so.
    void SetUseMode(bool flag) { _isUseMode = flag; }
    void SetUsableItem(bool flag) { _isUsableItem = flag; }
    bool IsUseMode() const { return _isUseMode; }
    bool IsUsableItem() const { return _isUsableItem; }

    // ---- places on the screen, pixels
    Ref<UISlot> GetPickedSlot();                            // under the finger that was here last
    virtual Ref<UISlot> GetPickedSlot2(glm::vec2 position); // where something dropped there would go
    int32_t UpdateSelectedPosition(glm::vec2 position);     // selects what is there; -1 for nothing, and then what is attached is let go

    // ---- what a mouse would do, for drivers of windows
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
    template<class... A, class... B> void With(int32_t slotNumber, void (UISlot::*act)(A...), const B&... arguments)
    {
        if (const Ref<UISlot> slot = GetSlot(slotNumber)) ((*slot).*act)(arguments...);
    }
    virtual void OnUpdatePickingSlot() {}
    bool IsPulled() const; // the finger is no longer where it came down

    std::vector<Ref<UISlot>> _slots;

private:
    static constexpr float DoubleTapThreshold = 0.3f, HoldTime = 0.25f; // seconds
    int32_t Select(Ref<UISlot> slot);
    Routine DecideTap();
    void EndTaps();
    void OnSingleTap();
    void OnLook();
    void OnDoubleTap();
    void OnHold(glm::vec2 position);
    void SelectSlot(UISlot& slot);

    static inline Ref<UISlotList> _selected; // where a finger was last; gets what is dragged out of others
    EnumSlotType _type = SLOT_TYPE_NONE;
    EnumSlotStyle _style = EnumSlotStyle::SLOT_STYLE_PICK_UP;
    bool _isUseMode = false, _isUsableItem = false, _holdStart = false;
    int32_t _tapCount = 0, _tooltipSlotIndex = -1;
    float _holdStartTime = 0;
    int _finger = -1; // the last that has pressed it
    glm::vec2 _holdPosition{0}, _pressPosition{0};
    Ref<UISlot> _pressedSlot;
    RoutineHandle _enumeratorTap;
};
}
