#include "scenes/PopupWebView.h"
#include "locale/TR.h"

namespace GameMain
{
void PopupWebView::OpenWebPopup(const std::string& title, const std::string& address, const std::string& accept,
                                ClickAction onAccept, const std::string& decline, ClickAction onDecline)
{
    _approve->Interactable = true;
    SetClickActions(*_approve, *this, {std::move(onAccept), [this] { Close(); }});
    Show(title, address, accept, decline, std::move(onDecline), /*declineEndsGame=*/false);
}

void PopupWebView::OpenWebPopupApproveWaitTime(int wait, const std::string& title, const std::string& address,
                                               const std::string& accept, ClickAction onAccept,
                                               const std::string& decline, ClickAction onDecline, bool declineEndsGame)
{
    SetClickActions(*_approve, *this, {});
    Show(title, address, accept, decline, std::move(onDecline), declineEndsGame);
    Restart(_enumeratorWebView, *this, ApproveWaitTime(wait, std::move(onAccept), accept));
}

void PopupWebView::Show(const std::string& title, const std::string& address, const std::string& accept,
                        const std::string& decline, ClickAction onDecline, bool declineEndsGame)
{
    Stop(_enumeratorWebView);
    _title->SetText(TR::LocalizeInterface(title));
    _textApprove->SetText(TR::LocalizeInterface(accept));
    _notApprove->Host()->SetActive(!decline.empty());
    if (!decline.empty()) _textNotApprove->SetText(TR::LocalizeInterface(decline));
    // Closing also ends the countdown.
    SetClickActions(*_notApprove, *this, {std::move(onDecline), [this] { Close(); }}, declineEndsGame);

    Host()->SetActive(true);
    _page->Hide();
    const bool hasPage = WebAddress::Parse(address).has_value();
    _hint->SetText(TR::LocalizeInterface(hasPage ? "WEB_PAGE_OUTSIDE" : "WEB_PAGE_NONE"));
    if (!hasPage) return;
    _page->SetHeader("Accept-Language", std::string(LocalizationManager::Instance().GetLanguageKey()));
    _page->SetOpenText(TR::LocalizeInterface("WEB_PAGE_OPEN"));
    _page->Load(address);
    _page->Show();
    _page->FitTo(Rectangle::Of(*_page->Host())->Local());
}

Routine PopupWebView::ApproveWaitTime(int wait, ClickAction onAccept, std::string accept)
{
    _approve->Interactable = false;
    for (; wait > 0; --wait)
    {
        _textApprove->SetText(std::to_string(wait));
        co_await Seconds{1};
    }
    _textApprove->SetText(TR::LocalizeInterface(accept));
    _approve->Interactable = true;
    // Closes first, because the action may open the popup again with the next page.
    SetClickActions(*_approve, *this, {[this] { Close(); }, std::move(onAccept)});
}
}
