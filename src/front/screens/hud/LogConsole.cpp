#include "screens/hud/LogConsole.h"
#include "log/RecentLines.h"

namespace GameMain
{
void LogConsole::Created()
{
    for (const Ref<Button>& button : {_open, _close})
        SetClicks(*button, *this, {[this] { Toggle(); }});
}

// Keeps the newest line in view, unless somebody has scrolled back.
void LogConsole::LateUpdate(float)
{
    constexpr double Pause = 0.5;
    const double now = Clock::RealTime();
    if (!_window->Active() || now < _next || _shown == RecentLines::Count()) return;
    _next = now + Pause;
    _shown = RecentLines::Count();
    const bool isAtEnd = _text->Text().empty() || _lines->Position().y <= 0.01f;
    _text->SetText(RecentLines::All());
    if (isAtEnd) _lines->SetPosition({0, 0});
}
}
