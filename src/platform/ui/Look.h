#pragma once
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

private:
    void Find(const std::string& style, std::string_view state);
    std::string _style, _state;
    const FrameStyle* _frame = nullptr;
};
}
