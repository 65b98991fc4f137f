#pragma once
#include <string>

namespace Platform
{
// Leaves a readable file when the process crashes: what happened, the stack with functions and lines, and the last log
// lines. An exception that nobody catches counts as a crash.
class CrashHandler
{
public:
    static void Install(const std::string& file); // for the whole process; the file is only made by a crash
};
}
