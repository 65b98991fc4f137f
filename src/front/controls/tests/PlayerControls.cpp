#include "../../../game/model/tests/ControlTest.h"
#include "app/GameSetting.h"
#include "app/TouchInfo.h"
#include "assets/Assets.h"
#include "controls/TouchInputController.h"
#include "controls/WorldTouch.h"
#include "entities/Emotion.h"
#include "machine/Application.h"
#include "model/GameAutoPotion.h"
#include "model/GameExchange.h"
#include "scenes/AutoPotions.h"
#include "testing/Fingers.h"
#include "ui/Blank.h"
#include "ui/Components.h"
#include "ui/TouchPad.h"
#include "ui/controls/ActionButtons.h"
#include "ui/controls/ButtonAutoAttack.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t WeakPotion = 27001, BestPotion = 27003, SpiritPotion = 27004, Water = 50801, OtherWater = 50802;
constexpr uint32_t LastMount = 52090, FirstOtherItem = 52091; // around the end of the range of mounts

// The canvas of the game with its item and drag systems, for controls that a test adds.
struct PlayerControls : ControlTest
{
    PlayerControls()
    {
        tables.Use();
        TouchInfo::Create(touch);
        GameSetting::Create(settings);
        GameExchange::Create(exchange);
        OpenWindowSystems();
        Canvas::SetScreen(Canvas::Reference);
        canvas->Add<Canvas>();
    }
    ~PlayerControls() override
    {
        Application::DestroyObjects();
        GameAutoPotion::Setting = {};
    }
    Ref<Object> AddObject(const char* name, const char* rectangle, Ref<Object> parent)
    {
        const Ref<Object> object = Object::Create(name, parent);
        Rectangle::GetOrAdd(*object).Read(rectangle);
        return object;
    }
    void PutIntoBag(uint16_t cell, uint32_t item) { player.SetItemData(ItemPos(cell), {.Vnum = item, .Count = 1}); }

    GameTables tables{{{"ItemData", "Id,Type\n27001,ITEM_TYPE_USE\n27003,ITEM_TYPE_USE\n27004,ITEM_TYPE_USE\n50801,"
                                    "ITEM_TYPE_USE\n50802,ITEM_TYPE_USE\n52090,ITEM_TYPE_USE\n"
                                    "52091,ITEM_TYPE_USE\n"}}};
    TouchInfo touch;
    GameSetting settings;
    GameExchange exchange;
    const Ref<Object> canvas = Object::Create("Canvas");
};
}

TEST_F(PlayerControls, AutoPotionsAreUsedInTime)
{
    AutoPotions potions;
    PutIntoBag(3, WeakPotion);
    PutIntoBag(4, Water);
    PutIntoBag(5, Water);
    PutIntoBag(6, OtherWater);
    player.SetStatus(POINT_MAX_HP, 100);
    GameAutoPotionSetting& setting = GameAutoPotion::Setting;
    setting.IsAutoPotionEnable = setting.IsAutoPotionHP = true;
    setting.AutoPotionHPPercent = 40;
    // Updates the potions at a time in seconds, and returns the requests to use items.
    const auto requestsAt = [&](double now, int32_t health) {
        player.SetStatus(POINT_HP, health);
        potions.Drink(now);
        return TakeRequests();
    };
    EXPECT_NE(requestsAt(1, 30), "");
    EXPECT_EQ(requestsAt(1.7, 30), "") << "potions should be at least 0.75 s apart";
    EXPECT_NE(requestsAt(1.8, 30), "");
    EXPECT_EQ(requestsAt(3, 40), "") << "exactly at the limit, no potion should be used";
    setting = {};
    setting.IsAutoPotionWaterEnable = true;
    setting.AutoPotionItemWaterDict = {{Water, true}, {OtherWater, true}};
    EXPECT_THAT(requestsAt(10, 100), testing::AllOf(testing::HasSubstr("Cell: 4"), testing::HasSubstr("Cell: 6"),
                                                    testing::Not(testing::HasSubstr("Cell: 5"))))
        << "one water of each kind should be used";
    EXPECT_EQ(requestsAt(39, 100), "") << "waters should last 30 s";

    PutIntoBag(7, BestPotion);
    PutIntoBag(8, SpiritPotion);
    player.SetStatus(POINT_MAX_SP, 100);
    player.SetStatus(POINT_SP, 50);
    player.SetAutoPlay(true);
    for (const bool hasOwnSetting : {true, false}) // the player's own setting uses no potions for spirit
    {
        setting = {.IsAutoPotionEnable = hasOwnSetting};
        TakeRequests();
        const std::string sent = requestsAt(hasOwnSetting ? 50 : 60, 34); // 34 % is in danger
        EXPECT_THAT(sent, testing::HasSubstr("Cell: 7")) << "auto-hunt should save the player with the best potion";
        EXPECT_EQ(sent.find("Cell: 8") == sent.npos, hasOwnSetting) << "the player's own setting should apply";
    }
    exchange.Start();
    exchange.Self.Items[0].ItemId = BestPotion;
    EXPECT_THAT(requestsAt(70, 34), testing::HasSubstr("Cell: 3")) << "a potion offered in a trade shouldn't be used";
}

