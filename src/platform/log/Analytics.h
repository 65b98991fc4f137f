#pragma once
#include "runtime/Guard.h"
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Platform
{
using AnalyticsPairs = std::vector<std::pair<std::string, std::string>>;

// Receives what players do. This base class writes it to a file of this start; nothing leaves the machine.
struct AnalyticsSink
{
    virtual ~AnalyticsSink() = default;
    virtual void Event(std::string_view name, const AnalyticsPairs& pairs);
    virtual void Collect(bool on);
    virtual void User(std::string_view id, const AnalyticsPairs& aliases);

private:
    bool _on = false;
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

    static void Use(AnalyticsSink& sink) { _sink = &sink; }
    static void UseMachine();

private:
    static AnalyticsSink* _sink;
};
}
