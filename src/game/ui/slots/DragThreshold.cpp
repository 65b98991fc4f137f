#include "ui/slots/DragThreshold.h"
#include "machine/Device.h"
#include "ui/EventSystem.h"

namespace GameMain
{
void DragThreshold::Created()
{
    constexpr float CentimetresPerInch = 2.54f;
    EventSystem::Current()->DragThreshold = std::trunc(DragThresholdCM * Device::Dpi / CentimetresPerInch);
}
}