TEST_F(PlayerControls, RideButtonUsesAnyMountOnce)
{
    const Ref<Object> host = AddObject("Ride", "top 58x58", canvas);
    host->Add<Button>();
    const Ref<ButtonRide> ride = host->Add<ButtonRide>();
    PutIntoBag(7, FirstOtherItem);
    PutIntoBag(215, LastMount);
    hero.AnswerIsUsingSkill = true;
    ride->OnClick();
    Frames(1);
    EXPECT_EQ(TakeRequests().find("ITEM_USE"), std::string::npos) << "the button should wait for the end of a skill";
    hero.AnswerIsUsingSkill = false; // the waiting click mounts now, and the next one comes too early
    Frames(1);
    ride->OnClick();
    const std::string sent = TakeRequests();
    EXPECT_THAT(sent, testing::HasSubstr("Cell: 215"));
    EXPECT_EQ(sent.find("ITEM_USE"), sent.rfind("ITEM_USE")) << "only one mount should be used: " << sent;
}

// A dead player has no buttons to attack, to use the quick bar or to ride, so their keys mustn't work either. After a
// duel, the player stays in the body, and doesn't become a soul.
TEST_F(PlayerControls, KeysOnlyMoveDeadPlayer)
{
    AddObject("Ride", "top", canvas)->Add<Button>()->Host()->Add<ButtonRide>();
    canvas->Add<PlayerKeys>();
    player.AddQuickSlot(0, SLOT_TYPE_EMOTION, EMOTION_CLAP);
    PutIntoBag(9, LastMount);
    const struct
    {
        bool isSoul, isDead;
    } rows[] = {{true, false}, {false, true}, {false, false}};
    for (const auto& row : rows)
    {
        hero.AnswerIsSoul = row.isSoul;
        hero.AnswerIsDead = row.isDead;
        const bool canAct = !row.isSoul && !row.isDead;
        TakeRequests();
        for (const Key key : {Key::Space, Key::D1, Key::H})
        {
            Input::Post({.kind = InputEvent::KeyDown, .key = key});
            Frames(1);
            Input::Post({.kind = InputEvent::KeyUp, .key = key});
            player.Update();
        }
        EXPECT_EQ(player.IsWaitingForMount(), canAct);
        EXPECT_EQ(TakeEvents().find("Hero.Attack") != std::string::npos, canAct);
        EXPECT_EQ(TakeRequests().find("/clap") != std::string::npos, canAct);
    }
}

// The drop area is behind the pad, which takes all touches.
TEST_F(PlayerControls, DropOnWorldRemovesQuickBarEntry)
{
    AddObject("Area", "fill", canvas)->Add<PanelClickableArea>()->Host()->Add<Blank>();
    AddObject("Pad", "fill", canvas)->Add<TouchPad>();
    Frames(1);
    Assets::Init(); // an item can't be dragged without its picture
    PutIntoBag(7, WeakPotion);
    player.AddQuickSlot(3, SLOT_TYPE_INVENTORY, 7);
    for (const EnumSlotType type : {SLOT_TYPE_QUICK_SLOT, SLOT_TYPE_INVENTORY})
    {
        MouseController::Instance().AttachObject(type, 3, WeakPotion, 0);
        ASSERT_TRUE(MouseController::Instance().IsAttached());
        WindowManager::Instance().SetAttachingFlag(true);
        TakeRequests();
        WindowManager::Instance().RunMouseLeftButtonUp({640, 360});
        EXPECT_EQ(TakeRequests().find("QUICKSLOT_DEL") != std::string::npos, type == SLOT_TYPE_QUICK_SLOT);
        EXPECT_FALSE(MouseController::Instance().IsAttached());
    }
}

