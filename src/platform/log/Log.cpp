#include "log/Log.h"
#include "log/LogLines.h"

namespace Platform
{
Signal<void(const LogEntry&)>& Log::Written()
{
    static auto& signal = *new Signal<void(const LogEntry&)>; // outlives every static that may still log
    return signal;
}

void Log::Write(LogLevel level, std::string_view text, std::string_view component) noexcept
{
    const LogEntry entry{level, text, component};
    const auto quietly = [](auto call) { // a failure here must not reach the caller
        try
        {
            call();
        }
        catch (...)
        {
        }
    };
    quietly([&] { LogLines::All().Add(entry); });
    quietly([&] { Written()(entry); });
}

void Log::OpenFile(const std::string& path) { LogLines::All().OpenFile(path); }

void Log::Flush() noexcept
{
    try
    {
        LogLines::All().Flush();
    }
    catch (...)
    {
    }
}
}
