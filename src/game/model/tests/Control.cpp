#include "ControlTest.h"
#include "drawing/Camera.h"
#include "model/GamePlayerEventHandler.h"
#include "ui/Input.h"
#include <numbers>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Control : ControlTest
{
    std::string AfterUpdate()
    {
        player.Update();
        return Seen();
    }
};
}

TEST_F(Control, ATapChoosesAndADoubleOneFights)
{
    world.PickedVID = 8;
    player.SetTouchState(TS_CLICK, false);
    EXPECT_EQ(AfterUpdate(), "") << "it waits for an acting tap";
    player.SetTouchState(TS_DOUBLE_CLICK, false);
    EXPECT_EQ(Seen(), "Wolf.OnTargeted() Hero.SetFlyTargetInstance(8)");
    EXPECT_EQ(AfterUpdate(), "Hero.MoveToDestEntityDirection(8)");
    hero.AnswerIsClickableDistanceDestEntity = true;
    EXPECT_EQ(AfterUpdate(), "Hero.AttackToDestEntityDirection(8,none)");
    EXPECT_EQ(AfterUpdate(), "Hero.AttackToDestEntityDirection(8,none)");
    EXPECT_EQ(Sent(), "");
    wolf.AnswerIsDead = true;
    AfterUpdate();
    EXPECT_EQ(AfterUpdate(), "");
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
}

TEST_F(Control, AForcedTargetStaysForTwoSeconds)
{
    FakeEntity ann{9, "Ann"};
    world.Add(ann);
    player.SetTarget(8, true);
    clock.Step(1.9);
    player.SetTarget(9, false);
    EXPECT_EQ(player.GetTargetVID(), 8u);
    clock.Step(0.2);
    player.SetTarget(9, false);
    clock.Step(0.9);
    player.SetTarget(8, false);
    EXPECT_EQ(player.GetTargetVID(), 9u);
    player.SetTarget(8, true);
    player.SetTarget(7, true);
    player.SetTarget(7, true);
    EXPECT_EQ(player.GetTargetVID(), 0u) << "oneself once more: nobody";
    EXPECT_EQ(Sent(), "");
}

TEST_F(Control, ClicksAreSentOnceASecond)
{
    FakeEntity smith{9, "Smith"}, shop{10, "Hero@Swords"}, other{11, "Ann@Herbs"};
    smith.AnswerIsNPC = shop.AnswerIsShop = other.AnswerIsShop = hero.AnswerIsClickableDistanceDestEntity = true;
    hero.AnswerIsAttackable = false;
    world.Add(smith);
    world.Shops = {{10, shop}, {11, other}};
    const auto click = [&](uint32_t vid, uint32_t shopVid) {
        world.PickedVID = vid, world.PickedShopVID = shopVid;
        player.SetTouchState(TS_DOUBLE_CLICK, true);
    };
    click(9, 0);
    click(9, 0);
    for (const uint32_t vid : {10u, 11u})
    {
        clock.Step(1);
        click(0, vid);
    }
    clock.Step(1);
    player.SetNextInteractionTime(3);
    click(9, 0);
    EXPECT_EQ(Sent(), "");
}

TEST_F(Control, TellsWhyItDoesNotAttack)
{
    hero.AnswerIsClickableDistanceDestEntity = true;
    world.PickedVID = 8;
    const auto attacks = [this] {
        player.ReserveClickActor(8);
        return AfterUpdate();
    };
    player.SetTouchState(TS_DOUBLE_CLICK, false);
    Seen();
    wolf.AnswerIsInSafe = true;
    EXPECT_EQ(attacks(), "CANNOT_ATTACK_DEST_IN_SAFE Hero.Stop()");
    hero.AnswerIsInSafe = true;
    EXPECT_EQ(attacks(), "CANNOT_ATTACK_SELF_IN_SAFE Hero.Stop()");
    wolf.AnswerIsInSafe = hero.AnswerIsInSafe = false;
    hero.AnswerIsBowMode = true;
    EXPECT_EQ(attacks(), "Hero.ChatMessage(CANNOT_SHOOT_EMPTY_ARROW) CANNOT_SHOOT_EMPTY_ARROW Hero.Stop()");
    player.ClearTarget();
    world.PickedVID = 0;
    Seen();
    player.Attack();
    EXPECT_EQ(Seen(), "CANNOT_SKILL_NEED_TARGET");
}

TEST_F(Control, KeysFollowTheShapeOfTheScreen)
{
    Canvas::SetScreen({1920, 1080});
    const auto angle = [](bool left, bool right, bool up, bool down) { return GamePlayer::GetMultiKeyDirRotation(left, right, up, down); };
    EXPECT_NEAR(angle(false, true, true, false), 60.6, 0.1);
    EXPECT_EQ(fmt::format("{} {} {} {}", angle(0, 0, 1, 1), angle(0, 1, 0, 0), angle(0, 0, 0, 1), angle(1, 1, 0, 0)), "0 90 180 270");

    const Ref<Object> camera = Object::Create("Camera");
    camera->Add<Camera>();
    camera->SetPosition({0, 5, -10}); // it looks along +z
    player.SetSingleDIKKeyState(Key::W, true);
    EXPECT_EQ(Seen(), "Hero.MoveToDirection(180)") << "away from the camera";
    player.SetSingleDIKKeyState(Key::W, false);
    player.JoystickAngle = std::numbers::pi_v<float> / 2; // up
    player.SetJoystickDragging(true);
    EXPECT_EQ(Seen(), "Hero.Stop() Hero.MoveToCameraDirection(0,camera)");
    player.JoystickAngle = 0;
    player.SetJoystickDragging(true);
    EXPECT_EQ(Seen(), "") << "no direction";
    player.JoystickAngle = -1e-6f;
    player.JoystickDown = true;
    player.SetAttackKeyState(true);
    player.Attack();
    EXPECT_EQ(Seen(), "Hero.Attack(270)") << "to the right";
    Destroy(camera);
}

TEST_F(Control, ReportsWhatTheActorDoes)
{
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    const auto at = [](double time) { Clock::SetTime(time); };
    at(100);
    handler.OnMoving({{-1, 0, 2}, 0});
    at(100.2);
    handler.OnMoving({{-2, 0, 2}, 0});
    at(100.31);
    handler.OnMove({{-3, 0, 2}, 0});
    at(100.5);
    handler.OnWaiting({{-4, 0, 2}, 0});
    at(101);
    handler.OnWaiting({{-5, 0, 2}, 0});
    at(102);
    handler.OnWaiting({{-5.9f, 0, 2}, 0});
    handler.OnStop({{-6, 0, 2}, 0});
    handler.OnAttack({{-6, 0, 2}, 0}, 14);
    handler.OnUseSkill({{-6, 0, 2}, 0}, 5, 2);
    EXPECT_EQ(Sent(), "");
}

