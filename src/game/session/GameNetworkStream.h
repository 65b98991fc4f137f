#pragma once
#include "core/CommandWords.h"
#include "core/Enumerations.h"
#include "entities/NetworkActorManager.h"
#include "model/Phases.h"
#include "races/Motions.h"
#include "runtime/Task.h"
#include "session/ConnectionWatchdog.h"
#include "session/GameRequests.h"
#include "session/Handshake.h"
#include <glm/vec3.hpp>

namespace GameMain
{
// The fields of a character slot that a screen can ask for.
OPEN_ENUMERATION(EnumAccountCharacterSlot, int32_t, ACCOUNT_CHARACTER_SLOT_ID, ACCOUNT_CHARACTER_SLOT_NAME,
                 ACCOUNT_CHARACTER_SLOT_RACE, ACCOUNT_CHARACTER_SLOT_LEVEL, ACCOUNT_CHARACTER_SLOT_STR,
                 ACCOUNT_CHARACTER_SLOT_DEX, ACCOUNT_CHARACTER_SLOT_HTH, ACCOUNT_CHARACTER_SLOT_INT,
                 ACCOUNT_CHARACTER_SLOT_PLAYTIME, ACCOUNT_CHARACTER_SLOT_FORM, ACCOUNT_CHARACTER_SLOT_ADDR,
                 ACCOUNT_CHARACTER_SLOT_PORT, ACCOUNT_CHARACTER_SLOT_GUILD_ID, ACCOUNT_CHARACTER_SLOT_GUILD_NAME,
                 ACCOUNT_CHARACTER_SLOT_CHANGE_NAME_FLAG, ACCOUNT_CHARACTER_SLOT_HAIR, ACCOUNT_CHARACTER_SLOT_ACCE)

// The connection to a game server. Packets are queued as they arrive; Update() passes them in order to the handlers of
// their type. GameRequests has the functions that send requests. Each feature has its own source file.
//
// To handle a packet, write in the source file of its feature
//
//     template<> void GameNetworkStream::Recv(const PacketGCStun& packet) { ... }
//
// and register it below, in the feature's Register...Handlers() function that the constructor calls:
// `On<PacketGCStun>({Phase_Game});`.
class GameNetworkStream final : public GameRequests, public Singleton<GameNetworkStream>
{
public:
    using Singleton::Instance;
    GameNetworkStream();

    // ---- connection (GameNetworkStream.cpp). Connecting and disconnecting don't change the phase; the next server's
    // first packet does.
    using NetworkStream::Connect;
    bool Connect(uint32_t ip, uint16_t port) { return Connect(AddressText(ip), port); }
    static std::string AddressText(uint32_t ip); // "10.0.0.1"; the lowest byte is the first number, as in packets
    void Disconnect() override;
    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override;
    void OnDisconnect(bool isRemote) override;
    void OnConnectFailure() override;
    void OnConnectSuccess() override;
    void Update(); // once a frame

    void InitializeServerTimeSync() { _serverTimeSync = {}; }

    // Set by the application. Volume: 0 to 1.
    static inline void (*PlayMusic)(const std::string& address, float volume) = [](const std::string&, float) {};

    // ---- phases (GameNetworkStreamPhases.cpp), map changes (GameNetworkStreamMainCharacter.cpp)
    EnumPhaseNetwork GetPhase() const { return _phase; }
    void SetPhase(EnumPhaseNetwork phase);
    void SetPhaseHandShake();
    void SetPhaseLogin();
    void SetPhaseSelect();
    void SetPhaseLoading();
    void SetPhaseGame();
    void SetPhaseOffline();

