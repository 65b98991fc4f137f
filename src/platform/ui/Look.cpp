#include "ui/Look.h"

namespace Platform
{
void Look::Find(const std::string& style, std::string_view state)
{
    _style = style;
    _state = state;
    const size_t last = _state.rfind('.');
    const auto find = [&](std::string_view words) { return words.empty() ? nullptr : Theme::FindFrame(style + "." + std::string(words)); };
    _frame = find(_state);
    if (!_frame && last != std::string::npos) _frame = find(_state.substr(last + 1));
    if (!_frame && last != std::string::npos) _frame = find(_state.substr(0, last));
    if (!_frame) _frame = &Theme::Frame(style);
}
}
