#include "core/EnumHelper.h"
#include "effects/EffectManager.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "entities/CharacterManager.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/GamePlayer.h"
#include "model/GameQuest.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/LoginEvents.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"

namespace GameMain
{
void GameNetworkStream::Handle(const IncomingPacket& packet)
{
    Handler handler = _handlers[size_t(_phase)][packet.OpCode];
    if (!handler && _phase == Phase_Loading)
        handler = _handlers[Phase_Game][packet.OpCode]; // packets of the game phase may arrive while the map loads
    if (handler) return handler(*this, packet);

    const std::string header = EnumHelper<Opcode::Response>::GetName(Opcode::Response(packet.OpCode));
    if (_phase != Phase_Loading && _phase != Phase_Game)
        Log::Error("Phase {} does not handle this header (header: {})", EnumName(_phase), header);
    else if (packet.OpCode != Opcode::HEADER_GC_NONE) // which is only a byte to skip
        Log::Error("Unprocessed packet header {}, state {}", header, EnumName(_phase));
}

void GameNetworkStream::Ignore(EnumPhaseNetwork phase, std::initializer_list<Opcode::Response> headers)
{
    for (const Opcode::Response header : headers)
        _handlers[size_t(phase)][header] = [](GameNetworkStream&, const IncomingPacket&) {};
}

// The cleanup and OnEnterGame() still see the old phase. Setting the current phase again enters it again.
void GameNetworkStream::SetPhase(EnumPhaseNetwork phase)
{
    if (phase < 0 || phase >= Phase_Max)
        throw std::out_of_range(fmt::format("GameNetworkStream.SetPhase(phase={})", phase));
    if (_phase == Phase_Game && phase != Phase_Game)
    {
        _networkActorManager.Destroy();
        if (EffectManager::Instantiated()) EffectManager::Instance().Destroy();
        ParticleEffectManagerSystem::GetSingleton().ClearEffects();
        CharacterManager::Instance().Destroy();
        CharacterManager::Instance().ClearPVPKeySystem();
        _hasComboSkillFlag = false;
    }
    if (phase == Phase_Game) GameEventUIToUI::Instance().OnEnterGame(); // does nothing yet
    _phase = phase;
    if (ConnectionEvents::Instantiated()) ConnectionEvents::Instance().OnPhaseChanged(phase);
}

void GameNetworkStream::SetPhaseHandShake()
{
    SetPhase(Phase_Handshake);
    if (!DirectEnterMode_IsSet()) LoginEvents::Instance().OnHandShake();
}

void GameNetworkStream::SetPhaseLogin()
{
    const bool isDirectEnter = DirectEnterMode_IsSet(); // handlers of SetPhase()'s event may end this mode
    SetPhase(Phase_Login);
    SendLoginPacket(_username, _password); // the login key replaces the password, which is usually cleared by now
    ClearLoginInfo();
    AccountConnector::Instance().ClearLoginInfo();
    if (isDirectEnter) return;
    LoginEvents::Instance().OnLoginStart();
    ClearSelectCharacterData();
}

void GameNetworkStream::SetPhaseSelect()
{
    SetPhase(Phase_Select);
    const auto& events = LoginEvents::Instance();
    if (DirectEnterMode_IsSet())
        events.OnLoading(); // the screens then select the same character on this server
    else if (IsSelectedEmpire())
        events.OnCharacterSelect();
    else
        events.OnEmpireSelect();
}

// Clears items, quick slots and quests: each server sends what the player has, but doesn't report what is gone.
static void ClearPossessions()
{
    GamePlayer& player = GamePlayer::Instance();
    player.ClearItems();
    for (int32_t slot = 0; slot < QuickSlotCount; ++slot)
        player.DeleteQuickSlot(slot);
    GameQuest::Instance().Clear();
}

void GameNetworkStream::SetPhaseLoading()
{
    SetPhase(Phase_Loading);
    GamePlayer::Instance().Clear();
    ClearPossessions();
    InitializeDirectEnterMode();
}

void GameNetworkStream::SetPhaseGame()
{
    SetPhase(Phase_Game);
    GamePlayer::Instance().SetMainCharacterIndex(_mainActorVID);
}

void GameNetworkStream::SetPhaseOffline()
{
    SetPhase(Phase_Offline);
    _selectedCharacterIndex = 0;
    InitializeDirectEnterMode();
}

template<> void GameNetworkStream::Recv(const PacketGCPhase& packet)
{
    switch (packet.Type)
    {
    case PHASE_CLOSE:
    case PHASE_DEAD: return;
    case PHASE_HANDSHAKE: return SetPhaseHandShake();
    case PHASE_LOGIN: return SetPhaseLogin();
    case PHASE_SELECT: return SetPhaseSelect();
    case PHASE_LOADING: return SetPhaseLoading();
    case PHASE_GAME: return SetPhaseGame();
    default: throw std::runtime_error("Invalid phase: " + EnumHelper<EnumNetworkPhase>::GetName(packet.Type));
    }
}

template<> void GameNetworkStream::Recv(const PacketGCPing&) { Send(PacketCGPong{}); }

void GameNetworkStream::RegisterPhaseHandlers()
{
    using namespace Opcode;
    On<PacketGCPhase>({Phase_Offline, Phase_Handshake, Phase_Login, Phase_Select, Phase_Loading, Phase_Game});
    On<PacketGCPing>({Phase_Handshake, Phase_Login, Phase_Select, Phase_Loading, Phase_Game});

    // The client doesn't need these.
    Ignore(Phase_Handshake, {HEADER_GC_BINDUDP});
    Ignore(Phase_Select, {HEADER_GC_KEY_AGREEMENT_COMPLETED, HEADER_GC_KEY_AGREEMENT});
    Ignore(Phase_Game,
           {HEADER_GC_CHANGE_SPEED, HEADER_GC_ITEM_USE, HEADER_GC_MOTION, HEADER_GC_SHOP_SIGN,
            HEADER_GC_CHARACTER_POSITION, HEADER_GC_MOUNT, HEADER_GC_SKILL_LEVEL, HEADER_GC_REFINE_INFORMATION,
            HEADER_GC_OBSERVER_ADD, HEADER_GC_OBSERVER_REMOVE, HEADER_GC_OBSERVER_MOVE, HEADER_GC_DUNGEON,
            HEADER_GC_CHARACTER_ADD2, HEADER_GC_CHANNEL, HEADER_GC_DRAGON_SOUL_REFINE, HEADER_GC_UNK_213,
            HEADER_GC_ACCE, HEADER_GC_KEY_AGREEMENT_COMPLETED, HEADER_GC_KEY_AGREEMENT});
}
}
