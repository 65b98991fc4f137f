// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which implementation to use" in docs/architecture.md.
#pragma once
#include "core/ComponentSystem.h"
#include "core/Enumerations.h"
#include "ui/logic/UILogic.h"

namespace GameMain
{
// Knows all logic elements, and whether something hangs on the pointer.
class WindowManager final : public ComponentSystem<UILogic, WindowManager>
{
public:
    void AttachIcon(EnumSlotType type, int32_t index, int32_t slotNumber, uint8_t width, uint8_t height); // the size in cells
    void SetAttachingFlag(bool isAttaching) { _isAttaching = isAttaching; }
    bool IsAttaching() const { return _isAttaching; }
    void DetachIcon(); // and what the mouse controller holds

    // For who drives a mouse: places in pixels, y up.
    void RunMouseLeftButtonDown(glm::vec2 at); // what lies under it may keep the mouse until it has handled the release
    void RunMouseLeftButtonUp(glm::vec2 at);
    void RunMouseRightButtonDown(glm::vec2 at) { _mouse = at; }
    void RunMouseMove(glm::vec2 at);
    Ref<UILogic> PickWindow(float /*x*/, float /*y*/) const { return UILogic::GetPicked(); } // what is hovered; the place doesn't count
    void SetMousePosition(glm::vec2 at) { _mouse = at; }
    glm::vec2 GetMousePosition() const { return _mouse; }
    bool IsDragging() const; // has moved since the last press, by 10 pixels across and up together
    Ref<UILogic> GetPointWindow() const { return _pointWindow; }

private:
    void MoveWindow(UILogic& window);

    glm::vec2 _mouse{0}, _picked{0}, _drag{0}; // now, at the last press, and from the captured window's place to it
    Ref<UILogic> _pointWindow, _leftCaptureWindow;
    bool _isAttaching = false;
    EnumSlotType _attachingType = SLOT_TYPE_NONE;
    int32_t _attachingIndex = 0, _attachingSlotNumber = 0;
    uint8_t _attachingIconWidth = 0, _attachingIconHeight = 0;
};
}
