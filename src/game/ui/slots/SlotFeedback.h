#pragma once
#include "core/Namespaces.h"
#include "ui/Image.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
ENUMERATION(EnumTransition, uint8_t, None, ColorTint, Animation)

// How a graphic changes while a finger hovers over it or presses it.
struct SlotTransition
{
    EnumTransition Transition = EnumTransition::None;
    Ref<Graphic> Target{};
    Colour Normal{}, Changed{};                             // for ColorTint
    float Duration = 0.15f;                                 // seconds, in real time
    std::string NormalTrigger = "Normal", ChangedTrigger{}; // for Animation
    void Show(bool isChanged, bool isInstant) const;        // isChanged = hovered or pressed
};

// The visible reactions of a slot to a finger, while the slot is active.
class SlotFeedback
{
public:
    explicit SlotFeedback(const Component& slot) : _slot(slot) {}

    // True while a finger hovers over the slot, or while a press that began here has left it.
    bool IsHighlighted(const PointerEvent& event) const;
    bool IsPressed(const PointerEvent&) const { return _slot.IsActive() && _isPointerInside && _isPointerDown; }
    void EvaluateAndTransitionHoveredState(bool instant) const;
    void EvaluateAndTransitionPressedState(bool instant) const;
    static void StartColorTween(const Ref<Graphic>& target, Colour colour, float seconds);
    // Replaces the picture of an Image.
    static void DoSpriteSwap(const Ref<Graphic>& target, const Asset<Picture>& picture);

    static void Fields(auto& self, auto&& field)
    {
        field("Hover", self._hover.Transition);
        field("HoverTarget", self._hover.Target);
        field("HoverColour", self._hover.Changed);
        field("Press", self._press.Transition);
        field("PressTarget", self._press.Target);
        field("PressColour", self._press.Changed);
    }

protected:
    ~SlotFeedback() = default;
    void ResetFeedback(); // as if no finger were there
    // `_isActive` lets the reactions show. The slot's own Activate() sets it; it isn't Component::IsActive().
    bool _isActive = false, _isPointerDown = false, _isPointerInside = false;

private:
    const Component& _slot;
    SlotTransition _hover{.ChangedTrigger = "Highlighted"},
        _press{.Changed = {156, 156, 156}, .ChangedTrigger = "Pressed"};
};
}