    // Direct enter mode: the login screens stay hidden while the player moves to another game server.
    void DirectEnterMode_Set(uint32_t slot) { _directEnterSlot = slot; }
    bool DirectEnterMode_IsSet() const { return _directEnterSlot.has_value(); }
    void InitializeDirectEnterMode() { _directEnterSlot.reset(); } // ends it
    Task<> Warp(int32_t x, int32_t y);    // replaces the current map by the one at this position, and shows its name
    Task<> LoadMap(int32_t x, int32_t y); // calls Warp(), then StartGame()
    void StartGame() { _isStartGame = true; } // the next Update() asks the server to let the character enter the map
    bool IsStartGame() const { return _isStartGame; }                    // true only until that request has been sent
    double LastPacketTime() const { return _watchdog.LastPacketTime(); } // seconds

    // ---- login and characters (GameNetworkStreamLogin.cpp)
    void SetLoginInfo(const std::string& username, const std::string& password);
    void ClearLoginInfo() { _password.clear(); } // keeps the name
    const std::string& GetUsername() const { return _username; }
    const std::string& GetPassword() const { return _password; } // empty once it has been sent
    void SetLoginKey(uint32_t key) { _loginKey = key; }
    void SetSecurityKey(const std::array<uint32_t, 4>& key) { _securityKey = key; }
    bool SendLoginPacket(const std::string& username, const std::string& password);

    // 0 for texts and unknown slots.
    uint32_t GetAccountCharacterSlotData(size_t index, EnumAccountCharacterSlot slot) const;
    std::string GetAccountCharacterSlotDataStr(size_t index, EnumAccountCharacterSlot slot) const;
    void SetGuildId(uint32_t guildId); // of the current character
    void ClearSelectCharacterData() { _characters = {}; }
    void SetCharacterSlot(uint8_t index) { _selectedCharacterIndex = index; }
    uint8_t GetCharacterSlot() const { return _selectedCharacterIndex; }
    void SetEmpireId(EnumEmpire empire) { _empireId = empire; }
    EnumEmpire GetEmpire() const { return _empireId; }
    bool IsSelectedEmpire() const { return _empireId != EMPIRE_NONE; }

    // ---- character selection (GameNetworkStreamSelect.cpp). Requests return false and log an error if they can't be
    // sent.
    bool SendSelectEmpirePacket(EnumEmpire empire);
    bool SendCreateCharacterPacket(uint8_t index, const std::string& name, uint8_t race, uint8_t shape, uint8_t statVit,
                                   uint8_t statInt, uint8_t statStr, uint8_t statDex);
    bool SendDestroyCharacterPacket(uint8_t index, const std::string& code);
    bool SendSelectCharacterPacket(uint8_t slot);
    void ConnectGameServer(uint8_t slot); // connects to this character's game server in direct enter mode

    // ---- the main character of this connection
    uint32_t GetMainActorVID() const { return _mainActorVID; } // of the body, also while the player is a soul
    void SetMainActorVID(uint32_t vid) { _mainActorVID = vid; }
    uint32_t GetMainActorRace() const { return _mainActorRace; }
    uint32_t GetMainActorEmpire() const { return _mainActorEmpire; }
    uint32_t GetMainActorSkillGroup() const { return _mainActorSkillGroup; }
    NetworkActorManager& GetNetworkActorManager() { return _networkActorManager; }
    void ClearNetworkActorManager() { _networkActorManager.Destroy(); } // forgets all announced characters
    static bool IsPlayerAttacking();
    void SetAttackKeyPressed(bool isPress) { _isAtkKeyPress = isPress; } // true while the attack button's action runs
    // Returns a skill's number within its group. Skills that every group can learn keep their own number, except
    // Leadership (121), which becomes 1. Nothing calls this yet.
    static constexpr uint32_t GetRealIndex(uint32_t index)
    {
        constexpr uint32_t FirstCommonSkill = 122, LastCommonSkill = 140, SkillsPerGroup = 15;
        return index >= FirstCommonSkill && index <= LastCommonSkill ? index : index % SkillsPerGroup;
    }

    // ---- text commands of the server (GameNetworkStreamCommands.cpp)
    void ServerCommand(const std::string& command); // runs it

