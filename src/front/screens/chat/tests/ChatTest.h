#pragma once
#include "model/GameChat.h"
#include "net/packets/CGPlay.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "server/connections/GameConnection.h"
#include "testing/Fingers.h"
#include "ui/InputField.h"
#include "webapi/RemoteConfig.h"

namespace GameMain::Testing
{
// A player on a test server that only records chat lines, whispers and friend requests.
struct ChatTest : ItemScreenTest
{
    ChatTest() { API::RemoteConfig::Create(remoteConfig); }
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterChatScreens();
        Record<PacketCGChat, PacketCGWhisper, PacketCGMessenger>();
    }
    // Returns "0:hello;" for a chat line (with its EnumChatType), "to Ann:hello;" for a whisper, "friend;" for any
    // request of the friend list.
    std::string Describe(const IncomingPacket& request) const override
    {
        if (request.OpCode == PacketCGChat::Header)
            return fmt::format("{}:{};", int(request.As<PacketCGChat>().Type), request.As<PacketCGChat>().Message);
        if (request.OpCode == PacketCGWhisper::Header)
            return fmt::format("to {}:{};", request.As<PacketCGWhisper>()._name,
                               request.As<PacketCGWhisper>()._message);
        return request.OpCode == PacketCGMessenger::Header ? "friend;" : "";
    }

    API::RemoteConfig remoteConfig;
};
}
