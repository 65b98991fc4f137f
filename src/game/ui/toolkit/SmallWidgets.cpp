#include "ui/toolkit/SmallWidgets.h"
#include "core/TextExtensions.h"
#include "locale/TR.h"

namespace GameMain::UI
{
void UIScaleAspectSwitcher::Activated()
{
    Rectangle::GetOrAdd(*Host()).Resized.Add(*this, [this] { Switch(); });
    Switch();
}

void UIScaleAspectSwitcher::Switch()
{
    const glm::vec2 size = Rectangle::GetOrAdd(*Host()).Size();
    const float match = size.x / size.y < Canvas::Reference.x / Canvas::Reference.y ? 0.0f : 1.0f;
    const Ref<Canvas> canvas = Host()->Get<Canvas>();
    if (canvas && std::exchange(_match, match) != match) canvas->SetMatch(match); // this resizes the canvas again
}

std::string LocalizedTooltipStringViewer::Localize(std::string_view key) const
{
    return InsertBreaks(TR::L(key, Kind, "", "", "", "", "", "", "", "", ""), 40);
}

void UIImageSpinner::OnUpdate(float time)
{
    Rectangle& place = Rectangle::GetOrAdd(*Host());
    place.SetRotation(place.Rotation() + (_clockwise ? -100 : 100) * _speed * time);
}
}
