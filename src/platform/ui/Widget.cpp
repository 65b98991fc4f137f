#include "ui/Widget.h"
#include "ui/EventSystem.h"

namespace Platform
{
const FrameStyle& Widget::Frame()
{
    const std::string_view state = State();
    if (TakesInput()) return _look.Of(Style, state);
    return _look.Of(Style, state.starts_with("chosen") ? "chosen.disabled" : "disabled");
}

bool Widget::IsHeld() const { return EventSystem::Current()->IsPressed(*Host()); }

void Widget::Draw(Painter& painter)
{
    Frame();
    _look.Draw(painter, Area());
}
}
