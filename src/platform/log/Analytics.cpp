#include "log/Analytics.h"
#include "log/LogFiles.h"
#include <fmt/format.h>

namespace Platform
{
namespace
{
AnalyticsSink machine;

std::string Line(std::string_view first, const AnalyticsPairs& pairs)
{
    std::string line(first);
    for (const auto& [name, value] : pairs)
        line += fmt::format(" {}={:?}", name, value);
    return line;
}
}

constinit AnalyticsSink* Analytics::_sink = &machine;
void Analytics::UseMachine() { _sink = &machine; }

void AnalyticsSink::Event(std::string_view name, const AnalyticsPairs& pairs)
{
    if (_on) LogFiles::Append(".events", Line(name, pairs));
}
void AnalyticsSink::Collect(bool on) { _on = on; }
void AnalyticsSink::User(std::string_view id, const AnalyticsPairs& aliases)
{
    if (_on) LogFiles::Append(".events", Line(fmt::format("user {:?}", id), aliases));
}
}
