#include "ui/slots/SlotFeedback.h"
#include "ui/Animator.h"

namespace GameMain
{
void SlotTransition::Show(bool isChanged, bool isInstant) const
{
    if (!Target || !Target->Host()->ActiveInTree()) return;
    const Ref<Animator> animator = Target->Host()->Get<Animator>();
    if (Transition == EnumTransition::ColorTint)
        SlotFeedback::StartColorTween(Target, isChanged ? Changed : Normal, isInstant ? 0 : Duration);
    else if (Transition == EnumTransition::Animation && animator)
        animator->SetTrigger(isChanged ? ChangedTrigger : NormalTrigger);
}

bool SlotFeedback::IsHighlighted(const PointerEvent& event) const
{
    if (!_slot.IsActive()) return false;
    if (_isPointerDown == _isPointerInside) return false; // pressed, or no finger at all
    const bool beganHere = event.pressed == _slot.Host(), isHovering = _isPointerInside && !event.pressed;
    return beganHere || isHovering;
}

void SlotFeedback::EvaluateAndTransitionHoveredState(bool instant) const
{
    if (_isActive) _hover.Show(_isPointerInside && !_isPointerDown, instant);
}

void SlotFeedback::EvaluateAndTransitionPressedState(bool instant) const
{
    if (!_isActive) return;
    _press.Show(_isPointerDown, instant);
    EvaluateAndTransitionHoveredState(/*instant=*/false);
}

void SlotFeedback::ResetFeedback()
{
    _isPointerDown = _isPointerInside = false;
    EvaluateAndTransitionPressedState(/*instant=*/true);
    EvaluateAndTransitionHoveredState(/*instant=*/true);
}

void SlotFeedback::StartColorTween(const Ref<Graphic>& target, Colour colour, float seconds)
{
    if (target) target->FadeTo(colour, seconds);
}

void SlotFeedback::DoSpriteSwap(const Ref<Graphic>& target, const Asset<Picture>& picture)
{
    if (auto* image = dynamic_cast<Image*>(target.Get())) image->SetOverride(picture);
}
}
