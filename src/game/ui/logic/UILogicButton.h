// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which
// implementation to use" in docs/architecture.md.
#pragma once
#include "ui/Clicks.h"
#include "ui/logic/UILogicText.h"

namespace GameMain
{
class UILogicButton : public UILogicElement
{
public:
    void SetText(std::string_view text) { _text->SetText(text); }
    void OnClick() const // runs _onClick of derived classes; a press runs the action of SetOnClickEvent()
    {
        if (_onClick) _onClick();
    }
    // Replaces earlier actions.
    void SetOnClickEvent(const Component& owner, ClickAction action)
    {
        SetClickActions(*_button, owner, {std::move(action)});
    }

    void Widgets(auto&& bind)
    {
        bind(".", _button);
        bind("Text", _text);
    }

protected:
    ClickAction _onClick;

private:
    Ref<Button> _button;
    Ref<UILogicText> _text;
};

class UILogicSlotButton : public UILogicButton // for layouts; adds nothing, like the next one
{
};
class UILogicCoverButton final : public UILogicSlotButton
{
};

class UILogicAnimatedImage final : public UILogicElement
{
public:
    EnumUIType UIType() const override { return EnumUIType::AnimatedImage; }
};
}
