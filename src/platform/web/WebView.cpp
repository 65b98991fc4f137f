#include "web/WebView.h"
#include "assets/Template.h"
#include "log/Log.h"
#include "runtime/Instantiate.h"
#include "runtime/MainQueue.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "web/Browser.h"
#include <fmt/format.h>

namespace Platform
{
namespace
{
void ReportCall(const std::string& call) { Browser::Source().ViewCalled(call); }
void ReportTransition(const char* call, bool fade, ScreenEdge edge, float seconds)
{
    ReportCall(fmt::format("{}:{}{} {}s", call, fade ? "fade " : "", EnumName(edge), seconds));
}
}

void WebView::Created()
{
    _page = Instantiate(Assets::LoadNow<Template>("web/page.xml"), Host());
    Ref<Button> open;
    if (_page && Bind(_page, "Open", open)) open->Clicked.Add(*this, [this] { OpenOutside(); });
    ShowTexts();
    SetShown(_shown);
}

void WebView::ShowTexts()
{
    Ref<Label> host, open;
    if (_page && Bind(_page, "Host", host)) host->SetText(PageHost());
    if (_page && !_openText.empty() && Bind(_page, "Open/Text", open)) open->SetText(_openText);
}

void WebView::SetShown(bool shown)
{
    _shown = shown;
    if (_page) _page->SetActive(shown);
}

void WebView::SetHeader(const std::string& name, const std::string& value)
{
    ReportCall("header:" + name + "=" + value);
}

void WebView::Load(const std::string& url)
{
    ReportCall("load:" + url);
    _url = url;
    _address = WebAddress::Parse(url);
    ShowTexts();
    if (_address) return;
    Log::Write(LogLevel::Error, "WebView.Load - No absolute http or https address");
    MainQueue::Post([self = Ref(*this)] {
        if (self) self->LoadFailed("No absolute http or https address");
    });
}

void WebView::Show(bool fade, ScreenEdge edge, float seconds)
{
    ReportTransition("show", fade, edge, seconds);
    SetShown(true);
}

void WebView::Hide(bool fade, ScreenEdge edge, float seconds)
{
    ReportTransition("hide", fade, edge, seconds);
    SetShown(false);
}

void WebView::FitTo(Rect area)
{
    ReportCall("fit");
    _area = area;
}

void WebView::SetOpenText(const std::string& text)
{
    _openText = text;
    ShowTexts();
}

void WebView::Destroyed() { ReportCall("destroy"); }

void WebView::OpenOutside()
{
    if (_address) OpenBrowser(_url);
}

void WebView::RequestClose()
{
    if (_shown && CloseRequested()) Hide();
}
}
