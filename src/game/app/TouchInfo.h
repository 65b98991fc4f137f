#pragma once
#include "core/Delegate.h"
#include "core/Singleton.h"
#include "ui/PointerEvents.h"
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

namespace GameMain
{
namespace Controller
{
// Records of gestures. Nothing uses them yet.
struct TouchController
{
    struct Touch
    {
        glm::vec2 Position{0};
        uint32_t Time = 0;
    };
    struct Gesture
    {
        Touch StartTouch, EndTouch;
    };
    bool _isDetectingSimilarGestures = false;
};
}

enum class EnTouchStatus : uint8_t { None, Zoom, Drag };

// Follows the finger that turns the camera, or the two that zoom it. PanelTouch, which lies behind all screens, reports
// the touches and calls Update() each frame. A joystick calls TouchEnd() when the player begins or ends dragging it.
class TouchInfo : public Singleton<TouchInfo>
{
public:
    void OnPointerDown(const PointerEvent& event);
    void OnPointerUp(const PointerEvent& event);
    void Update();
    void TouchEnd() { Follow(NoFinger); } // DragByTouch() and ZoomByTouch() don't change before OnPointerUp()
    void TouchStart(int fingerId) { Follow(fingerId); }

    void SetDrag(bool isDrag) { _status = isDrag ? EnTouchStatus::Drag : EnTouchStatus::None; }
    bool DragByTouch() const { return _status == EnTouchStatus::Drag; }
    bool ZoomByTouch() const { return _status == EnTouchStatus::Zoom && _zoomSpan > 0; }
    bool Touching() const { return _fingerId != NoFinger; }
    float ZoomDelta() const { return _zoomDelta; } // pixels by which the fingers moved apart in the last frame
    glm::vec3 TouchedScreenPosition() const { return _lastPosition; } // pixels; zero when no finger is down
    bool IsDoubleClick() const;

    Delegate<glm::vec3 /*position*/, Ref<Object> /*touched*/, bool /*isDouble*/> EventClickByTouch; // never raised

private:
    static constexpr int NoFinger = -1;
    void Follow(int fingerId);
    void TestDrag(glm::vec3 position);

    int _fingerId = NoFinger;
    bool _isNewTouch = true; // until the first Update()
    float _zoomSpan = 0;     // pixels between the two fingers; 0 = no zoom
    float _zoomDelta = 0;
    double _previousTouchTime = Now(); // seconds
    double _currentTouchTime = _previousTouchTime;
    static double Now();
    glm::vec3 _lastPosition{0};
    EnTouchStatus _status = EnTouchStatus::None;
};
}
