#pragma once
#include "ui/Clicks.h"
#include "ui/Label.h"
#include "ui/ScrollArea.h"

namespace GameMain
{
// A button at the edge that opens the program's log. It appears once the player has seen a game master.
class LogConsole final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/LogConsole";

    void Widgets(auto&& bind)
    {
        bind("Open", _open);
        bind("Window", _window);
        bind("Window/Close", _close);
        bind("Window/Lines", _scrollArea);
        bind("Window/Lines/Text", _text);
    }
    void Created() override;
    void LateUpdate(float) override;

private:
    void Toggle() { _window->SetActive(!_window->Active()); }

    Ref<Button> _open, _close;
    Ref<Object> _window;
    Ref<ScrollArea> _scrollArea;
    Ref<Label> _text;
    size_t _lastLineCount = 0; // RecentLines::Count() at the last update
    double _nextUpdate = 0;    // seconds, real time
};
}
