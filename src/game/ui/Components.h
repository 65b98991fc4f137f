#pragma once

namespace GameMain
{
// Makes the dialogs and menus known to templates; at start-up.
void RegisterDialogs();

// The parts of slots and logic windows; at start-up.
void RegisterSlots();

// Buttons and boards of the playing view; at start-up.
void RegisterControls();

// Small widgets for any screen, and a grid of slots that fills itself; at start-up.
void RegisterToolkit();

// What windows with slots need, where no application runs: in pages and tests. Makes what is missing of UpdateManager, WindowManager,
// MouseController and TextureManager.
void OpenWindowSystems();
}
