#include "ui/Widget.h"

namespace Platform
{
const FrameStyle& Widget::Frame()
{
    const std::string_view state = State();
    if (TakesInput()) return _look.Of(Style, state);
    return _look.Of(Style, state == "chosen" ? "chosen.disabled" : "disabled");
}
}
