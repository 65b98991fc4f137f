#include "actors/tests/FightTest.h"
#include "drawing/Camera.h"
#include "effects/AudioEventManager.h"
#include "testing/FakeSpeakers.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Fights : FightTest
{
    // Returns a motion with an attack that has these attributes.
    static std::string Blow(const std::string& name, const std::string& words)
    {
        return Motion(name, 1, "", Attack(R"(InvisibleTime="2" )" + words));
    }
};
}

TEST_F(Fights, NextComboAttackNeedsInputInItsWindow)
{
    const std::string blows = Motion("COMBO_ATTACK_1", 1, "",
                                     R"(<ComboInput InputStartTime="0.2" NextComboTime="0.4" InputEndTime="0.7"/>)") +
                              Motion("COMBO_ATTACK_2", 1);
    UseFighters(Mode("ONEHAND_SWORD", blows) + Mode("BOW", blows));
    for (const auto& [mode, asked, expected] : {std::tuple(MODE_ONEHAND_SWORD, 0.1f, ""),
                                                {MODE_ONEHAND_SWORD, 0.3f, "0.41 attack:15"},
                                                {MODE_ONEHAND_SWORD, 0.5f, "0.50 attack:15"},
                                                {MODE_ONEHAND_SWORD, 0.8f, ""},
                                                {MODE_BOW, 0.8f, "0.86 attack:14"}})
    {
        const auto hero = Hero(mode);
        Pass(0.1);
        EXPECT_TRUE(hero->InputComboAttackCommand(90));
        EXPECT_EQ(TakeEvents(), "attack:14");
        Pass(asked);
        std::string heard;
        hero->InputComboAttackCommand(90);
        for (float time = asked; time < 0.95f; time += 0.01f)
        {
            if (const std::string said = TakeEvents(); !said.empty()) heard = fmt::format("{:.2f} {}", time, said);
            Pass(0.01);
        }
        EXPECT_EQ(heard, expected) << asked;
        AllLeave();
    }
}

TEST_F(Fights, WeaponDecidesReachOfAttack)
{
    const std::string blow = Blow("NORMAL_ATTACK", R"(MotionType="MOTION_TYPE_NORMAL" HittingType="HIT_TYPE_GOOD")");
    UseFighters(Mode("ONEHAND_SWORD", blow) + Mode("TWOHAND_SWORD", blow) + Mode("HORSE_BELL", blow));
    for (const auto& [mode, radius] :
         {std::pair(MODE_ONEHAND_SWORD, 3.0f), {MODE_TWOHAND_SWORD, 1.0f}, {MODE_HORSE_BELL, 1.5f}})
    {
        const auto hero = Hero(mode);
        ASSERT_TRUE(hero->NormalAttack(0, 0));
        Pass(0.2);
        ASSERT_FALSE(hero->GetHitBoxList().empty());
        EXPECT_EQ(hero->GetHitBoxList()[0].Radius, radius);
    }
}

TEST_F(Fights, AttackHitsLimitedNumberOfVictimsOnce)
{
    const std::string good = R"(HittingType="HIT_TYPE_GOOD" )";
    UseFighters(
        Mode("ONEHAND_SWORD", Blow("SPECIAL_1", good + R"(MotionType="MOTION_TYPE_NORMAL")") +
                                  Blow("SPECIAL_2", good + R"(MotionType="MOTION_TYPE_SKILL" HitLimitCount="4")") +
                                  Blow("SPECIAL_3", good + R"(MotionType="MOTION_TYPE_SKILL")") +
                                  Motion("SPECIAL_4", 1, "", Splash(R"(HitLimitCount="3")")) +
                                  Motion("SPECIAL_5", 1, "", Splash("")) +
                                  Blow("COMBO_ATTACK_4", good + R"(MotionType="MOTION_TYPE_COMBO")")));
    for (const auto& [motion, victims] : {std::pair(NAME_SPECIAL_1, 15u),
                                          {NAME_SPECIAL_2, 3u},
                                          {NAME_SPECIAL_3, 15u},
                                          {NAME_SPECIAL_4, 2u},
                                          {NAME_SPECIAL_5, 15u},
                                          {NAME_COMBO_ATTACK_4, 15u}})
    {
        const auto hero = Hero();
        for (int i = 0; i < 20; ++i)
            Fighter({float(i) * 0.01f, 0, -1.5f});
        Pass(0.1);
        hero->ComboAttack(motion, 0, 0);
        Pass(0.8);
        std::ranges::sort(hits.victims);
        EXPECT_EQ(std::ranges::unique(hits.victims).size(), 0u);
        EXPECT_EQ(hits.victims.size(), victims) << EnumName(motion);
        AllLeave();
    }
}

