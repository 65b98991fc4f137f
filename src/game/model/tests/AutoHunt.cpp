#include "SkillUseTest.h"
#include "model/GameEventToInGame.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace
{
constexpr uint16_t Warrior = 0, Assassin = 1; // races

struct AutoHunt : SkillUseTest
{
    AutoHunt()
    {
        GameEventToInGame::Create(worldEvents);
        EnterGameAs(Warrior, 1);
        hero.Level = 10;
        hero.AnswerIsAffect = false;
        player.SetAutoPlay(true);
        TakeEvents();
    }
    // Enters the game as this character and switches auto-hunt on.
    void EnterGameAs(uint16_t race, uint8_t skillGroup)
    {
        game.SetPhase(Phase_Loading);
        Receive(PacketGCMainCharacter{HeroVid, race, "Hero", 0, 0, 0, skillGroup});
        world.Main = hero;
        game.SetPhase(Phase_Game);
        player.SetAutoPlay(true);
        TakeRequests();
        TakeEvents();
    }
    // Updates the player after this time.
    std::string UpdateAfter(double seconds)
    {
        Clock::SetTime(Clock::Time() + seconds);
        return UpdatePlayer();
    }

    const std::string off = R"(CHAT{Type: CHAT_TYPE_TALKING, Message: "/autoplay_off"})"; // the request at the end
    GameEventToInGame worldEvents;
};
}

TEST_F(AutoHunt, AttacksNearestEnemy)
{
    constexpr uint32_t BearVid = 9, StoneVid = 10, Arrows = 8000;
    FakeEntity bear{BearVid, "Bear"}, stone{StoneVid, "Stone"};
    bear.AnswerIsEnemy = stone.AnswerIsEnemy = stone.AnswerIsStone = true;
    world.Add(bear);
    world.Add(stone);
    hero.AnswerGetDistance = 41; // units; only nearer enemies are hunted
    EXPECT_EQ(UpdatePlayer(), "Hero.UseSkill(3,5,0,false) Hero.UseSkill(4,5,0,false)")
        << "should only use buffs while no enemy is in range";
    hero.AnswerGetDistance = 40.9f;
    EXPECT_THAT(UpdatePlayer(), StartsWith("Pick(8)")) << "should pick the first of equally near enemies";
    EXPECT_EQ(player.GetReservedVID(), WolfVid);

    hero.AnswerIsBowMode = true;
    player.SetItemData(ItemPos(Equipment_Arrow), {.Vnum = Arrows, .Count = 1});
    wolf.AnswerGetPixelPosition = {-40, 0, 0}; // just too far away on one axis
    bear.AnswerGetPixelPosition = {-39, 0, 39};
    EXPECT_THAT(UpdatePlayer(), StartsWith("Pick(9)"));

    hero.AnswerGetDistance = 3;
    world.PickedVID = BearVid;
    EXPECT_THAT(UpdatePlayer(), HasSubstr("Hero.LookAtDestEntity(9) Hero.UseSkill(5,5,0,false)"));

    hero.AnswerCanUseSkill = false;
    EXPECT_THAT(UpdatePlayer(), Not(HasSubstr("LookAt"))) << "a masked player should not turn away during a bite";
    hero.AnswerCanUseSkill = true;

    TakeRequests();
    hero.AnswerIsMountingHorse = true;
    for (int i = 0; i < 2; ++i)
        player.Update();
    EXPECT_EQ(TakeRequests(), off) << "should end once when the character mounts";
}

TEST_F(AutoHunt, IgnoresPreviouslyTappedCharacter)
{
    constexpr uint32_t SmithVid = 9;
    FakeEntity smith{SmithVid, "Smith"};
    smith.AnswerIsNPC = wolf.AnswerIsEnemy = hero.AnswerIsClickableDistanceDestEntity = true;
    world.Add(smith);
    world.PickedVID = SmithVid;
    UpdatePlayer();
    // The attack button with a pickaxe, first without and then with a mine in range. It must not click the smith
    // either.
    player.PickCloseMine(true, 5);
    hero.AnswerGetClosestMine = wolf;
    player.PickCloseMine(true, 5);
    EXPECT_THAT(TakeRequests(), Not(HasSubstr("ON_CLICK")));
}

TEST_F(AutoHunt, GoesAroundObstacles)
{
    wolf.AnswerIsEnemy = hero.AnswerIsMoving = true;
    wolf.AnswerGetPixelPosition = {0, 0, -10};
    hero.AnswerGetDistance = 10;
    EXPECT_THAT(UpdateAfter(0), StartsWith("Pick(8)"));
    // The wolf is in direction 0. Detours lead 100 degrees away from that, first to one side.
    EXPECT_THAT(UpdateAfter(1), StartsWith("Hero.MoveToDirection(-100)")) << "the character hasn't moved for a second";
    EXPECT_THAT(UpdateAfter(0.5), StartsWith("Hero.MoveToDirection(-100)"));
    EXPECT_THAT(UpdateAfter(0.5), StartsWith("Pick(8)")) << "should try the direct way again";
    EXPECT_THAT(UpdateAfter(1), StartsWith("Hero.MoveToDirection(100)")) << "should try the other side";
    hero.AnswerIsMoving = false;
    EXPECT_THAT(UpdateAfter(2), StartsWith("Pick(8)"));
    EXPECT_THAT(UpdateAfter(2), StartsWith("Pick(8)")) << "should make no detour while standing and fighting";

    FakeEntity bear{9, "Bear"};
    bear.AnswerIsEnemy = hero.AnswerIsMoving = true;
    bear.AnswerGetPixelPosition = {0, 0, 20};
    world.Add(bear);
    std::string events;
    for (int i = 0; i < 40 && !events.starts_with("Pick(9)"); ++i)
        events = UpdateAfter(1);
    EXPECT_THAT(events, StartsWith("Pick(9)")) << "should give up the wolf behind a long wall";
}

