#include "ManualCombatTest.h"
#include "server/world/MonsterHunts.h"

using namespace GameMain;
using namespace GameMain::Testing;

// A warrior's skills: tapped too early, too far away, one after the other, or together with other controls.
namespace
{
using ManualSkills = ManualCombatTest;
}

// The stick is pushed and released while a skill waits until its target is in reach.
TEST_P(ManualSkills, WaitingSkillSurvivesSteering)
{
    const struct
    {
        const char* name;
        uint32_t skill;
        double stickFrom, stickUntil; // seconds, relative to the tap on the skill
        float direction;
        bool isEnemyHurt;
    } rows[] = {{"steered after the tap", ThreefoldCut, 0.2, 9, AwayFromCamera, true},
                {"stick released after the tap", ThreefoldCut, -0.5, 0.2, AwayFromCamera, true},
                {"steered away from the enemy", ThreefoldCut, 0.2, 1, TowardsCamera, false},
                {"steered aside during a dash", Ram, 0.3, 0.8, Aside, true}};
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const auto& row : rows)
    {
        MoveCharacterTo(field);
        const uint32_t slot = PrepareSkill(row.skill);
        const auto& dog = SpawnDog({0, 14});
        Select(dog);
        if (row.stickFrom < 0)
        {
            PushStick(row.direction);
            PlayFor(-row.stickFrom);
        }
        GamePlayer::Instance().ClickSkillSlot(slot);
        if (row.stickFrom > 0)
        {
            PlayFor(row.stickFrom);
            PushStick(row.direction);
        }
        // Plays on until then, or until the dog is hurt.
        IsHurtWithin(row.stickUntil - std::max(row.stickFrom, 0.0), dog);
        ReleaseStick();
        EXPECT_EQ(IsHurtWithin(6, dog), row.isEnemyHurt) << row.name;
        EndFight(dog);
    }
}

TEST_P(ManualSkills, WaitingSkillSurvivesFurtherTaps)
{
    const struct
    {
        const char* name;
        int attackTaps;
        uint32_t secondSkill; // 0 = none
    } rows[] = {{"nothing", 0, 0}, {"attacks", 3, 0}, {"another skill", 0, WhirlingSteel}, {"a dash", 0, Ram}};
    GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const float distance : {2, 5, 8})
        for (const auto& row : rows)
        {
            SCOPED_TRACE(fmt::format("followed by {}, from {} units away", row.name, distance));
            MoveCharacterTo(field);
            const uint32_t firstSlot = PrepareSkill(ThreefoldCut);
            const uint32_t secondSlot = PrepareSkill(row.secondSkill ? row.secondSkill : WhirlingSteel);
            const auto& dog = SpawnDog({0, distance});
            Select(dog);
            message.clear();
            player.ClickSkillSlot(firstSlot);
            for (int i = 0; i < row.attackTaps; ++i)
            {
                PlayFor(0.3);
                TapAttackButton();
            }
            if (row.secondSkill)
            {
                PlayFor(0.3);
                player.ClickSkillSlot(secondSlot);
            }
            EXPECT_TRUE(WaitUntil(5, [&] { return player.IsSkillCoolTime(firstSlot); }));
            EXPECT_TRUE(IsHurtWithin(2, dog));
            if (row.secondSkill)
            {
                EXPECT_TRUE(WaitUntil(5, [&] { return player.IsSkillCoolTime(secondSlot); }));
                PlayFor(2);
            }
            EXPECT_EQ(message, "");
            EndFight(dog);
        }
}