TEST_F(Fights, FastAttackSkipsNoCapsule)
{
    std::string capsules;
    for (int i = 0; i < 60; ++i)
        capsules += fmt::format(R"(<Capsule Time="{:.4f}" Start="0,100,0" End="0,100,-100"/>)", (i + 0.5) / 60);
    UseFighters(
        Mode("ONEHAND_SWORD", Motion("NORMAL_ATTACK", 1, "",
                                     Attack(R"(MotionType="MOTION_TYPE_NORMAL" HittingType="HIT_TYPE_GOOD")",
                                            R"(<Hit AttackStartTime="0" AttackEndTime="1">)" + capsules + "</Hit>"))));
    const auto hero = Hero();
    hero->SetAttackSpeed(1.5f);
    hero->NormalAttack(0, 0);
    Frames(35, 1 / 60.0);
    EXPECT_GE(hero->GetHitBoxList().size(), 50u);
}

TEST_F(Fights, HitTypeDecidesReactionOfVictim)
{
    UseFighters(Mode("ONEHAND_SWORD", Blow("SPECIAL_1", R"(HittingType="HIT_TYPE_GOOD")") +
                                          Blow("SPECIAL_2", R"(HittingType="HIT_TYPE_GREAT")")));
    struct Row
    {
        EnumAnimationName blow;
        float victimTurn; // 180: they face each other
        bool isStunned;
        std::string motions; // immediately, and half a second later
    };
    for (const Row& row : {Row{NAME_SPECIAL_1, 180, false, "DAMAGE WAIT"},
                           {NAME_SPECIAL_1, 180, true, "DEAD DEAD"},
                           {NAME_SPECIAL_2, 0, false, "DAMAGE_FLYING STAND_UP"},
                           {NAME_SPECIAL_2, 0, true, "DAMAGE_FLYING DAMAGE_FLYING"}})
    {
        const auto hero = Hero(), victim = Fighter({0, 0, -1.5f});
        victim->SetRotation(row.victimTurn);
        if (row.isStunned) victim->Stun();
        Pass(0.1);
        hero->ComboAttack(row.blow, 0, 0);
        Pass(0.12);
        std::string motions(EnumName(victim->GetMotionName()).substr(5));
        Pass(0.5);
        motions += " " + std::string(EnumName(victim->GetMotionName()).substr(5));
        EXPECT_EQ(motions, row.motions);
        EXPECT_EQ(victim->IsDead(), row.isStunned);
        AllLeave();
    }
}

TEST_F(Fights, SafeZoneAndMissingEntityPreventHits)
{
    UseFighters(Mode("ONEHAND_SWORD", Blow("SPECIAL_1", R"(HittingType="HIT_TYPE_GOOD")")));
    const auto hero = Hero(), figure = Fighter({0.5f, 0, -1.5f});
    Fighter({0, 0, -1.5f});
    figure->SetEntity({});
    map.safeBelow = 0.25f;
    Pass(0.1);
    hero->ComboAttack(NAME_SPECIAL_1, 0, 0);
    Pass(0.5);
    EXPECT_TRUE(hits.victims.empty());
}

// ---- pushes

TEST_F(Fights, PushFromServerSlidesOrKnocksDown)
{
    UseFighters("");
    for (const auto& [from, to, ends, motion] : {std::tuple(0.0f, 1.4f, 1.4f, NAME_WAIT),
                                                 {0.0f, 1.6f, 1.6f, NAME_DAMAGE_FLYING},
                                                 {19.0f, 21.0f, 19.0f, NAME_WAIT}})
    {
        const auto victim = Fighter({from, 0, 0});
        Pass(0.1);
        victim->Push(to, 0);
        EXPECT_EQ(victim->GetMotionName(), motion);
        Pass(1.1);
        EXPECT_NEAR(victim->GetInternalPosition().x, ends, 0.02f);
        EXPECT_FALSE(victim->IsPushing());
    }
}

