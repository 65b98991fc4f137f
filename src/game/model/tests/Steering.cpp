#include "ControlTest.h"
#include "actors/Actor.h"
#include "drawing/Camera.h"
#include "entities/Emotion.h"
#include "model/GamePlayerEventHandler.h"
#include "ui/Input.h"
#include <numbers>

using namespace GameMain;
using namespace GameMain::Testing;

using Steering = ControlTest;

TEST_F(Steering, KeysGiveScreenDirections)
{
    Canvas::SetScreen({1920, 1080});
    struct Row
    {
        bool left = false, right = false, up = false, down = false;
        float degrees = 0; // 0 = up, 90 = right
    };
    // If two opposite keys are pressed, up and left count.
    for (const Row& row : {Row{.up = true, .down = true, .degrees = 0}, Row{.right = true, .degrees = 90},
                           Row{.down = true, .degrees = 180}, Row{.left = true, .right = true, .degrees = 270}})
        EXPECT_EQ(GamePlayer::GetMultiKeyDirRotation(row.left, row.right, row.up, row.down), row.degrees);
    EXPECT_NEAR(GamePlayer::GetMultiKeyDirRotation(false, true, true, false), 60.6, 0.1)
        << "two keys should point to a corner of the screen";

    std::string degrees; // counter-clockwise
    for (const auto upDown : {KEYBOARD_UD_NONE, KEYBOARD_UD_UP, KEYBOARD_UD_DOWN})
        for (const auto leftRight : {KEYBOARD_LR_NONE, KEYBOARD_LR_LEFT, KEYBOARD_LR_RIGHT})
            degrees += fmt::format("{} ", GamePlayer::GetDegreeFromDirection(upDown, leftRight));
    EXPECT_EQ(degrees, "0 90 -90 0 45 -45 180 135 -135 ");
}

TEST_F(Steering, KeysAndStickMoveAndAim)
{
    constexpr float Up = std::numbers::pi_v<float> / 2;
    Canvas::SetScreen({1920, 1080});
    const Ref<Object> camera = Object::Create("Camera");
    camera->Add<Camera>();
    camera->SetPosition({0, 5, -10}); // it looks along +z
    player.SetSingleDIKKeyState(Key::W, true);
    EXPECT_EQ(TakeEvents(), "Hero.MoveToDirection(180)") << "should run away from the camera";
    player.SetSingleDIKKeyState(Key::W, false);
    player.JoystickAngle = Up;
    player.SetJoystickDragging(true);
    EXPECT_EQ(TakeEvents(), "Hero.Stop() Hero.MoveToCameraDirection(0,camera)");
    GamePlayerEventHandler().OnChangeShape(); // puts on another armour while running
    player.Update();
    EXPECT_EQ(TakeEvents(), "Hero.MoveToCameraDirection(0,camera)");
    player.JoystickAngle = 0;
    player.SetJoystickDragging(true);
    EXPECT_EQ(TakeEvents(), "") << "an angle of 0 is no direction";

    player.JoystickAngle = Up;
    player.JoystickDown = true;
    player.SetAttackKeyState(true);
    player.Attack();
    EXPECT_EQ(TakeEvents(), "Hero.Attack(180)") << "should attack where the stick points";
    player.JoystickDown = false;
    hero.AnswerGetClosestEntity = Ref<IGameEntity>(wolf); // with the VID 8
    hero.AnswerIsClickableDistanceDestEntity = true;
    player.Attack();
    EXPECT_EQ(TakeEvents(), "Hero.AttackToDestEntityDirection(8,none)")
        << "should attack the enemy behind the character";
    hero.AnswerIsClickableDistanceDestEntity = false;
    player.Attack();
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_EQ(player.GetReservedVID(), WolfVid) << "should run to an enemy out of reach";
    Destroy(camera);
}

// ---- reports to the server. Its x runs against that of the scene. A rotation of 0 becomes 180 degrees, sent as 36
// steps of 5. Func 0 is a wait, 1 a move.

TEST_F(Steering, ReportsPositionWhileStuck)
{
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    for (int frame = 0; frame < 100; ++frame)
    {
        Clock::SetTime(100 + frame * 0.02);
        hero.AnswerGetPixelPosition = {frame % 2 ? -5.1f : -5, 0, 2}; // to and fro in front of a wall
        handler.OnMoving({{-15, 0, 2}, 0});
    }
    EXPECT_EQ(TakeRequests(), "CHARACTER_MOVE{Func: 1, Arg: 0, Rotation: 36, X: 15, Y: 2, Time: 0, CastId: 0} "
                              "CHARACTER_MOVE{Func: 0, Arg: 0, Rotation: 36, X: 5, Y: 2, Time: 0, CastId: 0}");
}

// A character that brushes against a tree or another character hardly gets on, and a rider is much slower than usual.
// Others would see a run and a jump back.
TEST_F(Steering, ReportsCreepingCharacterAsStanding)
{
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    const struct
    {
        bool isRiding;
        double framesPerSecond;
    } rows[] = {{false, 15}, {true, 30}, {true, 60}};
    for (const auto& row : rows)
    {
        hero.AnswerIsMountingHorse = row.isRiding;
        const double start = Clock::Time() + 100;
        for (int frame = 0; frame < 4 * row.framesPerSecond; ++frame)
        {
            Clock::SetTime(start + frame / row.framesPerSecond);
            hero.AnswerGetPixelPosition = {-5 - 0.05f * float(frame), 0, 2};
            handler.OnMoving({{-15, 0, 2}, 0});
        }
        const std::string requests = TakeRequests();
        const size_t first = requests.find("Func: 1");
        EXPECT_NE(first, std::string::npos);
        EXPECT_EQ(requests.find("Func: 1", first + 1), std::string::npos) << requests;
    }
}

