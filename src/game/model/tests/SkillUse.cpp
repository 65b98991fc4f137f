#include "SkillUseTest.h"
#include "actors/Actor.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::HasSubstr;

using SkillUse = SkillUseTest;

// UseSkill() of the character is recorded with the skill, its motion, the number of loops, and whether it moves the
// character.
TEST_F(SkillUse, RunsToTargetOutOfRange)
{
    player.SetTarget(WolfVid, true);
    hero.AnswerGetDistance = 3.5; // the range of 3 units and a tolerance of 0.5
    TakeEvents();
    EXPECT_EQ(Use(Strike), "");
    EXPECT_TRUE(player.IsReservedUseSkill(Strike));
    hero.AnswerGetDistance = 3.41f; // a reserved skill is used 0.1 units nearer
    EXPECT_EQ(UpdatePlayer(), "Hero.MoveToDestEntityDirection(8)");
    hero.AnswerGetDistance = 3.39f;
    EXPECT_EQ(UpdatePlayer(), "Hero.SetFlyTargetInstance(8) Hero.LookAtDestEntity(8) Hero.UseSkill(1,4,0,false)");
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
    EXPECT_EQ(TakeRequests(), "TARGET{_vid: 8} USE_SKILL{_skillIndex: 1, _targetVid: 8}");

    for (int i = 0; i < 2; ++i)
        Use(Charge);
    EXPECT_EQ(TakeRequests(), "USE_SKILL{_skillIndex: 2, _targetVid: 0}") << "should request the dash only once";

    // Auto-hunt may have used a reserved skill before the character arrives.
    hero.AnswerGetDistance = 3.5f;
    player.ClearReservedAction();
    player.ReserveUseSkill(WolfVid, Strike, 3.5f);
    player.RunCoolTime(Strike);
    player.SetAutoPlay(true);
    hero.AnswerGetDistance = 3;
    EXPECT_THAT(UpdatePlayer(), testing::Not(HasSubstr("COOLTIME")));
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
}

// Players tap faster than motions end.
TEST_F(SkillUse, QueuesOneSkillBehindCurrentOne)
{
    hero.AnswerIsUsingSkill = true;
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(Use(Plain), "");
    EXPECT_EQ(Use(OtherPlain), "Hero.ChatMessage(CANNOT_SKILL_WAIT_COOLTIME)") << "a third skill should be refused";
    EXPECT_EQ(UpdatePlayer(), "");
    hero.AnswerIsUsingSkill = false;
    EXPECT_THAT(UpdatePlayer(), HasSubstr("Hero.UseSkill(4,"));
}

TEST_F(SkillUse, TellsWhySkillIsRefused)
{
    // Uses a skill while `answer` has another value.
    const auto useWhile = [&](bool& answer, uint32_t skill, bool value = true) {
        const bool before = std::exchange(answer, value);
        const std::string events = Use(skill);
        answer = before;
        return events;
    };
    const auto chat = [](std::string_view key) { return fmt::format("Hero.ChatMessage(CANNOT_{})", key); };

    EXPECT_EQ(useWhile(hero.AnswerIsMountingHorse, Strike), chat("SKILL_NOT_HORSE_SKILL"))
        << "the riding skill is too low";
    EXPECT_EQ(useWhile(hero.AnswerIsMountingHorse, OnHorseback), chat("SKILL_NOT_YET_LEARN"));
    player.SetSkill(SkillIndex_Riding, SkillIndex_Riding);
    player.SetSkillLevel(SkillIndex_Riding, SKILL_MASTER, 20);
    TakeEvents();
    EXPECT_EQ(useWhile(hero.AnswerIsMountingHorse, Strike), chat("SKILL_NOT_HORSE_SKILL"));
    EXPECT_EQ(Use(OnHorseback), chat("SKILL_HAVE_TO_RIDE"));
    EXPECT_EQ(useWhile(hero.AnswerIsInSafe, Strike), chat("SKILL_SELF_IN_SAFE"));
    EXPECT_EQ(Use(NeedsEmptyBottle), chat("SKILL_NEED_EMPTY_BOTTLE"));
    EXPECT_EQ(Use(NeedsPoisonBottle), chat("SKILL_NEED_POISON_BOTTLE"));
    EXPECT_EQ(useWhile(hero.AnswerIsFishingMode, Strike), chat("SKILL_REMOVE_FISHING_ROD"));
    hero.AnswerGetWeaponType = WEAPON_BOW;
    EXPECT_EQ(Use(NeedsSword), chat("SKILL_NOT_MATCHABLE_WEAPON"));
    EXPECT_EQ(Use(NeedsBow), chat("SHOOT_EMPTY_ARROW"));
    EXPECT_EQ(Use(CostsTooMuchHp), "CANNOT_SKILL_NOT_ENOUGH_HP");
    EXPECT_EQ(Use(CostsTooMuchSp), "CANNOT_SKILL_NOT_ENOUGH_SP");
    log.Take();
    EXPECT_EQ(Use(CostsNothing), "CANNOT_SKILL_NOT_ENOUGH_SP"); // only toggle skills may cost nothing
    EXPECT_THAT(log.Take(), testing::ElementsAre(HasSubstr("!!! Find strange game data. !!!")));

    EXPECT_EQ(Use(Strike), chat("SKILL_NEED_TARGET"));
    EXPECT_EQ(Use(ForCorpses), chat("SKILL_ONLY_FOR_CORPSE"));
    player.SetTarget(WolfVid, true);
    TakeEvents();
    EXPECT_EQ(useWhile(wolf.AnswerIsInSafe, Strike), chat("SKILL_DEST_IN_SAFE"));
    EXPECT_EQ(useWhile(hero.AnswerIsAttackable, Strike, false), chat("SKILL_ATTACK"));
    EXPECT_EQ(Use(ForFriends), chat("SKILL_ONLY_FOR_ALLIANCE"));
    hero.AnswerIsAttackable = false; // the wolf becomes a friendly player
    wolf.AnswerIsPC = true;
    hero.AnswerGetDistance = 4;
    EXPECT_EQ(Use(ForFriends), "");
    EXPECT_TRUE(player.IsReservedUseSkill(ForFriends)) << "the character should run to a friend, too";
    player.SetTarget(HeroVid, true);
    TakeEvents();
    EXPECT_EQ(Use(ForFriends), chat("SKILL_USE_SELF"));

    player.RunCoolTime(Strike);
    TakeEvents();
    EXPECT_EQ(Use(Strike), chat("SKILL_WAIT_COOLTIME"));
    player.SetSkillLevel(Strike, SKILL_NORMAL, 0);
    TakeEvents();
    EXPECT_EQ(Use(Strike), chat("SKILL_NOT_YET_LEARN"));
    EXPECT_FALSE(player.UseSkill(SKILL_MAX_NUM) || player.ClickSkillSlot(SKILL_MAX_NUM)) << "there is no such slot";
}

