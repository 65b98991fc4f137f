#include "ManualCombatTest.h"
#include "TerrainSearch.h"
#include "actors/IActor.h"
#include "model/events/TargetEvents.h"

using namespace GameMain;
using namespace GameMain::Testing;

// Attacks of all classes, on foot and mounted.
namespace
{
struct ManualAttacks : ManualCombatTest
{
    struct SkillSituation
    {
        const char* name;
        float enemyAhead = 12; // units; negative = behind the character
        bool isStickPushed = false, isKeyHeld = false, isAttacking = false;
        double frameTime = NormalFrameTime;
    };
    void ExpectSkillHitsSelectedDog(const MetaData::SkillData& skill, const SkillSituation& situation);
};
}

TEST_P(ManualAttacks, AttacksHitTappedEnemy)
{
    const glm::vec3 field = Character()->GetPixelPosition(), stone = FindStone(field);
    const struct
    {
        const char* name;
        glm::vec3 start;
        float enemyAhead;
    } rows[] = {
        {"near", field, 2}, {"far", field, 14}, {"behind a stone", stone, 10}, {"behind the player", field, -3}};
    for (const bool isMounted : {false, true})
    {
        if (isMounted) ASSERT_NO_FATAL_FAILURE(MountHorse());
        for (const auto& row : rows)
            for (const bool usesButton : {false, true})
            {
                SCOPED_TRACE(fmt::format("enemy {}, {}, {}", row.name, isMounted ? "mounted" : "on foot",
                                         usesButton ? "attack button" : "double tap"));
                MoveCharacterTo(row.start);
                const auto& dog = SpawnDog({0, row.enemyAhead});
                if (usesButton)
                {
                    Select(dog);
                    HoldAttackButton();
                }
                else
                    DoubleTap(dog);
                EXPECT_TRUE(IsHurtWithin(12, dog)) << message;
                EndFight(dog);
                PlayFor(1.5);
            }
    }
}

// Tall and long enemies, also between the camera and the player, and on a slope.
TEST_P(ManualAttacks, AttacksHitBodiesOfAllSizes)
{
    constexpr uint32_t GreatBear = 116, NightWolf = 119;
    const glm::vec3 field = Character()->GetPixelPosition(), slope = FindSlope(field);
    const struct
    {
        const char* name;
        uint32_t race;
        glm::vec3 start;
        glm::vec2 enemyOffset;
    } rows[] = {{"wolf ahead", NightWolf, field, {0, 3.5f}},  {"wolf before the camera", NightWolf, field, {0, -3.5f}},
                {"bear aside", GreatBear, field, {-3.5f, 0}}, {"wolf uphill", NightWolf, slope, {0, 2.5f}},
                {"bear uphill", GreatBear, slope, {0, 3.5f}}, {"dog downhill", Dog, slope, {0, -2}}};
    for (const bool isMounted : {false, true})
    {
        if (isMounted) ASSERT_NO_FATAL_FAILURE(MountHorse());
        for (const auto& row : rows)
        {
            MoveCharacterTo(row.start);
            const auto& enemy = SpawnMonster(row.race, row.enemyOffset);
            Select(enemy);
            PlayFor(1); // by then SeparateCrowd() draws it a little farther away
            HoldAttackButton();
            EXPECT_TRUE(IsHurtWithin(3, enemy)) << row.name << (isMounted ? ", mounted" : ", on foot");
            EndFight(enemy);
            PlayFor(1);
        }
    }
}

TEST_P(ManualAttacks, LastComboHitThrowsEnemyDown)
{
    if (Character()->IsBowMode()) GTEST_SKIP() << "arrows don't throw enemies down";
    MoveCharacterTo(Character()->GetPixelPosition());
    const auto& dog = SpawnDog({0, 2});
    HoldAttackButton();
    const auto isThrownDown = [&] {
        const EnumAnimationName motion = EntityOf(dog)->GetActor()->GetMotionName();
        return motion == NAME_DAMAGE_FLYING || motion == NAME_DAMAGE_FLYING_BACK;
    };
    EXPECT_TRUE(WaitUntil(6, isThrownDown)) << "the next combo should not cut off the last hit";
}

// Enemies anywhere within reach, from right beside the player or the horse to the edge of the reach.
TEST_P(ManualAttacks, EachAttackHitsEnemyInReach)
{
    constexpr float MaxDistance = 2.6f;
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const bool isMounted : {false, true})
    {
        if (isMounted) ASSERT_NO_FATAL_FAILURE(MountHorse());
        const float minDistance = isMounted ? 1 : 1.6f, step = isMounted ? 0.25f : 0.1f;
        for (const float aside : {0.0f, 0.3f})
            for (float ahead = minDistance; ahead < MaxDistance; ahead += step)
            {
                MoveCharacterTo(field);
                const auto& dog = SpawnDog({aside, ahead});
                TapAttackButton();
                EXPECT_TRUE(IsHurtWithin(2, dog)) << ahead << " ahead" << (isMounted ? ", mounted" : ", on foot");
                EndFight(dog);
                PlayFor(1);
            }
    }
}

