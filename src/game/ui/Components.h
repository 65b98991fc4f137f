#pragma once

namespace GameMain
{
// Registers the dialogs and menus for templates. Call it at start-up, like the next three.
void RegisterDialogs();

// Registers the parts of slots and logic windows.
void RegisterSlots();

// Registers the buttons and boards of the playing view.
void RegisterControls();

// Registers small widgets for any screen, and a grid of slots that fills itself.
void RegisterToolkit();

// Creates the systems that windows with slots need, where no application does it: in pages and tests. These are
// UpdateManager, WindowManager, MouseController and TextureManager, unless they exist.
void OpenWindowSystems();
}
