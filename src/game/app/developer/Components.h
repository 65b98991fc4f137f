#pragma once

namespace GameMain
{
void RegisterDeveloperComponents(); // for scenes and templates of developers
}
