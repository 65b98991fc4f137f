#pragma once

namespace Platform
{
// Makes the components of this room known to layout files, and the attribute `rectangle`. For start-up.
void RegisterWidgets();
}
