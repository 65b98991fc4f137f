#include "ui/PlaceLabel.h"
#include "drawing/Camera.h"

namespace Platform
{
void PlaceLabel::SetText(std::string_view richText)
{
    constexpr glm::vec2 Margin{16, 4};
    _text->SetText(richText);
    Rectangle::On(*_body).SetSize(_text->PreferredSize() + Margin);
}

void PlaceLabel::LateUpdate(float)
{
    constexpr float Steps = 2;
    const Ref<Camera> camera = Camera::Main();
    const bool isShown = _isShown && camera && Follows && GroupState::Of(*Host()).alpha > 0;
    const glm::vec3 place = isShown ? Follows->Position() + glm::vec3(0, Above, 0) : glm::vec3(0),
                    seen = isShown ? camera->ToSurface(place) : glm::vec3(0);
    const bool isInSight = seen.z > 0 && seen.z < Sight;
    if (isInSight)
    {
        Rectangle& body = Rectangle::On(*_body);
        body.SetWorldPosition(seen);
        const auto corners = body.Corners();
        _placement.Ask({corners[0], corners[2]}, place, Nearer, Steps);
        body.SetWorldPosition({seen.x, seen.y + _placement.Lift()});
        _group->Alpha = _placement.Share();
    }
    _body->SetActive(isInSight && _placement.Share() > 0);
}
}
