#pragma once
#include "drawing/Shapes.h"
#include "runtime/Component.h"
#include "runtime/Enumeration.h"
#include "runtime/Signal.h"
#include "web/WebAddress.h"

namespace Platform
{
ENUMERATION(ScreenEdge, uint8_t, None, Top, Left, Bottom, Right)

// A placeholder for a web page. It doesn't render the page: it shows the host's name and opens the page in the system's
// browser. Headers, transitions and the page's area have no effect yet; they are only reported to BrowserSource.
class WebView : public Component
{
public:
    void SetHeader(const std::string& name, const std::string& value); // for the requests of the next page
    void Load(const std::string& url);                                 // absolute http or https; all else fails
    void Show(bool fade = false, ScreenEdge edge = ScreenEdge::None, float seconds = 0.4f);
    void Hide(bool fade = false, ScreenEdge edge = ScreenEdge::None, float seconds = 0.4f);
    void FitTo(Rect area);                     // canvas units
    void SetOpenText(const std::string& text); // of the button that opens the page
    void Created() override;                   // creates its widgets from web/page.xml
    void Destroyed() override;

    void OpenOutside();  // called by its button
    void RequestClose(); // hides the view if `CloseRequested` allows it

    bool IsShown() const { return _shown; }
    Rect Area() const { return _area; }
    std::string PageHost() const { return _address ? _address->host : ""; } // empty without a page

    Signal<bool()> CloseRequested;                          // returns true if the view may be hidden
    Signal<void(const std::string& /*reason*/)> LoadFailed; // never inside Load()

    static void Fields(auto& self, auto&& field)
    {
        field("CloseRequested", self.CloseRequested);
        field("LoadFailed", self.LoadFailed);
    }
    static void Operations(auto&& operation)
    {
        operation("OpenOutside", &WebView::OpenOutside);
        operation("RequestClose", &WebView::RequestClose);
    }

private:
    void SetShown(bool shown);
    void ShowTexts();

    Ref<Object> _page; // its widgets; null before Created(), though Load() may have been called already
    bool _shown = false;
    Rect _area;
    std::string _url, _openText;
    std::optional<WebAddress> _address; // of `_url`; none if that is no web address
};
}
