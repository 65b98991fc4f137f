#include "screens/hud/LogConsole.h"
#include "log/RecentLines.h"

namespace GameMain
{
void LogConsole::Created()
{
    for (const Ref<Button>& button : {_open, _close})
        SetClickActions(*button, *this, {[this] { Toggle(); }});
}

// Shows new log lines. Scrolls to them, unless the player has scrolled back.
void LogConsole::LateUpdate(float)
{
    constexpr double Interval = 0.5;      // seconds
    constexpr float EndTolerance = 0.01f; // of the scroll position: 0 = bottom, 1 = top
    const double now = Clock::RealTime();
    if (!_window->Active() || now < _nextUpdate || _lastLineCount == RecentLines::Count()) return;
    _nextUpdate = now + Interval;
    _lastLineCount = RecentLines::Count();
    const bool wasAtEnd = _text->Text().empty() || _scrollArea->Position().y <= EndTolerance;
    _text->SetText(RecentLines::All());
    if (wasAtEnd) _scrollArea->SetPosition({0, 0});
}
}
