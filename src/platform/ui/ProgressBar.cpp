#include "ui/ProgressBar.h"

namespace Platform
{
void ProgressBar::Draw(Painter& painter)
{
    const Rect area = Area(), inner{area.min + 1.0f, area.max - 1.0f};
    painter.Frame(_frame.Of(Style, ""), area);
    const auto fill = [&](Look& look, const std::string& kind, float value) {
        const float width = inner.Size().x * Share(value);
        if (width >= 1) painter.Frame(look.Of(Style, kind), {inner.min, {inner.min.x + width, inner.max.y}});
    };
    fill(_behind, BehindKind, Behind);
    fill(_fill, Kind, _value);
}
}