TEST_P(ManualSkills, SkillsTappedFromAfarAreUsedOrRefusedWithReason)
{
    const struct
    {
        uint32_t secondSkill;
        bool isThirdRefused;
    } rows[] = {{BattleRage, false}, // needs no target, so it is used at once
                {Ram, true}};        // waits for the end of the first skill; only one can wait
    GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const auto& row : rows)
    {
        MoveCharacterTo(field);
        const uint32_t first = PrepareSkill(ThreefoldCut), second = PrepareSkill(row.secondSkill),
                       third = PrepareSkill(WhirlingSteel);
        PlayFor(2); // earlier actions end
        const auto& dog = SpawnDog({0, 9});
        Select(dog);
        message.clear();
        for (const uint32_t slot : {first, second, third})
        {
            player.ClickSkillSlot(slot);
            PlayFor(0.2);
        }
        EXPECT_EQ(message, row.isThirdRefused ? "The skill isn't ready yet." : "") << row.secondSkill;
        const auto isUsed = [&](uint32_t slot) { return WaitUntil(8, [&] { return player.IsSkillCoolTime(slot); }); };
        EXPECT_TRUE(isUsed(first)) << row.secondSkill;
        EXPECT_TRUE(isUsed(second)) << row.secondSkill;
        if (!row.isThirdRefused) EXPECT_TRUE(isUsed(third)) << row.secondSkill;
        EXPECT_TRUE(IsHurtWithin(2, dog)) << row.secondSkill;
        EndFight(dog);
    }
}

TEST_P(ManualSkills, SkillHitsNearEnemyBehindBeforeDistantOneAhead)
{
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const uint32_t skill : {ThreefoldCut, WhirlingSteel})
    {
        MoveCharacterTo(field);
        const uint32_t slot = PrepareSkill(skill);
        const auto &distantDog = SpawnDog({0, 14}), &nearDog = SpawnDog({0, -2});
        GamePlayer::Instance().ClickSkillSlot(slot);
        EXPECT_TRUE(IsHurtWithin(3, nearDog)) << skill;
        EXPECT_FALSE(IsHurt(distantDog)) << skill;
        EndFight(distantDog);
        server.GameWorld.Remove(nearDog.Vid());
    }
}

TEST_P(ManualSkills, LastTappedEnemyIsAttacked)
{
    GamePlayer& player = GamePlayer::Instance();
    const uint32_t cut = PrepareSkill(ThreefoldCut), whirl = PrepareSkill(WhirlingSteel);
    const auto &leftDog = SpawnDog({-6, 8}), &rightDog = SpawnDog({6, 8});
    DoubleTap(leftDog);
    PlayFor(0.3);
    DoubleTap(rightDog);
    EXPECT_TRUE(IsHurtWithin(8, rightDog));
    EXPECT_FALSE(IsHurt(leftDog));
    Select(leftDog);
    player.ClickSkillSlot(cut);
    EXPECT_TRUE(IsHurtWithin(8, leftDog)) << "the skill should hit the selected enemy";

    // The next skill is tapped while the first one is running.
    Clock::Skip(100);
    PlayFor(2);
    player.ClickSkillSlot(cut);
    ASSERT_TRUE(WaitUntil(8, [] { return Character()->IsUsingSkill(); }));
    player.ClickSkillSlot(whirl);
    EXPECT_TRUE(WaitUntil(4, [&] { return player.IsSkillCoolTime(whirl); }));
}

// An enemy that was in reach when the skill began is hit, even if it steps behind the player, and at any frame rate.
TEST_P(ManualSkills, SkillHitsEnemyThatStepsAside)
{
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const double seconds : {0.02, 0.1, 0.3})
        for (const glm::vec3 newOffset : {glm::vec3(0, 0, 2), glm::vec3(2, 0, 0), glm::vec3(0, 0, -2)})
        {
            frameTime = NormalFrameTime;
            MoveCharacterTo(field);
            const uint32_t slot = PrepareSkill(ThreefoldCut);
            const auto& dog = SpawnDog({0, 2});
            Select(dog);
            frameTime = seconds;
            GamePlayer::Instance().ClickSkillSlot(slot);
            if (newOffset != glm::vec3(0, 0, 2)) EntityOf(dog)->SetPixelPosition(field + newOffset, false);
            EXPECT_TRUE(IsHurtWithin(2, dog))
                << "the dog steps to " << newOffset.x << " " << newOffset.z << "; frames take " << seconds << " s";
            EndFight(dog);
        }
}

