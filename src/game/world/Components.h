#pragma once

namespace GameMain
{
// Registers the components of this folder for templates. Call it at start-up.
void RegisterWorldComponents();
}
