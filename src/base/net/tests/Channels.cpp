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

Bytes Joined(std::initializer_list<Bytes> parts)
{
    Bytes all;
    for (const Bytes& part : parts)
        all.insert(all.end(), part.begin(), part.end());
    return all;
}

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

struct Channels : testing::Test
{
    Channels()
    {
        stream.Connect("127.0.0.1", 13000);
        server = FakeSocket::last;
    }
    ~Channels() override
    {
        stream.Disconnect();
        Frames(1, 0);
        TakeEvents();
    }
    std::string Headers() // of the packets that the stream has received
    {
        Frames(1, 0);
        std::string all;
        for (const auto& packet : std::exchange(stream.packets, {}))
            all += fmt::format("{}{}", all.empty() ? "" : " ", packet->OpCode);
        return all;
    }
    Bytes Records() // the received packets, written again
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

// Returns a packet for each header byte that a server may send, as the record writes it.
std::vector<Bytes> OneOfEach()
{
    std::vector<Bytes> all;
    const auto& map = PacketHeaderMap::All();
    for (int header = 1; header < 256; ++header)
    {
        if (!map.Knows(Opcode::Response(header)) || header == Opcode::HEADER_GC_KEY_AGREEMENT_COMPLETED) continue;
        std::vector<uint8_t> packet;
        for (size_t size = 3; packet.empty() && size < 10000; ++size) // finds the shortest valid packet
        {
            Bytes zeros(size);
            zeros[0] = uint8_t(header);
            if (map.IsDynamicPacket(Opcode::Response(header)))
            {
                zeros[1] = uint8_t(size);
                zeros[2] = uint8_t(size >> 8);
            }
            try
            {
                if (const auto parsed = map.ParseResponse(zeros); parsed.packet) packet = parsed.packet->Pack();
            }
            catch (const PacketError&)
            {
            }
        }
        EXPECT_FALSE(packet.empty()) << header;
        all.push_back(packet);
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
            ASSERT_TRUE(server->Arrive(std::span(followed).first(cut)) &&
                        server->Arrive(std::span(followed).subspan(cut)));
            ASSERT_TRUE(Records() == followed) << int(packet[0]) << " at " << cut;
        }
        all = Joined({all, packet});
    }
    for (const uint8_t byte : all)
        ASSERT_TRUE(server->Arrive({&byte, 1}));
    EXPECT_EQ(Records(), all);
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(Channels, CipherStartsRightAfterItsPacket)
{
    const Key128 key{1, 2, 3}, counter{4, 5, 6};
    Aes128Ctr theirs(key, counter), ours(key, counter);
    stream.Channel()->CreateCipher(key, counter);
    Bytes secret = Joined({Pack(PacketGCPhase{PHASE_AUTH}), Pack(PacketGCLoginKey{7})});
    theirs.Process(secret);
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
    ours.Process(sent);
    EXPECT_EQ(server->sent[0], (Bytes{6, 3}));
    EXPECT_EQ(sent, (Bytes{6, 4, 6, 5}));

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
    EXPECT_EQ(sent, (Bytes{6, 4}));
}

TEST_F(Channels, InvalidPacketsCloseConnection)
{
    const Bytes phase = Pack(PacketGCPhase{PHASE_LOGIN});
    const struct
    {
        Bytes bytes;
        const char* log;
    } rows[] = {
        {{12}, "Unhandled packet: 12"},
        {{Opcode::HEADER_GC_MOTION}, "Unhandled packet: HEADER_GC_MOTION"},
        {{Opcode::HEADER_GC_CHAT, 2, 0}, "Game Error: A packet of 2 bytes"},
        {Pack(PacketKeyAgreementCompleted{}), "Game Error: The cipher is switched on without a key agreement"},
        {Joined({{Opcode::HEADER_GC_MAIL}, Bytes(ProtocolTcpChannel::ReceiveBufferSize - 3, 1)}),
         "Game Error: A packet longer than the receive buffer"},
    };
    for (const auto& row : rows)
    {
        TakeEvents();
        stream.Connect("127.0.0.1", 13000);
        server = FakeSocket::last;
        EXPECT_TRUE(server->Arrive(Joined({phase, {0, 0}, row.bytes, phase})));
        EXPECT_EQ(Headers(), "253") << "only the packet before the invalid one arrives";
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
        stream.Connect("127.0.0.1", 13000);
        Bytes noise(1000);
        for (int k = 0; k < 1000 && FakeSocket::last->connected; ++k)
        {
            std::ranges::generate(noise, [&] { return uint8_t(random()); });
            FakeSocket::last->Arrive(noise);
        }
        EXPECT_FALSE(FakeSocket::last->connected);
        EXPECT_EQ(log.Take().size(), 1u);
        Headers();
    }
}

TEST_F(Channels, LostConnectionIsReportedOnce)
{
    EXPECT_EQ(TakeEvents(), "success");
    server->EndReceive({}); // closed by the server
    Frames(1);
    EXPECT_EQ(TakeEvents(), "lost");

    stream.Connect("127.0.0.1", 13000);
    stream.Send(PacketCGEnterGame{});
    FakeSocket::last->EndReceive({0, std::make_error_code(std::errc::connection_reset)});
    FakeSocket::last->EndSend(std::make_error_code(std::errc::connection_reset));
    Frames(1);
    EXPECT_EQ(TakeEvents(), "success lost");

    stream.Connect("127.0.0.1", 13000);
    FakeSocket::last->Arrive(Pack(PacketGCPhase{}));
    FakeSocket::last->EndReceive({});
    stream.Connect("127.0.0.1", 13000);
    EXPECT_EQ(Headers(), "") << "packets of an old connection are dropped";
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
    Headers();
    stream.Send(PacketCGEnterGame{});
    EXPECT_EQ(FakeSocket::last->sent.size(), 1u);

    FakeSocket::silent = true;
    stream.BeginConnect("127.0.0.1", 13000);
    const auto givenUp = FakeSocket::last;
    stream.BeginConnect("127.0.0.1", 13001);
    FakeSocket::silent = false;
    EXPECT_TRUE(FramesUntil([] { return recordedEvents == "success success"; }));
    Frames(3);
    EXPECT_FALSE(givenUp->connected);
    stream.BeginConnect("login.example", 13000);
    EXPECT_EQ(TakeEvents(), "success success failure");
    log.Take();
}

TEST_F(Channels, RequestsAreSentOneByOneUntilFailure)
{
    EXPECT_TRUE(stream.Channel()->ProcessSendQueue()) << "nothing waits";
    EXPECT_TRUE(stream.Send(PacketCGPlayerSelect{1}));
    EXPECT_TRUE(stream.Channel()->ProcessSendQueue());
    EXPECT_FALSE(stream.Send(PacketCGPlayerCreate{0, std::string(25, 'n'), 0, 0, 0, 0, 0, 0}))
        << "the name is too long";
    stream.Channel()->InjectMessage({});
    EXPECT_TRUE(stream.Send(PacketCGPlayerSelect{2}));
    EXPECT_TRUE(stream.Send(PacketCGPlayerSelect{3}));
    EXPECT_THAT(server->sent, ElementsAre(Bytes{6, 1}));
    server->EndSend();
    EXPECT_THAT(server->sent, ElementsAre(Bytes{6, 1}, Bytes{6, 2}));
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
    constexpr size_t Count = 200'000;
    Bytes phases; // two bytes each, but much more in memory while they wait
    for (size_t i = 0; i < Count; ++i)
        phases.insert(phases.end(), {Opcode::HEADER_GC_PHASE, PHASE_GAME});
    const auto connect = [&] {
        stream.packets.clear();
        stream.Connect("127.0.0.1", 13000);
        server = FakeSocket::last;
        TakeEvents();
    };
    connect();
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(server->Arrive(phases) && !Headers().empty()) << "handled in time";
    EXPECT_FALSE(server->Arrive(phases) && server->Arrive(phases)) << "must close if no frame handles the packets";
    Frames(1);
    EXPECT_EQ(TakeEvents(), "lost closed");

    connect();
    EXPECT_TRUE(server->Arrive(phases));
    Frames(1);
    EXPECT_EQ(stream.packets.size(), Count) << "the session keeps them all";
    EXPECT_FALSE(server->Arrive(phases));
    EXPECT_FALSE(server->connected);

    connect();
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
    ChannelEvent::Raised().Add(stream, [](const ChannelEvent& event) {
        RecordEvent(fmt::format("{}{}{}{}", EnumName(event.type), event.isEncrypted ? "*" : "", Spaced(event.packet),
                                event.failure));
    });
    TakeEvents();
    stream.Connect("127.0.0.1", 13000);
    EXPECT_EQ(TakeEvents(), "DisconnectServer BeginConnectServer ConnectServerSuccess success");
    stream.Channel()->CreateCipher({1}, {2});
    FakeSocket::last->Arrive(Joined({{0}, Pack(PacketKeyAgreementCompleted{})}));
    stream.Send(PacketCGPlayerSelect{3});
    EXPECT_EQ(TakeEvents(), "ReceiveMessageFA 00 00 00 SendMessage*06 03");
    EXPECT_NE(FakeSocket::last->sent.at(0), (Bytes{6, 3}));
    FakeSocket::last->EndReceive({});
    EXPECT_EQ(TakeEvents(), "DisconnectServer*The server has closed the connection");
}
