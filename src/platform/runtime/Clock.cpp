#include "runtime/Clock.h"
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
}

constinit ClockSource* Clock::_source = &machine;

Tick ClockSource::SinceStart() const { return BootTime() - processStart; }
UtcTime ClockSource::Utc() const { return floor<Tick>(system_clock::now()); }

Tick ClockSource::LocalOffset(UtcTime at) const
{
    const time_t second = floor<seconds>(at).time_since_epoch().count();
    tm local{};
    localtime_r(&second, &local);
    return seconds(local.tm_gmtoff);
}

void Clock::UseMachine() { _source = &machine; }

void Clock::SetTime(double time) { _time = _fixedTime = time; }
}
