#pragma once
#include "runtime/Signal.h"
#include <string_view>

namespace Platform
{
enum class LogLevel : uint8_t { Info, Warning, Error, Exception };

struct LogEntry
{
    LogLevel level;
    std::string_view text;
    std::string_view component; // the writer, may be empty
};

// The program's log. Any thread; never throws.
class Log
{
public:
    // Writes to the console and, after OpenFile(), to the file. Of equal lines it writes at most 10 a second, then how
    // many more there were.
    static void Write(LogLevel level, std::string_view text, std::string_view component = {}) noexcept;

    // Raised for every entry, on the thread that writes it, with the text exactly as written.
    static Signal<void(const LogEntry&)>& Written();

    static void OpenFile(const std::string& path); // closes the previous file; an empty path opens none
    static void Flush() noexcept;                  // writes the counts of equal lines that are due; called once a frame
};
}
