#include "log/Crash.h"
#include "log/LogFiles.h"
#include "log/RecentLines.h"
#include "runtime/ComponentType.h"
#include <atomic>
#include <fmt/format.h>

namespace Platform
{
namespace
{
CrashSink machine;
constinit std::atomic<CrashSink*> sink = &machine;
}

void CrashSink::Log(std::string_view text)
{
    RecentLines::Add(fmt::format("{}\n", text));
    LogFiles::Append(".reports", text);
}

void CrashSink::Report(std::string_view error, bool fatal)
{
    LogFiles::Append(".reports", fmt::format("{}: {}", fatal ? "FATAL" : "ERROR", error));
}

void Crash::Log(std::string_view text) noexcept
{
    try
    {
        sink.load()->Log(text);
    }
    catch (...) // reporting an error must not cause another one
    {
    }
}

void Crash::Report(const std::exception& error, bool fatal) noexcept
{
    try
    {
        sink.load()->Report(fmt::format("{}: {}", NameOf(typeid(error)), error.what()), fatal);
    }
    catch (...) // as in Log
    {
    }
}

void Crash::Use(CrashSink& other) { sink = &other; }
void Crash::UseMachine() { sink = &machine; }
}
