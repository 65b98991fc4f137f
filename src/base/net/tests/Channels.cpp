#include "net/NetworkStream.h"
#include "net/PacketHeaderMap.h"
#include "net/packets/CGLogin.h"
#include "net/packets/GCLogin.h"
#include "net/testing/ExpectWire.h"
#include "testing/FakeSocket.h"
#include "testing/Testing.h"
#include <random>

using namespace VuriZaz;
using namespace VuriZaz::Testing;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
using Bytes = std::vector<uint8_t>;

Bytes SelectBytes(uint8_t slot) { return {Opcode::HEADER_CG_PLAYER_SELECT, slot}; } // Pack(PacketCGPlayerSelect{slot})

Bytes Joined(std::initializer_list<Bytes> parts)
{
    Bytes all;
    for (const Bytes& part : parts)
        all.insert(all.end(), part.begin(), part.end());
    return all;
}

// Keeps the received packets and records connection events.
struct Stream final : NetworkStream
{
    Stream() : NetworkStream("Game") {}
    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override { packets.push_back(std::move(packet)); }
    void OnDisconnect(bool isRemote) override { RecordEvent(isRemote ? "remote" : "closed"); }
    void OnConnectFailure() override { RecordEvent("failure"); }
    void OnConnectSuccess() override
    {
        RecordEvent("success");
        Channel()->EventDisconnect.Add(*this, [](bool) { RecordEvent("lost"); });
    }
    std::vector<std::unique_ptr<IncomingPacket>> packets;
    Lifetime Life;
};

// A stream that is connected to a fake socket. `server` plays the server's part.
struct Channels : testing::Test
{
    Channels() { Connect(); }
    ~Channels() override
    {
        stream.Disconnect();
        Frames(1, 0);
        TakeEvents();
    }
    void Connect()
    {
        stream.Connect("127.0.0.1", 13000);
        server = FakeSocket::last;
    }
    // Both run a frame, then return and clear what the stream has received: the header names, or the packets' bytes.
    std::string TakeHeaders()
    {
        Frames(1, 0);
        std::string all;
        for (const auto& packet : std::exchange(stream.packets, {}))
            all += fmt::format("{}{}", all.empty() ? "" : " ", EnumName(Opcode::Response(packet->OpCode)));
        return all;
    }
    Bytes TakeBytes()
    {
        Frames(1, 0);
        Bytes all;
        for (const auto& packet : std::exchange(stream.packets, {}))
            std::ranges::copy(packet->Pack(), std::back_inserter(all));
        return all;
    }
    const FakeSocket::InPlace fakeSockets;
    CapturedLog log;
    Stream stream;
    std::shared_ptr<FakeSocket> server;
};

// Returns the bytes of the shortest valid packet with this header whose fields are all zero.
Bytes ShortestPacket(Opcode::Response header)
{
    const auto& map = PacketHeaderMap::All();
    constexpr size_t MinSize = 3, MaxSize = 10000;
    for (size_t size = MinSize; size < MaxSize; ++size)
    {
        Bytes zeros(size);
        zeros[0] = header;
        if (map.IsDynamicPacket(header))
        {
            zeros[1] = uint8_t(size);
            zeros[2] = uint8_t(size >> 8);
        }
        try
        {
            if (const auto parsed = map.ParseResponse(zeros); parsed.packet) return parsed.packet->Pack();
        }
        catch (const PacketError&)
        {
            continue; // too short
        }
    }
    ADD_FAILURE() << int(header);
    return {};
}

// Returns one packet of each kind that a server may send, except the one that starts the cipher: there are no keys.
std::vector<Bytes> OneOfEach()
{
    std::vector<Bytes> all;
    for (int number = 1; number < 256; ++number)
    {
        const auto header = Opcode::Response(number);
        if (PacketHeaderMap::All().Knows(header) && header != Opcode::HEADER_GC_KEY_AGREEMENT_COMPLETED)
            all.push_back(ShortestPacket(header));
    }
    return all;
}
}

