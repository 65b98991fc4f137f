#pragma once

namespace Orbiter
{
// The input of an orbiting camera. The names are those of a mouse; touch input maps its drags to them.
struct ICameraInput
{
    virtual ~ICameraInput() = default;
    virtual bool LeftMousePressed() const = 0;
    virtual bool RightMousePressed() const = 0; // the camera is dragged
    virtual bool RightMouseDown() const = 0;    // the target turns with the camera
    virtual bool RightMouseUp() const = 0;      // the target turns smoothly after the camera
    virtual float ScrollValue() const = 0;      // above 0 = closer
    virtual float GetHorizontalMoveAxis() const = 0;
    virtual float GetVerticalMoveAxis() const = 0; // above 0 lowers the camera
};

// A component of targets that face in the camera's direction.
struct ICameraTarget
{
    virtual void RotateTo(float angle) = 0; // degrees

protected:
    ~ICameraTarget() = default;
};

// Input by the finger that TouchInfo follows, and by the wheel. Both are ignored over UI screens. Despite its name,
// nothing has replaced it: it is the default of Orbiter.
class LegacyCameraInput final : public ICameraInput
{
public:
    bool LeftMousePressed() const override { return false; }
    bool RightMousePressed() const override;
    bool RightMouseDown() const override { return RightMousePressed(); }
    bool RightMouseUp() const override { return !RightMousePressed(); }
    float ScrollValue() const override;
    float GetHorizontalMoveAxis() const override;
    float GetVerticalMoveAxis() const override;
};
}