// In a safe zone nobody can attack or be attacked.
TEST_F(AutoHunt, AttacksNobodyInSafeZone)
{
    wolf.AnswerIsEnemy = hero.AnswerIsInSafe = true;
    wolf.AnswerGetPixelPosition = {0, 0, -2};
    hero.AnswerGetDistance = 2;
    EXPECT_THAT(UpdatePlayer(), StartsWith("Hero.MoveToDirection(0)")) << "should leave the safe zone towards the wolf";
    hero.AnswerIsInSafe = false;
    EXPECT_THAT(UpdatePlayer(), StartsWith("Pick(8)"));
    wolf.AnswerIsInSafe = true;
    player.ClearReservedAction();
    EXPECT_THAT(UpdatePlayer(), Not(HasSubstr("Pick(8)")));
}

TEST_F(AutoHunt, StopsRunningWhenSwitchedOff)
{
    wolf.AnswerIsEnemy = hero.AnswerIsMoving = true;
    wolf.AnswerGetPixelPosition = {0, 0, -10};
    hero.AnswerGetDistance = 10;
    UpdatePlayer();
    EXPECT_THAT(UpdateAfter(1), StartsWith("Hero.MoveToDirection"));
    player.SetAutoPlay(false);
    EXPECT_EQ(TakeEvents(), "Hero.Stop()");
}

TEST_F(AutoHunt, EndsWithoutArrows)
{
    hero.AnswerIsBowMode = true;
    EXPECT_THAT(UpdatePlayer(), StartsWith("Hero.ChatMessage(CANNOT_SHOOT_EMPTY_ARROW)"));
    EXPECT_FALSE(player.IsAutoPlay());
}

TEST_F(AutoHunt, StopsUntilAllSkillsAreLearned)
{
    const auto updateAtLevel = [this](uint32_t level) {
        TakeEvents();
        TakeRequests();
        hero.Level = level;
        return UpdatePlayer() + " " + TakeRequests();
    };
    hero.AnswerGetDistance = 50; // no enemy in range
    EnterGameAs(Warrior, 0);
    EXPECT_EQ(updateAtLevel(4), " ");
    EXPECT_EQ(updateAtLevel(5), "Hero.ChatMessage(NEED_LEARN_SKILL_GROUP) " + off);

    EnterGameAs(Assassin, 1);
    hero.AnswerGetWeaponType = WEAPON_BOW; // so there are two reasons to end, and each sends the request
    EXPECT_EQ(updateAtLevel(6),
              "Hero.ChatMessage(WRONG_WEAPON_TYPE) Hero.ChatMessage(NEED_LEARN_ALL_SKILLS) " + off + " " + off)
        << "this skill group needs blades";
    hero.AnswerGetWeaponType = WEAPON_SWORD;

    EnterGameAs(Warrior, 1);
    player.SetSkillLevel(5, SKILL_NORMAL, 0);
    EXPECT_EQ(updateAtLevel(6), "Hero.ChatMessage(NEED_LEARN_ALL_SKILLS) " + off);
    player.SetAutoPlay(true);
    player.SetStatus(POINT_SKILL, 1);
    EXPECT_EQ(updateAtLevel(6),
              R"(Hero.ChatMessage(LEARNED_SKILL) CHAT{Type: CHAT_TYPE_TALKING, Message: "/skillup 5"} )" + off);
}

TEST_F(AutoHunt, Fishes)
{
    constexpr uint32_t Bait = 27801;
    hero.AnswerIsFishingMode = hero.AnswerCanFishing = true;
    hero.AnswerGetFishingRot = 90; // degrees; packets have steps of 5
    player.SetItemData(ItemPos(4), {.Vnum = Bait, .Count = 1});
    TakeEvents();
    TakeRequests();
    Clock::SetTime(1000);
    for (int i = 0; i < 3; ++i)
        player.Update();
    EXPECT_EQ(TakeRequests(), "ITEM_USE{_pos: {WindowType: INVENTORY, Cell: 4}} FISHING{_rotation: 18}")
        << "should cast once in three seconds";
    EXPECT_TRUE(player.IsAutoPlay());
    hero.AnswerIsFishing = true;
    for (int i = 0; i < 2; ++i)
        player.CancelFishing();
    EXPECT_EQ(TakeRequests(), "FISHING{_rotation: 0}") << "should cancel once in half a second";
    hero.AnswerIsFishing = false;
    hero.AnswerGetFishingRot = {}; // no water
    Clock::SetTime(1004);
    player.Update();
    EXPECT_FALSE(player.IsAutoPlay());
}
