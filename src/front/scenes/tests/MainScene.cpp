#include "MainSceneTest.h"
#include "PlayedScene.h"
#include "app/GameSetting.h"
#include "controls/TouchInputController.h"
#include "drawing/InstancedDraw.h"
#include "drawing/OcclusionFader.h"
#include "effects/runtime/CullingHelpers.h"
#include "model/GameEventUIToUI.h"
#include "model/GamePlayer.h"
#include "model/QuestManager.h"
#include "model/events/ConnectionEvents.h"
#include "net/packets/GCWorld.h"
#include "scenes/GameInterface.h"
#include "scenes/SceneMainUI.h"
#include "screens/character/PanelMyCharacterInfo.h"
#include "screens/crafts/PanelAtlas.h"
#include "screens/crafts/PanelLoot.h"
#include "screens/hud/UIAffectShower.h"
#include "screens/quests/PopupGuildBuilding.h"
#include "screens/quests/UIQuestDialog.h"
#include "server/Console.h"
#include "session/GameNetworkStream.h"
#include "ui/PopupDialogs.h"
#include "ui/controls/ActionButtons.h"
#include "ui/controls/StatusBoards.h"
#include "world/MapManager.h"
#include "world/Pathfinding.h"

using namespace GameMain;
using namespace GameMain::Testing;

TEST_F(MainScene, CanvasesFollowThePhases)
{
    const auto enterPhase = [this](EnumPhaseNetwork phase) { return [this, phase] { model.OnPhaseChanged(phase); }; };
    const struct
    {
        const char* name;
        std::function<void()> event;
        const char* canvases; // see VisibleCanvases()
    } rows[] = {
        {"start", [] {}, "Touch,Hud,,1,2,3,picture"},
        {"loading", enterPhase(Phase_Loading), "2,picture"},
        {"game", enterPhase(Phase_Game), "Touch,Hud,,1,2,3,picture"},
        {"the player's character appears", [] { AddLocalPlayer(); }, "Touch,Hud,,1,2,3,"},
        {"dead", [] { GameEventUIToUI::Instance().OnEventVisibleMainUI(false); }, "Touch,Hud,1,2,3,"},
        {"revived", [] { GameEventUIToUI::Instance().OnEventVisibleMainUI(true); }, "Touch,Hud,,1,2,3,"},
        {"map change", [this] { model.OnEventWarp(1, 2); }, "(2),(3),picture"},
        {"loading the next map", enterPhase(Phase_Loading), "2,picture"},
        {"game again",
         [this] {
             model.OnPhaseChanged(Phase_Game);
             Frames(30, 0.05);
         },
         "Touch,Hud,,1,2,3,"},
        {"the client has disconnected", [this] { model.OnDisconnect(false, false); }, "Touch,Hud,,1,2,3,"},
        {"the connection was lost", [this] { model.OnDisconnect(true, false); }, "2,3,"},
    };
    GamePlayer::Instance().RememberCantFightEntity(8);
    for (const auto& row : rows)
    {
        row.event();
        EXPECT_EQ(VisibleCanvases(), row.canvases) << row.name;
    }
    EXPECT_TRUE(Shows("Canvas3/Lost"));
    EXPECT_FALSE(GamePlayer::Instance().IsCantFightEntity(8))
        << "the next server may use the same VID for another creature";
}

TEST_F(MainScene, LoadingBarRestartsForImmediateSecondJourney)
{
    const Ref<Label> percent = main->Find("CanvasLoading/PanelLoading/TextLoadingPercent")->Get<Label>();
    model.SceneLoadComplete(true);
    Frames(30, 0.05);
    EXPECT_EQ(percent->Text(), "%100");
    model.OnEventWarp(1, 2); // the picture of the first journey is still shown
    EXPECT_EQ(percent->Text(), "%0");
}

TEST_F(MainScene, HearsEveryEventOnce)
{
    const Ref<MainWindows> windows = main->Get<MainWindows>();
    EXPECT_EQ(windows->Subscriptions(), 86); // change it with the events that the scene listens to
    windows->On(&GameEventToUI::EventWarp, [] {});
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr("second handler")));

    windows->OnCommand("one two", [](const CommandWords& words) { RecordEvent("exact:" + std::string(words[1])); });
    windows->OnCommandPrefix("one", [](const CommandWords& words) {
        RecordEvent(fmt::format("beginning:{}:{}:{}", words.Count(), words[2], words[9]));
    });
    for (const char* line : {"one two", "one  three", "two"}) // the word between the two blanks is empty
        model.ServerCommand(std::string(line));
    EXPECT_EQ(TakeEvents(), "exact:two beginning:3:three:");
}