// The skill also hits an enemy that a normal attack has just hit, at whatever moment of the combo it is tapped.
TEST_P(ManualSkills, SkillDuringComboHits)
{
    const glm::vec3 field = Character()->GetPixelPosition();
    for (double comboSeconds = 1.2; comboSeconds < 2.3; comboSeconds += 0.1)
    {
        MoveCharacterTo(field);
        const uint32_t slot = PrepareSkill(Ram);
        const auto& dog = SpawnDog({0, 1.5f});
        Select(dog);
        HoldAttackButton();
        PlayFor(comboSeconds);
        ReleaseAttackButton();
        GamePlayer::Instance().ClickSkillSlot(slot);
        ASSERT_TRUE(WaitUntil(3, [] { return Character()->IsUsingSkill(); })) << comboSeconds;
        EXPECT_TRUE(LosesHealthWithin(2, dog)) << comboSeconds;
        EndFight(dog);
    }
}

TEST_P(ManualSkills, AttackTappedDuringSkillFollowsIt)
{
    const uint32_t slot = PrepareSkill(ThreefoldCut);
    MoveCharacterTo(Character()->GetPixelPosition());
    const auto& dog = SpawnDog({0, 2});
    Select(dog);
    GamePlayer::Instance().ClickSkillSlot(slot);
    ASSERT_TRUE(IsHurtWithin(2, dog));
    ASSERT_TRUE(Character()->IsUsingSkill());
    TapAttackButton();
    ASSERT_TRUE(WaitUntil(3, [] { return !Character()->IsUsingSkill(); }));
    EXPECT_TRUE(LosesHealthWithin(2, dog));
}

TEST_P(ManualSkills, EnemyTappedDuringSkillIsFoughtAlsoAfterNextSkill)
{
    const auto &firstDog = SpawnDog({0, 1.5f}), &secondDog = SpawnDog({0, -5});
    DoubleTap(firstDog);
    ASSERT_TRUE(IsHurtWithin(4, firstDog));
    GamePlayer::Instance().ClickSkillSlot(PrepareSkill(BattleRage));
    ASSERT_TRUE(WaitUntil(2, [] { return Character()->IsUsingSkill(); }));
    DoubleTap(secondDog);
    EXPECT_TRUE(IsHurtWithin(6, secondDog));
    GamePlayer::Instance().ClickSkillSlot(PrepareSkill(WhirlingSteel));
    ASSERT_TRUE(WaitUntil(2, [] { return Character()->IsUsingSkill(); }));
    ASSERT_TRUE(WaitUntil(4, [] { return !Character()->IsUsingSkill(); }));
    EXPECT_TRUE(LosesHealthWithin(4, secondDog));
}