TEST_F(Channels, PacketsMayArriveInPieces)
{
    Bytes all;
    for (const Bytes& packet : OneOfEach())
    {
        const Bytes followed = Joined({packet, Pack(PacketGCPhase{PHASE_GAME})});
        for (size_t cut = 1; cut < followed.size(); ++cut)
        {
            ASSERT_TRUE(server->Arrive(std::span(followed).first(cut)));
            ASSERT_TRUE(server->Arrive(std::span(followed).subspan(cut)));
            ASSERT_TRUE(TakeBytes() == followed) << int(packet[0]) << " at " << cut;
        }
        all = Joined({all, packet});
    }
    for (const uint8_t byte : all)
        ASSERT_TRUE(server->Arrive({&byte, 1}));
    EXPECT_EQ(TakeBytes(), all);
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(Channels, CipherStartsRightAfterItsPacket)
{
    const Key128 key{1, 2, 3}, counter{4, 5, 6};
    Aes128Ctr serverCipher(key, counter), clientCipher(key, counter);
    stream.Channel()->CreateCipher(key, counter);
    Bytes secret = Joined({Pack(PacketGCPhase{PHASE_AUTH}), Pack(PacketGCLoginKey{7})});
    serverCipher.Process(secret);
    stream.Send(PacketCGPlayerSelect{3});
    server->Arrive(Joined({Pack(PacketGCPhase{PHASE_LOGIN}), Pack(PacketKeyAgreementCompleted{}), secret}));
    stream.Send(PacketCGPlayerSelect{4}); // both are sent after the first, which was unencrypted
    stream.Send(PacketCGPlayerSelect{5});
    server->EndSend();
    server->EndSend();

    Frames(1);
    ASSERT_EQ(stream.packets.size(), 4u);
    EXPECT_EQ(stream.packets[3]->As<PacketGCLoginKey>().LoginKey, 7u);
    Bytes sent = Joined({server->sent.at(1), server->sent.at(2)});
    clientCipher.Process(sent); // decrypts
    EXPECT_EQ(server->sent[0], SelectBytes(3));
    EXPECT_EQ(sent, Joined({SelectBytes(4), SelectBytes(5)}));

    stream.Channel()->CreateCipher(key, counter);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "success lost closed") << "a second key agreement closes the connection";
}

TEST_F(Channels, PacketsAfterTheKeyWaitForCipher)
{
    const Key128 key{1, 2, 3}, counter{4, 5, 6};
    stream.Channel()->CreateCipher(key, counter);
    stream.Send(PacketCGKeyAgreement{});
    stream.Send(PacketCGPlayerSelect{4}); // such as the answer to a ping
    server->EndSend();
    EXPECT_EQ(server->sent.size(), 1u);
    server->Arrive(Pack(PacketKeyAgreementCompleted{}));
    ASSERT_EQ(server->sent.size(), 2u);
    Bytes sent = server->sent[1];
    Aes128Ctr(key, counter).Process(sent);
    EXPECT_EQ(sent, SelectBytes(4));
}

TEST_F(Channels, InvalidPacketsCloseConnection)
{
    const Bytes phase = Pack(PacketGCPhase{PHASE_LOGIN});
    const struct
    {
        Bytes bytes;
        const char* log;
    } rows[] = {
        {{12}, "Unhandled packet: 12"}, // a header without a name
        {{Opcode::HEADER_GC_MOTION}, "Unhandled packet: HEADER_GC_MOTION"},
        {{Opcode::HEADER_GC_CHAT, 2, 0}, "Game Error: A packet of 2 bytes"},
        {Pack(PacketKeyAgreementCompleted{}), "Game Error: The cipher is switched on without a key agreement"},
        // A list of mails that never ends: each 1 announces another. The two bytes of the next phase fill the buffer.
        {Joined({{Opcode::HEADER_GC_MAIL}, Bytes(ProtocolTcpChannel::ReceiveBufferSize - 3, 1)}),
         "Game Error: A packet longer than the receive buffer"},
    };
    for (const auto& row : rows)
    {
        TakeEvents();
        Connect();
        const Bytes skipped = {Opcode::HEADER_GC_NONE, Opcode::HEADER_GC_NONE};
        EXPECT_TRUE(server->Arrive(Joined({phase, skipped, row.bytes, phase})));
        EXPECT_EQ(TakeHeaders(), "HEADER_GC_PHASE") << "only the packet before the invalid one arrives";
        EXPECT_EQ(TakeEvents(), "success lost closed");
        EXPECT_FALSE(server->Arrive(phase));
        EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr(row.log)));
    }
}