TEST_F(Steering, ReportsActorMovement)
{
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    const auto at = [this](double time, float x) {
        Clock::SetTime(time);
        hero.AnswerGetPixelPosition = {-x, 0, 2};
        return IActorEvent::State{{-x, 0, 2}, 0};
    };
    handler.OnMoving(at(100, 1));
    handler.OnMoving(at(100.2, 2)); // too early
    handler.OnMove(at(100.4, 3));
    handler.OnMoving(at(100.6, 4));  // too early
    handler.OnWaiting(at(100.6, 4)); // too early
    handler.OnWaiting(at(101, 5));
    handler.OnWaiting(at(102, 5.9f)); // less than one unit away
    handler.OnMoving(at(102, 16));
    handler.OnWaiting(at(102.3, 5)); // the last waiting position, but others see a run
    handler.OnStop(at(103, 6));
    handler.OnUseSkill(at(102, 7), 5, 2);

    constexpr int SkillMotion5 = FUNC_SKILL | 5;
    struct Report
    {
        int func, argument, x;
    };
    std::string expected;
    for (const auto& [func, argument, x] :
         {Report{FUNC_MOVE, 0, 1}, Report{FUNC_MOVE, 0, 3}, Report{FUNC_WAIT, 0, 5}, Report{FUNC_MOVE, 0, 16},
          Report{FUNC_WAIT, 0, 5}, Report{FUNC_WAIT, 0, 6}, Report{SkillMotion5, 2, 7}})
        expected += fmt::format("{}CHARACTER_MOVE{{Func: {}, Arg: {}, Rotation: 36, X: {}, Y: 2, Time: 0, CastId: 0}}",
                                expected.empty() ? "" : " ", func, argument, x);
    EXPECT_EQ(TakeRequests(), expected);
}

TEST_F(Steering, ReportsPositionOnceFightPauses)
{
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    hero.AnswerGetPixelPosition = {-3, 0, 2};
    handler.OnAttack({{-1, 0, 2}, 0}, 14);
    for (int tenth = 0; tenth < 40; ++tenth)
    {
        Clock::SetTime(100 + tenth * 0.1);
        const bool isBetweenAttacks = tenth >= 6 && tenth < 9;
        hero.AnswerIsWaiting = isBetweenAttacks || tenth > 20;
        handler.ReportRest();
        if (tenth == 20) EXPECT_THAT(TakeRequests(), testing::HasSubstr("Func: 3, Arg: 14")) << "only the attack";
    }
    EXPECT_EQ(TakeRequests(), "CHARACTER_MOVE{Func: 0, Arg: 0, Rotation: 36, X: 3, Y: 2, Time: 0, CastId: 0}");
}

TEST_F(Steering, ReportsPositionAfterEmotionForTwo)
{
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    hero.AnswerGetPixelPosition = {-3, 0, 2};
    hero.AnswerIsWaiting = true;
    const auto wait = [&](double end) {
        for (; Clock::Time() < end; Clock::SetTime(Clock::Time() + 0.1))
            handler.ReportRest();
    };
    Clock::SetTime(100);
    player.StartEmotionProcess();
    wait(102);
    EXPECT_EQ(TakeRequests(), "") << "others ignore reports until the two have met";
    player.EndEmotionProcess();
    wait(104);
    EXPECT_EQ(TakeRequests(), "CHARACTER_MOVE{Func: 0, Arg: 0, Rotation: 36, X: 3, Y: 2, Time: 0, CastId: 0}");
}

// The server and other clients end a gesture, or take the line out of the water, when such a report arrives later.
TEST_F(Steering, ReportsPositionBeforeGesturesAndFishing)
{
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    hero.AnswerIsWaiting = hero.AnswerCanFishing = true;
    hero.AnswerGetFishingRot = 0;
    handler.OnAttack({{-1, 0, 2}, 0}, 14);
    player.HandleEmotion(EMOTION_CLAP);
    EXPECT_THAT(TakeRequests(), testing::ContainsRegex("Func: 3.*Func: 0.*clap"));
    handler.OnAttack({{-1, 0, 2}, 0}, 14);
    player.Fishing();
    EXPECT_THAT(TakeRequests(), testing::ContainsRegex("Func: 3.*Func: 0.*FISHING"));
}

TEST_F(Steering, ReportsPositionsOfPushedVictims)
{
    constexpr int Hits = 20, MaxVictims = 16; // in one packet
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    const Ref<Actor> victim = Object::Create("Victim")->Add<Actor>();
    victim->SetVID(9); // not a character in view, so that the hit selects nobody
    for (int i = 0; i < Hits; ++i)
    {
        victim->SetBlendingPosition({-1234.7f, 0, 567.2f}, 1);
        handler.OnHit(3, *victim, i == 0); // only the first hit sends an attack
    }
    handler.FlushVictimList();
    handler.FlushVictimList();
    std::string positions; // whole units in hundredths, unlike those of the player's own movement
    for (int i = 0; i < MaxVictims; ++i)
        positions += (i ? " " : "") + std::string("{VID: 9, X: 123400, Y: 56700}");
    EXPECT_EQ(TakeRequests(),
              "TARGET{_vid: 0} ATTACK{_type: 3, _vid: 9, _castid: 0} SYNC_POSITION{_positions: [" + positions + "]}");
    Destroy(victim->Host());
}