// The player reaches the enemy before the server has reported the dash.
TEST_P(ManualSkills, ShortDashIsNotReportedAsNotReady)
{
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const float distance : {3, 4, 5, 6})
    {
        frameTime = NormalFrameTime;
        MoveCharacterTo(field);
        const uint32_t slot = PrepareSkill(Ram);
        const auto& dog = SpawnDog({0, distance});
        Select(dog);
        message.clear();
        frameTime = 0.2;
        GamePlayer::Instance().ClickSkillSlot(slot);
        PlayFor(frameTime);
        // Gives the server real time to answer, while almost no game time passes.
        for (int i = 0; i < 1000 && !Character()->IsAffect(AFFECT_DASH) && !IsHurt(dog); ++i)
        {
            Frames(1, 0.0001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(IsHurtWithin(4, dog)) << distance;
        EXPECT_EQ(message, "") << distance;
        EndFight(dog);
    }
}

TEST_P(ManualSkills, DashTappedDuringSkillFollowsIt)
{
    GamePlayer& player = GamePlayer::Instance();
    const uint32_t rage = PrepareSkill(BattleRage), ram = PrepareSkill(Ram);
    Select(SpawnDog({0, 14}));
    player.ClickSkillSlot(rage);
    ASSERT_TRUE(Character()->IsUsingSkill());
    player.ClickSkillSlot(ram);
    EXPECT_TRUE(WaitUntil(5, [] { return Character()->IsAffect(AFFECT_DASH); })) << "should not run at normal speed";
}

TEST_P(ManualSkills, RefusedDashCostsNothing)
{
    GamePlayer& player = GamePlayer::Instance();
    const uint32_t cut = PrepareSkill(ThreefoldCut), whirl = PrepareSkill(WhirlingSteel), ram = PrepareSkill(Ram);
    Select(SpawnDog({0, 14}));
    for (const uint32_t slot : {cut, whirl, ram}) // two skills can wait until the target is in reach
        player.ClickSkillSlot(slot);
    EXPECT_EQ(message, "The skill isn't ready yet.");
    EXPECT_FALSE(player.IsSkillCoolTime(ram));
}

TEST_P(ManualSkills, DashGoesOnToNextEnemy)
{
    GamePlayer& player = GamePlayer::Instance();
    const uint32_t ram = PrepareSkill(Ram);
    const auto &first = SpawnDog({0, 20}), &next = SpawnDog({6, 20});
    Select(first);
    player.ClickSkillSlot(ram);
    ASSERT_TRUE(WaitUntil(3, [] { return Character()->IsAffect(AFFECT_DASH); }));
    server.GameWorld.Remove(first.Vid()); // another player has killed it
    PlayFor(0.4);
    Select(next);
    player.ClickSkillSlot(ram);
    EXPECT_TRUE(IsHurtWithin(5, next));
    EXPECT_EQ(message, "");
}

// A skill that is tapped right after the horse button is neither lost nor paid for in vain, although the quick bar
// still shows the old slots.
TEST_P(ManualSkills, SkillWaitsForMountingAndDismounting)
{
    constexpr int32_t QuickSlot = 6; // empty on horseback
    GamePlayer& player = GamePlayer::Instance();
    const uint32_t slot = PrepareSkill(ThreefoldCut);
    player.AddQuickSlot(QuickSlot, SLOT_TYPE_SKILL, uint8_t(slot));
    for (const bool isMounting : {true, false})
    {
        MoveCharacterTo(Character()->GetPixelPosition());
        const auto& dog = SpawnDog({0, 2});
        Select(dog);
        message.clear();
        player.StartWaitingForMount();
        player.RequestUseGlobalQuickSlot(isMounting ? QuickSlot : GamePlayer::FirstRidingQuickSlot + QuickSlot);
        PlayFor(1); // a slow connection
        EXPECT_FALSE(Character()->IsUsingSkill());
        GameRequests::SendCommand(isMounting ? "/user_horse_ride" : "/ride");
        ASSERT_TRUE(WaitUntil(5, [&] { return player.IsMountingHorse() == isMounting; }));
        if (isMounting)
        {
            EXPECT_TRUE(WaitUntil(3, [&] { return !message.empty(); }));
            EXPECT_EQ(message, "You can't use this skill on horseback.");
            EXPECT_FALSE(player.IsSkillCoolTime(slot)) << "a refused skill should not start its cooldown";
        }
        else
        {
            EXPECT_TRUE(IsHurtWithin(3, dog));
            EXPECT_EQ(message, "");
            EXPECT_TRUE(player.IsSkillCoolTime(slot));
        }
        EndFight(dog);
        PlayFor(1);
    }
}

// New players ride a mare. On it they can attack, but not use skills.
TEST_P(ManualSkills, MareAllowsAttacksButNoSkills)
{
    GameRequests::SendCommand("/user_horse_ride");
    ASSERT_TRUE(WaitUntil(5, [] { return GamePlayer::Instance().IsMountingHorse(); }));
    const uint32_t slot = PrepareSkill(ThreefoldCut);
    const auto& dog = SpawnDog({0, 3});
    GamePlayer::Instance().ClickSkillSlot(slot);
    EXPECT_EQ(message, "You can't use this skill on horseback.");
    HoldAttackButton();
    EXPECT_TRUE(IsHurtWithin(5, dog));
}

TEST_P(ManualSkills, MaskedPlayerBitesAndIsToldWhySkillsFail)
{
    const uint32_t slot = PrepareSkill(ThreefoldCut);
    WearMask();
    ASSERT_TRUE(WaitUntil(5, [] { return Character() && Character()->GetRace() == Dog; }));
    GamePlayer::Instance().ClickSkillSlot(slot);
    EXPECT_EQ(message, "You can't use skills under a mask.");
    const auto& dog = SpawnDog({0, 6}); // it doesn't move
    DoubleTap(dog);
    EXPECT_TRUE(IsHurtWithin(5, dog)) << "the player should walk into biting range";
    EndFight(dog);
    for (int i = 0; i < 10; ++i) // at random, the player bites or strikes with a paw
    {
        const auto& next = SpawnDog({0, 2});
        DoubleTap(next);
        EXPECT_TRUE(IsHurtWithin(1.2, next)) << "the first attack should hit";
        EndFight(next);
        PlayFor(1); // until the attack has ended
    }
}

// A great bear has its head far ahead and high up. It must neither push others out of reach nor be too tall for a dog.
TEST_P(ManualSkills, MaskedPlayerHitsWithEachAttack)
{
    constexpr uint32_t GreatBear = 116;
    for (const auto& [mask, victim] : {std::pair{GreatBear, Dog}, {GreatBear, GreatBear}, {Dog, GreatBear}})
    {
        WearMask(mask);
        ASSERT_TRUE(WaitUntil(5, [&] { return Character() && Character()->GetRace() == mask; }));
        const auto& enemy = SpawnMonster(victim, {0, 4});
        DoubleTap(enemy);
        EXPECT_TRUE(IsHurtWithin(3, enemy)) << mask << " attacks " << victim;
        for (int i = 0; i < 4; ++i)
            EXPECT_TRUE(LosesHealthWithin(2.5, enemy)) << mask << " attacks " << victim;
        EndFight(enemy);
        PlayFor(1);
    }
}

TEST_P(ManualSkills, MaskedPlayerHitsMonsterThatWalksAway)
{
    WearMask(Dog);
    ASSERT_TRUE(WaitUntil(5, [&] { return Character() && Character()->GetRace() == Dog; }));
    const DevServer::WorldEntity& enemy = SpawnDog({0, 3});
    DevServer::MonsterHunts::Go(server.GameWorld, *server.GameWorld.FindEntity(enemy.Vid()), ServerPosition({0, 30}),
                                /*isRunning=*/false, DevServer::Now());
    enemy.ai->nextDecision = DevServer::Now() + 20'000;
    DoubleTap(enemy);
    EXPECT_TRUE(IsHurtWithin(5, enemy));
}

INSTANTIATE_TEST_SUITE_P(Warrior, ManualSkills, testing::Values(Warrior));

namespace
{
using ManualHealing = ManualCombatTest;
constexpr uint32_t Cure = 109; // skill
}

TEST_P(ManualHealing, HealerLeavesFightToHealAlly)
{
    const uint32_t slot = PrepareSkill(Cure);
    MoveCharacterTo(Character()->GetPixelPosition());
    const auto& dog = SpawnDog({0, -2});
    const auto& ally = SpawnAlly({0, 10});
    DoubleTap(dog);
    ASSERT_TRUE(IsHurtWithin(3, dog));
    DoubleTap(ally);
    EXPECT_TRUE(WaitUntil(5, [&] { return Character()->GetDistance(*EntityOf(ally)) < 3; }));
    GamePlayer::Instance().ClickSkillSlot(slot);
    EXPECT_TRUE(WaitUntil(3, [&] { return ally.health > 1; })) << "the skill should heal the ally, not the healer";
}

TEST_P(ManualHealing, HealerRunsToDistantAlly)
{
    const uint32_t slot = PrepareSkill(Cure);
    const auto& ally = SpawnAlly({0, 14});
    Select(ally);
    GamePlayer::Instance().ClickSkillSlot(slot);
    EXPECT_TRUE(WaitUntil(4, [&] { return ally.health > 1; })) << message;
}

INSTANTIATE_TEST_SUITE_P(Healer, ManualHealing, testing::Values(Healer));
