#pragma once
#include "assets/Assets.h"

namespace Platform
{
// An asset that belongs to the program itself, such as fonts and the look. Where no catalogue has it (in tests and tools,
// which open others or none), it is read from the folder beside the program. None and one log line if it is missing.
Asset<std::string> LoadOwnFile(const std::string& address);
}
