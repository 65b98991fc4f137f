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

private:
    bool _isAttaching = false;
    EnumSlotType _attachingType = SLOT_TYPE_NONE;
    int32_t _attachingIndex = 0, _attachingSlotNumber = 0;
    uint8_t _attachingIconWidth = 0, _attachingIconHeight = 0;
};
}
