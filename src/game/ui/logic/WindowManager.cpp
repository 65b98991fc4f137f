#include "ui/logic/WindowManager.h"
#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include "ui/slots/DropTarget.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
void WindowManager::AttachIcon(EnumSlotType type, int32_t index, int32_t slotNumber, uint8_t width, uint8_t height)
{
    _attachingType = type;
    _attachingIndex = index;
    _attachingSlotNumber = slotNumber;
    _attachingIconWidth = width;
    _attachingIconHeight = height;
    _isAttaching = true;
}

void WindowManager::DetachIcon()
{
    _isAttaching = false;
    if (MouseController::Instantiated()) MouseController::Instance().DetachObject();
}

bool WindowManager::IsDragging() const
{
    const glm::vec2 way = glm::abs(_mouse - _picked);
    return way.x + way.y >= 10;
}

void WindowManager::RunMouseLeftButtonDown(glm::vec2 at)
{
    _mouse = at;
    if (!_pointWindow) return;
    const Ref<UILogic> window = _pointWindow->IsFlag(FLAG_ATTACH) ? _pointWindow->GetRoot() : _pointWindow;
    if (!window->IsFlag(FLAG_NOT_CAPTURE)) _leftCaptureWindow = window;
    _drag = at - window->GetPosition();
    _picked = at;
    window->OnMouseLeftButtonDown();
}

static void DropOnTarget(glm::vec2 at)
{
    for (const EventSystem::Hit& hit : EventSystem::HitAll(at))
        if (const Ref<DropTarget> target = hit.object->Get<DropTarget>())
        {
            target->AcceptDrop();
            return WindowManager::Instance().SetAttachingFlag(false);
        }
}

void WindowManager::RunMouseLeftButtonUp(glm::vec2 at)
{
    _mouse = at;
    if (_leftCaptureWindow && _leftCaptureWindow->OnMouseLeftButtonUp())
        _leftCaptureWindow = {};
    else if (_pointWindow)
        _pointWindow->OnMouseLeftButtonUp();
    else if (_isAttaching)
        DropOnTarget(at);
}

void WindowManager::MoveWindow(UILogic& window)
{
    glm::vec2 place = _mouse - _drag;
    if (window.IsFlag(FLAG_RESTRICT_X)) place.x = window.GetPosition().x;
    if (window.IsFlag(FLAG_RESTRICT_Y)) place.y = window.GetPosition().y;
    if (window.IsFlag(FLAG_LIMIT))
    {
        const auto corners = window.GetRectTransform().Corners();
        const glm::vec2 toLow = corners[0] - window.GetPosition(), size = corners[2] - corners[0];
        const DisplayRect bias = window.GetLimitBias();
        const glm::vec2 low{bias.Left, bias.Bottom}, high = Canvas::Screen() - glm::vec2(bias.Right, bias.Top) - size;
        place = glm::max(glm::min(place + toLow, high), low) - toLow;
    }
    window.SetPosition(place.x, place.y);
    window.OnMoveWindow(place.x, place.y);
}

void WindowManager::RunMouseMove(glm::vec2 at)
{
    _mouse = at;
    const Ref<UILogic> picked = PickWindow(at.x, at.y);
    if (_leftCaptureWindow && _leftCaptureWindow->IsFlag(FLAG_MOVABLE))
        MoveWindow(*_leftCaptureWindow);
    else if (_leftCaptureWindow && _leftCaptureWindow->IsFlag(FLAG_DRAGABLE))
        _leftCaptureWindow->OnMouseDragging(at.x - _drag.x, at.y - _drag.y);
    if (picked != _pointWindow)
    {
        if (_pointWindow) _pointWindow->OnMouseOverOut();
        _pointWindow = picked;
        if (_pointWindow) _pointWindow->OnMouseOverIn();
    }
    if (_pointWindow) _pointWindow->OnMouseOver2();
}
}
