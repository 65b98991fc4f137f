#include "ui/toolkit/SmallWidgets.h"
#include "core/TextExtensions.h"
#include "locale/TR.h"

namespace GameMain::UI
{
void UIScaleAspectSwitcher::Activated()
{
    Rectangle::GetOrAdd(*Host()).Resized.Add(*this, [this] { UpdateScale(); });
    UpdateScale();
}

void UIScaleAspectSwitcher::UpdateScale()
{
    const glm::vec2 size = Rectangle::GetOrAdd(*Host()).Size();
    const bool isNarrow = size.x / size.y < Canvas::Reference.x / Canvas::Reference.y;
    const float match = isNarrow ? 0.0f : 1.0f;
    const Ref<Canvas> canvas = Host()->Get<Canvas>();
    if (canvas && std::exchange(_match, match) != match) canvas->SetMatch(match); // this resizes the canvas again
}

std::string LocalizedTooltipStringViewer::Localize(std::string_view key) const
{
    constexpr int MaxLineLength = 40;
    // The empty arguments remove the placeholders 0 to 8.
    return InsertBreaks(TR::L(key, Kind, "", "", "", "", "", "", "", "", ""), MaxLineLength);
}

void UIImageSpinner::OnUpdate(float time)
{
    constexpr float DegreesPerSecond = 100; // at a speed of 1
    Rectangle& rectangle = Rectangle::GetOrAdd(*Host());
    const float direction = _clockwise ? -1.0f : 1.0f;
    rectangle.SetRotation(rectangle.Rotation() + direction * DegreesPerSecond * _speed * time);
}
}
