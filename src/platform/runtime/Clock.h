#pragma once
#include <chrono>
#include <cstdint>

namespace Platform
{
using Tick = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>; // 100 ns
using UtcTime = std::chrono::sys_time<Tick>;
using LocalTime = std::chrono::local_time<Tick>;

// The clock's source of time. Tests install their own with Clock::Use().
struct ClockSource
{
    virtual ~ClockSource() = default;
    virtual Tick SinceStart() const; // monotonic, running on while the device sleeps
    virtual UtcTime Utc() const;
    virtual Tick LocalOffset(UtcTime at) const; // local time minus UTC
};

class Clock
{
public:
    // Game time, seconds. Constant during a frame; inside a fixed step the time of that step.
    static double Time() { return _time; }
    static float Delta() { return _delta; }
    static float UnscaledDelta() { return _unscaledDelta; }
    // Real time, seconds: the sum of the lengths of all frames, also of long pauses. For timeouts that go on while the
    // game sleeps.
    static double UnscaledTime() { return _unscaledTime; }
    static constexpr float FixedDelta() { return 0.02f; }
    static inline float TimeScale = 1; // factor of game time; 0 stops the game, but not the user interface
    static uint32_t Frame() { return _frame; }
    static inline int TargetFrameRate = -1; // frames a second; -1 = the default of Application
    // Call it while something on the screen moves: the next frame starts soon, whatever the target rate is.
    static void KeepSmooth() { _smooth = _frame; }
    static bool IsSmooth() { return _smooth == _frame; }

    // Read live, any thread.
    static double RealTime() { return std::chrono::duration<double>(Ticks()).count(); } // seconds since start
    // RealTime() without the time that scripts have skipped with Skip(): for timeouts of requests to other machines.
    static double PassedTime();
    static Tick Ticks() { return _source->SinceStart(); }
    static UtcTime UtcNow() { return _source->Utc(); }
    static LocalTime LocalNow() { return ToLocal(UtcNow()); }
    static LocalTime ToLocal(UtcTime at) { return LocalTime((at + _source->LocalOffset(at)).time_since_epoch()); }
    static int64_t UnixSeconds()
    {
        return std::chrono::floor<std::chrono::seconds>(UtcNow()).time_since_epoch().count();
    }

    static void Use(ClockSource& source) { _source = &source; }
    static void UseMachine();
    static void Skip(double seconds); // advances the machine's clocks, for scripts
    static void SetTime(double time); // for tests: the next frame continues from here

private:
    friend class Frame;
    static constexpr double LongestFrame = 1.0 / 3; // seconds; game time advances by no more than this in a frame
    static ClockSource* _source;
    static inline double _time = 0, _fixedTime = 0, _unscaledTime = 0;
    static inline float _delta = 0, _unscaledDelta = 0;
    static inline uint32_t _frame = 0, _smooth = 0; // numbers of the current frame, and of the last KeepSmooth()
};
}
