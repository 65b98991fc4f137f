#include "log/Log.h"
#include <cstdio>

namespace Platform
{
Signal<void(const LogEntry&)>& Log::Written()
{
    static auto& signal = *new Signal<void(const LogEntry&)>; // outlives every static that may still log
    return signal;
}

void Log::Write(LogLevel level, std::string_view text, std::string_view component) noexcept
{
    static constexpr const char* Names[] = {"Info", "Warning", "Error", "Exception"};
    try
    {
        std::fprintf(stderr, "[%s] %.*s%s%.*s\n", Names[size_t(level)], int(component.size()), component.data(), component.empty() ? "" : ": ",
                     int(text.size()), text.data());
        Written()({level, text, component});
    }
    catch (...)
    {
    } // a listener that fails must not fail who writes
}
}