TEST_F(MainScene, ButtonsWithoutAnActionStayHidden)
{
    const Ref<MainWindows> windows = main->Get<MainWindows>();
    const Ref<Object> menu = main->Find("Canvas/Layout/RightTop/PanelMenuTop"),
                      button = Instantiate(menu->Find("ButtonQuest"), menu);
    button->Name = "ButtonNew";
    windows->ShowButton("ButtonNew", true);
    EXPECT_FALSE(button->Active());
    windows->OnButton("ButtonNew", [] { RecordEvent("new"); });
    EXPECT_TRUE(button->ActiveInTree());
    button->Get<Button>()->Click();
    EXPECT_EQ(TakeEvents(), "new");
}

TEST_F(MainScene, LoadingSignAppearsOnlyForSlowAnswers)
{
    for (const bool isSlow : {false, true})
    {
        model.OnLoadingShow();
        Frames(isSlow ? 6 : 4); // of 0.1 s; the sign appears after 0.5 s
        EXPECT_EQ(Shows("Canvas3/Loading"), isSlow);
        model.OnLoadingHide();
        EXPECT_FALSE(Shows("Canvas3/Loading"));
    }
}

// A server that falls silent while the player travels counts as a lost connection, and the account's data is cleared.
TEST_F(MainScene, SilenceWhileTravellingEndsGame)
{
    SteppedClock clock;
    const auto runSeconds = [&clock](int seconds) {
        for (int second = 0; second < seconds; ++second)
        {
            clock.Step(1);
            Frames(1);
        }
    };
    GamePlayer::Instance().SetStatus(POINT_LEVEL, 30);
    model.OnPhaseChanged(Phase_Game);
    model.OnEventWarp(1, 2);
    runSeconds(59);
    EXPECT_FALSE(Shows("Canvas3/Lost"));
    model.OnPhaseChanged(Phase_Handshake);
    runSeconds(59);
    EXPECT_FALSE(Shows("Canvas3/Lost")) << "each phase should restart the timeout";
    model.OnPhaseChanged(Phase_Loading);
    clock.Step(3600);
    runSeconds(58);
    EXPECT_FALSE(Shows("Canvas3/Lost")) << "time spent in standby shouldn't count";
    runSeconds(3);
    EXPECT_TRUE(Shows("Canvas3/Lost"));
    EXPECT_EQ(GamePlayer::Instance().GetStatus(POINT_LEVEL), 0);
}

TEST_F(MainScene, LatestDialogIsOnTop)
{
    model.OnPhaseChanged(Phase_Game);
    const auto topDialog = [this] {
        std::string name;
        for (const auto& child : main->Find("Canvas3")->Children())
            if (child->Active()) name = child->Name;
        return name;
    };
    model.ServerCommand("RefineSuceeded");
    model.ServerCommand("ShowMeSafeboxPassword");
    EXPECT_EQ(topDialog(), "PopupDialogPassword");
    model.ServerCommand("RefineFailed");
    EXPECT_EQ(topDialog(), "PopupDialogInfo");
    main->Get<MainWindows>()->Open<UI::Dialogs::PopupDialogMoney>();
    EXPECT_EQ(topDialog(), "PopupDialogMoney");
    model.OnDisconnect(true, false);
    EXPECT_EQ(topDialog(), "Lost");
}

// Building hides all other windows, so a death has to end it.
TEST_F(MainScene, DeathEndsBuildingAndItCanStartAgain)
{
    model.OnPhaseChanged(Phase_Game);
    const Ref<MainWindows> windows = main->Get<MainWindows>();
    for (int round = 0; round < 2; ++round)
    {
        main->FindDeep("ButtonGuildBuilding")->Get<Button>()->Click();
        EXPECT_TRUE(windows->IsOpen<PopupGuildBuilding>());
        GameEventUIToUI::Instance().OnEventVisibleMainUI(false);
        EXPECT_FALSE(windows->IsOpen<PopupGuildBuilding>());
    }
}

TEST_F(MainScene, AlignmentPanelClosesWithoutBadAlignment)
{
    SteppedClock clock;
    MainWindows& windows = *main->Get<MainWindows>();
    windows.Open<PanelAlignment>();
    EXPECT_TRUE(windows.IsOpen<PanelAlignment>());
    clock.Step(1e6); // later than any time that the scene has stored
    Frames(1);
    EXPECT_FALSE(windows.IsOpen<PanelAlignment>());
}

