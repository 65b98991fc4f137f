// There are two passes. The first one writes the file with system calls only, whatever state the process is in. Then
// the second one uses the heap and the debug information for a stack with names and lines, and replaces the file. If it
// fails or hangs, the process ends and the first file stays.
#include "machine/CrashHandler.h"
#include "log/RecentLines.h"
#include "machine/Device.h"
#include "machine/StackNames.h"
#include "runtime/Guard.h"
#include <algorithm>
#include <array>
#include <atomic>
#include <csignal>
#include <cstring>
#include <exception>
#include <execinfo.h>
#include <fcntl.h>
#include <semaphore>
#include <span>
#include <thread>
#include <ucontext.h>
#include <unistd.h>

namespace Platform
{
namespace
{
constexpr std::pair<int, std::string_view> Signals[] = {{SIGSEGV, "SIGSEGV, memory that isn't there"},
                                                        {SIGBUS, "SIGBUS, memory that can't be reached"},
                                                        {SIGFPE, "SIGFPE, a division by zero"},
                                                        {SIGILL, "SIGILL, no instruction of this processor"},
                                                        {SIGABRT, "SIGABRT, given up"}};
constinit char path[1024], freshPath[1032], version[32];
alignas(16) constinit std::array<char, 1 << 16> handlerStack{}; // the thread's own stack may have overflowed
std::atomic<pid_t> crashing = 0;

struct
{
    int number;
    const siginfo_t* info;
    std::span<void* const> stack;
} constinit crash{};
std::binary_semaphore asked{0}, answered{0};

void Put(int file, std::string_view text)
{
    if (write(file, text.data(), text.size()) < 0) return; // this failure can't be reported any more
}

void PutAddress(int file, uintptr_t address)
{
    char digits[] = "0x0000000000000000";
    for (char* at = digits + 17; address; address >>= 4)
        *at-- = "0123456789abcdef"[address & 15];
    Put(file, digits);
}

template<class Stack> bool WriteFile(const char* to, int number, const siginfo_t& info, Stack putStack)
{
    const int file = open(to, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file < 0) return false;
    Put(file, "Corvane ");
    Put(file, version);
    Put(file, " ended by ");
    for (const auto& [known, name] : Signals)
        if (known == number) Put(file, name);
    if (number == SIGSEGV || number == SIGBUS)
    {
        Put(file, ", at ");
        PutAddress(file, reinterpret_cast<uintptr_t>(info.si_addr));
    }
    Put(file, "\n\nStack, innermost first:\n");
    putStack(file);
    Put(file, "\nLast log lines:\n");
    RecentLines::WriteTo(file);
    return close(file) == 0;
}

void* Place(const ucontext_t& context) // the instruction that was interrupted
{
#if defined(__x86_64__)
    return reinterpret_cast<void*>(context.uc_mcontext.gregs[REG_RIP]);
#elif defined(__aarch64__)
    return reinterpret_cast<void*>(context.uc_mcontext.pc);
#endif
}

// Waits for a crash on a thread of its own, whose stack is still intact then, and writes the file with names.
void NameStack()
{
    asked.acquire();
    crashing = gettid();
    if (WriteFile(freshPath, crash.number, *crash.info, [](int file) { Put(file, StackNames(crash.stack)); }))
        std::rename(freshPath, path);
    answered.release();
}

void OnCrash(int number, siginfo_t* info, void* context)
{
    pid_t nobody = 0;
    if (!crashing.compare_exchange_strong(nobody, gettid()))
    {
        if (nobody == gettid()) _exit(128 + number); // the second pass failed
        for (;;)
            pause(); // another thread is handling a crash
    }
    std::signal(SIGALRM, SIG_DFL);
    alarm(10); // seconds; ends the process if this handler hangs

    std::array<void*, 64> frames;
    std::span<void*> stack(frames.data(), size_t(backtrace(frames.data(), int(frames.size()))));
    if (const auto own = std::ranges::find(stack, Place(*static_cast<ucontext_t*>(context))); own != stack.end())
        stack = {own, stack.end()}; // above it are only frames of this handler
    WriteFile(path, number, *info, [&](int file) { backtrace_symbols_fd(stack.data(), int(stack.size()), file); });
    crash = {number, info, stack};
    asked.release();
    answered.acquire();

    std::signal(number, SIG_DFL); // the default action ends the process with this signal
    raise(number);
}

[[noreturn]] void OnTerminate()
{
    if (const auto error = std::current_exception()) Guard("Uncaught", [&] { std::rethrow_exception(error); });
    std::abort();
}
}

void CrashHandler::Install(const std::string& file)
{
    if (file.empty() || file.size() >= sizeof path) return;
    std::strcpy(path, file.c_str());
    std::strcpy(freshPath, (file + ".new").c_str());
    Device::Version().copy(version, sizeof version - 1);
    void* first;
    backtrace(&first, 1); // loads the library that it needs, which a crashed process may not be able to

    const stack_t own{handlerStack.data(), 0, handlerStack.size()};
    sigaltstack(&own, nullptr);
    struct sigaction action{};
    action.sa_sigaction = OnCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const auto& [number, name] : Signals)
        sigaction(number, &action, nullptr);
    std::set_terminate(OnTerminate);
    std::thread(NameStack).detach();
}
}
