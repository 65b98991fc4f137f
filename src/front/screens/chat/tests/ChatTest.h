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
        connection->RecordOnly<PacketCGChat>();
        connection->RecordOnly<PacketCGWhisper>();
        connection->RecordOnly<PacketCGMessenger>();
        connection->Unanswered.clear();
    }
    // Returns what the server has received since the last call: "0:hello;" for a chat line (with its EnumChatType),
    // "to Ann:hello;" for a whisper, "friend;" for any request of the friend list.
    std::string TakeRequests()
    {
        return ItemScreenTest::TakeRequests([](const IncomingPacket& request) -> std::string {
            if (request.OpCode == PacketCGChat::Header)
                return fmt::format("{}:{};", int(request.As<PacketCGChat>().Type), request.As<PacketCGChat>().Message);
            if (request.OpCode == PacketCGWhisper::Header)
                return fmt::format("to {}:{};", request.As<PacketCGWhisper>()._name,
                                   request.As<PacketCGWhisper>()._message);
            if (request.OpCode == PacketCGMessenger::Header) return "friend;";
            return {};
        });
    }

    API::RemoteConfig remoteConfig;
};
}
