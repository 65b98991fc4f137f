#include "PlayedScene.h"
#include "actors/Actor.h"
#include "drawing/Camera.h"
#include "model/GameEventToUI.h"
#include "model/GamePlayer.h"
#include "net/packets/CGPlay.h"
#include "physics/Collider.h"
#include "scenes/SceneMainUI.h"
#include "screens/crafts/PanelAtlas.h"
#include "screens/items/PanelInventory.h"
#include "screens/quests/QuestLists.h"
#include "screens/settings/PopupGameSetting.h"
#include "server/Console.h"
#include "server/connections/GameConnection.h"
#include "session/GameRequests.h"
#include "ui/PanelMenu.h"
#include "world/MapManager.h"
#include <glm/geometric.hpp>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Death : PlayedScene
{
    void SetUp() override { EnterWorld(); }
    static Ref<IGameEntity> Soul() { return CharacterManager::Instance().GetEntity(0); }
    // Runs a command of the server's console.
    void RunServerCommand(const std::string& command) { EXPECT_EQ(DevServer::RunCommand(server, command), ""); }
    void KillPlayerWithOpenWindows()
    {
        vid = GamePlayer::Instance().GetMainCharacterIndex();
        MainWindows& windows = *main->Get<MainWindows>();
        windows.Open<PanelInventory>();
        windows.Get<PanelQuest>().ToggleQuestList();
        windows.Get<PanelAtlas>().ShowCanvas();
        main->FindInChildren<PanelMenu>(true)->Host()->SetActive(true);
        main->Find("Canvas/PanelEmoticon")->SetActive(true);
        main->FindDeep("PanelMenuSide")->FindDeep("ButtonGameSetting")->Get<Button>()->Click();
        RunServerCommand(fmt::format("kill {}", vid));
        ASSERT_TRUE(RunUntil([this] { return !Shows("Canvas"); })) << "the player should die";
    }
    // Returns true if the canvas is drawn and takes touches.
    bool Shows(std::string_view canvas) const
    {
        const Ref<Object> object = main->Find(canvas);
        return object->ActiveInTree() && object->Get<Canvas>()->Enabled() && object->Get<Group>()->Interactable;
    }
    // Expects that the player is alive, sees the whole HUD, and has no open windows.
    void ExpectNormalGame() const
    {
        for (const char* canvas : {"CanvasTouch", "CanvasHud", "Canvas", "Canvas1", "Canvas2", "Canvas3"})
            EXPECT_TRUE(Shows(canvas)) << canvas;
        EXPECT_FALSE(main->Find("CanvasDeath")->Active());
        MainWindows& windows = *main->Get<MainWindows>();
        const bool areOpen[] = {windows.IsOpen<PanelInventory>(),
                                windows.Get<PanelQuest>().IsListOpen(),
                                windows.Get<PanelAtlas>().IsCanvasEnabled(),
                                main->FindInChildren<PanelMenu>(true)->IsActive(),
                                bool(main->FindInChildren<UI::PopupGameSetting>(true)),
                                main->Find("Canvas/PanelEmoticon")->Active()};
        EXPECT_THAT(areOpen, testing::Each(false)) << "windows opened before the death should be closed";
        EXPECT_FALSE(Soul());
        EXPECT_TRUE(LocalPlayer() && LocalPlayer()->GetVID() == GamePlayer::Instance().GetMainCharacterIndex());
    }
    static void SendCommand(const char* command)
    {
        GameRequests::Instance().SendChatPacket(command, CHAT_TYPE_TALKING);
    }

    uint32_t vid = 0; // of the player's body
};
}