TEST_F(Channels, RandomBytesCloseConnectionWithOneLogLine)
{
    std::mt19937 random(5);
    for (int i = 0; i < 300; ++i)
    {
        Connect();
        Bytes noise(1000);
        for (int k = 0; k < 1000 && server->connected; ++k)
        {
            std::ranges::generate(noise, [&] { return uint8_t(random()); });
            server->Arrive(noise);
        }
        EXPECT_FALSE(server->connected);
        EXPECT_EQ(log.Take().size(), 1u);
        TakeHeaders();
    }
}

TEST_F(Channels, LostConnectionIsReportedOnce)
{
    EXPECT_EQ(TakeEvents(), "success");
    server->EndReceive({}); // closed by the server: only raises the event, without OnDisconnect()
    Frames(1);
    EXPECT_EQ(TakeEvents(), "lost");

    Connect();
    stream.Send(PacketCGEnterGame{});
    const auto reset = std::make_error_code(std::errc::connection_reset);
    server->EndReceive({0, reset});
    server->EndSend(reset);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "success lost");

    Connect();
    server->Arrive(Pack(PacketGCPhase{}));
    server->EndReceive({});
    Connect();
    EXPECT_EQ(TakeHeaders(), "") << "packets of an old connection are dropped";
    EXPECT_EQ(TakeEvents(), "success success");

    stream.Dispose();
    EXPECT_EQ(TakeEvents(), "closed");
    stream.Dispose();
    EXPECT_FALSE(stream.Send(PacketCGEnterGame{}));
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_THAT(log.Take(), ElementsAre(testing::EndsWith("NetworkStream.Send(Game) - No channel")));
}

TEST_F(Channels, BeginConnectDoesNotBlock)
{
    TakeEvents();
    FakeSocket::silent = true;
    stream.BeginConnect("127.0.0.1", 13000);
    stream.Send(PacketCGEnterGame{}); // meant for the previous connection
    Frames(3);
    EXPECT_EQ(TakeEvents(), "");
    FakeSocket::silent = false;
    EXPECT_TRUE(FramesUntil([] { return recordedEvents == "success"; }));
    stream.Send(PacketCGEnterGame{}); // dropped, as the server has to send the first packet
    EXPECT_TRUE(FakeSocket::last->sent.empty() && FakeSocket::last->connected);
    FakeSocket::last->Arrive(Pack(PacketGCPhase{PHASE_HANDSHAKE}));
    TakeHeaders();
    stream.Send(PacketCGEnterGame{});
    EXPECT_EQ(FakeSocket::last->sent.size(), 1u);

    FakeSocket::silent = true;
    stream.BeginConnect("127.0.0.1", 13000);
    const auto abandoned = FakeSocket::last;
    stream.BeginConnect("127.0.0.1", 13001);
    FakeSocket::silent = false;
    EXPECT_TRUE(FramesUntil([] { return recordedEvents == "success success"; }));
    Frames(3);
    EXPECT_FALSE(abandoned->connected);
    stream.BeginConnect("login.example", 13000); // fails at once, as it isn't numeric
    EXPECT_EQ(TakeEvents(), "success success failure");
    log.Take();
}

TEST_F(Channels, RequestsAreSentOneByOneUntilFailure)
{
    EXPECT_TRUE(stream.Channel()->ProcessSendQueue()) << "nothing waits";
    EXPECT_TRUE(stream.Send(PacketCGPlayerSelect{1}));
    EXPECT_TRUE(stream.Channel()->ProcessSendQueue());
    EXPECT_FALSE(stream.Send(PacketCGPlayerCreate{.Name = std::string(25, 'n')})) << "the name is too long";
    stream.Channel()->InjectMessage({}); // only logs an error
    EXPECT_TRUE(stream.Send(PacketCGPlayerSelect{2}));
    EXPECT_TRUE(stream.Send(PacketCGPlayerSelect{3}));
    EXPECT_THAT(server->sent, ElementsAre(SelectBytes(1)));
    server->EndSend();
    EXPECT_THAT(server->sent, ElementsAre(SelectBytes(1), SelectBytes(2)));
    server->EndSend(std::make_error_code(std::errc::broken_pipe));
    stream.Send(PacketCGPlayerSelect{4});
    EXPECT_FALSE(stream.Channel()->ProcessSendQueue());
    EXPECT_EQ(server->sent.size(), 2u);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "success lost");
    EXPECT_EQ(log.Take().size(), 2u);
}

