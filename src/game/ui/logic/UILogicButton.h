// For boards of the playing view and for a mouse; bags and quick bars that players touch are in ui/slots: see "Which of two counts" in docs/architecture.md.
#pragma once
#include "ui/Clicks.h"
#include "ui/logic/UILogicText.h"

namespace GameMain
{
class UILogicButton final : public UILogicElement
{
public:
    void SetText(std::string_view text) { _text->SetText(text); }
    void SetOnClickEvent(const Component& owner, ClickAction action) { SetClicks(*_button, owner, {std::move(action)}); } // instead of those before

    void Widgets(auto&& bind)
    {
        bind(".", _button);
        bind("Text", _text);
    }

private:
    Ref<Button> _button;
    Ref<UILogicText> _text;
};
}
