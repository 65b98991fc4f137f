#include "log/Analytics.h"
#include "log/LogFiles.h"
#include <fmt/format.h>

namespace Platform
{
namespace
{
AnalyticsSink machine;

// Makes a line such as `login user="bob" result="ok"`.
std::string MakeLine(std::string_view event, const AnalyticsPairs& pairs)
{
    std::string line(event);
    for (const auto& [name, value] : pairs)
        line += fmt::format(" {}={:?}", name, value);
    return line;
}
}

constinit AnalyticsSink* Analytics::_sink = &machine;
void Analytics::UseMachine() { _sink = &machine; }

void AnalyticsSink::Event(std::string_view name, const AnalyticsPairs& pairs)
{
    if (_isCollecting) LogFiles::Append(".events", MakeLine(name, pairs));
}
void AnalyticsSink::Collect(bool on) { _isCollecting = on; }
void AnalyticsSink::User(std::string_view id, const AnalyticsPairs& aliases)
{
    if (_isCollecting) LogFiles::Append(".events", MakeLine(fmt::format("user {:?}", id), aliases));
}
}
