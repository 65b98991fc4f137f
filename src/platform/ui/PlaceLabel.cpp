#include "ui/PlaceLabel.h"
#include "drawing/Camera.h"
#include "drawing/InSight.h"
#include "runtime/Clock.h"
#include <glm/geometric.hpp>

namespace Platform
{
void PlaceLabel::SetText(std::string_view richText)
{
    constexpr glm::vec2 Margin{16, 4};
    _text->SetText(richText);
    Rectangle::On(*_body).SetSize(_text->PreferredSize() + Margin);
}

bool PlaceLabel::CoversHero(const Camera& camera) const
{
    constexpr float Tall = 0.9f, Wide = 0.35f; // from his middle
    if (!InSight::Who) return false;
    const glm::vec2 hero = camera.ToSurface(*InSight::Who), head = camera.ToSurface(*InSight::Who + glm::vec3(0, Tall, 0));
    const float unit = glm::distance(hero, head) / Tall;
    const auto corners = Rectangle::On(*_body).Corners();
    const glm::vec2 off = glm::abs((corners[0] + corners[2]) / 2.0f - hero), half = (corners[2] - corners[0]) / 2.0f;
    return off.x < half.x + Wide * unit && off.y < half.y + Tall * unit;
}

float PlaceLabel::FreeLift() const
{
    static std::vector<Rect> taken; // by the labels of this frame
    static uint32_t frame = 0;
    if (std::exchange(frame, Clock::Frame()) != Clock::Frame()) taken.clear();
    const auto corners = Rectangle::On(*_body).Corners();
    Rect ours{corners[0], corners[2]};
    const auto isBelow = [&](const Rect& one) { return ours.min.x < one.max.x && one.min.x < ours.max.x && ours.min.y < one.max.y && one.min.y < ours.max.y; };
    for (auto below = taken.begin(); (below = std::ranges::find_if(taken, isBelow)) != taken.end();)
        ours = {{ours.min.x, below->max.y}, {ours.max.x, below->max.y + ours.Size().y}};
    taken.push_back(ours);
    return ours.min.y - corners[0].y;
}

void PlaceLabel::LateUpdate(float dt)
{
    const Ref<Camera> camera = Camera::Main();
    const glm::vec3 seen = camera && Follows ? camera->ToSurface(Follows->Position() + glm::vec3(0, Above, 0)) : glm::vec3(0);
    _body->SetActive(_isShown && seen.z > 0 && seen.z < Sight);
    if (!_body->Active())
    {
        _lift = -1;
        return;
    }
    constexpr float Covering = 0.3f, Speed = 12;
    Rectangle::On(*_body).SetWorldPosition({seen.x, seen.y});
    const float lift = FreeLift();
    _lift = _lift < 0 ? lift : glm::mix(_lift, lift, std::min(Speed * dt, 1.0f));
    Rectangle::On(*_body).SetWorldPosition({seen.x, seen.y + _lift});
    _group->Alpha = CoversHero(*camera) ? Covering : 1;
}
}
