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
constinit char path[1024], temporaryPath[1032], version[32];
alignas(16) constinit std::array<char, 1 << 16> handlerStack{}; // the thread's own stack may have overflowed
std::atomic<pid_t> handlingThread = 0;                          // 0 = no crash

// Passed from the first pass to the second.
struct
{
    int signal;
    const siginfo_t* info;
    std::span<void* const> stack;
} constinit crash{};
std::binary_semaphore hasCrashed{0}, hasNames{0}; // start and end of the second pass

// The Put functions use no heap.
void Put(int file, std::string_view text)
{
    if (write(file, text.data(), text.size()) < 0) return; // this failure can't be reported any more
}

void PutAddress(int file, uintptr_t address)
{
    char text[] = "0x0000000000000000";
    for (size_t i = sizeof text - 2; address; address >>= 4) // from the last digit on
        text[i--] = "0123456789abcdef"[address & 15];
    Put(file, text);
}

template<class PutStack> bool WriteFile(const char* filePath, int signal, const siginfo_t& info, PutStack putStack)
{
    const int file = open(filePath, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file < 0) return false;
    Put(file, "Corvane ");
    Put(file, version);
    Put(file, " ended by ");
    for (const auto& [number, description] : Signals)
        if (number == signal) Put(file, description);
    if (signal == SIGSEGV || signal == SIGBUS)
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

// Returns the address of the instruction that was interrupted.
void* InstructionOf(const ucontext_t& context)
{
#if defined(__x86_64__)
    return reinterpret_cast<void*>(context.uc_mcontext.gregs[REG_RIP]);
#elif defined(__aarch64__)
    return reinterpret_cast<void*>(context.uc_mcontext.pc);
#endif
}

// The second pass. It waits for a crash on a thread of its own, whose stack is still intact then, and writes the file
// with names.
void WriteNamesAfterCrash()
{
    hasCrashed.acquire();
    handlingThread = gettid();
    if (WriteFile(temporaryPath, crash.signal, *crash.info, [](int file) { Put(file, StackNames(crash.stack)); }))
        std::rename(temporaryPath, path);
    hasNames.release();
}

// The first pass, called for each signal of a crash.
void OnCrash(int signal, siginfo_t* info, void* context)
{
    pid_t handler = 0;
    const bool isFirst = handlingThread.compare_exchange_strong(handler, gettid()); // else sets `handler`
    if (!isFirst)
    {
        if (handler == gettid()) _exit(128 + signal); // one of the two passes has crashed, too
        for (;;)
            pause(); // another thread is handling a crash, and then ends the process
    }
    std::signal(SIGALRM, SIG_DFL);
    alarm(10); // seconds; ends the process if this handler hangs

    std::array<void*, 64> frames;
    std::span<void*> stack(frames.data(), size_t(backtrace(frames.data(), int(frames.size()))));
    const auto crashed = std::ranges::find(stack, InstructionOf(*static_cast<ucontext_t*>(context)));
    if (crashed != stack.end()) stack = {crashed, stack.end()}; // before it are only frames of this handler
    WriteFile(path, signal, *info, [&](int file) { backtrace_symbols_fd(stack.data(), int(stack.size()), file); });
    crash = {signal, info, stack};
    hasCrashed.release();
    hasNames.acquire();

    std::signal(signal, SIG_DFL); // the default action ends the process with this signal
    raise(signal);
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
    std::strcpy(temporaryPath, (file + ".new").c_str());
    Device::Version().copy(version, sizeof version - 1);
    void* ignored;
    backtrace(&ignored, 1); // loads the library that it needs, which a crashed process may not be able to

    const stack_t stack{.ss_sp = handlerStack.data(), .ss_flags = 0, .ss_size = handlerStack.size()};
    sigaltstack(&stack, nullptr); // for this thread only: if the stack of another one overflows, there is no file
    struct sigaction action{};
    action.sa_sigaction = OnCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const auto& [number, description] : Signals)
        sigaction(number, &action, nullptr);
    std::set_terminate(OnTerminate);
    std::thread(WriteNamesAfterCrash).detach();
}
}