// The attack button is tapped within one frame, and before the server has answered the horse button.
TEST_P(ManualAttacks, AttackSurvivesMounting)
{
    GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Character()->GetPixelPosition();
    ASSERT_NO_FATAL_FAILURE(MountHorse());
    for (const bool pressesHorseButton : {false, true, true})
    {
        MoveCharacterTo(field);
        const auto& dog = SpawnDog({0, 2});
        Select(dog);
        const bool wasMounted = player.IsMountingHorse();
        if (pressesHorseButton)
        {
            player.StartWaitingForMount();
            GameRequests::SendCommand(wasMounted ? "/ride" : "/user_horse_ride");
        }
        TapAttackButton();
        EXPECT_TRUE(IsHurtWithin(2, dog)) << (wasMounted ? "mounted" : "on foot") << " before";
        EXPECT_EQ(player.IsMountingHorse(), pressesHorseButton ? !wasMounted : wasMounted);
        EndFight(dog);
        PlayFor(1.5);
    }
}

// The taps come while the last attack on the first enemy is still running.
TEST_P(ManualAttacks, TapAttacksNextEnemyAfterFirstHasDied)
{
    const int tapCount = GetParam().arrows ? 1 : 5; // an archer needs only one
    MoveCharacterTo(Character()->GetPixelPosition());
    const uint32_t first = SpawnWeakDog({0, 2});
    const auto& next = SpawnDog({1, 2.5f});
    Select(*server.GameWorld.FindEntity(first));
    TapAttackButton();
    ASSERT_TRUE(WaitUntil(5, [&] { return EntityOf(*server.GameWorld.FindEntity(first))->IsDead(); }));

    message.clear();
    const int32_t health = next.health;
    for (int i = 0; i < tapCount; ++i)
    {
        TapAttackButton();
        PlayFor(0.05);
    }
    EXPECT_TRUE(WaitUntil(3, [&] { return next.health < health; }));
    EXPECT_EQ(message, "");
}

TEST_P(ManualAttacks, HeldButtonAttacksNextEnemyBesideCorpse)
{
    MoveCharacterTo(Character()->GetPixelPosition());
    const uint32_t first = SpawnWeakDog({0, 2});
    Select(*server.GameWorld.FindEntity(first));
    HoldAttackButton();
    ASSERT_TRUE(WaitUntil(5, [&] { return server.GameWorld.FindEntity(first)->health == 0; }));
    const auto& next = SpawnDog({0, 3});
    EXPECT_TRUE(IsHurtWithin(3, next)) << message;
    EXPECT_TRUE(server.GameWorld.FindEntity(first)) << "the corpse should still lie there, or this test proves nothing";
}

TEST_P(ManualAttacks, InvisiblePlayerIsNotHit)
{
    const float distance = GetParam().arrows ? 8 : 2;
    MoveCharacterTo(Character()->GetPixelPosition());
    DevServer::WorldEntity& rival = SpawnHostilePlayer({0, -distance / 2});
    SetInvisible(rival, true);
    const auto& dog = SpawnDog({0, distance});
    TapAttackButton();
    EXPECT_TRUE(IsHurtWithin(3, dog)) << message;
    EXPECT_FALSE(IsHurt(rival));
    EndFight(dog);
    PlayFor(2);

    SetInvisible(rival, false);
    Select(rival);
    GamePlayer::Instance().SetTouchState(TS_DOUBLE_CLICK, true);
    ASSERT_TRUE(IsHurtWithin(5, rival));
    SetInvisible(rival, true);
    PlayFor(1); // an attack that had begun may still hit
    const int32_t health = rival.health;
    PlayFor(3);
    EXPECT_EQ(rival.health, health);
}

TEST_P(ManualAttacks, AttackHitsEnemyWhileAllyIsSelected)
{
    MoveCharacterTo(Character()->GetPixelPosition());
    const auto& ally = SpawnAlly({0, 10});
    for (const bool selectsTargetAutomatically : {false, true})
    {
        API::RemoteConfig::Instance().GetCurrentServer().AutoTargetAttack = selectsTargetAutomatically;
        const auto& dog = SpawnDog({2, 0});
        Select(ally);
        HoldAttackButton();
        EXPECT_TRUE(IsHurtWithin(3, dog)) << message;
        EXPECT_FALSE(GamePlayer::Instance().IsSameTargetVID(ally.Vid())) << "arrows must not seem to fly at the ally";
        EndFight(dog);
        PlayFor(2);
    }
}

TEST_P(ManualAttacks, EnemyHealthDoesNotReplaceTargetBoardOfAlly)
{
    MoveCharacterTo(Character()->GetPixelPosition());
    const auto& ally = SpawnAlly({0, 5});
    const auto& dog = SpawnDog({0, -2});
    DoubleTap(dog);
    ASSERT_TRUE(IsHurtWithin(3, dog));
    Select(ally);
    bool isReplaced = false;
    const Lifetime untilHere;
    TargetEvents::Instance().EventSetHPTargetBoard.Add(untilHere, [&](uint32_t, uint8_t) { isReplaced = true; });
    PlayFor(1.5);
    EXPECT_FALSE(isReplaced);
}

