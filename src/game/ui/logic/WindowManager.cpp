#include "ui/logic/WindowManager.h"
#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include "ui/slots/DropTarget.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
void WindowManager::DetachIcon()
{
    _isAttaching = false;
    if (MouseController::Instantiated()) MouseController::Instance().DetachObject();
}

bool WindowManager::IsDragging() const
{
    constexpr float MinDistance = 10; // pixels, x and y added
    const glm::vec2 distance = glm::abs(_mousePosition - _pressPosition);
    return distance.x + distance.y >= MinDistance;
}

void WindowManager::RunMouseLeftButtonDown(glm::vec2 position)
{
    _mousePosition = position;
    if (!_pointWindow) return;
    const Ref<UILogic> window = _pointWindow->IsFlag(FLAG_ATTACH) ? _pointWindow->GetRoot() : _pointWindow;
    if (!window->IsFlag(FLAG_NOT_CAPTURE)) _leftCaptureWindow = window;
    _pressOffset = position - window->GetPosition();
    _pressPosition = position;
    window->OnMouseLeftButtonDown();
}

// Gives the dragged object to the topmost component that takes drops there.
static void DropOnTarget(glm::vec2 position)
{
    for (const EventSystem::Hit& hit : EventSystem::HitAll(position))
        if (const Ref<DropTarget> target = hit.object->Get<DropTarget>())
        {
            target->AcceptDrop();
            return WindowManager::Instance().SetAttachingFlag(false);
        }
}

// A captured window that doesn't handle the release stays captured.
void WindowManager::RunMouseLeftButtonUp(glm::vec2 position)
{
    _mousePosition = position;
    if (_leftCaptureWindow && _leftCaptureWindow->OnMouseLeftButtonUp())
        _leftCaptureWindow = {};
    else if (_pointWindow)
        _pointWindow->OnMouseLeftButtonUp();
    else if (_isAttaching)
        DropOnTarget(position);
}

void WindowManager::MoveWindow(UILogic& window)
{
    glm::vec2 position = _mousePosition - _pressOffset;
    if (window.IsFlag(FLAG_RESTRICT_X)) position.x = window.GetPosition().x;
    if (window.IsFlag(FLAG_RESTRICT_Y)) position.y = window.GetPosition().y;
    if (window.IsFlag(FLAG_LIMIT))
    {
        const auto corners = window.GetRectTransform().Corners(); // from the lower left one clockwise
        const glm::vec2 offset = corners[0] - window.GetPosition(), size = corners[2] - corners[0];
        const DisplayRect margins = window.GetLimitBias();
        const glm::vec2 min(margins.Left, margins.Bottom);
        const glm::vec2 max = Canvas::Screen() - glm::vec2(margins.Right, margins.Top) - size;
        position = glm::max(glm::min(position + offset, max), min) - offset;
    }
    window.SetPosition(position.x, position.y);
    window.OnMoveWindow(position.x, position.y);
}

void WindowManager::RunMouseMove(glm::vec2 position)
{
    _mousePosition = position;
    const Ref<UILogic> picked = PickWindow(position.x, position.y);
    if (_leftCaptureWindow && _leftCaptureWindow->IsFlag(FLAG_MOVABLE))
        MoveWindow(*_leftCaptureWindow);
    else if (_leftCaptureWindow && _leftCaptureWindow->IsFlag(FLAG_DRAGABLE))
        _leftCaptureWindow->OnMouseDragging(position.x - _pressOffset.x, position.y - _pressOffset.y);
    if (picked != _pointWindow)
    {
        if (_pointWindow) _pointWindow->OnMouseOverOut();
        _pointWindow = picked;
        if (_pointWindow) _pointWindow->OnMouseOverIn();
    }
    if (_pointWindow) _pointWindow->OnMouseOver2();
}
}
