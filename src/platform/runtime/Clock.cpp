#include "runtime/Clock.h"
#include <atomic>
#include <ctime>

namespace Platform
{
using namespace std::chrono;

namespace
{
Tick BootTime()
{
    timespec now;
    clock_gettime(CLOCK_BOOTTIME, &now);
    return duration_cast<Tick>(seconds(now.tv_sec) + nanoseconds(now.tv_nsec));
}
const Tick processStart = BootTime();
ClockSource machine;
constinit std::atomic<Tick> skipped = Tick(0);
}

constinit ClockSource* Clock::_source = &machine;

Tick ClockSource::SinceStart() const { return BootTime() - processStart + skipped.load(std::memory_order_relaxed); }
UtcTime ClockSource::Utc() const { return floor<Tick>(system_clock::now()) + skipped.load(std::memory_order_relaxed); }

Tick ClockSource::LocalOffset(UtcTime at) const
{
    const time_t second = floor<seconds>(at).time_since_epoch().count();
    tm local{};
    localtime_r(&second, &local);
    return seconds(local.tm_gmtoff);
}

void Clock::UseMachine() { _source = &machine; }
double Clock::PassedTime() { return RealTime() - duration<double>(skipped.load()).count(); }
void Clock::Skip(double seconds) { skipped = skipped.load() + duration_cast<Tick>(duration<double>(seconds)); }

void Clock::SetTime(double time) { _time = _fixedTime = time; }
}
