#pragma once
#include "ui/Clicks.h"
#include "ui/Label.h"
#include "web/WebView.h"

namespace GameMain
{
// Shows a web page on a command of the server.
class PopupWebBrowser final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PopupWebBrowser";

    // `titleKind` tells what `title` is: 0 to 2 = key of a game, interface or quest text, 3 = the text itself, with
    // "__" for spaces. Any other kind keeps the last title.
    void Load(uint32_t titleKind, std::string_view title, const std::string& address);
    void Widgets(auto&& bind)
    {
        bind("Header/Text", _title);
        bind("Content", _page);
        bind("Buttons/ButtonNotApprove", _close);
    }

private:
    Ref<Label> _title;
    Ref<WebView> _page;
    Ref<Button> _close;
};
}
