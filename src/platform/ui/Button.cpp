#include "ui/Button.h"
#include "sound/SoundSource.h"

namespace Platform
{
void Button::PointerDown(const PointerEvent&)
{
    _pressed = true;
    if (TakesInput()) PlayTouch("press");
}

void Button::Click()
{
    if (TakesInput()) Clicked();
}
}
