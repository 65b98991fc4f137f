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
    const Ref<Camera> camera = Camera::Main();
    const glm::vec3 seen = camera && Follows ? camera->ToSurface(Follows->Position() + glm::vec3(0, Above, 0)) : glm::vec3(0);
    _body->SetActive(_isShown && seen.z > 0 && seen.z < Sight);
    if (_body->Active()) Rectangle::On(*_body).SetWorldPosition({seen.x, seen.y});
}
}
