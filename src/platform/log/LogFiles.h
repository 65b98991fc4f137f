#pragma once
#include <string>
#include <string_view>

namespace Platform
{
// The files that one start of the program leaves in the log folder, all under one name made of its time: `.log`,
// `.reports`,
// `.events` and, if it crashed, `.crash`. The files of the last 5 starts are kept. Any thread.
class LogFiles
{
public:
    static void Open(const std::string& folder); // begins a start; until then nothing is written
    static void Close();
    static std::string PathOf(std::string_view ending); // empty while closed
    static void Append(std::string_view ending, std::string_view line);
};
}
