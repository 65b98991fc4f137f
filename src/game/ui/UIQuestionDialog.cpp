#include "ui/UIQuestionDialog.h"
#include "core/TextExtensions.h"

namespace GameMain
{
void QuestionWindow::SetQuestionDialog(std::string_view title, std::string_view content, std::string_view ok,
                                       std::string_view cancel)
{
    _textTitle->SetText(title);
    _textContent->SetText(ReplaceAll(std::string(content), "\\n", "<br>"));
    _textOk->SetText(ok);
    _btnOk->Host()->SetActive(true);
    _textCancel->SetText(cancel);
    _btnCancel->Host()->SetActive(!Trim(cancel).empty());
}

void QuestionWindow::SetButtonEvent(ClickAction ok, ClickAction cancel)
{
    SetClickActions(*_btnOk, *this, {std::move(ok)});
    SetClickActions(*_btnCancel, *this, {std::move(cancel)});
}
}
