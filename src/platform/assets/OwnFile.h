#pragma once
#include "assets/Assets.h"

namespace Platform
{
// Loads a file that the program itself needs, such as a font or the theme. If the catalogue lacks it (tests and tools
// open others or none), it is read from the folder beside the program. Returns null, with a line in the log, if it is
// missing.
Asset<std::string> LoadOwnFile(const std::string& address);
}
