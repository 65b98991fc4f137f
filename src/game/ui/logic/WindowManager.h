// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which
// implementation to use" in docs/architecture.md.
#pragma once
#include "core/ComponentSystem.h"
#include "core/Enumerations.h"
#include "ui/logic/UILogic.h"

namespace GameMain
{
// Manages all logic elements, the mouse and the icon that is dragged.
class WindowManager final : public ComponentSystem<UILogic, WindowManager>
{
public:
    // The size in cells.
    void AttachIcon(EnumSlotType type, int32_t index, int32_t slotNumber, uint8_t width, uint8_t height);
    void SetAttachingFlag(bool isAttaching) { _isAttaching = isAttaching; }
    bool IsAttaching() const { return _isAttaching; }
    void DetachIcon(); // also detaches the mouse controller's object

    // For mouse drivers. Positions are in pixels, y up.

    // The window there may capture the mouse until it has handled the release.
    void RunMouseLeftButtonDown(glm::vec2 at);
    void RunMouseLeftButtonUp(glm::vec2 at);
    void RunMouseRightButtonDown(glm::vec2 at) { _mouse = at; }
    void RunMouseMove(glm::vec2 at);
    // The hovered element; the position is ignored.
    Ref<UILogic> PickWindow(float /*x*/, float /*y*/) const { return UILogic::GetPicked(); }
    void SetMousePosition(glm::vec2 at) { _mouse = at; }
    glm::vec2 GetMousePosition() const { return _mouse; }
    bool IsDragging() const; // the mouse has moved 10 pixels or more since the last press, x and y added
    Ref<UILogic> GetPointWindow() const { return _pointWindow; }

private:
    void MoveWindow(UILogic& window);

    // Position now and at the last press; offset of the press within the window.
    glm::vec2 _mouse{0}, _picked{0}, _drag{0};
    Ref<UILogic> _pointWindow, _leftCaptureWindow;
    bool _isAttaching = false;
    EnumSlotType _attachingType = SLOT_TYPE_NONE;
    int32_t _attachingIndex = 0, _attachingSlotNumber = 0;
    uint8_t _attachingIconWidth = 0, _attachingIconHeight = 0;
};
}
