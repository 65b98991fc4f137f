#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include "runtime/Signal.h"
#include <span>
#include <string>

namespace VuriZaz
{
ENUMERATION(ChannelEventType, uint8_t, BeginConnectServer, ConnectServerSuccess, ConnectServerFail, SendMessage,
            ReceiveMessage, DisconnectServer)

// An event on a connection of this client, for observers such as a list of packets. The session itself uses its
// ChannelReceiver.
struct ChannelEvent
{
    const std::string& channel; // "Login", "Game"
    ChannelEventType type;
    std::span<const uint8_t> packet = {}; // sent or received packet, header first, unencrypted
    bool isEncrypted = false;             // whether the packet is encrypted on the wire
    std::string_view failure = {};        // why the connection ended; empty if this side closed it

    // Raised on any thread; event data is valid only during the call.
    static Signal<void(const ChannelEvent&)>& Raised();
};
}
