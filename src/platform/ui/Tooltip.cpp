#include "ui/Tooltip.h"
#include "ui/Canvas.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include <algorithm>

namespace Platform
{
void Tooltip::LongPress(const PointerEvent&)
{
    constexpr float Width = 360, Margin = 18;
    const std::string text = TextNow();
    const Ref<Canvas> canvas = Canvas::Of(*Host());
    if (text.empty() || !canvas || _shown) return;
    Ref<Object> top = canvas->Host();
    while (const auto above = top->Parent() ? Canvas::Of(*top->Parent()) : Ref<Canvas>())
        top = above->Host();

    _shown = Object::Create("Tooltip", top);
    const auto own = _shown->Add<Canvas>();
    own->OverrideOrder = true;
    own->SortingOrder = 31000; // over pop-up lists too
    _shown->Add<Panel>()->Style = "window.plain";
    const auto inner = Object::Create("Text", _shown);
    const auto label = inner->Add<Label>();
    label->SetStyle("small");
    label->SetText(text);

    Rectangle& frame = Rectangle::GetOrAdd(*_shown);
    frame.SetSize({Width, 100});
    Rectangle::Of(*inner)->Read("fill 18");
    const glm::vec2 need = label->PreferredSize();
    frame.SetSize({std::min(Width, need.x + 2 * Margin + 1), need.y + 2 * Margin});

    // Above the object, else below; never beyond an edge of the screen.
    const float scale = canvas->Scale();
    const glm::vec2 half = frame.Size() * (scale / 2), screen = Canvas::Screen();
    const auto corners = Rectangle::GetOrAdd(*Host()).Corners();
    glm::vec2 at((corners[0].x + corners[2].x) / 2, corners[2].y + half.y + 8 * scale);
    if (at.y + half.y > screen.y) at.y = corners[0].y - half.y - 8 * scale;
    at.x = std::clamp(at.x, half.x, std::max(half.x, screen.x - half.x));
    frame.SetWorldPosition(at);
}
}
