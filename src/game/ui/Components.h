#pragma once

namespace GameMain
{
// Registers the dialogs and menus for templates. The client calls these four functions at start-up.
void RegisterDialogs();

// Registers the parts of slots and logic windows.
void RegisterSlots();

// Registers the buttons and boards of the playing view.
void RegisterControls();

// Registers small widgets for any screen, and a grid of slots that fills itself.
void RegisterToolkit();

// Creates the systems that windows with slots need, unless they exist: UpdateManager, WindowManager, MouseController
// and TextureManager. In the game, MainApplication creates them; tests and the gallery call this function.
void OpenWindowSystems();
}
