#include "machine/CrashHandler.h"
#include "testing/Fakes.h"
#include <csignal>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>

using namespace Platform;
using namespace Platform::Testing;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace
{
// Lines of this file where the functions below crash.
constexpr int TouchLine = __LINE__ + 4, ThrowLine = __LINE__ + 12;
[[gnu::noinline]] void TouchNothing()
{
    void* guarded = mmap(nullptr, 4096, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    *static_cast<volatile int*>(guarded) = 1;
}
[[gnu::noinline]] int Overflow(volatile int* previous) // calls itself until the stack is full
{
    volatile int array[1000] = {*previous};
    if (array[0] == 5) return 0; // never, but the compiler can't know that
    return Overflow(array) + array[5];
}
inline void ThrowUncaught() { throw std::out_of_range("no such cell"); }

struct Crashes : testing::Test
{
    // Runs `crash` in a child process, which has to end by this signal, and returns its crash file.
    template<class F> std::string CrashFileOf(int signal, F crash)
    {
        const std::string file = folder / "child.crash";
        const pid_t child = fork();
        if (child == 0)
        {
            CrashHandler::Install(file);
            for (int i = 1; i <= 300; ++i)
                Log::Write(LogLevel::Info, fmt::format("line {}.", i));
            crash();
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == signal) << status;
        return Files::Read(file).value_or("");
    }
    TemporaryFolder folder;
};
}

TEST_F(Crashes, CrashLeavesReadableFile)
{
    EXPECT_THAT(
        CrashFileOf(SIGSEGV, [] { std::thread(TouchNothing).join(); }),
        AllOf(StartsWith("Corvane " + Device::Version() + " ended by SIGSEGV"),
              HasSubstr(fmt::format(
                  "first:\n  (anonymous namespace)::TouchNothing()  (src/platform/machine/tests/Crashes.cpp:{})\n",
                  TouchLine)),
              HasSubstr("line 101."), HasSubstr("line 300."), Not(HasSubstr("line 100.")))) // the last 200 lines
        << "with the stack and the last lines of the log";
    EXPECT_THAT(CrashFileOf(SIGABRT, [] { std::thread([] { ThrowUncaught(); }).join(); }),
                AllOf(HasSubstr("ThrowUncaught"),
                      HasSubstr(fmt::format("  (src/platform/machine/tests/Crashes.cpp:{})\n", ThrowLine)),
                      HasSubstr("Exception Uncaught: no such cell\n")));
    int first = 0;
    EXPECT_THAT(CrashFileOf(SIGSEGV, [&] { Overflow(&first); }), HasSubstr("::Overflow(int volatile*)"));
}
