#pragma once
#include <exception>
#include <string>
#include <string_view>

namespace Platform
{
// Receives reports of errors, from any thread. This base class writes them to a file in the log folder; nothing leaves
// the machine.
struct CrashSink
{
    virtual ~CrashSink() = default;
    virtual void Log(std::string_view text);
    virtual void Report(std::string_view error, bool fatal);
};

// Reports errors that the program has survived, and the last one before it ends. Any thread. Crashes of the process
// itself are the task of machine/CrashHandler.h.
class Crash
{
public:
    static void Log(std::string_view text) noexcept; // context for later reports
    static void Report(const std::exception& error, bool fatal = false) noexcept;

    static void Use(CrashSink& sink); // it must live until another one is used
    static void UseMachine();         // the file in the log folder
};
}