    // ---- chat (GameNetworkStreamChat.cpp)
    std::optional<EnumEmoticon> ParseEmoticon(std::string_view text) const; // null if the text isn't an emoticon
    // Play the emotion of a server command: of one character (`args`: command, VID, unused), or of two (command, VID,
    // VID). The first character walks to the second one, its partner.
    static void HandleEmotion(EnumAnimationName animation, const std::vector<std::string>& args);
    static void HandleActEmotion(EnumAnimationName partnersAnimation, EnumAnimationName ownAnimation,
                                 const std::vector<std::string>& args);
    // Plays an effect once. Set by the application.
    static inline void (*PlayEffect)(std::string_view file, glm::vec3 position) = [](std::string_view, glm::vec3) {};

private:
    using Handler = void (*)(GameNetworkStream&, const IncomingPacket&);

    template<class Packet> void Recv(const Packet& packet);
    // Passes packets of this type to Recv() while the session is in one of the given phases.
    template<class Packet>
    void On(std::initializer_list<EnumPhaseNetwork> phases, Opcode::Response header = Packet::Header)
    {
        for (const EnumPhaseNetwork phase : phases)
            _handlers[size_t(phase)][header] = [](GameNetworkStream& stream, const IncomingPacket& packet) {
                stream.Recv(packet.As<Packet>());
            };
    }
    void Ignore(EnumPhaseNetwork phase, std::initializer_list<Opcode::Response> headers);
    void RegisterPhaseHandlers();
    void RegisterLoginHandlers();
    void RegisterQuestHandlers();
    void RegisterChatHandlers();
    void RegisterTradeHandlers();
    void RegisterOfflineShopHandlers();
    void RegisterGuildHandlers();
    void RegisterFriendAndPartyHandlers();
    void RegisterMainCharacterHandlers();
    void RegisterPlayerHandlers();
    void RegisterItemHandlers();
    void RegisterSelectHandlers();
    void RegisterCharacterHandlers();
    void RegisterFightHandlers();
    void RegisterWorldHandlers();

    void CheckConnection();
    bool HandleQueuedPackets(); // false = stopped at the main character, because a scene is still loading
    void Handle(const IncomingPacket& packet);
    void AppendCharacter(const NetworkActorData& actor);
    SimplePlayerInformation* FindCharacterSlot(uint8_t slot);
    bool SetComboFlag(const CommandWords& words); // false if the argument is missing or invalid

    std::array<std::array<Handler, 256>, Phase_Max> _handlers{}; // by phase and packet header
    std::deque<std::unique_ptr<IncomingPacket>> _packets;        // arrived, but not handled yet
    ConnectionWatchdog _watchdog;
    std::optional<bool> _unreportedLoss; // the connection was lost; true = closed by the server. Update() reports it
    EnumPhaseNetwork _phase = Phase_Offline;
    ServerTimeSync _serverTimeSync;
    std::optional<uint32_t> _directEnterSlot; // null = not in direct enter mode. Nothing reads the slot itself
    bool _isStartGame = false;
    uint32_t _mapLoads = 0; // number of the latest map load; only that one starts the game

    std::string _username, _password;
    uint32_t _loginKey = 0;
    std::array<uint32_t, 4> _securityKey{};
    EnumEmpire _empireId = EMPIRE_NONE;
    PacketGCLoginSuccess _characters;
    uint8_t _selectedCharacterIndex = 0;

    uint32_t _mainActorVID = 0, _mainActorRace = 0, _mainActorEmpire = 0, _mainActorSkillGroup = 0;
    NetworkActorManager _networkActorManager;
    std::optional<NetworkActorData> _networkActorData; // a player or NPC whose name and appearance are still to arrive
    Ref<IGameEntity> _targetEntity;                    // the target that the server has confirmed
    bool _hasComboSkillFlag = false, _isAtkKeyPress = false;

public:
    Lifetime Life; // event handlers of this object end with it
};
}
