#pragma once
#include "runtime/Guard.h"
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Platform
{
using AnalyticsPairs = std::vector<std::pair<std::string, std::string>>; // names and values

// Receives events about what players do. This base class writes them to a file in the log folder; nothing leaves the
// machine.
struct AnalyticsSink
{
    virtual ~AnalyticsSink() = default;
    virtual void Event(std::string_view name, const AnalyticsPairs& pairs);
    virtual void Collect(bool on); // while off, events are dropped
    virtual void User(std::string_view id, const AnalyticsPairs& aliases);

private:
    bool _isCollecting = false;
};

// Reports what players do. If the sink fails, the game goes on.
class Analytics
{
public:
    static void Event(std::string_view name, const AnalyticsPairs& pairs = {})
    {
        Guard("Analytics", [&] { _sink->Event(name, pairs); });
    }
    static void Collect(bool on) // off by default
    {
        Guard("Analytics", [&] { _sink->Collect(on); });
    }
    static void User(std::string_view id, const AnalyticsPairs& aliases = {})
    {
        Guard("Analytics", [&] { _sink->User(id, aliases); });
    }

    static void Use(AnalyticsSink& sink) { _sink = &sink; } // it must live until another one is used
    static void UseMachine();                               // the file in the log folder

private:
    static AnalyticsSink* _sink;
};
}
