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
    const size_t lastDot = _state.rfind('.');
    const bool hasManyWords = lastDot != std::string::npos;
    const auto find = [&](std::string_view words) {
        return words.empty() ? nullptr : Theme::FindFrame(style + "." + std::string(words));
    };
    _frame = find(_state);
    if (!_frame && hasManyWords) _frame = find(_state.substr(lastDot + 1));
    // A widget only shrinks if its style has a frame for the pressed state.
    _isPressed = _frame && _state.ends_with("pressed");
    if (!_frame && hasManyWords) _frame = find(_state.substr(0, lastDot));
    if (!_frame) _frame = &Theme::Frame(style);
}

void WidgetFrame::Animate()
{
    constexpr float BlendTime = 0.12f, PressTime = 0.08f; // seconds
    const uint32_t frame = Clock::Frame();
    // False: it was hidden meanwhile, and shows its new state without blending.
    const bool wasVisible = _shown && frame - _drawnFrame <= 1;
    const float dt = _drawnFrame == frame ? 0 : Clock::UnscaledDelta();
    const float depth = _isPressed ? 1 : 0;
    _drawnFrame = frame;
    _depth = wasVisible ? std::clamp(depth, _depth - dt / PressTime, _depth + dt / PressTime) : depth;
    _blend = wasVisible ? std::min(1.0f, _blend + dt / BlendTime) : 1;
    const FrameStyle* last = std::exchange(_shown, _frame);
    if (last == _frame || !wasVisible) return;
    const bool isChangeBack = _blend < 1 && _previous == _frame;
    _blend = isChangeBack ? 1 - _blend : 0; // a change back continues from the current mixture
    _previous = last;
}

void WidgetFrame::Draw(Painter& painter, Rect area)
{
    Animate();
    if (_blend >= 1) return painter.Frame(*_frame, area);
    Clock::KeepSmooth();
    // The frame with more layers is on top, so that nothing shines through.
    const bool isNewOnTop = _frame->layers.size() >= _previous->layers.size();
    painter.Frame(isNewOnTop ? *_previous : *_frame, area);
    painter.Frame(isNewOnTop ? *_frame : *_previous, area, isNewOnTop ? _blend : 1 - _blend);
}

// Shrinks in three steps, because texts are rendered anew for each size.
float WidgetFrame::DrawScale() const { return 1 - 0.01f * std::ceil(_depth * 3); }
}
