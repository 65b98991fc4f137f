#pragma once
#include <string>

namespace Platform
{
// Writes a readable file when the process crashes: the reason, the stack with functions and lines, and the last log
// lines. An uncaught exception counts as a crash.
class CrashHandler
{
public:
    static void Install(const std::string& file); // for the whole process; only a crash creates the file
};
}
