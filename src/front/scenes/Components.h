#pragma once

namespace GameMain
{
// Makes every component that templates and scenes may name known to them; at start-up.
void RegisterGameComponents();
}
