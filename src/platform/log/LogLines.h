#pragma once
#include "log/Log.h"
#include <map>
#include <mutex>
#include <string>

namespace Platform
{
// The log as lines: console, file and the crash handler's memory get the same ones. Any thread.
class LogLines
{
public:
    static LogLines& All();
    static std::string Now(); // "2026-05-31 18:04:59.021", UTC

    void Add(const LogEntry& entry);
    void OpenFile(const std::string& path);
    void Flush();

private:
    void EndSecond();
    void Put(std::string_view line);

    std::mutex _lock;
    std::map<std::string, int> _counts; // of the lines of this second
    double _second = 0;                 // when it began
    int _file = -1;
};
}
