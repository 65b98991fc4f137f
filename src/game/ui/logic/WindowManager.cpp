#include "ui/logic/WindowManager.h"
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
}
