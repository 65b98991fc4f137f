#pragma once
#include <span>
#include <string>

namespace Platform
{
// Returns function, file and line of each frame of a backtrace that begins where the program stopped.
std::string StackNames(std::span<void* const> frames);
}