// A short slide on the attack button must not stop a running player.
TEST_F(PlayerControls, AttackButtonKeepsPlayerRunning)
{
    const Ref<Object> host = AddObject("Attack", "top 136x136", canvas);
    host->Add<Button>();
    const Ref<ButtonAutoAttack> attack = host->Add<ButtonAutoAttack>();
    for (const bool isRunning : {true, false})
    {
        player.JoystickDown = isRunning;
        TakeEvents();
        attack->EndDrag({});
        EXPECT_EQ(TakeEvents().find("Hero.Stop()") == std::string::npos, isRunning);
    }
}

// A finger either turns the camera or taps, never both.
TEST_F(PlayerControls, TurningCameraIsNoTap)
{
    const Ref<Object> host = AddObject("Pad", "fill", canvas);
    const Ref<TouchPad> pad = host->Add<TouchPad>();
    pad->Tapped.Add(*this, [](glm::vec2) { RecordEvent("tap"); });
    Frames(2);
    TakeEvents();
    constexpr float TapTolerance = 10; // pixels
    for (const float distance : {2.0f, 60.0f})
    {
        Finger finger;
        finger.Down({600, 300});
        finger.Move({600 + distance, 300});
        finger.Move({600, 300});
        finger.Up();
        EXPECT_EQ(TakeEvents(), distance < TapTolerance ? "tap" : "");
    }
}

// The first tap selects, the second one acts, and a tap on the ground deselects.
TEST_F(PlayerControls, TapSelectsActsOrDeselects)
{
    MouseController::Instance().DetachObject();
    const Ref<Object> host = AddObject("Controls", "fill", canvas);
    host->SetActive(false);
    for (const char* name : {"TouchPad", "TouchRegion", "Joystick"})
        AddObject(name, "fill", host);
    host->Find("TouchPad")->Add<TouchPad>();
    host->Find("TouchRegion")->Add<TouchRegion>();
    host->Find("Joystick")->Add<Joystick>();
    AddObject("Turning", "fill", host->Find("Joystick"))->Add<RotateAroundAxis>();
    const Ref<TouchInputController> controls = host->Add<TouchInputController>();
    host->SetActive(true);
    FakeEntity bear{9, "Bear"};
    world.Add(bear);
    constexpr uint32_t Nothing = 0;
    const struct
    {
        const char* tapped;
        uint32_t selectedVid; // before the tap
        Ref<IGameEntity> entityAtTap;
        bool isSoul;
        const char* firstEvents; // Pick(0): picks what is at the tapped position
    } rows[] = {
        {"the selected wolf", WolfVid, wolf, false, "Pick(0)"},
        {"another creature", WolfVid, bear, false, "Wolf.OnUntargeted() Wolf.OnUnselected() Pick(0)"},
        {"the ground", WolfVid, {}, false, "Pick(0) Wolf.OnUntargeted() Wolf.OnUnselected()"},
        {"the selected wolf, as a soul", WolfVid, wolf, true, "Wolf.OnUntargeted() Wolf.OnUnselected()"},
        {"an unselected wolf, as a soul", Nothing, wolf, true, ""},
    };
    for (const auto& row : rows)
    {
        world.PickedVID = row.selectedVid;
        world.AnswerPickFromPosition = row.entityAtTap;
        hero.AnswerIsSoul = row.isSoul;
        TakeEvents();
        controls->OnSelected({10, 10});
        EXPECT_THAT(TakeEvents(), testing::StartsWith(row.firstEvents)) << row.tapped;
    }

    Input::Post({.kind = InputEvent::KeyDown, .key = Key::D});
    Frames(1);
    EXPECT_NE(player.JoystickAngle, 0) << "0 would mean that the player doesn't run";
    Input::Post({.kind = InputEvent::KeyUp, .key = Key::D});
    Frames(1);
}
