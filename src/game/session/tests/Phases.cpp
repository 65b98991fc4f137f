#include "SessionTest.h"
#include "model/GameEventToInGame.h"
#include "model/GameQuest.h"
#include "net/packets/GCCommunity.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::ElementsAre;

namespace
{
struct Phases : SessionTest
{
    Phases()
    {
        GameQuest::Create(quests);
        model.EventPhaseChanged.Add(*this, [](EnumPhaseNetwork phase) { RecordEvent(std::string(EnumName(phase))); });
        model.EventEmpireChanged.Add(*this,
                                     [](EnumEmpire empire) { RecordEvent(fmt::format("empire{}", int(empire))); });
    }
    ~Phases() override
    {
        GameNetworkStream::PlayMusic = [](const std::string&, float) {};
    }
    FakeMap map;
    GameQuest quests;
};
const PacketGCMainCharacter2_EMPIRE MainCharacter{.VID = 1007, .Race = MAIN_RACE_SURA_W, .X = 3200, .Y = 6400};
}

TEST_F(Phases, PhaseFollowsServer)
{
    game.DirectEnterMode_Set(2); // hides the character selection until the game loads
    QueuePacket(PacketGCPhase{PHASE_SELECT});
    QueuePacket(PacketGCEmpire{EMPIRE_B});  // handled in the new phase, although it arrives in the same frame
    QueuePacket(PacketGCPhase{PHASE_DEAD}); // ignored
    QueuePacket(PacketGCPhase{PHASE_LOADING});
    QueuePacket(PacketGCPhase{PHASE_SELECT});
    game.Update();
    EXPECT_EQ(TakeEvents(), "Phase_Select empire2 Phase_Loading Phase_Select characters");
    EXPECT_FALSE(game.DirectEnterMode_IsSet());
    EXPECT_THAT(log.Take(), ElementsAre());
}

TEST_F(Phases, LeavingTheGameEmptiesTheWorld)
{
    game.SetPhase(Phase_Game);
    game.SetPhase(Phase_Game);
    EXPECT_EQ(TakeEvents(), "Phase_Game Phase_Game");
    game.SetPhase(Phase_Select);
    EXPECT_EQ(TakeEvents(), "Destroy() ClearPVPKeySystem() Phase_Select");
}

TEST_F(Phases, FailedPacketIsLoggedAndSkipped)
{
    RecordedCrash crash;
    QueuePacket(PacketGCPhase{PHASE_AUTH});
    QueuePacket(PacketGCPhase{PHASE_SELECT});
    game.Update();
    EXPECT_EQ(TakeEvents(), "report:std::runtime_error: Invalid phase: PHASE_AUTH Phase_Select empires");
    EXPECT_THAT(log.Take(),
                ElementsAre(testing::HasSubstr("HEADER_GC_PHASE failed in Phase_Offline: Invalid phase: PHASE_AUTH")));
}

TEST_F(Phases, UnhandledPacketsAreLogged)
{
    const auto loggedError = [this](EnumPhaseNetwork phase, uint8_t header) {
        constexpr std::string_view Prefix = VuriZaz::Log::ErrorPrefix;
        game.SetPhase(phase);
        QueuePacket(PacketGCBlank{}, header);
        game.Update();
        const std::vector<std::string> lines = log.Take();
        return lines.empty() ? "" : lines[0].substr(lines[0].find(Prefix) + Prefix.size());
    };
    EXPECT_EQ(loggedError(Phase_Select, Opcode::HEADER_GC_CHAT),
              "Phase Phase_Select does not handle this header (header: HEADER_GC_CHAT)");
    EXPECT_EQ(loggedError(Phase_Select, Opcode::HEADER_GC_KEY_AGREEMENT), "") << "ignored on purpose";
    EXPECT_EQ(loggedError(Phase_Game, 200), "Unprocessed packet header 200, state Phase_Game");
    EXPECT_EQ(loggedError(Phase_Loading, 200), "Unprocessed packet header 200, state Phase_Loading");
    EXPECT_EQ(loggedError(Phase_Loading, Opcode::HEADER_GC_MOTION), "") << "handled as in the game";
    EXPECT_EQ(loggedError(Phase_Game, Opcode::HEADER_GC_NONE), "") << "only a byte to skip";
}

