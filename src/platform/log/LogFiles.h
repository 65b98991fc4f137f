#pragma once
#include <string>
#include <string_view>

namespace Platform
{
// The files that one run of the program leaves in the log folder. Their name is its start time, and their endings are
// `.log`, `.reports`, `.events` and, if it crashed, `.crash`. The files of the last 5 runs are kept. Any thread.
class LogFiles
{
public:
    static void Open(const std::string& folder); // chooses the name and opens the log; until then nothing is written
    static void Close();
    static std::string PathOf(std::string_view ending);                 // such as ".crash"; empty while closed
    static void Append(std::string_view ending, std::string_view line); // adds the time
};
}
