#include "effects/DamageText.h"
#include "actors/IActor.h"
#include "entities/IGameEntity.h"
#include "runtime/Clock.h"
#include "ui/Group.h"
#include <charconv>
#include <glm/geometric.hpp>

namespace GameMain
{
constexpr float LifeTime = 1;                                      // seconds
constexpr glm::vec3 InitialVelocity(0, 5, 0), Gravity(-5, -10, 0); // metres per second; it also drifts to the side

glm::vec3 DamageText::StartPosition() const
{
    if (!_targetTransform) return Host()->Position();
    const Ref<IActor> actor = _targetTransform->Get<IActor>();
    const float halfHeight = actor ? actor->GetBounds().Extents.y : 1;
    return _targetTransform->Position() + glm::vec3(0, halfHeight + 1, 0);
}

void DamageText::SetTargetTransform(Ref<Object> targetTransform)
{
    _targetTransform = targetTransform;
    Host()->SetPosition(StartPosition());
}

void DamageText::MoveLabel(glm::vec2 offset)
{
    Rectangle::GetOrAdd(*_text->Host()).SetPosition(offset);
    Rectangle::GetOrAdd(*_criticalImage).SetPosition(offset);
}

void DamageText::SetText(uint32_t damage, bool isSelf, bool isCritical)
{
    char digits[10]; // of the largest number; this runs with every hit, so it allocates nothing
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
    alpha *= _placement.Opacity();
    _text->SetAlpha(alpha);
    if (const Ref<Group> star = _criticalImage->Get<Group>()) star->Alpha = alpha;
}

void DamageText::AvoidOtherLabels()
{
    // Priorities are above those of names. The player's own damage and target come first.
    constexpr float Priority = 200, OwnPriority = 400;
    constexpr float PriorityLossPerSecond = 50;        // so that new numbers push old ones up
    constexpr float MaxSteps = 4;                      // by which it may be moved up
    constexpr float MinCameraDistance = 1;             // nothing nearer is visible
    constexpr float LineHeight = 50, MinScale = 0.05f; // in units of the label; a scale of 0 would be a divisor below

    MoveLabel(_offset);
    const Object &host = *Host(), &text = *_text->Host();
    const glm::vec3 position = text.Position(), onScreen = _camera->ToSurface(position);
    if (onScreen.z < MinCameraDistance) return;

    const glm::vec3 oneUnitRight = position + _camera->Host()->Rotation() * glm::vec3(1, 0, 0);
    const glm::vec2 middle = onScreen, right = _camera->ToSurface(oneUnitRight);
    const float pixelsPerUnit = glm::distance(middle, right) * std::max(host.LocalScale().x, MinScale);
    const glm::vec2 halfSize =
        glm::vec2(_text->PreferredSize().x, LineHeight) * text.LocalScale().x * pixelsPerUnit / 2.0f;

    const Ref<IActor> actor = _targetTransform ? _targetTransform->Get<IActor>() : Ref<IActor>();
    const bool isOwn = _isSelf || (actor && actor->GetEntity() && actor->GetEntity()->IsTargeted());
    const float priority = (isOwn ? OwnPriority : Priority) - _time * PriorityLossPerSecond;
    _placement.Request({middle - halfSize, middle + halfSize},
                       _targetTransform ? _targetTransform->Position() : position, priority, MaxSteps);
    MoveLabel(_offset + glm::vec2(0, _placement.OffsetY() / pixelsPerUnit));
}

void DamageText::SetActive(bool isActive)
{
    constexpr double TimeBeforeFading = 0.3; // seconds
    _isActive = isActive;
    if (!isActive) return;
    _time = 0;
    _velocity = InitialVelocity;
    _flightPosition = StartPosition();
    _fadeStartTime = Clock::Time() + TimeBeforeFading;
}

bool DamageText::OnLateUpdate()
{
    if (!_isActive) return true;
    const float dt = Clock::Delta();
    _time += dt;
    if (_time > LifeTime) return false;

    Object& host = *Host();
    _flightPosition += _velocity * dt;
    _velocity += Gravity * dt;
    host.SetPosition((host.Position() + _flightPosition) * 0.5f); // follows smoothly
    FaceCamera();
    if (_camera) AvoidOtherLabels();
    // The opacity only falls to 0.3, but by then FaceCamera() has shrunk the number to nothing.
    const bool isFading = Clock::Time() >= _fadeStartTime;
    Fade(isFading ? float(_fadeStartTime + double(LifeTime) - Clock::Time()) : 1);
    return true;
}

// Also sets the size, which shrinks with time. On the screen, numbers near the camera are no larger than others.
void DamageText::FaceCamera()
{
    constexpr float InitialScale = 2, FullSizeDistance = 10, MinDistance = 2; // nearer ones are hidden
    Object& host = *Host();
    if (!_camera) _camera = Camera::Main();
    const glm::vec3 fromCamera =
        _camera ? host.Position() - _camera->Host()->Position() : glm::vec3(0, 0, FullSizeDistance);
    const float distance = glm::length(fromCamera);
    if (distance >= 0.00001f) host.SetRotation(LookRotation(fromCamera));
    const float scale = InitialScale * (1 - _time / LifeTime) * std::min(distance / FullSizeDistance, 1.0f);
    host.SetLocalScale(glm::vec3(distance < MinDistance ? 0 : scale));
}
}