TEST_F(Phases, MainCharacterWaitsForMap)
{
    game.SetPhase(Phase_Loading);
    map.IsReady = false;
    TakeEvents();
    QueuePacket(MainCharacter);
    QueuePacket(PacketGCPhase{PHASE_SELECT});
    game.Update();
    EXPECT_EQ(TakeEvents(), "");
    GameEventToInGame world;
    GameEventToInGame::Create(world);
    RecordOn(world.EventMyCharacterLogin, "login");
    map.IsReady = true;
    game.Update();
    EXPECT_EQ(TakeEvents(), "login:3200:6400 Warp(3200,6400) Phase_Select empires");
    EXPECT_EQ(player.GetMainCharacterIndex(), 1007u);

    // A packet that waits for a map of the old server doesn't block those of the next one.
    map.IsReady = false;
    QueuePacket(MainCharacter);
    game.Disconnect();
    QueuePacket(PacketGCPhase{PHASE_LOADING});
    game.Update();
    EXPECT_EQ(TakeEvents(), "left Phase_Loading");
}

TEST_F(Phases, MainCharacterPacketStartsMusic)
{
    GameEventToInGame world;
    GameEventToInGame::Create(world);
    game.SetPhase(Phase_Loading);
    TakeEvents();
    GameNetworkStream::PlayMusic = [](const std::string& address, float volume) {
        RecordEvent(fmt::format("{}@{}", address, volume));
    };
    // The server's full volume is 5. The first packet has no volume and gets the default, 0.1.
    EXPECT_EQ(Receive(PacketGCMainCharacter3_BGM{.VID = 1007, .BgmName = "a.mp3", .X = 32, .Y = 64}),
              "bgm/a.mp3@0.02 Warp(32,64)");
    EXPECT_EQ(Receive(PacketGCMainCharacter4_BGM_VOL{
                  .VID = 7, .BgmName = "b.mp3", .BgmVolume = 1, .X = 3, .Y = 6, .Empire = EMPIRE_C}),
              "bgm/b.mp3@0.2 Warp(3,6)");
    EXPECT_EQ(game.GetMainActorVID(), 7u);
    EXPECT_EQ(game.GetMainActorEmpire(), uint32_t(EMPIRE_C));
}

TEST_F(Phases, CharactersAreRenamed)
{
    RecordOn(screens.EventOnChangeName, "name");
    RecordOn(screens.EventOnCreateFailure, "failure");
    PacketGCLoginSuccess characters;
    for (uint32_t slot = 0; slot < 5; ++slot)
        characters.SimplePlayerInformation[slot] = {.Id = 10 + slot, .Name = "Old", .ChangeName = true};
    game.SetPhase(Phase_Select);
    Receive(characters);
    EXPECT_EQ(Receive(PacketGCChangeName{.PID = 14, .Name = "Ilveth"}), "name:14:Ilveth");
    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(4, ACCOUNT_CHARACTER_SLOT_NAME), "Ilveth");
    EXPECT_EQ(game.GetAccountCharacterSlotData(4, ACCOUNT_CHARACTER_SLOT_CHANGE_NAME_FLAG), 0u);
    EXPECT_EQ(Receive(PacketGCChangeName{.PID = 99, .Name = "Nobody"}), "failure:100"); // 100 = unknown character
    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(3, ACCOUNT_CHARACTER_SLOT_NAME), "Old");
}

