#include "core/Timer.h"
#include "runtime/Numbers.h"

namespace VuriZaz
{
void ElapsedTimer::SetServerTime(double milliseconds)
{
    if (milliseconds == 0) return;
    _serverTime = milliseconds;
    _clientTime = GetTime() * 1000;
    _offset = uint32_t(RoundEven<int64_t>(_serverTime - _clientTime));
}

void Timer::Advance()
{
    const Tick now = Clock::Ticks();
    _elapsed = std::chrono::duration<float>(now - std::exchange(_last, now)).count();
    _currentTime = GetTime();
    ElapsedTimer::SetLatestTime(Truncate<uint32_t>(_currentTime));
}
}
