#include "ui/ProgressBar.h"

namespace Platform
{
void ProgressBar::Draw(Painter& painter)
{
    const Rect area = Area(), inner{area.min + 1.0f, area.max - 1.0f};
    painter.Frame(_frame.Select(Style, ""), area);
    const auto drawPart = [&](WidgetFrame& frame, const std::string& kind, float value) {
        const float width = inner.Size().x * Share(value);
        const float from = Directed && GetRectangle().IsMirrored() ? inner.max.x - width : inner.min.x;
        if (width >= 1) painter.Frame(frame.Select(Style, kind), {{from, inner.min.y}, {from + width, inner.max.y}});
    };
    drawPart(_behind, BehindKind, Behind);
    drawPart(_fill, Kind, _value);
}
}
