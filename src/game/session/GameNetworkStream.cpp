#include "session/GameNetworkStream.h"
#include "core/EnumHelper.h"
#include "log/Crash.h"
#include "model/events/ConnectionEvents.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"

namespace GameMain
{
GameNetworkStream::GameNetworkStream() : GameRequests("Game")
{
    RegisterPhaseHandlers();
    RegisterLoginHandlers();
    RegisterSelectHandlers();
    RegisterQuestHandlers();
    RegisterChatHandlers();
    RegisterTradeHandlers();
    RegisterOfflineShopHandlers();
    RegisterGuildHandlers();
    RegisterFriendAndPartyHandlers();
    RegisterMainCharacterHandlers();
    RegisterPlayerHandlers();
    RegisterItemHandlers();
    RegisterCharacterHandlers();
    RegisterFightHandlers();
    RegisterWorldHandlers();
    Log::Info("Game network stream initialized.");
}

GameRequests& GameRequests::Instance() { return GameNetworkStream::Instance(); }

std::string GameNetworkStream::AddressText(uint32_t ip)
{
    return fmt::format("{}.{}.{}.{}", ip & 255, ip >> 8 & 255, ip >> 16 & 255, ip >> 24);
}

void GameNetworkStream::Disconnect()
{
    ConnectionEvents::Instance().OnDisconnect(/*isRemote=*/false, /*isForced=*/false);
    NetworkStream::Disconnect();
    _packets.clear(); // a packet that waits for a map would block those of the next server
    _unreportedLoss.reset();
    _watchdog = {};
    ++_mapLoads; // cancels a running LoadMap()
    _isStartGame = false;
}

void GameNetworkStream::ProcessPacket(std::unique_ptr<IncomingPacket> packet)
{
    _watchdog.OnPacket(Clock::PassedTime(), packet->OpCode == Opcode::HEADER_GC_PING);
    _packets.push_back(std::move(packet));
}

// Treats a connection that has gone silent as closed by the server.
void GameNetworkStream::CheckConnection()
{
    if (!_watchdog.IsDead(Clock::PassedTime()) || (_phase != Phase_Select && _phase != Phase_Game)) return;
    Log::Error("GameNetworkStream - the server has fallen silent in {}", EnumName(_phase));
    NetworkStream::Disconnect();
    _watchdog = {};
    _unreportedLoss = true; // by the server
}

void GameNetworkStream::OnConnectFailure() { ConnectionEvents::Instance().OnConnectFailure(); }

void GameNetworkStream::OnConnectSuccess()
{
    Channel()->EventDisconnect.Add(*this, [this](bool isRemote) { OnDisconnect(isRemote); });
}

// Update() reports the loss after handling the packets that arrived before, as they may explain it.
void GameNetworkStream::OnDisconnect(bool isRemote)
{
    if (!_unreportedLoss) _unreportedLoss = isRemote;
}

void GameNetworkStream::Update()
{
    if (std::exchange(_isStartGame, false) && !Send(PacketCGEnterGame{}))
        Log::Error("GameNetworkStream.SendEnterGamePacket: Failed to send packet.");
    CheckConnection();
    if (HandleQueuedPackets()) Guard("NetworkActorManager", [this] { _networkActorManager.Update(); });
    if (const std::optional<bool> isRemote = std::exchange(_unreportedLoss, {}))
        ConnectionEvents::Instance().OnDisconnect(*isRemote, /*isForced=*/false);
}

static bool IsMainCharacterPacket(uint8_t header)
{
    using namespace Opcode;
    return header == HEADER_GC_MAIN_CHARACTER || header == HEADER_GC_MAIN_CHARACTER2_EMPIRE ||
           header == HEADER_GC_MAIN_CHARACTER3_BGM || header == HEADER_GC_MAIN_CHARACTER4_BGM_VOL;
}

bool GameNetworkStream::HandleQueuedPackets()
{
    while (!_packets.empty())
    {
        const uint8_t header = _packets.front()->OpCode;
        // Its handler loads the next map. It waits while the current scene is still loading, and so do the packets
        // after it. The login scene counts as a map, too.
        if (IsMainCharacterPacket(header) && !MapManager::Instance().IsMapReady()) return false;
        const auto packet = std::move(_packets.front());
        _packets.pop_front(); // before Handle(), which may disconnect and clear the queue
        try
        {
            Handle(*packet);
        }
        catch (const std::exception& failure)
        {
            Log::Error("GameNetworkStream - {} failed in {}: {}",
                       EnumHelper<Opcode::Response>::GetName(Opcode::Response(header)), EnumName(_phase),
                       failure.what());
            Crash::Report(failure);
        }
    }
    return true;
}
}
