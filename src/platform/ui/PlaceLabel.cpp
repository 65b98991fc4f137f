#include "ui/PlaceLabel.h"
#include "drawing/Camera.h"

namespace Platform
{
void PlaceLabel::SetText(std::string_view richText)
{
    constexpr glm::vec2 Margin{16, 4};
    _text->SetText(richText);
    Rectangle::GetOrAdd(*_body).SetSize(_text->PreferredSize() + Margin);
}

void PlaceLabel::LateUpdate(float)
{
    constexpr float MaxSteps = 2; // the label may move by twice its height
    const Ref<Camera> camera = Camera::Main();
    const bool isShown = _isShown && camera && Target && GroupState::Of(*Host()).alpha > 0;
    const glm::vec3 position = isShown ? Target->Position() + glm::vec3(0, Above, 0) : glm::vec3(0);
    // Pixels, and units from the camera.
    const glm::vec3 onScreen = isShown ? camera->ToSurface(position) : glm::vec3(0);
    const bool isInSight = onScreen.z > 0 && onScreen.z < Sight;
    if (isInSight)
    {
        Rectangle& body = Rectangle::GetOrAdd(*_body);
        body.SetWorldPosition(onScreen);
        const auto corners = body.Corners();
        _placement.Request({corners[0], corners[2]}, position, Priority, MaxSteps);
        body.SetWorldPosition({onScreen.x, onScreen.y + _placement.OffsetY()});
        _group->Alpha = _placement.Opacity();
    }
    _body->SetActive(isInSight && _placement.Opacity() > 0);
}
}
