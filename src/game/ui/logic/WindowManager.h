// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which
// implementation to use" in docs/architecture.md.
#pragma once
#include "core/ComponentSystem.h"
#include "core/Enumerations.h"
#include "ui/logic/UILogic.h"

namespace GameMain
{
// Knows all logic elements, and passes the mouse's events to them.
class WindowManager final : public ComponentSystem<UILogic, WindowManager>
{
public:
    // Begins to drag the icon of a slot's content. MouseController knows what is dragged, so the arguments aren't kept.
    void AttachIcon(EnumSlotType /*type*/, int32_t /*index*/, int32_t /*slotNumber*/, uint8_t /*width*/,
                    uint8_t /*height*/)
    {
        _isAttaching = true;
    }
    void SetAttachingFlag(bool isAttaching) { _isAttaching = isAttaching; }
    bool IsAttaching() const { return _isAttaching; }
    void DetachIcon(); // also detaches the mouse controller's object

    // ---- for mouse drivers. Positions are in pixels, y up.

    // The pressed window captures the mouse until it has handled the release, unless it has FLAG_NOT_CAPTURE.
    void RunMouseLeftButtonDown(glm::vec2 position);
    void RunMouseLeftButtonUp(glm::vec2 position);
    void RunMouseRightButtonDown(glm::vec2 position) { _mousePosition = position; }
    void RunMouseMove(glm::vec2 position);
    // The hovered element; the position is ignored.
    Ref<UILogic> PickWindow(float /*x*/, float /*y*/) const { return UILogic::GetPicked(); }
    void SetMousePosition(glm::vec2 position) { _mousePosition = position; }
    glm::vec2 GetMousePosition() const { return _mousePosition; }
    bool IsDragging() const; // whether the mouse is at least 10 pixels from its last press on an element
    // The element that was under the mouse at its last move; null = none.
    Ref<UILogic> GetPointWindow() const { return _pointWindow; }

private:
    void MoveWindow(UILogic& window);

    glm::vec2 _mousePosition{0}, _pressPosition{0};
    glm::vec2 _pressOffset{0}; // of the last press from the position of its window
    Ref<UILogic> _pointWindow, _leftCaptureWindow;
    bool _isAttaching = false; // an icon is dragged
};
}
