#pragma once
#include "ui/Clicks.h"
#include "ui/Label.h"

namespace GameMain
{
// A window with a title, a text and two buttons. The caller closes it.
class QuestionWindow : public Component
{
public:
    // If `cancel` is blank, there is no cancel button. The two characters "\n" in the content, as in server texts,
    // break the line.
    void SetQuestionDialog(std::string_view title, std::string_view content, std::string_view ok,
                           std::string_view cancel);
    void SetButtonEvent(ClickAction ok, ClickAction cancel);
    void Close() { Host()->SetActive(false); }

    void Widgets(auto&& bind)
    {
        bind("Dialog/Title", _textTitle);
        bind("Dialog/Content", _textContent);
        bind("Dialog/Buttons/ButtonOk/Text", _textOk);
        bind("Dialog/Buttons/ButtonCancel/Text", _textCancel);
        bind("Dialog/Buttons/ButtonOk", _btnOk);
        bind("Dialog/Buttons/ButtonCancel", _btnCancel);
    }

private:
    Ref<Label> _textTitle, _textContent, _textOk, _textCancel;
    Ref<Button> _btnOk, _btnCancel;
};

// A question inside another screen.
class UIQuestionDialog final : public QuestionWindow
{
public:
    static constexpr auto Template = "UserInterface/GUI/Common/QuestionDialog";
};
}
