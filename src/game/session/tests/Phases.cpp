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
const PacketGCMainCharacter2_EMPIRE MainCharacter{1007, MAIN_RACE_SURA_W, "Ilveth", 3200, 6400, 0, EMPIRE_B, 2};
}

TEST_F(Phases, PhaseFollowsServer)
{
    game.DirectEnterMode_Set(2);
    QueuePacket(PacketGCPhase{PHASE_SELECT});
    QueuePacket(PacketGCEmpire{EMPIRE_B}); // for the new phase, in the same frame
    QueuePacket(PacketGCPhase{PHASE_DEAD});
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
    const auto lineOf = [this](EnumPhaseNetwork phase, uint8_t header) {
        game.SetPhase(phase);
        QueuePacket(PacketGCBlank{}, header);
        game.Update();
        const auto lines = log.Take();
        return lines.empty()
                   ? ""
                   : lines[0].substr(lines[0].find(VuriZaz::Log::ErrorPrefix) + VuriZaz::Log::ErrorPrefix.size());
    };
    EXPECT_EQ(lineOf(Phase_Select, Opcode::HEADER_GC_CHAT),
              "Phase Phase_Select does not handle this header (header: HEADER_GC_CHAT)");
    EXPECT_EQ(lineOf(Phase_Select, Opcode::HEADER_GC_KEY_AGREEMENT), "");
    EXPECT_EQ(lineOf(Phase_Game, 200), "Unprocessed packet header 200, state Phase_Game");
    EXPECT_EQ(lineOf(Phase_Loading, 200), "Unprocessed packet header 200, state Phase_Loading");
    EXPECT_EQ(lineOf(Phase_Loading, Opcode::HEADER_GC_MOTION), "") << "handled as in the game";
    EXPECT_EQ(lineOf(Phase_Game, Opcode::HEADER_GC_NONE), "");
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
    EXPECT_EQ(Receive(PacketGCMainCharacter3_BGM{1007, MAIN_RACE_SURA_W, "Ilveth", "a.mp3", 32, 64, 0, EMPIRE_B, 2}),
              "bgm/a.mp3@0.02 Warp(32,64)");
    EXPECT_EQ(Receive(PacketGCMainCharacter4_BGM_VOL{7, MAIN_RACE_SURA_W, "Brakka", "b.mp3", 1, 3, 6, 0, EMPIRE_C, 1}),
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
    EXPECT_EQ(Receive(PacketGCChangeName{14, "Ilveth"}), "name:14:Ilveth");
    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(4, ACCOUNT_CHARACTER_SLOT_NAME), "Ilveth");
    EXPECT_EQ(game.GetAccountCharacterSlotData(4, ACCOUNT_CHARACTER_SLOT_CHANGE_NAME_FLAG), 0u);
    EXPECT_EQ(Receive(PacketGCChangeName{99, "Nobody"}), "failure:100");
    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(3, ACCOUNT_CHARACTER_SLOT_NAME), "Old");
}

TEST_F(Phases, HandshakesMeasureServerClock)
{
    SteppedClock clock;
    const Timer fromNow;
    ServerTimeSync sync;
    clock.Step(10);
    EXPECT_EQ(sync.Synchronize<PacketCGHandshake>({7, 5000, 0}).Delta, 0u);
    EXPECT_EQ(sync.ChangeServerTime, 5000u);
    clock.Step(1.5);
    const auto answer = sync.Synchronize<PacketCGTimeSync>({8, 6480, 40});
    EXPECT_EQ(answer.Handshake, 8u);
    EXPECT_EQ(answer.Time, 6480u);
    EXPECT_EQ(answer.Delta, 1500u);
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
    const auto silence = [&](int seconds) { // returns when the connection is lost; 0 = not yet
        for (int second = 1; second <= seconds; ++second)
        {
            clock.Step(1);
            game.Update();
            if (TakeEvents().find("lost") != std::string::npos) return second;
        }
        return 0;
    };
    struct Row
    {
        EnumNetworkPhase phase;
        // Number of pings, seconds between them, and seconds of silence until the loss; 0 = never.
        int pings, apart, lost;
    };
    for (const Row& row : {Row{PHASE_GAME, 0, 0, 91},
                           {PHASE_SELECT, 0, 0, 91},
                           {PHASE_LOADING, 0, 0, 0},
                           {PHASE_GAME, 4, 30, 91},
                           {PHASE_GAME, 2, 60, 181}})
    {
        QueuePacket(PacketGCPhase{row.phase});
        for (int ping = 0; ping < row.pings; ++ping)
        {
            EXPECT_EQ(silence(row.apart), 0);
            QueuePacket(PacketGCPing{});
        }
        EXPECT_EQ(silence(300), row.lost) << row.phase << " " << row.apart;
        game.Disconnect();
    }
    QueuePacket(PacketGCPhase{PHASE_GAME});
    game.Update();
    clock.Step(3600); // suspended
    EXPECT_EQ(silence(80), 0);
    log.Take();
}
