#include "ui/PanelModal.h"
#include "ui/Canvas.h"

namespace GameMain
{
void PanelModal::Choice(std::string_view message, ClickAction firstAction, std::string_view button1, bool endsGame)
{
    SetClickActions(*_button1, *this, {std::move(firstAction), [this] { CloseCommonModal(); }}, endsGame);
    _textButton1->SetText(button1);
    _button1->Host()->SetActive(true);
    _button2->Host()->SetActive(false);
    Show(message);
}

void PanelModal::Choice(std::string_view message, ClickAction firstAction, std::string_view button1,
                        ClickAction secondAction, std::string_view button2, bool autoClose)
{
    const ClickAction close = autoClose ? ClickAction([this] { CloseCommonModal(); }) : nullptr;
    SetClickActions(*_button1, *this, {close, std::move(firstAction)});
    SetClickActions(*_button2, *this, {close, std::move(secondAction)});
    _textButton1->SetText(button1);
    _textButton2->SetText(button2);
    _button1->Host()->SetActive(true);
    _button2->Host()->SetActive(true);
    Show(message);
}

void PanelModal::Show(std::string_view message)
{
    _textMessage->SetText(message);
    Host()->SetActive(true);
    _trCommonModal->SetActive(true);
    constexpr int VerticalAxis = 1;
    constexpr float UsualHeight = 340, Margins = 188; // above and below the message, as in the layout
    Rectangle& panel = *Rectangle::Of(*_trCommonModal);
    panel.SetSize(VerticalAxis, UsualHeight);
    if (_textMessage->IsCut()) // for example by the long reason of a block. The buttons stay on the screen.
        panel.SetSize(VerticalAxis, std::min(_textMessage->PreferredSize().y + Margins, Canvas::Reference.y));
}

void PanelModal::HideAllButtons()
{
    _button1->Host()->SetActive(false);
    _button2->Host()->SetActive(false);
}

void PanelModal::CloseCommonModal()
{
    _trCommonModal->SetActive(false);
    Host()->SetActive(false);
}
}
