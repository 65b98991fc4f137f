#include "core/Log.h"

namespace VuriZaz
{
void Log::Error(std::string_view text) noexcept
{
    try
    {
        Platform::Log::Write(LogLevel::Error, std::string(ErrorPrefix) += text);
    }
    catch (const std::bad_alloc&)
    {
        Platform::Log::Write(LogLevel::Error, ErrorPrefix);
    }
}
}