TEST_F(Phases, HandshakesMeasureServerClock)
{
    SteppedClock clock;
    const Timer startsNow;
    ServerTimeSync sync;
    clock.Step(10);
    EXPECT_EQ(sync.Synchronize<PacketCGHandshake>({.Handshake = 7, .Time = 5000, .Delta = 0}).Delta, 0u);
    EXPECT_EQ(sync.ChangeServerTime, 5000u);
    clock.Step(1.5);
    const auto reply = sync.Synchronize<PacketCGTimeSync>({.Handshake = 8, .Time = 6480, .Delta = 40});
    EXPECT_EQ(reply.Handshake, 8u);
    EXPECT_EQ(reply.Time, 6480u);
    EXPECT_EQ(reply.Delta, 1500u); // since the last handshake, by the client's clock
    EXPECT_EQ(sync.ChangeServerTime, 6520u);
    clock.Step(0.25);
    sync.SetServerClock();
    EXPECT_EQ(ElapsedTimer::GetServerTime(), 6770u);
}

TEST_F(Phases, CharactersAreCreatedAndDeleted)
{
    RecordOn(screens.EventOnCreateSuccess, "made");
    RecordOn(screens.EventOnCreateFailure, "failure");
    RecordOn(screens.EventOnDeleteSuccess, "deleted");
    RecordOn(screens.EventOnDeleteFailure, "kept");
    game.SetPhase(Phase_Select);
    TakeEvents();
    EXPECT_EQ(Receive(PacketGCPlayerCreateSuccess{2, {.Id = 12, .Name = "Ilveth"}}), "made");
    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(2, ACCOUNT_CHARACTER_SLOT_NAME), "Ilveth");
    EXPECT_EQ(Receive(PacketGCCreateFailure{1}), "failure:1");
    EXPECT_EQ(Receive(PacketGCPlayerDeleteWrongSocialId{}), "kept");
    EXPECT_EQ(Receive(PacketGCDestroyCharacterSuccess{2}), "deleted:2:12");
    EXPECT_EQ(game.GetAccountCharacterSlotData(2, ACCOUNT_CHARACTER_SLOT_ID), 0u);
    log.Take();
    EXPECT_EQ(Receive(PacketGCPlayerCreateSuccess{5, {}}) + Receive(PacketGCDestroyCharacterSuccess{5}), "");
    EXPECT_THAT(log.Take(), testing::Each(testing::HasSubstr("OUT OF RANGE SLOT(5) > PLAYER_PER_ACCOUNT(5)")));
}

// No disconnect arrives if the server has lost its power.
TEST_F(Phases, SilentConnectionIsLost)
{
    SteppedClock clock;
    clock.Step(1000);
    const auto secondsUntilLoss = [&](int maxSeconds) { // without any packet; 0 = not lost
        for (int second = 1; second <= maxSeconds; ++second)
        {
            clock.Step(1);
            game.Update();
            if (TakeEvents().find("lost") != std::string::npos) return second;
        }
        return 0;
    };
    // The limit is 90 s, or three intervals between pings if these are longer. There is none while a map loads.
    const struct
    {
        EnumNetworkPhase phase;
        int pingCount, pingInterval; // before the silence; seconds
        int secondsUntilLoss;
    } rows[] = {{PHASE_GAME, 0, 0, 91},
                {PHASE_SELECT, 0, 0, 91},
                {PHASE_LOADING, 0, 0, 0},
                {PHASE_GAME, 4, 30, 91},
                {PHASE_GAME, 2, 60, 181}};
    for (const auto& row : rows)
    {
        QueuePacket(PacketGCPhase{row.phase});
        for (int i = 0; i < row.pingCount; ++i)
        {
            EXPECT_EQ(secondsUntilLoss(row.pingInterval), 0);
            QueuePacket(PacketGCPing{});
        }
        EXPECT_EQ(secondsUntilLoss(300), row.secondsUntilLoss) << row.phase << ", pings each " << row.pingInterval;
        game.Disconnect();
    }
    QueuePacket(PacketGCPhase{PHASE_GAME});
    game.Update();
    clock.Step(3600); // the program was suspended
    EXPECT_EQ(secondsUntilLoss(80), 0);
    log.Take();
}
