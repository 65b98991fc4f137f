#include "runtime/Guard.h"
#include "log/Log.h"

namespace Platform
{
void LogCaught(std::string_view where) noexcept
{
    try
    {
        throw;
    }
    catch (const TaskCancelled&)
    {
        // on purpose, so it isn't logged
    }
    catch (const std::exception& failure)
    {
        Log::Write(LogLevel::Exception, failure.what(), where);
    }
    catch (...)
    {
        Log::Write(LogLevel::Exception, "Unknown exception", where);
    }
}
}
