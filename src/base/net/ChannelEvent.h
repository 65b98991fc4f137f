#pragma once
#include "core/Names.h"
#include "runtime/Enumeration.h"
#include "runtime/Signal.h"
#include <span>
#include <string>

namespace VuriZaz
{
ENUMERATION(ChannelMoment, uint8_t, BeginConnectServer, ConnectServerSuccess, ConnectServerFail, SendMessage, ReceiveMessage, DisconnectServer)

// What happens on the connections of this client, for those who look on. The session hears of it by its ChannelReceiver.
struct ChannelEvent
{
    const std::string& channel; // "Login", "Game"
    ChannelMoment moment;
    std::span<const uint8_t> packet = {}; // what was sent or received, header first, as it is without the cipher
    bool enciphered = false;              // on its way
    std::string_view failure = {};        // why the connection has ended, if we haven't closed it

    static Signal<void(const ChannelEvent&)>& Happened(); // any thread; what it points at lives as long as the call
};
}