TEST_F(Death, PlayerRevivesWhenSoulReachesBody)
{
    RunServerCommand("spawn 101 1");
    const uint32_t dog = server.GameWorld.entities.rbegin()->first;
    ASSERT_TRUE(RunUntil([=] { return bool(CharacterManager::Instance().GetEntity(dog)); }));
    GamePlayer::Instance().SetTarget(dog, true);
    EXPECT_TRUE(GamePlayer::Instance().IsTarget());
    KillPlayerWithOpenWindows();
    EXPECT_FALSE(GamePlayer::Instance().IsTarget()) << "death should clear the target";
    LocalPlayer()->ChangeAcce(1001); // item 86001: the server sends item IDs of accessories minus 85000
    Frames(18);                      // 1.8 s
    EXPECT_FALSE(Soul()) << "the soul should appear only after two seconds";
    const auto joystickAlpha = [this] { return main->Find("CanvasTouch/Controls/Joystick")->Get<Group>()->Alpha; };
    EXPECT_EQ(joystickAlpha(), 0) << "the joystick should be hidden with the other controls";
    Frames(4);
    ASSERT_TRUE(Soul());
    const Ref<IGameEntity> soul = Soul(), body = CharacterManager::Instance().GetEntity(vid);
    EXPECT_TRUE(soul == LocalPlayer() && soul->IsSoul() && soul->GetName() == "Soul" && body->IsDead());
    for (const EnumPart part : {PART_MAIN, PART_ACCE})
        EXPECT_EQ(soul->GetActor()->GetPart(part), body->GetActor()->GetPart(part)) << EnumName(part);
    EXPECT_EQ(soul->GetActor()->GetPart(PART_ACCE), 86001u);
    Frames(1, 0.01);
    EXPECT_TRUE(Shows("CanvasDeath") && Shows("CanvasTouch") && !Shows("CanvasHud") && joystickAlpha() == 1);

    Frames(1);
    const auto direction = [](glm::vec3 offset) { return glm::normalize(glm::vec2(offset.x, offset.z)); };
    const glm::vec2 toBody = direction(body->GetPixelPosition() - soul->GetPixelPosition());
    EXPECT_GT(glm::dot(toBody, direction(Camera::Main()->Host()->Forward())), 0.95f)
        << "the camera should look towards the body";

    // The soul can't move far from where it appeared.
    const glm::vec3 start = soul->GetPixelPosition(), bodyPosition = body->GetPixelPosition();
    const auto distanceFromStart = [&] { return glm::distance(soul->GetPixelPosition(), start); };
    // GetSoulPosition() tries points up to 29 units away.
    EXPECT_LE(glm::distance(glm::vec2(start.x, start.z), glm::vec2(bodyPosition.x, bodyPosition.z)), 29.1f);
    soul->SetPixelPosition(start + glm::vec3(49, 0, 0), true);
    Frames(1, 0.01);
    EXPECT_GT(distanceFromStart(), 40);
    soul->SetPixelPosition(start + glm::vec3(51, 0, 0), true);
    Frames(1, 0.01);
    EXPECT_LT(distanceFromStart(), 5) << "the soul should be put back from 50 units on";

    soul->SetPixelPosition(body->GetPixelPosition() + glm::vec3(1.9f, 0, 0), true); // near enough to revive
    Frames(16);
    ASSERT_TRUE(RunUntil([] { return !Soul(); }));
    ASSERT_TRUE(RunUntilPlaying());
    ExpectNormalGame();
    EXPECT_EQ(GamePlayer::Instance().GetMainCharacterIndex(), vid);
}

// The player revives before the soul appears, then travels while dead. No soul may remain.
TEST_F(Death, RevivalAndTravelRemoveSoul)
{
    KillPlayerWithOpenWindows();
    Frames(10);
    SendCommand("/restart_here");
    ASSERT_TRUE(RunUntil([this] { return Shows("Canvas"); }));
    Frames(30);
    ExpectNormalGame();

    for (int round = 0; round < 2; ++round)
    {
        ASSERT_TRUE(RunUntilPlaying());
        KillPlayerWithOpenWindows();
        ASSERT_TRUE(RunUntil([] { return bool(Soul()); })) << round;
        EXPECT_EQ(main->Find("CanvasDeath/Layout/PopupRevive/PanelHelp")->Active(), round == 0)
            << "the help should appear only once";
        RunServerCommand(round ? "warp map_a1/square" : "warp map_b1/square");
        ASSERT_TRUE(RunUntil([] { return GameNetworkStream::Instance().GetPhase() != Phase_Game; }));
        ASSERT_TRUE(
            RunUntil([] { return GameNetworkStream::Instance().GetPhase() == Phase_Game && LocalPlayer(); }, 20000));
        EXPECT_FALSE(Soul());
        EXPECT_TRUE(Shows("Canvas2") && Shows("Canvas") && !main->Find("CanvasDeath")->Active());
    }
}

