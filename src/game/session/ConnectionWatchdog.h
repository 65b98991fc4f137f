#pragma once
#include <algorithm>

namespace GameMain
{
// Detects a connection that has died without a disconnect. Times are in seconds.
class ConnectionWatchdog
{
public:
    void OnPacket(double now, bool isPing)
    {
        _lastPacket = now;
        if (!isPing) return;
        if (_lastPing) _longestPingInterval = std::max(_longestPingInterval, now - _lastPing);
        _lastPing = now;
    }
    double LastPacketTime() const { return _lastPacket; }
    bool IsDead(double now) // call once a frame
    {
        constexpr double MinTimeout = 90;
        constexpr double MaxMissedPings = 3; // a server that pings rarely is given more time
        constexpr double SuspendGap = 10;    // after a longer gap between two frames the program was suspended
        const bool wasSuspended = _lastCheck && now - _lastCheck > SuspendGap;
        if (_lastPacket && wasSuspended)
        {
            _lastPacket = now; // wait for the server anew
            _lastPing = 0;
        }
        _lastCheck = now;
        return _lastPacket && now - _lastPacket > std::max(MinTimeout, MaxMissedPings * _longestPingInterval);
    }

private:
    double _lastPacket = 0, _lastPing = 0, _longestPingInterval = 0, _lastCheck = 0; // 0 = not yet
};
}
