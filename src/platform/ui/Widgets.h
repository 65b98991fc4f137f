#pragma once

namespace Platform
{
// Registers all components of screens, and the attribute `rectangle`, for layout files. To be called at start-up.
void RegisterWidgets();
}
