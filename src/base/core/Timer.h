#pragma once
#include "core/Singleton.h"
#include "runtime/Clock.h"

namespace VuriZaz
{
// The client's clock, which starts with the Timer and never goes back, and the server's clock, derived from it. Uses
// doubles and ticks, as milliseconds in a float would move in jumps after days. Main thread; GetTime and GetMSec: any
// thread.
class ElapsedTimer
{
public:
    static void Init() { _start = Clock::Ticks(); }
    // Seconds since Init(), read live.
    static double GetTime() { return std::chrono::duration<double>(Clock::Ticks() - _start).count(); }
    static uint32_t GetMSec()
    {
        return uint32_t(std::chrono::floor<std::chrono::milliseconds>(Clock::Ticks() - _start).count());
    }

    static void SetServerTime(double milliseconds); // current time of the server; 0 is ignored
    static uint32_t GetServerTime() { return GetMSec() + _offset; }

    // The time at which this frame began.
    static void SetFrameTime() { _frameTime = GetTime(); }
    static double GetFrameTime() { return _frameTime; }
    static double GetServerFrameTime() { return _frameTime * 1000 - _clientTime + _serverTime; } // milliseconds

    static uint32_t GetLatestTime() { return _latest; } // whole seconds of GetTime() at the last Timer::Advance()
    static void SetLatestTime(uint32_t seconds) { _latest = seconds; }

private:
    static inline Tick _start{};
    static inline double _frameTime = 0;                   // seconds
    static inline double _clientTime = 0, _serverTime = 0; // milliseconds, when the server last sent its time
    static inline uint32_t _offset = 0;                    // server minus client in milliseconds; wraps
    static inline uint32_t _latest = 0;                    // seconds
};

// The program has one Timer. The application advances it once a frame, after SetFrameTime().
class Timer : public Singleton<Timer>
{
public:
    Timer() { ElapsedTimer::Init(); }
    void Advance();

    double GetTime() const { return ElapsedTimer::GetTime(); }
    uint32_t GetTimeMilliseconds() const { return ElapsedTimer::GetMSec(); }
    float GetElapsedTime() const { return _elapsed; }      // seconds between the last two advances
    double GetCurrentTime() const { return _currentTime; } // at the last Advance()
    // Both change the current time only until the next Advance().
    void SetBaseTime() { _currentTime = 0; }
    void Adjust(int32_t seconds) { _currentTime += seconds; }
    int64_t GetTimestamp() const { return Clock::UnixSeconds(); } // of this device's calendar

    // The server's calendar: Unix seconds when it last sent PacketGCTime. It stands still in between, and has nothing
    // to do with ElapsedTimer::GetServerTime().
    static int32_t GetServerTime() { return _serverTime; }
    static void SetServerTime(int32_t time) { _serverTime = time; }

private:
    static inline int32_t _serverTime = 0;
    Tick _last = Clock::Ticks();
    double _currentTime = 0;
    float _elapsed = 0;
};
}
