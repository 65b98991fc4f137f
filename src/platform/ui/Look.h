#pragma once
#include "drawing/Painter.h"
#include "drawing/Theme.h"
#include <string>

namespace Platform
{
// A style of the theme in the state that a widget is in. States are words like "chosen.pressed"; where the theme draws no
// frame for all of them, the last word counts, then the others, then the plain style.
class Look
{
public:
    const FrameStyle& Of(const std::string& style, std::string_view state)
    {
        if (!_frame || style != _style || state != _state) Find(style, state);
        return *_frame;
    }
    const FrameStyle* Last() const { return _frame; }

    void Draw(Painter& painter, Rect area); // the last one; a change blends in while it shows
    float Shrink() const;                   // of all that belongs to it: a pressed one is a little smaller

private:
    void Find(const std::string& style, std::string_view state);
    void Step();
    std::string _style, _state;
    const FrameStyle *_frame = nullptr, *_shown = nullptr, *_before = nullptr;
    float _share = 1, _depth = 0; // of what is shown, over what was before; how far it is pressed
    uint32_t _drawn = 0;          // the last frame in which it was
    bool _isPressed = false;
};
}
