#include "ui/Widget.h"
#include "ui/EventSystem.h"

namespace Platform
{
void Widget::UpdateFrame()
{
    const std::string_view state = State();
    if (TakesInput())
        _frame.Select(Style, state);
    else
        _frame.Select(Style, state.starts_with("chosen") ? "chosen.disabled" : "disabled");
}

bool Widget::IsPressed() const { return EventSystem::Current()->IsPressed(*Host()); }

void Widget::Draw(Painter& painter)
{
    UpdateFrame();
    _frame.Draw(painter, Area());
}
}