TEST_F(MainScene, LookSensitivityFollowsTheSettings)
{
    const Ref<TouchInputController> controls = main->Find("CanvasTouch/Controls")->Get<TouchInputController>();
    const Ref<TouchPad> pad = main->Find("CanvasTouch/Controls/TouchPad")->Get<TouchPad>();
    const int before = std::exchange(Clock::TargetFrameRate, 60);
    // Settings up to 4 are fine steps, 5 gives 0.1 and 6 gives 0.2. From there, each whole step adds 0.2, up to the
    // highest setting, 30. Values above it are used as they are.
    for (const auto& [setting, sensitivity] :
         {std::pair{0.0f, 0.01f}, {5.0f, 0.1f}, {6.0f, 0.2f}, {12.7f, 1.4f}, {30.0f, 5.0f}, {31.0f, 31.0f}})
    {
        controls->SetLookSensivity(setting);
        EXPECT_FLOAT_EQ(pad->Sensitivity.x, sensitivity) << setting;
    }
    Clock::TargetFrameRate = 30;
    config.GetCurrentServer().SensivityAndroidFix = true;
    controls->SetLookSensivity(10); // 1, doubled twice
    EXPECT_FLOAT_EQ(pad->Sensitivity.y, 4) << "a low frame rate and the server's setting should double it";
    Clock::TargetFrameRate = 60; // chosen in the settings, whose sensitivity of 6 then applies: 0.2, doubled once
    Frames(1);
    EXPECT_FLOAT_EQ(pad->Sensitivity.y, 0.4f) << "a new frame rate should apply at once";
    Clock::TargetFrameRate = before;
}

TEST_F(MainScene, EffectsAreVisibleHalfAsFarInTower)
{
    MapManager& maps = MapManager::Instance();
    const auto farClipOn = [&](const char* map) {
        maps.GetMap()->SetName(map);
        SceneEvents::Instance().OnMapEnter();
        return CullingHelpers::GetFarClip().GetFarClip();
    };
    EXPECT_EQ(farClipOn("map_deviltower1"), 64); // half the default
    GameSetting::Instance().SetSetting(EnumSetting::Game_ViewRange, 100, true);
    EXPECT_EQ(CullingHelpers::GetFarClip().GetFarClip(), 50);
    EXPECT_EQ(farClipOn("map_a1"), 100);
}

TEST_F(MainScene, BoardsShowExperienceAndTimeLeft)
{
    const Ref<UICharacterXPBar> bar = main->Find("Canvas/ExperienceBar")->Get<UICharacterXPBar>();
    const auto quarters = [&] { // fill levels of the four parts
        std::string values;
        for (int i = 0; i < 4; ++i)
            values += fmt::format("{} ", bar->Host()->Find("Quarter" + std::to_string(i))->Get<ProgressBar>()->Value());
        return values;
    };
    const struct
    {
        int32_t experience, nextLevel; // impossible values change nothing
        const char* quarters;
    } rows[] = {{30, 120, "1 0 0 0 "},
                {90, 120, "1 1 1 0 "},
                {5, 0, "1 1 1 0 "},
                {130, 120, "1 1 1 0 "},
                {105, 120, "1 1 1 0.5 "}};
    for (const auto& row : rows)
    {
        bar->SetExperience(row.experience, row.nextLevel);
        EXPECT_EQ(quarters(), row.quarters) << row.experience << " of " << row.nextLevel;
    }

    const Ref<Object> panel = Object::Create("Timer", main->Find("Canvas"));
    panel->SetActive(false);
    Object::Create("Text", panel)->Add<Label>();
    const Ref<PanelTimer> timer = panel->Add<PanelTimer>();
    timer->StartTimer();
    timer->SetTimer(120);
    EXPECT_EQ(panel->Find("Text")->Get<Label>()->Text(), "02:00") << "the text should be right before the first frame";
    for (const auto& [seconds, shown] : {std::pair{125.0f, "02:04"}, {59.5f, "59"}, {0.05f, "0"}})
    {
        timer->SetTimer(seconds);
        Frames(1);
        EXPECT_EQ(panel->Find("Text")->Get<Label>()->Text(), shown);
    }
    EXPECT_FALSE(panel->Active());
}

TEST_F(MainScene, AffectGetsAnIcon)
{
    const GameInterface& boards = GameInterface::Instance();
    EXPECT_EQ(boards.GetAffectShower().Get(), &main->Get<MainWindows>()->Get<UIAffectShower>());
    const auto icons = [&] {
        return std::ranges::count_if(boards.GetAffectShower()->Host()->Find("Icons")->Children(), &Object::Active);
    };
    EXPECT_EQ(icons(), 0);
    boards.SetAffect(EnumAffect(AffectRows().front().Key));
    EXPECT_EQ(icons(), 1);
    EXPECT_FALSE(boards.GetQuestDialog());
    EXPECT_TRUE(QuestManager::Instance().CreateDialog(3));
    QuestManager::Instance().GetDialog(3)->OnTitleImage(); // shows the dialog
    EXPECT_TRUE(boards.GetQuestDialog());
}

