#pragma once
#include "drawing/Painter.h"
#include "drawing/Theme.h"
#include <string>

namespace Platform
{
// Draws the frame that the theme has for a style and the state of a widget; a change of the state blends in. States are
// words such as "chosen.pressed". If the theme has no frame for the whole state, the last word is tried, then the other
// words, then the plain style.
class WidgetFrame
{
public:
    const FrameStyle& Select(const std::string& style, std::string_view state)
    {
        if (!_frame || style != _style || state != _state) Find(style, state);
        return *_frame;
    }
    const FrameStyle* Selected() const { return _frame; } // null before the first Select()

    void Draw(Painter& painter, Rect area); // draws the selected frame
    float DrawScale() const;                // of the whole widget: a pressed one is a little smaller

private:
    void Find(const std::string& style, std::string_view state);
    void Animate();

    std::string _style, _state;
    const FrameStyle* _frame = nullptr;
    const FrameStyle* _shown = nullptr;    // the frame that was drawn last
    const FrameStyle* _previous = nullptr; // the one that _shown replaces
    float _blend = 1;                      // opacity of _shown over _previous
    float _depth = 0;                      // how far the widget is pressed, 0 to 1
    uint32_t _drawnFrame = 0;              // number of the last frame of the main loop in which it was drawn
    bool _isPressed = false;
};
}
