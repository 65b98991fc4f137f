#include "machine/Application.h"
#include "drawing/Surface.h"
#include "log/Log.h"
#include "log/LogFiles.h"
#include "machine/CrashHandler.h"
#include "machine/Credentials.h"
#include "machine/Device.h"
#include "machine/Folders.h"
#include "machine/Options.h"
#include "machine/Preferences.h"
#include "machine/Random.h"
#include "machine/Script.h"
#include "runtime/Clock.h"
#include "runtime/DestroyBatch.h"
#include "runtime/Frame.h"
#include "runtime/Jobs.h"
#include "runtime/MainQueue.h"
#include "runtime/Pool.h"
#include "runtime/Scene.h"
#include "sound/Speakers.h"
#include "ui/ScreenDump.h"
#include <csignal>
#include <cstring>
#include <fmt/format.h>
#include <malloc.h>
#include <thread>

namespace Platform
{
namespace
{
volatile std::sig_atomic_t quitting = false; // also set by a signal
std::string failure;                         // why the program ends; empty = no failure
// In real time, seconds.
double lastFrameTime = -1; // -1 = there was none yet
double nextFrameTime = 0;

uint64_t CreateSeed()
{
    uint64_t seed;
    std::memcpy(&seed, Random::SecureBytes(sizeof seed).data(), sizeof seed);
    return seed;
}
}

// Keeps the heap compact, which would otherwise grow with each change of lands: one heap for all threads, large blocks
// outside of it.
static void ConfigureHeap()
{
#ifdef __GLIBC__
    mallopt(M_ARENA_MAX, 1);
    mallopt(M_MMAP_THRESHOLD, 128 << 10);
    mallopt(M_TRIM_THRESHOLD, 128 << 20); // bytes; less free memory at the heap's end waits for ReturnMemory()
#endif
}

void Application::ReturnMemory()
{
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

void Application::Quit() { quitting = true; }
void Application::Fail(std::string reason)
{
    Log::Write(LogLevel::Error, reason);
    failure = std::move(reason);
    Quit();
}

bool Application::Quitting() { return quitting; }

void Application::RunFrame()
{
    constexpr int DefaultRate = 60; // frames a second
    int rate = Clock::TargetFrameRate > 0 ? Clock::TargetFrameRate : DefaultRate;
    if (Clock::IsSmooth()) rate = std::max(rate, DefaultRate);
    // After a slow frame the next one follows at once, but missed frames aren't made up for.
    nextFrameTime = std::max(nextFrameTime + 1.0 / rate, Clock::RealTime());
    std::this_thread::sleep_for(std::chrono::duration<double>(nextFrameTime - Clock::RealTime()));
    const double now = Clock::RealTime();
    const double passed = lastFrameTime < 0 ? 0 : now - lastFrameTime;
    lastFrameTime = now;
    Frame::Run(passed);
}

void Application::SkipFrame(double seconds)
{
    Clock::Skip(seconds);
    lastFrameTime = Clock::RealTime();
    Frame::Run(seconds);
}

void Application::DestroyObjects()
{
    const std::vector<Scene*> scenes(Scene::All().begin(), Scene::All().end());
    for (Scene* scene : scenes)
        if (scene != &Scene::Persistent()) scene->DestroyRoots();
    Scene::Persistent().DestroyRoots();
    DestroyBatch::EndFrame();
    quitting = false; // in tests, another program follows
}

void Application::Open(const Options& options)
{
    Options::Given = options;
    Folders::KeepAllIn(options.data);
    LogFiles::Open(Folders::Logs());
    CrashHandler::Install(LogFiles::PathOf(".crash"));
    LogFiles::Append(
        ".log", fmt::format("Corvane {} on {}", Device::Version(), Device::System().value_or("an unknown system")));
    static PreferenceStore preferences(Folders::Settings() + "/preferences");
    Preferences::Use(preferences);
    if (options.data.empty())
        Credentials::UseMachine(); // a player with a folder of their own doesn't share the machine's passwords
    Random::Seed(options.seed ? *options.seed : CreateSeed());
    if (!options.offscreen) Speakers::UseMachine();
    Frame::AddToStep(FrameStep::Saving, [] { Log::Flush(); });
}

bool Application::Play(const Options& options)
{
    std::string error;
    if (!options.script.empty())
        error = Script::Play(options.script);
    else if (options.offscreen)
        error = Script::Parse("start", "step 3", error)->Run(); // 3 seconds, until the first screen is shown
    if (!error.empty()) Log::Write(LogLevel::Error, error, "Script");
    while (!options.offscreen && !quitting)
        RunFrame();
    return error.empty();
}

void Application::Close()
{
    DestroyObjects();
    Quit();        // DestroyObjects() has reset it; from now on no scene is loaded
    Pool::Close(); // before the main queue, because its work may still post there
    // Ends tasks that have waited for the pool. Some need several rounds; one that always posts again doesn't count.
    constexpr int MaxRounds = 100;
    for (int round = 0; round < MaxRounds && MainQueue::Drain(); ++round)
    {
    }
    Surface::Close();
    Speakers::Close();
    Preferences::Close();
    Jobs::SetWorkers(0); // joins the workers
    MainQueue::Close();
    Log::Flush();
}

int Application::Main(const Options& options, void (*start)())
{
    ConfigureHeap(); // before there are other threads
    Open(options);
    // The terminal was closed: ends in order, so that changes are saved.
    std::signal(SIGHUP, [](int) { quitting = true; });
    static const Lifetime Life;
    Surface::CloseRequested().Add(Life, [] { Device::Quit(); }); // as the game's own buttons do
    bool succeeds = Surface::Open({.width = options.width, .height = options.height, .window = !options.offscreen});
    if (succeeds)
    {
        start();
        succeeds = Play(options);
        if (!options.picture.empty()) succeeds &= Surface::SavePicture(options.picture);
        if (!options.dump.empty()) succeeds &= SaveScreenDump(options.dump);
    }
    Close();
    if (!failure.empty() && !options.offscreen) Surface::ShowMessage(failure);
    return succeeds && failure.empty() ? 0 : 1;
}
}
