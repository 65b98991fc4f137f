#include "server/connections/ClientConnection.h"
#include "core/Log.h"
#include "machine/Random.h"
#include "runtime/Clock.h"
#include <algorithm>

namespace DevServer
{
namespace
{
uint32_t ClockMilliseconds() // of the server's clock
{
    return uint32_t(Clock::Ticks() / std::chrono::milliseconds(1));
}
}

ClientConnection::ClientConnection(std::string name, std::shared_ptr<TcpSocket> socket)
    : _channel(std::make_shared<ProtocolTcpChannel>(std::move(name), std::move(socket)))
{
    _channel->SetReceiver(this);
    _channel->EventDisconnect.Add(*this, [this](bool) { _isGone = true; }); // the client has closed the connection
    On<PacketCGPong>([](const PacketCGPong&) {});                           // ProcessPacket() notices all answers
    _isGone = !_channel->BeginReceive();
}

ClientConnection::~ClientConnection()
{
    _channel->SetReceiver(nullptr);
    _channel->DisconnectServer();
}

void ClientConnection::ProcessPacket(std::unique_ptr<IncomingPacket> packet)
{
    _unansweredPings = 0;
    const auto found = _handlers.find(packet->OpCode);
    if (found == _handlers.end()) return HandleUnexpected(std::move(packet));
    const auto handler = found->second; // a copy, as the handler may remove itself
    handler(*packet);
}

void ClientConnection::HandleUnexpected(std::unique_ptr<IncomingPacket> request)
{
    if (!_isGone && _loggedRequests.insert(request->OpCode).second)
        Platform::Log::Write(LogLevel::Info,
                             fmt::format("Nobody answers {}", EnumName(Opcode::Request(request->OpCode))),
                             "ClientConnection");
}

void ClientConnection::ShakeHands(std::function<void()> then)
{
    const uint32_t start = ClockMilliseconds();
    Send(PacketGCHandshake{uint32_t(Random::Int(1, INT32_MAX)), start, 0});
    On<PacketCGHandshake>([this, start, then](const PacketCGHandshake& first) {
        // Half the round trip is how old the server's time is when it arrives. 0 would restart the handshake.
        Send(PacketGCHandshake{first.Handshake, ClockMilliseconds(), std::max(1u, (ClockMilliseconds() - start) / 2)});
        On<PacketCGHandshake>([this, then](const PacketCGHandshake&) { AgreeOnKeys(then); });
    });
}

void ClientConnection::SyncTime()
{
    // At the PacketGCBlank, the client sets its idea of the server's clock.
    On<PacketCGTimeSync>([this](const PacketCGTimeSync&) { Send(PacketGCBlank{}); });
    Send(PacketGCHandshake{uint32_t(Random::Int(1, INT32_MAX)), ClockMilliseconds(), 0});
}

void ClientConnection::AgreeOnKeys(std::function<void()> then)
{
    Key256 privateKey;
    std::ranges::copy(Random::SecureBytes(privateKey.size()), privateKey.begin());
    constexpr uint16_t KeySize = sizeof(Key256);
    PacketKeyAgreement ours{KeySize, KeySize, {}};
    std::ranges::copy(X25519(privateKey, X25519BasePoint).value(), ours.Data.begin());
    Send(ours);
    On<PacketCGKeyAgreement>([this, privateKey, then](const PacketCGKeyAgreement& theirs) {
        Key256 clientKey;
        std::copy_n(theirs.Data.begin(), clientKey.size(), clientKey.begin());
        const auto agreed = KeyAgreement::With(clientKey, privateKey);
        _channel->CreateCipher(agreed.key, agreed.counter);
        _channel->InjectMessage(Pack(PacketKeyAgreementCompleted{}), true); // all later packets are encrypted
        then();
    });
}
}
