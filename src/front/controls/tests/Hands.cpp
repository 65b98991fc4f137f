#include "../../../game/model/tests/ControlTest.h"
#include "app/GameSetting.h"
#include "app/TouchInfo.h"
#include "assets/Assets.h"
#include "controls/TouchInputController.h"
#include "controls/WorldTouch.h"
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
struct Hands : ControlTest
{
    Hands()
    {
        tables.Use();
        TouchInfo::Create(touch);
        GameSetting::Create(settings);
        GameExchange::Create(exchange);
        OpenWindowSystems();
        Canvas::SetScreen(Canvas::Reference);
        canvas->Add<Canvas>();
    }
    ~Hands() override
    {
        Application::DestroyObjects();
        GameAutoPotion::Setting = {};
    }
    Ref<Object> Place(const char* name, const char* rectangle, Ref<Object> parent)
    {
        const Ref<Object> made = Object::Create(name, parent);
        Rectangle::GetOrAdd(*made).Read(rectangle);
        return made;
    }
    void Carry(uint16_t cell, uint32_t item) { player.SetItemData(ItemPos(cell), {.Vnum = item, .Count = 1}); }

    GameTables tables{{{"ItemData", "Id,Type\n27001,ITEM_TYPE_USE\n27003,ITEM_TYPE_USE\n27004,ITEM_TYPE_USE\n50801,"
                                    "ITEM_TYPE_USE\n50802,ITEM_TYPE_USE\n52090,ITEM_TYPE_USE\n"
                                    "52091,ITEM_TYPE_USE\n"}}};
    TouchInfo touch;
    GameSetting settings;
    GameExchange exchange;
    const Ref<Object> canvas = Object::Create("Canvas");
};
}

TEST_F(Hands, AutoPotionsAreUsedInTime)
{
    AutoPotions potions;
    Carry(3, 27001);
    Carry(4, 50801);
    Carry(5, 50801);
    Carry(6, 50802);
    player.SetStatus(POINT_MAX_HP, 100);
    auto& set = GameAutoPotion::Setting;
    set.IsAutoPotionEnable = set.IsAutoPotionHP = true;
    set.AutoPotionHPPercent = 40;
    const auto drinks = [&](int32_t hp, double now) {
        player.SetStatus(POINT_HP, hp);
        potions.Drink(now);
        return TakeRequests();
    };
    EXPECT_NE(drinks(30, 1), "");
    EXPECT_EQ(drinks(30, 1.7), "") << "potions should be at least 0.75 s apart";
    EXPECT_NE(drinks(30, 1.8), "");
    EXPECT_EQ(drinks(40, 3), "") << "exactly at the limit, no potion should be used";
    set = {};
    set.IsAutoPotionWaterEnable = true;
    set.AutoPotionItemWaterDict = {{50801, true}, {50802, true}};
    const std::string waters = drinks(100, 10);
    EXPECT_THAT(waters, testing::AllOf(testing::HasSubstr("Cell: 4"), testing::HasSubstr("Cell: 6"),
                                       testing::Not(testing::HasSubstr("Cell: 5"))));
    EXPECT_EQ(drinks(100, 39), "");

    Carry(7, 27003);
    Carry(8, 27004);
    player.SetStatus(POINT_MAX_SP, 100);
    player.SetStatus(POINT_SP, 50);
    player.SetAutoPlay(true);
    for (const bool isOn : {true, false})
    {
        set = {.IsAutoPotionEnable = isOn};
        TakeRequests();
        const std::string sent = drinks(34, isOn ? 50 : 60);
        EXPECT_THAT(sent, testing::HasSubstr("Cell: 7")) << "auto-hunt should save the player with the best potion";
        EXPECT_EQ(sent.find("Cell: 8") == sent.npos, isOn) << "the player's own setting for spirit should apply";
    }
    exchange.Start();
    exchange.Self.Items[0].ItemId = 27003;
    EXPECT_THAT(drinks(34, 70), testing::HasSubstr("Cell: 3")) << "a potion offered in a trade shouldn't be used";
}

TEST_F(Hands, RideButtonUsesAnyMountOnce)
{
    const Ref<Object> host = Place("Ride", "top 58x58", canvas);
    host->Add<Button>();
    const Ref<ButtonRide> ride = host->Add<ButtonRide>();
    Carry(7, 52091);
    Carry(215, 52090);
    hero.AnswerIsUsingSkill = true;
    ride->OnClick();
    Frames(1);
    EXPECT_EQ(TakeRequests().find("ITEM_USE"), std::string::npos);
    hero.AnswerIsUsingSkill = false; // the waiting click mounts now, and the next one comes too early
    Frames(1);
    ride->OnClick();
    const std::string sent = TakeRequests();
    EXPECT_THAT(sent, testing::HasSubstr("Cell: 215"));
    EXPECT_EQ(sent.find("ITEM_USE", sent.find("ITEM_USE") + 1), sent.npos) << sent;
}

