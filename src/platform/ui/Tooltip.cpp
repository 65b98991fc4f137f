#include "ui/Tooltip.h"
#include "ui/Canvas.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include <algorithm>

namespace Platform
{
namespace
{
constexpr float MaxWidth = 360, Margin = 18, Gap = 8; // units; Gap: between the tooltip and its object

Ref<Canvas> FindTopmostCanvas(const Object& object)
{
    Ref<Canvas> canvas = Canvas::Of(object);
    while (canvas && canvas->Outer())
        canvas = canvas->Outer();
    return canvas;
}

// Places the tooltip above the object, or below it if there is too little space; never beyond an edge of the screen.
// `scale`: pixels per unit.
void PlaceBeside(const Rectangle& object, Rectangle& tooltip, float scale)
{
    const glm::vec2 half = tooltip.Size() * (scale / 2), screen = Canvas::Screen(); // pixels
    const auto corners = object.Corners();
    const glm::vec2 lowerLeft = corners[0], upperRight = corners[2];
    glm::vec2 centre((lowerLeft.x + upperRight.x) / 2, upperRight.y + half.y + Gap * scale);
    if (centre.y + half.y > screen.y) centre.y = lowerLeft.y - half.y - Gap * scale;
    centre.x = std::clamp(centre.x, half.x, std::max(half.x, screen.x - half.x));
    tooltip.SetWorldPosition(centre);
}
}

void Tooltip::LongPress(const PointerEvent&)
{
    const std::string text = TextNow();
    const Ref<Canvas> canvas = FindTopmostCanvas(*Host());
    if (text.empty() || !canvas || _shown) return;

    _shown = Object::Create("Tooltip", canvas->Host());
    const auto ownCanvas = _shown->Add<Canvas>();
    ownCanvas->OverrideOrder = true;
    ownCanvas->SortingOrder = 31000; // above pop-up lists, too
    _shown->Add<Panel>()->Style = "window.plain";
    const auto content = Object::Create("Text", _shown);
    const auto label = content->Add<Label>();
    label->SetStyle("small");
    label->SetText(text);

    Rectangle& frame = Rectangle::GetOrAdd(*_shown);
    frame.SetSize({MaxWidth, 100}); // the height of the text depends on the width
    Rectangle::Of(*content)->SetAnchors({0, 0}, {1, 1});
    Rectangle::Of(*content)->SetOffsets(glm::vec2(Margin), glm::vec2(-Margin));
    const glm::vec2 textSize = label->PreferredSize();
    // The frame is one unit wider, so that rounding never wraps the last word.
    frame.SetSize({std::min(MaxWidth, textSize.x + 2 * Margin + 1), textSize.y + 2 * Margin});
    PlaceBeside(Rectangle::GetOrAdd(*Host()), frame, canvas->Scale());
}
}
