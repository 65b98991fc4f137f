#pragma once
#include <algorithm>

namespace GameMain
{
// Detects a connection that has died without a disconnect. A server that pings rarely is given more time. Times are in
// seconds.
class SilenceWatch
{
public:
    void Hear(double now, bool isPing)
    {
        _heard = now;
        if (!isPing) return;
        if (_ping) _gap = std::max(_gap, now - _ping);
        _ping = now;
    }
    double LastHeard() const { return _heard; }
    bool IsDead(double now) // call once a frame
    {
        // After a longer gap between frames the program was suspended: start anew.
        constexpr double Patience = 90, Pause = 10;
        if (_heard && _asked && now - _asked > Pause)
        {
            _heard = now;
            _ping = 0;
        }
        _asked = now;
        return _heard && now - _heard > std::max(Patience, 3 * _gap);
    }

private:
    double _heard = 0, _ping = 0, _gap = 0, _asked = 0; // 0 = not yet
};
}
