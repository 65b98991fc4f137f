#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Platform
{
using AnalyticsPairs = std::vector<std::pair<std::string, std::string>>;

// Gets what players do. This one writes it to a file of this start; nothing leaves the machine.
struct AnalyticsSink
{
    virtual ~AnalyticsSink() = default;
    virtual void Event(std::string_view name, const AnalyticsPairs& pairs);
    virtual void Collect(bool on);
    virtual void User(std::string_view id, const AnalyticsPairs& aliases);

private:
    bool _on = false;
};

class Analytics
{
public:
    static void Event(std::string_view name, const AnalyticsPairs& pairs = {}) { _sink->Event(name, pairs); }
    static void Collect(bool on) { _sink->Collect(on); } // off until told
    static void User(std::string_view id, const AnalyticsPairs& aliases = {}) { _sink->User(id, aliases); }

    static void Use(AnalyticsSink& sink) { _sink = &sink; }
    static void UseMachine();

private:
    static AnalyticsSink* _sink;
};
}
