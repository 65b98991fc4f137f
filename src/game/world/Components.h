#pragma once

namespace GameMain
{
// Makes the components of this folder known to templates and scenes. Call it at start-up.
void RegisterWorldComponents();
}
