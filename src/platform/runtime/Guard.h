#pragma once
#include <stdexcept>
#include <string_view>

namespace Platform
{
// Ends a task or routine as wished; the guard does not log it.
struct TaskCancelled : std::runtime_error
{
    TaskCancelled() : std::runtime_error("Cancelled") {}
};

void LogCaught(std::string_view where) noexcept; // inside a catch block: logs what was caught

// The one place in which a failure of game code stops: the frame goes on with the next hook, action or routine.
template<class F> void Guard(std::string_view where, F&& call)
{
    try
    {
        call();
    }
    catch (...)
    {
        LogCaught(where);
    }
}
}