TEST_F(MainScene, RepeatedPressesDelayThrottledButton)
{
    struct Probe final : ThrottledButton
    {
        Probe() : ThrottledButton(0.5f) {}
        void Act() override { RecordEvent(fmt::format("{:.1f}", Clock::RealTime())); }
    };
    const Ref<Object> button = Instantiate(main->Find("CanvasHud/ButtonAutoTarget"), main->Find("CanvasHud"));
    DestroyNow(button->Get<ButtonAutoTarget>());
    const Ref<Probe> probe = button->Add<Probe>();
    SteppedClock clock;
    double last = 0;
    for (const double at : {0.0, 0.2, 0.4, 1.2, 2.1}) // each press that comes too early adds 0.5 s
    {
        clock.Step(at - last);
        last = at;
        probe->OnClick();
    }
    EXPECT_EQ(TakeEvents(), "0.0 2.1");
}

// From the character selection into the world and back, twice.
TEST_F(IntroTest, PlayerEntersWorldAndReturnsToLogin)
{
    const RecordedAnalytics analytics;
    OpenLogin();
    for (int round = 0; round < 2; ++round)
    {
        Press("Login/LoginPanel/Content/ButtonSubmit");
        ASSERT_TRUE(RunUntil([this] { return Shows("CharacterSelect") && Alpha() == 0; })) << round;
        GameEventUIToUI::Instance().ActionMainSceneLoaded = [] {
            GameNetworkStream::Instance().SendSelectCharacterPacket(0);
        };
        WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Single));
        ASSERT_FALSE(scene);
        EXPECT_FALSE(GameEventUIToUI::Instance().ActionMainSceneLoaded);
        const Ref<Object> main = Scene::Find("MainUI");
        EXPECT_TRUE(main->Find("CanvasLoading/PanelLoading")->ActiveInTree());
        constexpr int MaxFrames = 20000;
        ASSERT_TRUE(RunUntil([&main] { return !main->Find("CanvasLoading/PanelLoading")->Active(); }, MaxFrames));
        EXPECT_TRUE(RunUntil([] { return bool(GamePlayer::Instance().GetMainActor()); }));
        EXPECT_EQ(GamePlayer::Instance().GetStatus(POINT_LEVEL), 42);
        EXPECT_THAT(TakeEvents(), testing::HasSubstr("user:corvane(character=Arven)"));

        if (!round)
            server.Last<DevServer::GameConnection>()->RemoveHandlers<PacketCGChat>(); // it doesn't get the logout
        const Ref<Button> quit = main->Find("Canvas/PanelMenu/Window/Foot/ButtonExit")->Get<Button>();
        ASSERT_TRUE(RunUntil([&] { // repeats the logout, as other messages of the server may cancel it
            if (quit) quit->Click();
            return bool(Scene::Find("Intro"));
        }));
        EXPECT_FALSE(main);
        EXPECT_EQ(GamePlayer::Instance().GetStatus(POINT_LEVEL), 0);
        scene = Scene::Find("Intro")->Get<SceneIntro>();
        ASSERT_TRUE(RunUntil([this] { return Shows("Login") && Alpha() == 0; }));
    }
}

// Mounting replaces the player's model. If the camera restarted, objects hidden to keep the player in sight would
// reappear at once.
TEST_F(PlayedScene, MountingDoesNotRestartCamera)
{
    ASSERT_NO_FATAL_FAILURE(EnterWorld());
    ASSERT_TRUE(RunUntil([] { return OcclusionFader::Target.has_value(); }));
    Frames(2, 0.02);
    GameRequests::Instance().SendChatPacket("/user_horse_ride", CHAT_TYPE_TALKING);
    float maxSwing = 0; // a restarted camera has an extremely large one
    const auto updateMaxSwing = [&maxSwing] { maxSwing = std::max(maxSwing, OcclusionFader::EyeOrbitSpeed); };
    ASSERT_TRUE(RunUntil([&] {
        updateMaxSwing();
        return GamePlayer::Instance().IsMountingHorse();
    }));
    for (int i = 0; i < 5; ++i)
    {
        Frames(1, 0.02);
        updateMaxSwing();
    }
    EXPECT_LT(maxSwing, 1e6f);
}

