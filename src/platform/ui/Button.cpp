#include "ui/Button.h"

namespace Platform
{
void Button::Click()
{
    if (TakesInput()) Clicked();
}
}