// A soul has no empire, but its body has. Players of this empire who arrive meanwhile must not look like enemies.
TEST_F(Death, FriendWhoMeetsSoulKeepsNameColour)
{
    RunServerCommand(fmt::format("kill {}", GamePlayer::Instance().GetMainCharacterIndex()));
    ASSERT_TRUE(RunUntil([] { return bool(Soul()); }));
    RunServerCommand("crowd 1"); // a player of the same empire
    const uint32_t friendVid = server.GameWorld.entities.rbegin()->first;
    ASSERT_TRUE(RunUntil([=] { return bool(CharacterManager::Instance().GetEntity(friendVid)); }));
    SendCommand("/restart_here");
    ASSERT_TRUE(RunUntil([] { return !Soul(); }));
    const Ref<IGameEntity> met = CharacterManager::Instance().GetEntity(friendVid);
    ASSERT_TRUE(met && met->GetEmpireId() == LocalPlayer()->GetEmpireId());
    EXPECT_THAT(met->GetVisibleName(), testing::HasSubstr("FFD74C")) << "the name should be yellow, not pink";
}

// Without room for a soul, the player is asked where to revive.
TEST_F(Death, DialogAsksWhereToReviveWithoutRoomForSoul)
{
    const Ref<Object> roof = Object::Create("Roof");
    roof->Layer = Actor::Layer_Object_Collider;
    roof->SetPosition(LocalPlayer()->GetPixelPosition() + glm::vec3(0, 0.9f, 0));
    roof->Add<BoxCollider>()->SetSize({3, 0.2f, 3});
    Frames(1);
    EXPECT_EQ(SceneMainUI::GetSoulPosition(*LocalPlayer()), LocalPlayer()->GetPixelPosition());
    KillPlayerWithOpenWindows();
    const Ref<Object> popup = main->Find("Canvas2/PanelPopup/PopupRevive");
    ASSERT_TRUE(popup && Shows("Canvas2"));

    const Ref<Object> content = popup->Find("Dialog/Content"), info = content->Find("Info");
    EXPECT_FALSE(info->Active());
    GameEventToUI::Instance().OnReceiveInfoMessage(std::string("Wait"));
    EXPECT_TRUE(info->Active());
    server.Last<DevServer::GameConnection>()->On<PacketCGChat>(
        [](const PacketCGChat& chat) { RecordEvent(chat.Message); });
    const auto press = [&] { content->Find("Buttons/ButtonRestartTown")->Get<Button>()->Click(); };
    press();
    Frames(10);
    press();
    Frames(10);
    press();
    Frames(100);
    EXPECT_EQ(TakeEvents(), "/restart_town /restart_town") << "there should be only one request in 1.5 seconds";
    EXPECT_FALSE(info->Active());
    GameEventToUI::Instance().CloseRestartWindow();
    Frames(1);
    EXPECT_FALSE(popup);
    ExpectNormalGame();
}

TEST_F(Death, DeathReleasesKeyboard)
{
    const std::function<void()> openDialog[] = {
        [] { GameEventToUI::Instance().OnDialogMoneyOpen([](uint64_t) {}, [] {}, uint64_t(1), int64_t(49)); },
        [] { GameEventToUI::Instance().ServerCommand(std::string("ShowMeMallPassword")); },
    };
    for (const auto& open : openDialog)
    {
        open();
        EXPECT_TRUE(EventSystem::Current()->Focus());
        KillPlayerWithOpenWindows();
        Frames(12);
        EXPECT_FALSE(EventSystem::Current()->Focus());
        SendCommand("/restart_here");
        ASSERT_TRUE(RunUntil([this] { return Shows("Canvas"); }));
    }
}
