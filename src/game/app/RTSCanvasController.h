#pragma once
#include "app/RTSCameraTargetController.h"
#include "ui/Rectangle.h"
#include "ui/Slider.h"

namespace GameMain
{
// Shows the touch input while a building is placed: an arrow from the start of a drag, the direction of rotation, a
// compass and the zoom.
class RTSCanvasController final : public Component
{
public:
    Ref<Slider> CameraZoomSlider; // may be null
    Ref<Object> DragCanvas, MouseDragStartPoint, MouseDragEndPoint, RotationIndicator, Compass;

    void Created() override { _controller = Host()->Get<RTSCameraTargetController>(); }
    void Started() override;
    void Activated() override;
    void Deactivated() override;
    static void Fields(auto& self, auto&& field)
    {
        field("CameraZoomSlider", self.CameraZoomSlider);
        field("DragCanvas", self.DragCanvas);
        field("MouseDragStartPoint", self.MouseDragStartPoint);
        field("MouseDragEndPoint", self.MouseDragEndPoint);
        field("RotationIndicator", self.RotationIndicator);
        field("Compass", self.Compass);
    }

private:
    void ShowZoom(const OnZoomHandledEventArgs& args);
    void BeginDrag(const OnMouseDragStartedEventArgs& args);
    void ShowDrag(const OnMouseDragHandledEventArgs& args);
    void ShowRotation(const OnRotateHandledEventArgs& args);

    Ref<RTSCameraTargetController> _controller;
    // The rotation indicator is turned over for the other direction: 0 or 180 degrees, and in between while it moves.
    float _flip = 0, _flipVelocity = 0;
};
}
