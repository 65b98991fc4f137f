#include "ui/Button.h"
#include "machine/Device.h"
#include "sound/SoundSource.h"

namespace Platform
{
void Button::PointerDown(const PointerEvent&)
{
    if (!TakesInput()) return;
    PlayTouchSound("press");
    Device::Vibrate();
}

void Button::Click()
{
    if (TakesInput()) Clicked();
}
}
