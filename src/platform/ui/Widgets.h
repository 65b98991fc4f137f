#pragma once

namespace Platform
{
// Registers the components of the platform, and the attribute `rectangle`, for layout files. To be called at start-up.
void RegisterWidgets();
}
