#pragma once

namespace GameMain
{
// Registers all components, so that templates and scenes can use them. Called once at start-up.
void RegisterGameComponents();
}
