#include "effects/DamageText.h"
#include "actors/IActor.h"
#include "entities/IGameEntity.h"
#include "runtime/Clock.h"
#include "ui/Group.h"
#include <charconv>
#include <glm/geometric.hpp>

namespace GameMain
{
constexpr glm::vec3 Rise(0, 5, 0), Fall(-5, -10, 0); // initial velocity in units a second, and its change per second

glm::vec3 DamageText::Start() const
{
    if (!_targetTransform) return Host()->Position();
    const Ref<IActor> actor = _targetTransform->Get<IActor>();
    return _targetTransform->Position() + glm::vec3(0, (actor ? actor->GetBounds().Extents.y : 1) + 1, 0);
}

void DamageText::SetTargetTransform(Ref<Object> targetTransform)
{
    _targetTransform = targetTransform;
    Host()->SetPosition(Start());
}

void DamageText::Place(glm::vec2 units)
{
    Rectangle::On(*_text->Host()).SetPosition(units);
    Rectangle::On(*_criticalImage).SetPosition(units);
}

void DamageText::SetText(uint32_t damage, bool isSelf, bool isCritical)
{
    char digits[10];
    SetText({digits, std::to_chars(digits, std::end(digits), damage).ptr}, isSelf, isCritical);
}

void DamageText::SetText(std::string_view damage, bool isSelf, bool isCritical)
{
    _isSelf = isSelf;
    _text->SetText(damage);
    _text->SetColour(isSelf ? _colorSelf : _colorTarget);
    Fade(1);
    _criticalImage->SetActive(isCritical);
}

void DamageText::Fade(float alpha)
{
    alpha *= _spot.Share();
    _text->SetAlpha(alpha);
    if (const Ref<Group> star = _criticalImage->Get<Group>()) star->Alpha = alpha;
}

void DamageText::AskForRoom()
{
    // Older: priority lost per second, so that new numbers push old ones up.
    constexpr float Line = 50, Steps = 4, Smallest = 0.05f, Older = 50;
    // Priorities above those of names; the player's own damage and target come first.
    constexpr float Nearer = 200, Own = 400;
    constexpr float Seen = 1; // units from the camera; nothing nearer is visible
    const Ref<IActor> actor = _targetTransform ? _targetTransform->Get<IActor>() : Ref<IActor>();
    const bool isOwn = _isSelf || (actor && actor->GetEntity() && actor->GetEntity()->IsTargeted());
    Place(_aside);
    const Object &host = *Host(), &text = *_text->Host();
    const glm::vec3 place = text.Position();
    const glm::vec3 seen = _camera->ToSurface(place);
    if (seen.z < Seen) return;
    const glm::vec2 middle = seen,
                    beside = _camera->ToSurface(place + _camera->Host()->Rotation() * glm::vec3(1, 0, 0));
    // Pixels per unit of the number.
    const float unit = glm::distance(middle, beside) * std::max(host.LocalScale().x, Smallest);
    const glm::vec2 half = glm::vec2(_text->PreferredSize().x, Line) * text.LocalScale().x * unit / 2.0f;
    _spot.Ask({middle - half, middle + half}, _targetTransform ? _targetTransform->Position() : place,
              (isOwn ? Own : Nearer) - _time * Older, Steps);
    Place(_aside + glm::vec2(0, _spot.Lift() / unit));
}

void DamageText::SetActive(bool isActive)
{
    constexpr double Solid = 0.3; // seconds
    _isActive = isActive;
    _positionDirection = Rise;
    if (isActive)
    {
        _positionTemp = Start();
        _timeTemp = Clock::Time() + Solid;
        return;
    }
    _time = 0;
    _positionMult = Fall;
}

bool DamageText::OnLateUpdate()
{
    // Units; nearer than Near it grows no more, nearer than Nearest it is hidden.
    constexpr float EndTime = 1, Near = 10, Nearest = 2;
    if (!_isActive) return true;
    const float dt = Clock::Delta();
    _time += dt;
    if (_time > EndTime) return false;

    Object& host = *Host();
    _positionTemp += _positionDirection * dt;
    _positionDirection += _positionMult * dt;
    host.SetPosition((host.Position() + _positionTemp) * 0.5f);
    if (!_camera) _camera = Camera::Main();
    const glm::vec3 way = _camera ? host.Position() - _camera->Host()->Position() : glm::vec3(0, 0, Near);
    const float away = glm::length(way);
    if (away >= 0.00001f) host.SetRotation(LookRotation(way));
    host.SetLocalScale(glm::vec3(away < Nearest ? 0 : 2 * (1 - _time / EndTime) * std::min(away / Near, 1.0f)));
    if (_camera) AskForRoom();
    Fade(Clock::Time() < _timeTemp ? 1 : float(_timeTemp + double(EndTime) - Clock::Time()));
    return true;
}
}
