#include "log/Log.h"
#include "log/LogLines.h"

namespace Platform
{
namespace
{
// A failure to log must not reach the code that wanted to log something.
template<class F> void IgnoreExceptions(F call) noexcept
{
    try
    {
        call();
    }
    catch (...)
    {
    }
}
}

Signal<void(const LogEntry&)>& Log::Written()
{
    static auto& signal = *new Signal<void(const LogEntry&)>; // outlives every static that may still log
    return signal;
}

void Log::Write(LogLevel level, std::string_view text, std::string_view component) noexcept
{
    const LogEntry entry{level, text, component};
    IgnoreExceptions([&] { LogLines::Instance().Add(entry); });
    IgnoreExceptions([&] { Written()(entry); });
}

void Log::OpenFile(const std::string& path) { LogLines::Instance().OpenFile(path); }

void Log::Flush() noexcept
{
    IgnoreExceptions([] { LogLines::Instance().Flush(); });
}
}
