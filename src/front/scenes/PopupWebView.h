#pragma once
#include "runtime/Routine.h"
#include "ui/Clicks.h"
#include "ui/Label.h"
#include "web/WebView.h"

namespace GameMain
{
// A page of the web that the player answers: terms, privacy, registration. Titles and answers are keys of interface texts.
class PopupWebView final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/PopupWebView";

    // A press runs its action, then closes the page. Without a text there is no second button.
    void OpenWebPopup(const std::string& title, const std::string& address, const std::string& accept, ClickAction onAccept = {},
                      const std::string& decline = {}, ClickAction onDecline = {});
    // It can be accepted after a wait in seconds, which the button counts; then it closes first, so that the action may open the next page.
    void OpenWebPopupApproveWaitTime(int wait, const std::string& title, const std::string& address, const std::string& accept, ClickAction onAccept,
                                     const std::string& decline, ClickAction onDecline);

    void Widgets(auto&& bind)
    {
        bind("Header/Text", _title);
        bind("Content", _page);
        bind("Hint", _hint);
        bind("Buttons/ButtonApprove", _approve);
        bind("Buttons/ButtonApprove/Text", _textApprove);
        bind("Buttons/ButtonNotApprove", _notApprove);
        bind("Buttons/ButtonNotApprove/Text", _textNotApprove);
    }

private:
    void Show(const std::string& title, const std::string& address, const std::string& accept, const std::string& decline, ClickAction onDecline);
    Routine ApproveWaitTime(int wait, ClickAction onAccept, std::string accept);
    void Close() { Host()->SetActive(false); }

    Ref<Label> _title, _hint, _textApprove, _textNotApprove;
    Ref<Button> _approve, _notApprove;
    Ref<WebView> _page;
    RoutineHandle _enumeratorWebView;
};
}
