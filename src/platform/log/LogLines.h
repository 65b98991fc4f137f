#pragma once
#include "log/Log.h"
#include <map>
#include <mutex>
#include <string>

namespace Platform
{
// Turns log entries into lines, for the console, the file and the crash handler's memory (RecentLines). Any thread.
class LogLines
{
public:
    static LogLines& Instance();
    static std::string Now(); // "2026-05-31 18:04:59.021", UTC

    void Add(const LogEntry& entry);
    void OpenFile(const std::string& path);
    void Flush();

private:
    void WriteDueCounts();
    void Write(std::string_view line);

    std::mutex _lock;
    std::map<std::string, int> _counts; // how often each line was logged in the current second
    double _secondStart = 0;            // Clock::RealTime() at which this second began
    int _file = -1;                     // file descriptor, -1 = none
};
}
