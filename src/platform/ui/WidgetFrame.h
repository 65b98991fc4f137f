#pragma once
#include "drawing/Painter.h"
#include "drawing/Theme.h"
#include <string>

namespace Platform
{
// The frame of a style of the theme, for the state of a widget. States are words such as "chosen.pressed". If the theme
// has no frame for the whole state, the last word is tried, then the other words, then the plain style.
class WidgetFrame
{
public:
    const FrameStyle& Of(const std::string& style, std::string_view state)
    {
        if (!_frame || style != _style || state != _state) Find(style, state);
        return *_frame;
    }
    const FrameStyle* Last() const { return _frame; }

    void Draw(Painter& painter, Rect area); // draws the frame that Of() returned last; a change blends in
    float DrawScale() const;                // scale of the whole widget: a pressed one is a little smaller

private:
    void Find(const std::string& style, std::string_view state);
    void Step();
    std::string _style, _state;
    const FrameStyle *_frame = nullptr, *_shown = nullptr, *_before = nullptr;
    float _share = 1, _depth = 0; // opacity of _shown over _before; how far it is pressed, 0 to 1
    uint32_t _drawn = 0;          // number of the last frame in which it was drawn
    bool _isPressed = false;
};
}