void ManualAttacks::ExpectSkillHitsSelectedDog(const MetaData::SkillData& skill, const SkillSituation& situation)
{
    GamePlayer& player = GamePlayer::Instance();
    const auto& dog = SpawnDog({0, situation.enemyAhead});
    if (situation.isAttacking)
    {
        DoubleTap(dog);
        IsHurtWithin(5, dog);
    }
    else
        Select(dog);
    if (situation.isStickPushed) PushStick();
    if (situation.isKeyHeld) player.SetSingleDIKKeyState(Key::W, true);
    frameTime = situation.frameTime;
    PlayFor(0.1);

    player.ClickSkillSlot(uint32_t(*player.GetSkillSlotIndex(skill.Id)));
    EXPECT_TRUE(WaitUntil(8, [] { return Character()->IsUsingSkill(); })) << message;
    const int32_t health = dog.health;
    const auto isOver = [&] {
        // During a combo, normal attacks go on after the skill. Their hits don't count.
        return dog.health < health || (situation.isAttacking && !Character()->IsUsingSkill());
    };
    EXPECT_TRUE(WaitUntil(4, isOver));
    EXPECT_LT(dog.health, health);

    frameTime = NormalFrameTime;
    EndFight(dog);
    WaitUntil(5, [] { return !Character()->IsUsingSkill(); });
    Clock::Skip(100); // past the cooldown
    PlayFor(0.3);
}

TEST_P(ManualAttacks, SkillsHitSelectedEnemy)
{
    const GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const bool isMounted : {false, true})
    {
        if (isMounted) ASSERT_NO_FATAL_FAILURE(MountHorse());
        const SkillSituation situations[] = {
            {.name = "from afar"},
            {.name = "with the stick pushed", .isStickPushed = true},
            {.name = "with a key held", .isKeyHeld = true},
            {.name = "during a combo", .enemyAhead = 2, .isAttacking = true},
            {.name = "on an enemy behind", .enemyAhead = -2},
            // From afar, the horse would leap over the enemy.
            {.name = "in long frames", .enemyAhead = isMounted ? 2.0f : 12.0f, .frameTime = 0.25},
        };
        for (const MetaData::SkillData& skill : MetaData::SkillData::All())
        {
            if (!player.GetSkillSlotIndex(skill.Id) || !skill.IsAttackSkill() || skill.IsHorseSkill() != isMounted)
                continue;
            for (const SkillSituation& situation : situations)
            {
                SCOPED_TRACE(fmt::format("{} {}", skill.name, situation.name));
                ASSERT_NO_FATAL_FAILURE(LearnSkill(skill));
                MoveCharacterTo(field);
                ExpectSkillHitsSelectedDog(skill, situation);
            }
        }
    }
}

INSTANTIATE_TEST_SUITE_P(AllBuilds, ManualAttacks, AllCharacterBuilds());

namespace
{
using ManualArchery = ManualCombatTest;
}

// The tap comes while the last shot at the first enemy is still running.
TEST_P(ManualArchery, FightGoesOnWhenCorpseOfFirstEnemyDisappears)
{
    const uint32_t first = SpawnWeakDog({0, 8});
    const auto& next = SpawnDog({5, 8});
    DoubleTap(*server.GameWorld.FindEntity(first));
    ASSERT_TRUE(WaitUntil(5, [&] { return server.GameWorld.FindEntity(first)->health == 0; }));
    DoubleTap(next);
    ASSERT_TRUE(IsHurtWithin(3, next));
    server.GameWorld.Remove(first);
    PlayFor(2); // until the shots that have begun are over
    EXPECT_TRUE(LosesHealthWithin(2, next));
}

// The target is too far away for skills. For them, the archer must not run there, away from the loot.
TEST_P(ManualArchery, AutoHuntPicksUpLootBeforeSkillsAtDistantEnemy)
{
    constexpr uint32_t FireArrow = 48;
    API::RemoteConfig::Instance().GetCurrentServer().AutoHuntPick = true;
    PrepareSkill(FireArrow);
    const uint32_t potion = DropPotion();
    MoveCharacterTo(Character()->GetPixelPosition() + glm::vec3(0, 0, 10));
    Select(SpawnDog({0, 29}));
    GamePlayer::Instance().SetAutoPlay(true);
    EXPECT_TRUE(WaitUntil(4, [&] { return !server.GameWorld.ground.contains(potion); }));
    GamePlayer::Instance().SetAutoPlay(false);
}

INSTANTIATE_TEST_SUITE_P(Archer, ManualArchery,
                         testing::Values(CharacterBuild{MAIN_RACE_ASSASSIN_W, 2, ItemIds::Bow, ItemIds::Arrows}));