TEST_F(PlayedScene, QuickTapsInLootListTakeOneItemEach)
{
    constexpr uint32_t Sword = 24; // item ID
    constexpr uint32_t SwordCount = 4;
    ASSERT_NO_FATAL_FAILURE(EnterWorld());
    const GamePlayer& player = GamePlayer::Instance();
    const Ref<PanelLoot> loot = main->FindInChildren<PanelLoot>(true);
    const Ref<Object> rows = loot->Host()->Find("Popup/Scroll/Content");
    for (uint32_t dropped = 1; dropped <= SwordCount; ++dropped)
    {
        DevServer::RunCommand(server, "give 24");
        ASSERT_TRUE(RunUntil([&] { return player.IsAnyItemById(Sword); }));
        GameRequests::Instance().SendItemDropPacket(INVENTORY, uint16_t(player.GetItemById(Sword).first), 1);
        ASSERT_TRUE(RunUntil([&] { return rows->ChildCount() == dropped && !player.IsAnyItemById(Sword); }));
    }
    loot->OpenPopup();
    ASSERT_TRUE(RunUntil([&] { return EventSystem::IsReachable(*rows->Child(0)->Find("ButtonPick")); }));
    const glm::vec2 first = CentreOf(rows->Child(0));
    Finger finger;
    finger.Down(first);
    loot->OnRemoveGroundItem(uint32_t(std::stoul(rows->Child(0)->Name))); // another player was faster
    finger.Up();
    EXPECT_FALSE(RunUntil([&] { return player.IsAnyItemById(Sword); }, 20)) << "the tap shouldn't take the next item";
    for (uint32_t taken = 1; taken < SwordCount; ++taken)
    {
        finger.Down(first);
        finger.Up();
        EXPECT_TRUE(RunUntil([&] { return player.GetItemCountById(Sword) == taken; }, 40)) << taken;
    }
}

TEST_F(PlayedScene, PathLeadsToGoalUntilItIsDeleted)
{
    ASSERT_NO_FATAL_FAILURE(EnterWorld());
    const auto isShown = [] { return Pathfinding::Instantiated() && Pathfinding::Instance().Path().IsPathActive(); };
    const auto countPaths = [] {
        return std::ranges::count(InstancedDraw::All(), "path", [](const auto& draw) { return draw.mesh->Name(); });
    };
    // The goal's position is in hundredths of a unit.
    const PacketNpcPosition& npc = CharacterManager::Instance().GetNPCPositions().at(0);
    const glm::ivec2 goal = MapManager::Instance().LocalToGlobalPosition({-npc.X, npc.Y}) * 100.0f;
    DevServer::RunCommand(
        server, fmt::format("send PacketGCTargetCreateNew Id=5 Arg1={} Arg2={} Type=CREATE_TARGET_TYPE_TUTORIAL",
                            goal.x, goal.y));
    EXPECT_TRUE(RunUntil(isShown));

    const Ref<AtlasList> people = main->FindInChildren<AtlasList>(true);
    const auto row = std::ranges::find(people->DataSource()->Items(), 0, &AtlasListItem::Value);
    people->Select(int(row - people->DataSource()->Items().begin()));
    EXPECT_FALSE(RunUntil([&] { return countPaths() > 1; }, 60)) << "the same way is shown twice";
    DevServer::RunCommand(server, "send PacketGCTargetDelete Id=5");
    EXPECT_TRUE(RunUntil([&] { return !isShown(); }));
    EXPECT_TRUE(RunUntil([&] { return countPaths() == 1; })) << "the player still wants to go there";
}

TEST_F(IntroTest, LoadingMapIsDroppedOnReturnToLogin)
{
    OpenLogin();
    Press("Login/LoginPanel/Content/ButtonSubmit");
    ASSERT_TRUE(RunUntil([this] { return Shows("CharacterSelect") && Alpha() == 0; }));
    GameEventUIToUI::Instance().ActionMainSceneLoaded = [] {
        GameNetworkStream::Instance().SendSelectCharacterPacket(0);
    };
    WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Single));
    ASSERT_TRUE(RunUntil([] { return !MapManager::Instance().IsMapReady(); }));
    ConnectionEvents::Instance().OnConnectFailure();
    ASSERT_TRUE(RunUntil([] { return bool(Scene::Find("Intro")); }));
    RunUntil([] { return false; }, 500); // the map finishes loading, and is dropped at once
    EXPECT_FALSE(Scenes::IsLoaded("map_a1"));
    EXPECT_EQ(MapManager::Instance().GetMapName(), "Intro");
}
