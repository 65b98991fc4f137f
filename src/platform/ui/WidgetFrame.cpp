#include "ui/WidgetFrame.h"
#include "runtime/Clock.h"
#include <algorithm>
#include <cmath>
#include <utility>

namespace Platform
{
void WidgetFrame::Find(const std::string& style, std::string_view state)
{
    _style = style;
    _state = state;
    const size_t last = _state.rfind('.');
    const auto find = [&](std::string_view words) {
        return words.empty() ? nullptr : Theme::FindFrame(style + "." + std::string(words));
    };
    _frame = find(_state);
    if (!_frame && last != std::string::npos) _frame = find(_state.substr(last + 1));
    _isPressed = _frame && _state.ends_with("pressed");
    if (!_frame && last != std::string::npos) _frame = find(_state.substr(0, last));
    if (!_frame) _frame = &Theme::Frame(style);
}

void WidgetFrame::Step()
{
    constexpr float Blend = 0.12f, Press = 0.08f;
    const uint32_t frame = Clock::Frame();
    // False: it was hidden meanwhile, and shows its new state without blending.
    const bool goesOn = _shown && frame - _drawn <= 1;
    const float dt = _drawn == frame ? 0 : Clock::UnscaledDelta(), depth = _isPressed ? 1 : 0;
    _drawn = frame;
    _depth = goesOn ? std::clamp(depth, _depth - dt / Press, _depth + dt / Press) : depth;
    _share = goesOn ? std::min(1.0f, _share + dt / Blend) : 1;
    const FrameStyle* was = std::exchange(_shown, _frame);
    if (was == _frame || !goesOn) return;
    _share = _share < 1 && _before == _frame ? 1 - _share : 0; // a change back continues from the current mixture
    _before = was;
}

void WidgetFrame::Draw(Painter& painter, Rect area)
{
    Step();
    if (_share < 1) Clock::KeepSmooth();
    if (_share >= 1) return painter.Frame(*_frame, area);
    // The frame with more layers is on top, so that nothing shines through.
    const bool covers = _frame->layers.size() >= _before->layers.size();
    painter.Frame(covers ? *_before : *_frame, area);
    painter.Frame(covers ? *_frame : *_before, area, covers ? _share : 1 - _share);
}

// Shrinks in three steps, because texts are rendered anew for each size.
float WidgetFrame::DrawScale() const { return 1 - 0.01f * std::ceil(_depth * 3); }
}