TEST_F(SkillUse, SwitchesToggleOffAndAddsTargets)
{
    player.ActivateSkillSlot(Toggle);
    // Both request the same. The server ignores the target, for which UseSkill() sends the slot.
    EXPECT_FALSE(player.UseSkill(Toggle));
    EXPECT_TRUE(player.ClickSkillSlot(Toggle));
    player.SetTarget(WolfVid, true);
    EXPECT_TRUE(player.UseSkill(FiveTargets));
    const std::string position = " ADD_FLY_TARGETING{_vid: 0, _x: 0, _y: 0}";
    EXPECT_EQ(TakeRequests(), "USE_SKILL{_skillIndex: 3, _targetVid: 3} USE_SKILL{_skillIndex: 3, _targetVid: 0} "
                              "TARGET{_vid: 8}" +
                                  position + position + position + position +
                                  " USE_SKILL{_skillIndex: 14, _targetVid: 8}");
}

namespace
{
// An attackable character in front of the hero: `degrees` to the right of -z, with a sphere as its body.
struct StandingEntity final : FakeEntity
{
    StandingEntity(uint32_t vid, float degrees, float distance, std::string name = "Wolf")
        : FakeEntity(vid, std::move(name))
    {
        const float angle = glm::radians(degrees);
        AnswerGetPixelPosition = glm::vec3(std::sin(angle), 0, -std::cos(angle)) * distance;
        const Ref<GameMain::Actor> body = Object::Create("Body")->Add<GameMain::Actor>();
        body->SetVID(vid);
        PointInstance& spheres = *body->Host()->FindDeep("Defending")->Get<PointInstance>();
        spheres.GetSpheres().push_back({.Position = AnswerGetPixelPosition, .Radius = 0.5f});
        Actor = body;
        AnswerIsPC = AnswerIsAttackable = AnswerCanUseSkill = AnswerCanChangeTarget = AnswerIsTargetableInstance =
            AnswerUseSkill = true;
    }
    float GetDistance(const IGameEntity& other) const override
    {
        return glm::distance(GetPixelPosition(), other.GetPixelPosition());
    }
};
}

TEST_F(SkillUse, FanHitsEnemiesAhead)
{
    // The fan is 9.5 units long and reaches 19 degrees to each side.
    StandingEntity self(HeroVid, 0, 0, "Hero"), target(8, 0, 5), far(9, 10, 6), near(10, -15, 3), beside(11, 25, 4),
        behind(12, 180, 2), outOfRange(13, 0, 10.1f), dead(14, 0, 4);
    static_cast<Actor&>(*dead.Actor).DieEnd();
    for (StandingEntity* entity : {&self, &target, &far, &near, &beside, &behind, &outOfRange, &dead})
        world.Add(*entity);
    world.Main = self;
    player.SetTarget(8, true);
    TakeEvents();
    EXPECT_EQ(Use(FiveTargetsInFan),
              "Hero.SetFlyTargetInstance(8) Hero.LookAtDestEntity(8) Hero.AddFlyTarget(10) Hero.AddFlyTarget(9) "
              "Hero.AddFlyTargetPosition(0,0,0) Hero.AddFlyTargetPosition(0,0,0) Hero.UseSkill(18,5,0,false) used")
        << "should list the nearest enemies first, then positions for the missing ones";
}
