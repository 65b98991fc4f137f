#pragma once

namespace GameMain
{
// Makes this room's components known to templates; at start-up.
void RegisterWorldComponents();
}
