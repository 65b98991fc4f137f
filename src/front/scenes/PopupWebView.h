#pragma once
#include "runtime/Routine.h"
#include "ui/Clicks.h"
#include "ui/Label.h"
#include "web/WebView.h"

namespace GameMain
{
// A web page with buttons to answer, such as terms, privacy and registration. Titles and button texts are keys of
// interface texts.
class PopupWebView final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/PopupWebView";

    // Each button runs its action, then closes the page. Without a text for `decline`, there is no second button.
    void OpenWebPopup(const std::string& title, const std::string& address, const std::string& accept,
                      ClickAction onAccept = {}, const std::string& decline = {}, ClickAction onDecline = {});
    // The page can be accepted only after `wait` seconds, which the button counts down. It closes before `onAccept`,
    // which may open the next page. For `declineEndsGame`, see SetClickActions().
    void OpenWebPopupApproveWaitTime(int wait, const std::string& title, const std::string& address,
                                     const std::string& accept, ClickAction onAccept, const std::string& decline,
                                     ClickAction onDecline, bool declineEndsGame = false);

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
    void Show(const std::string& title, const std::string& address, const std::string& accept,
              const std::string& decline, ClickAction onDecline, bool declineEndsGame);
    Routine ApproveWaitTime(int wait, ClickAction onAccept, std::string accept);
    void Close() { Host()->SetActive(false); }

    Ref<Label> _title, _hint, _textApprove, _textNotApprove;
    Ref<Button> _approve, _notApprove;
    Ref<WebView> _page;
    RoutineHandle _enumeratorWebView;
};
}
