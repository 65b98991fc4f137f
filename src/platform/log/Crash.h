#pragma once
#include <exception>
#include <string>
#include <string_view>

namespace Platform
{
// Receives reports of errors. This base class writes them to a file of this start; nothing leaves the machine. Any
// thread.
struct CrashSink
{
    virtual ~CrashSink() = default;
    virtual void Log(std::string_view text);
    virtual void Report(std::string_view error, bool fatal);
};

class Crash
{
public:
    static void Log(std::string_view text) noexcept; // context for later reports
    static void Report(const std::exception& error, bool fatal = false) noexcept;

    static void Use(CrashSink& sink);
    static void UseMachine();
};
}
