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
    std::string_view component; // who writes, may be empty
};

// Any thread; never throws.
class Log
{
public:
    static void Write(LogLevel level, std::string_view text, std::string_view component = {}) noexcept;

    // Gets every entry, on the thread that writes it, the text exactly as written.
    static Signal<void(const LogEntry&)>& Written();
};
}
