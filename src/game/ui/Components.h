#pragma once

namespace GameMain
{
// Makes the dialogs and menus known to templates; at start-up.
void RegisterDialogs();
}
