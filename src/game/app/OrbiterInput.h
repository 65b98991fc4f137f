#pragma once

namespace Orbiter
{
// What turns an orbiting camera.
struct ICameraInput
{
    virtual ~ICameraInput() = default;
    virtual bool LeftMousePressed() const = 0;
    virtual bool RightMousePressed() const = 0; // is dragged
    virtual bool RightMouseDown() const = 0;    // the target turns along
    virtual bool RightMouseUp() const = 0;      // it turns after the camera, gently
    virtual float ScrollValue() const = 0;
    virtual float GetHorizontalMoveAxis() const = 0;
    virtual float GetVerticalMoveAxis() const = 0;
};

// Beside the target, if it wants to look where the camera does.
struct ICameraTarget
{
    virtual void RotateTo(float angle) = 0; // degrees

protected:
    ~ICameraTarget() = default;
};

// The finger that TouchInfo follows, and the wheel. Neither counts over a screen.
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
