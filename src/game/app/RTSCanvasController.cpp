#include "app/RTSCanvasController.h"
#include "runtime/SmoothDamp.h"

namespace GameMain
{
void RTSCanvasController::Started()
{
    DragCanvas->SetActive(false);
    RotationIndicator->SetActive(false);
}

void RTSCanvasController::Activated()
{
    if (!_controller) return;
    _controller->OnZoomHandled.Add(*this, [this](const auto& args) { ShowZoom(args); });
    _controller->OnMouseDragHandled.Add(*this, [this](const auto& args) { ShowDrag(args); });
    _controller->OnMouseDragStarted.Add(*this, [this](const auto& args) { BeginDrag(args); });
    _controller->OnMouseDragStopped.Add(*this, [this] { DragCanvas->SetActive(false); });
    _controller->OnRotateStarted.Add(*this, [this] { RotationIndicator->SetActive(true); });
    _controller->OnRotateStopped.Add(*this, [this] { RotationIndicator->SetActive(false); });
    _controller->OnRotateHandled.Add(*this, [this](const auto& args) { ShowRotation(args); });
}

void RTSCanvasController::Deactivated()
{
    if (!_controller) return;
    _controller->OnZoomHandled.Remove(*this);
    _controller->OnMouseDragHandled.Remove(*this);
    _controller->OnMouseDragStarted.Remove(*this);
    _controller->OnMouseDragStopped.Remove(*this);
    _controller->OnRotateStarted.Remove(*this);
    _controller->OnRotateStopped.Remove(*this);
    _controller->OnRotateHandled.Remove(*this);
}

void RTSCanvasController::ShowZoom(const OnZoomHandledEventArgs& args)
{
    if (!CameraZoomSlider) return;
    CameraZoomSlider->SetRange(args.minZoom, args.maxZoom);
    CameraZoomSlider->SetQuiet(args.currentZoomValue);
}

void RTSCanvasController::BeginDrag(const OnMouseDragStartedEventArgs& args)
{
    DragCanvas->SetActive(true);
    Rectangle::GetOrAdd(*MouseDragStartPoint).SetWorldPosition(args.mouseLockPosition);
}

void RTSCanvasController::ShowDrag(const OnMouseDragHandledEventArgs& args)
{
    Rectangle& end = Rectangle::GetOrAdd(*MouseDragEndPoint);
    const glm::vec2 offset = args.mousePosition - Rectangle::GetOrAdd(*MouseDragStartPoint).WorldPosition();
    end.SetWorldPosition(args.mousePosition);
    end.SetRotation(glm::degrees(std::atan2(offset.y, offset.x)));
    MouseDragEndPoint->SetActive(args.isMoving);
}

void RTSCanvasController::ShowRotation(const OnRotateHandledEventArgs& args)
{
    constexpr float SmoothTime = 0.2f; // seconds
    const float flip = args.clockwise ? 180.0f : 0.0f, yaw = args.currentRotation.x;
    // In spite of its name, GetTimeScale() returns the seconds of this frame.
    _flip = SmoothDamp(_flip, flip, _flipVelocity, SmoothTime, _controller->GetTimeScale());
    RotationIndicator->SetLocalAngles({0, _flip, args.clockwise ? yaw : -yaw});
    Compass->SetLocalAngles({0, 0, yaw});
}
}