// The drop area is behind the pad, which takes all touches.
TEST_F(Hands, DropOnWorldRemovesQuickBarEntry)
{
    Place("Area", "fill", canvas)->Add<PanelClickableArea>()->Host()->Add<Blank>();
    Place("Pad", "fill", canvas)->Add<TouchPad>();
    Frames(1);
    Assets::Init(); // an item can't be dragged without its picture
    Carry(7, 27001);
    player.AddQuickSlot(3, SLOT_TYPE_INVENTORY, 7);
    for (const EnumSlotType type : {SLOT_TYPE_QUICK_SLOT, SLOT_TYPE_INVENTORY})
    {
        MouseController::Instance().AttachObject(type, 3, 27001, 0);
        ASSERT_TRUE(MouseController::Instance().IsAttached());
        WindowManager::Instance().SetAttachingFlag(true);
        TakeRequests();
        WindowManager::Instance().RunMouseLeftButtonUp({640, 360});
        EXPECT_EQ(TakeRequests().find("QUICKSLOT_DEL") != std::string::npos, type == SLOT_TYPE_QUICK_SLOT);
        EXPECT_FALSE(MouseController::Instance().IsAttached());
    }
}

// A short slide on the attack button must not stop a running player.
TEST_F(Hands, AttackButtonKeepsPlayerRunning)
{
    const Ref<Object> host = Place("Attack", "top 136x136", canvas);
    host->Add<Button>();
    const Ref<ButtonAutoAttack> attack = host->Add<ButtonAutoAttack>();
    for (const bool runs : {true, false})
    {
        player.JoystickDown = runs;
        TakeEvents();
        attack->EndDrag({});
        EXPECT_EQ(TakeEvents().find("Hero.Stop()") == std::string::npos, runs);
    }
}

// One finger turns the camera or taps, never both.
TEST_F(Hands, TurningCameraIsNoTap)
{
    const Ref<Object> host = Place("Pad", "fill", canvas);
    const Ref<TouchPad> pad = host->Add<TouchPad>();
    pad->Tapped.Add(*this, [](glm::vec2) { RecordEvent("tap"); });
    Frames(2);
    TakeEvents();
    for (const float far : {2.0f, 60.0f})
    {
        Finger finger;
        finger.Down({600, 300});
        finger.Move({600 + far, 300});
        finger.Move({600, 300});
        finger.Up();
        EXPECT_EQ(TakeEvents(), far < 10 ? "tap" : "");
    }
}

// The first tap selects, the second one acts, and a tap on the ground deselects.
TEST_F(Hands, TapSelectsActsOrDeselects)
{
    MouseController::Instance().DetachObject();
    const Ref<Object> host = Place("Controls", "fill", canvas);
    host->SetActive(false);
    for (const char* name : {"TouchPad", "TouchRegion", "Joystick"})
        Place(name, "fill", host);
    host->Find("TouchPad")->Add<TouchPad>();
    host->Find("TouchRegion")->Add<TouchRegion>();
    host->Find("Joystick")->Add<Joystick>();
    Place("Turning", "fill", host->Find("Joystick"))->Add<RotateAroundAxis>();
    const Ref<TouchInputController> controls = host->Add<TouchInputController>();
    host->SetActive(true);
    FakeEntity bear{9, "Bear"};
    world.Add(bear);
    const struct
    {
        const char* name;
        uint32_t picked;
        Ref<IGameEntity> under;
        bool isSoul;
        const char* happens;
    } rows[] = {
        {"the chosen wolf", 8, wolf, false, "Pick(0)"},
        {"another one", 8, bear, false, "Wolf.OnUntargeted() Wolf.OnUnselected() Pick(0)"},
        {"the ground", 8, {}, false, "Pick(0) Wolf.OnUntargeted() Wolf.OnUnselected()"},
        {"as a soul", 8, wolf, true, "Wolf.OnUntargeted() Wolf.OnUnselected()"},
        {"as a soul, nobody", 0, wolf, true, ""},
    };
    for (const auto& row : rows)
    {
        world.PickedVID = row.picked;
        world.AnswerPickFromPosition = row.under;
        hero.AnswerIsSoul = row.isSoul;
        TakeEvents();
        controls->OnSelected({10, 10});
        EXPECT_THAT(TakeEvents(), testing::StartsWith(row.happens)) << row.name;
    }

    Input::Post({.kind = InputEvent::KeyDown, .key = Key::D});
    Frames(1);
    EXPECT_NE(player.JoystickAngle, 0) << "running straight to the right should have an angle, too";
    Input::Post({.kind = InputEvent::KeyUp, .key = Key::D});
    Frames(1);
}
