#pragma once

namespace GameMain
{
// Registers components for scenes and templates of developers. The game itself doesn't call it.
void RegisterDeveloperComponents();
}