TEST_F(Fights, ForceDecidesDistanceOfPush)
{
    struct Row
    {
        float force, way;
        float from = 0;
    };
    for (const Row& row : {Row{10, 1.2f}, {100, 83.5f, -100}, {10, 0, 19.5f}}) // the last one would end in a wall
    {
        PhysicsObject push;
        push.SetDirection({1, 0, 0});
        push.IncreaseExternalForce({row.from, 0, 0}, row.force);
        EXPECT_EQ(push.IsBlending(), row.way > 0);
        glm::vec3 moved(0);
        for (int i = 0; i < 121; ++i)
        {
            push.Update(1 / 60.0f);
            moved += push.GetMovement();
        }
        EXPECT_NEAR(moved.x, row.way, row.way * 0.02f);
        EXPECT_FALSE(push.IsBlending());
    }
}

// ---- sounds

TEST_F(Fights, PlayerHearsOwnAttacksInCrowd)
{
    constexpr int Blows = 12;
    const std::string sound = WriteSound({.rate = 8000, .channels = 1, .samples = std::vector<int16_t>(4000, 1000)});
    for (const char* file : {"sound/his.ogg", "sound/theirs.ogg", "sound/fall.ogg", "sound/hit-stone-1.ogg",
                             "sound/hit-stone-2.ogg", "sound/hit-flesh-1.ogg", "sound/hit-flesh-2.ogg"})
        tables.Add(file, "sound", sound);
    const auto blow = [](const std::string& blade) {
        return Motion("SPECIAL_1", 1, "",
                      fmt::format(R"(<Sound Frame="1" SoundFileName="sound/{}.ogg"/>)", blade) +
                          Attack(R"(InvisibleTime="1" MotionType="MOTION_TYPE_NORMAL" HittingType="HIT_TYPE_GOOD")"));
    };
    UseFighters(Mode("TWOHAND_SWORD", blow("his")) +
                // Both have a short reach.
                Mode("CLAW", blow("theirs") +
                                 Motion("DEAD", 0.5f, "", R"(<Sound Frame="1" SoundFileName="sound/fall.ogg"/>)")));
    Ears ears;
    Object::Create("Camera")->Add<Camera>();
    Object::Create("Sounds")->Add<AudioEventManager>();
    const auto hero = Hero(MODE_TWOHAND_SWORD);
    hero->SetMainInstance(); // as in the game: after the body exists
    Fighter({0, 0, -1.5f}, TYPE_STONE);
    std::vector<Ref<Actor>> crowd;
    for (int i = 0; i < 20; ++i)
    {
        crowd.push_back(Fighter({2 + float(i % 5) * 0.5f, 0, float(i / 5) * 0.5f}));
        crowd.back()->SetMotionMode(MODE_CLAW);
    }
    for (int round = 0; round < Blows; ++round)
    {
        for (const Ref<Actor>& other : crowd)
            other->ComboAttack(NAME_SPECIAL_1, 90, 0);
        Pass(0.05);
        hero->ComboAttack(NAME_SPECIAL_1, 0, 0);
        Pass(1.5);
    }
    EXPECT_EQ(ears.Count("sound/his.ogg"), Blows);
    EXPECT_EQ(ears.Count("sound/hit-stone-1.ogg") + ears.Count("sound/hit-stone-2.ogg"), Blows);
    const int others =
        ears.Count("sound/theirs.ogg") + ears.Count("sound/hit-flesh-1.ogg") + ears.Count("sound/hit-flesh-2.ogg");
    EXPECT_GT(others, Blows) << "others should be heard, too";
    EXPECT_LT(others, 20 * Blows) << "others should not all be heard at once";
    for (int fallen = 0; fallen < 6; ++fallen)
    {
        for (const Ref<Actor>& other : crowd)
            other->ComboAttack(NAME_SPECIAL_1, 90, 0);
        Pass(0.05);
        crowd[size_t(fallen)]->DieEnd();
        Pass(1);
        EXPECT_EQ(ears.Count("sound/fall.ogg"), fallen + 1);
    }
}
