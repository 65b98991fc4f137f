#pragma once
#include "ui/Clicks.h"
#include "ui/Label.h"
#include "ui/ScrollArea.h"

namespace GameMain
{
// The program's log, behind a button at the edge. It is read-only, and appears once the player has seen a game master.
class LogConsole final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/LogConsole";

    void Widgets(auto&& bind)
    {
        bind("Open", _open);
        bind("Window", _window);
        bind("Window/Close", _close);
        bind("Window/Lines", _lines);
        bind("Window/Lines/Text", _text);
    }
    void Created() override;
    void LateUpdate(float) override;

private:
    void Toggle() { _window->SetActive(!_window->Active()); }

    Ref<Button> _open, _close;
    Ref<Object> _window;
    Ref<ScrollArea> _lines;
    Ref<Label> _text;
    size_t _shown = 0; // number of log lines at the last update
    double _next = 0;  // seconds; earliest time of the next update
};
}
