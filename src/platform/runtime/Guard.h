#pragma once
#include <stdexcept>
#include <string_view>

namespace Platform
{
// Thrown to cancel a task or routine on purpose. Guard() doesn't log it.
struct TaskCancelled : std::runtime_error
{
    TaskCancelled() : std::runtime_error("Cancelled") {}
};

void LogCaught(std::string_view where) noexcept; // call it inside a catch block: logs the caught exception

// Calls a function and logs the exception that leaves it, so that the frame goes on with the next hook, action or
// routine.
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
