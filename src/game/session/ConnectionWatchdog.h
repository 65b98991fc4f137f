#pragma once
#include <algorithm>

namespace GameMain
{
// Detects a connection that has died without a disconnect. A server that pings rarely is given more time. Times are in
// seconds.
class ConnectionWatchdog
{
public:
    void OnPacket(double now, bool isPing)
    {
        _lastPacket = now;
        if (!isPing) return;
        if (_lastPing) _longestGap = std::max(_longestGap, now - _lastPing);
        _lastPing = now;
    }
    double LastPacketTime() const { return _lastPacket; }
    bool IsDead(double now) // call once a frame
    {
        // After a longer gap between frames the program was suspended: start anew.
        constexpr double Patience = 90, Pause = 10;
        if (_lastPacket && _lastCheck && now - _lastCheck > Pause)
        {
            _lastPacket = now;
            _lastPing = 0;
        }
        _lastCheck = now;
        return _lastPacket && now - _lastPacket > std::max(Patience, 3 * _longestGap);
    }

private:
    double _lastPacket = 0, _lastPing = 0, _longestGap = 0, _lastCheck = 0; // 0 = not yet
};
}