TEST_F(Channels, ConnectionClosesWhenTooMuchIsWaiting)
{
    constexpr size_t Count = 200'000; // so many may wait, but not twice as many
    Bytes phases;                     // two bytes each, but much more in memory while they wait
    for (size_t i = 0; i < Count; ++i)
        phases.insert(phases.end(), {Opcode::HEADER_GC_PHASE, PHASE_GAME});
    const auto reconnect = [&] {
        stream.packets.clear();
        Connect();
        TakeEvents();
    };
    reconnect();
    for (int i = 0; i < 3; ++i)
    {
        EXPECT_TRUE(server->Arrive(phases)) << "the packets are handled in time";
        EXPECT_FALSE(TakeHeaders().empty());
    }
    const bool isOpen = server->Arrive(phases) && server->Arrive(phases);
    EXPECT_FALSE(isOpen) << "must close if no frame handles the packets";
    Frames(1);
    EXPECT_EQ(TakeEvents(), "lost closed");

    reconnect();
    EXPECT_TRUE(server->Arrive(phases));
    Frames(1);
    EXPECT_EQ(stream.packets.size(), Count) << "the session keeps them all";
    EXPECT_FALSE(server->Arrive(phases));
    EXPECT_FALSE(server->connected);

    reconnect();
    for (size_t i = 0; i < 300'000 && server->connected; ++i)
        stream.Send(PacketCGPlayerSelect{1}); // nobody reads it
    EXPECT_FALSE(server->connected);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "lost closed");
    EXPECT_THAT(log.Take(), ElementsAre(testing::EndsWith("More has arrived than anybody handles"),
                                        testing::EndsWith("More has arrived than anybody handles"),
                                        testing::EndsWith("More is to be sent than anybody reads")));
}

TEST_F(Channels, ChannelReceivesManually)
{
    struct : ChannelReceiver
    {
        void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override
        {
            RecordEvent(std::to_string(packet->As<PacketCGPlayerSelect>().Slot));
        }
        void OnDisconnect(bool) override {}
    } receiver;
    TakeEvents();
    const auto socket = std::make_shared<FakeSocket>();
    socket->connected = true;
    const auto channel = std::make_shared<ProtocolTcpChannel>("Game", socket);
    channel->SetReceiver(&receiver);
    socket->arrived = {Opcode::HEADER_CG_PLAYER_SELECT, 1, Opcode::HEADER_CG_PLAYER_SELECT};
    channel->ReceiveMessage();
    Frames(1);
    EXPECT_EQ(TakeEvents(), "1");
    EXPECT_EQ(channel->GetReceiveBufferSize(), 1u);
    socket->arrived = {2};
    EXPECT_TRUE(channel->ReceiveInternalBuffer());
    EXPECT_EQ(channel->GetReceiveBufferSize(), 2u);
    channel->SetReceiveBufferSize(100);
    EXPECT_EQ(channel->GetReceiveBufferSize(), 2u) << "the larger buffer stays";
    channel->Reset();
    EXPECT_EQ(channel->GetReceiveBufferSize(), 0u);
    EXPECT_TRUE(socket->connected);
    channel->ReceiveMessage();
    EXPECT_FALSE(socket->connected) << "must close if there is no data";
}

TEST_F(Channels, ObserversSeeConnectionEvents)
{
    // Records events such as "SendMessage*06 03": the type, a star if encrypted, and the packet or the reason for the
    // end.
    ChannelEvent::Raised().Add(stream, [](const ChannelEvent& event) {
        RecordEvent(fmt::format("{}{}{}{}", EnumName(event.type), event.isEncrypted ? "*" : "", ToHex(event.packet),
                                event.failure));
    });
    TakeEvents();
    stream.Connect("127.0.0.1", 13000);
    EXPECT_EQ(TakeEvents(), "DisconnectServer BeginConnectServer ConnectServerSuccess success");
    stream.Channel()->CreateCipher({1}, {2});
    // The first byte is HEADER_GC_NONE, which is skipped without an event.
    FakeSocket::last->Arrive(Joined({{0}, Pack(PacketKeyAgreementCompleted{})}));
    stream.Send(PacketCGPlayerSelect{3});
    EXPECT_EQ(TakeEvents(), "ReceiveMessageFA 00 00 00 SendMessage*06 03");
    EXPECT_NE(FakeSocket::last->sent.at(0), SelectBytes(3)) << "the sent bytes are encrypted";
    FakeSocket::last->EndReceive({});
    EXPECT_EQ(TakeEvents(), "DisconnectServer*The server has closed the connection");
}
