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
    // Returns a motion with an attack that has these attributes. It can hit the same victim again after 2 seconds.
    static std::string AttackMotion(const std::string& name, const std::string& attributes)
    {
        return Motion(name, 1, "", Attack(R"(InvisibleTime="2" )" + attributes));
    }
};
}

TEST_F(Fights, NextComboAttackNeedsInputInItsWindow)
{
    const std::string attacks = Motion("COMBO_ATTACK_1", 1, "",
                                       R"(<ComboInput InputStartTime="0.2" NextComboTime="0.4" InputEndTime="0.7"/>)") +
                                Motion("COMBO_ATTACK_2", 1);
    CreateFighterRaces(Mode("ONEHAND_SWORD", attacks) + Mode("BOW", attacks));
    struct Row
    {
        EnumAnimationMode mode;
        float secondInput;      // seconds after the first attack
        const char* nextAttack; // its time and motion: 14 = the first of the combo, 15 = the second
        const char* reason;
    };
    // An attack ends after 0.85 seconds. Only with a bow, an input after the window counts then.
    for (const Row& row : {Row{MODE_ONEHAND_SWORD, 0.1f, "", "too early"},
                           {MODE_ONEHAND_SWORD, 0.3f, "0.41 attack:15", "should wait for NextComboTime"},
                           {MODE_ONEHAND_SWORD, 0.5f, "0.50 attack:15", "should follow at once"},
                           {MODE_ONEHAND_SWORD, 0.8f, "", "too late"},
                           {MODE_BOW, 0.8f, "0.86 attack:14", "a bow should start a new combo"}})
    {
        const auto attacker = AddAttacker(row.mode);
        RunFor(0.1);
        EXPECT_TRUE(attacker->InputComboAttackCommand(90));
        EXPECT_EQ(TakeEvents(), "attack:14");
        RunFor(row.secondInput);
        std::string nextAttack;
        attacker->InputComboAttackCommand(90);
        for (float time = row.secondInput; time < 0.95f; time += 0.01f)
        {
            if (const std::string events = TakeEvents(); !events.empty())
                nextAttack = fmt::format("{:.2f} {}", time, events);
            RunFor(0.01);
        }
        EXPECT_EQ(nextAttack, row.nextAttack) << row.reason;
        RemoveFighters();
    }
}

TEST_F(Fights, WeaponDecidesReachOfAttack)
{
    const std::string attack =
        AttackMotion("NORMAL_ATTACK", R"(MotionType="MOTION_TYPE_NORMAL" HittingType="HIT_TYPE_GOOD")");
    CreateFighterRaces(Mode("ONEHAND_SWORD", attack) + Mode("TWOHAND_SWORD", attack) + Mode("HORSE_BELL", attack));
    // The server's attack range, which is 1 here, times a factor that is larger for shorter weapons.
    for (const auto& [mode, radius] :
         {std::pair(MODE_ONEHAND_SWORD, 3.0f), {MODE_TWOHAND_SWORD, 1.0f}, {MODE_HORSE_BELL, 1.5f}})
    {
        const auto attacker = AddAttacker(mode);
        ASSERT_TRUE(attacker->NormalAttack(0, 0));
        RunFor(0.2);
        ASSERT_FALSE(attacker->GetHitBoxList().empty());
        EXPECT_EQ(attacker->GetHitBoxList()[0].Radius, radius);
    }
}

TEST_F(Fights, AttackHitsLimitedNumberOfVictimsOnce)
{
    constexpr int Enemies = 20;
    const std::string light = R"(HittingType="HIT_TYPE_GOOD" )";
    CreateFighterRaces(Mode(
        "ONEHAND_SWORD", AttackMotion("SPECIAL_1", light + R"(MotionType="MOTION_TYPE_NORMAL")") +
                             AttackMotion("SPECIAL_2", light + R"(MotionType="MOTION_TYPE_SKILL" HitLimitCount="4")") +
                             AttackMotion("SPECIAL_3", light + R"(MotionType="MOTION_TYPE_SKILL")") +
                             Motion("SPECIAL_4", 1, "", SplashAttack(R"(HitLimitCount="3")")) +
                             Motion("SPECIAL_5", 1, "", SplashAttack("")) +
                             AttackMotion("COMBO_ATTACK_4", light + R"(MotionType="MOTION_TYPE_COMBO")")));
    // The victim that reaches the limit isn't hit any more. The limit is 16 if an attack has none.
    for (const auto& [motion, victims] : {std::pair(NAME_SPECIAL_1, 15u),
                                          {NAME_SPECIAL_2, 3u},
                                          {NAME_SPECIAL_3, 15u},
                                          {NAME_SPECIAL_4, 2u},
                                          {NAME_SPECIAL_5, 15u},
                                          {NAME_COMBO_ATTACK_4, 15u}})
    {
        const auto attacker = AddAttacker();
        for (int i = 0; i < Enemies; ++i)
            AddFighter({float(i) * 0.01f, 0, -1.5f});
        RunFor(0.1);
        attacker->ComboAttack(motion, 0, 0);
        RunFor(0.8);
        std::ranges::sort(hits.victims);
        EXPECT_EQ(std::ranges::adjacent_find(hits.victims), hits.victims.end()) << "each should be hit once";
        EXPECT_EQ(hits.victims.size(), victims) << EnumName(motion);
        RemoveFighters();
    }
}

TEST_F(Fights, NextAttackHitsProtectedVictim)
{
    CreateFighterRaces(Mode("ONEHAND_SWORD", AttackMotion("SPECIAL_1", R"(HittingType="HIT_TYPE_GOOD")")));
    const auto attacker = AddAttacker();
    attacker->SetMainInstance(); // whose hits protect the victim
    AddFighter({0, 0, -1.5f});
    RunFor(0.1);
    for (const size_t hitCount : {1u, 2u})
    {
        attacker->ComboAttack(NAME_SPECIAL_1, 0, 0);
        RunFor(0.9);
        EXPECT_EQ(hits.victims.size(), hitCount);
    }
}

TEST_F(Fights, FastAttackSkipsNoCapsule)
{
    std::string capsules;
    for (int i = 0; i < 60; ++i)
        capsules += fmt::format(R"(<Capsule Time="{:.4f}" Start="0,100,0" End="0,100,-100"/>)", (i + 0.5) / 60);
    CreateFighterRaces(
        Mode("ONEHAND_SWORD", Motion("NORMAL_ATTACK", 1, "",
                                     Attack(R"(MotionType="MOTION_TYPE_NORMAL" HittingType="HIT_TYPE_GOOD")",
                                            R"(<Hit AttackStartTime="0" AttackEndTime="1">)" + capsules + "</Hit>"))));
    const auto attacker = AddAttacker();
    attacker->SetAttackSpeed(1.5f);
    attacker->NormalAttack(0, 0);
    Frames(35, 1 / 60.0); // 0.875 seconds of the motion
    EXPECT_GE(attacker->GetHitBoxList().size(), 50u) << "each should be tested, although a frame covers more than one";
}

TEST_F(Fights, HitTypeDecidesReactionOfVictim)
{
    constexpr EnumAnimationName LightAttack = NAME_SPECIAL_1, HeavyAttack = NAME_SPECIAL_2;
    CreateFighterRaces(Mode("ONEHAND_SWORD", AttackMotion("SPECIAL_1", R"(HittingType="HIT_TYPE_GOOD")") +
                                                 AttackMotion("SPECIAL_2", R"(HittingType="HIT_TYPE_GREAT")")));
    struct Row
    {
        EnumAnimationName attack;
        float victimRotation; // 180: they face each other
        bool isStunned;       // a stunned victim has no health left
        std::string motions;  // of the victim, immediately and half a second later
    };
    // These races have no motions for hits from behind, so a rotation of 0 gives the usual ones.
    for (const Row& row : {Row{LightAttack, 180, false, "DAMAGE WAIT"},
                           {LightAttack, 180, true, "DEAD DEAD"},
                           {HeavyAttack, 0, false, "DAMAGE_FLYING STAND_UP"},
                           {HeavyAttack, 0, true, "DAMAGE_FLYING DAMAGE_FLYING"}})
    {
        const auto attacker = AddAttacker(), victim = AddFighter({0, 0, -1.5f});
        victim->SetRotation(row.victimRotation);
        if (row.isStunned) victim->Stun();
        RunFor(0.1);
        const auto currentMotion = [&] {
            constexpr std::string_view Prefix = "NAME_";
            return std::string(EnumName(victim->GetMotionName()).substr(Prefix.size()));
        };
        attacker->ComboAttack(row.attack, 0, 0);
        RunFor(0.12);
        std::string motions = currentMotion();
        RunFor(0.5);
        motions += " " + currentMotion();
        EXPECT_EQ(motions, row.motions);
        EXPECT_EQ(victim->IsDead(), row.isStunned);
        RemoveFighters();
    }
}

TEST_F(Fights, SafeZoneAndMissingEntityPreventHits)
{
    CreateFighterRaces(Mode("ONEHAND_SWORD", AttackMotion("SPECIAL_1", R"(HittingType="HIT_TYPE_GOOD")")));
    const auto attacker = AddAttacker(), withoutEntity = AddFighter({0.5f, 0, -1.5f});
    withoutEntity->SetEntity({});
    AddFighter({0, 0, -1.5f}); // in the safe zone
    map.endOfSafeZone = 0.25f;
    RunFor(0.1);
    attacker->ComboAttack(NAME_SPECIAL_1, 0, 0);
    RunFor(0.5);
    EXPECT_TRUE(hits.victims.empty());
}

// ---- pushes

TEST_F(Fights, PushFromServerSlidesOrKnocksDown)
{
    CreateFighterRaces("");
    struct Row
    {
        float from, to, end; // positions
        EnumAnimationName motion;
    };
    // An actor falls if it is pushed farther than 1.5 metres.
    for (const Row& row : {Row{0, 1.4f, 1.4f, NAME_WAIT},
                           {0, 1.6f, 1.6f, NAME_DAMAGE_FLYING},
                           {19, 21, 19, NAME_WAIT}}) // a wall is in the way
    {
        const auto victim = AddFighter({row.from, 0, 0});
        RunFor(0.1);
        victim->Push(row.to, 0);
        EXPECT_EQ(victim->GetMotionName(), row.motion);
        RunFor(1.1);
        EXPECT_NEAR(victim->GetInternalPosition().x, row.end, 0.02f);
        EXPECT_FALSE(victim->IsPushing());
    }
}

TEST_F(Fights, ForceDecidesDistanceOfPush)
{
    struct Row
    {
        float force, distance;
        float start = 0; // x; the wall is at 20
    };
    // The distance is the sum of at most 10 steps: the first is force / 10 - 0.3, each further one 0.3 shorter.
    for (const Row& row : {Row{10, 1.2f}, {100, 83.5f, -100}, {10, 0, 19.5f}}) // the last one would end in a wall
    {
        PhysicsObject push;
        push.SetDirection({1, 0, 0});
        push.IncreaseExternalForce({row.start, 0, 0}, row.force);
        EXPECT_EQ(push.IsBlending(), row.distance > 0);
        glm::vec3 movement(0);
        for (int i = 0; i < 121; ++i) // a little more than the 2 seconds of a push
        {
            push.Update(1 / 60.0f);
            movement += push.GetMovement();
        }
        EXPECT_NEAR(movement.x, row.distance, row.distance * 0.02f);
        EXPECT_FALSE(push.IsBlending());
    }
}

// ---- sounds

TEST_F(Fights, PlayerHearsOwnAttacksInCrowd)
{
    constexpr int Attacks = 12, Others = 20;
    const std::string sound = WriteSound({.rate = 8000, .channels = 1, .samples = std::vector<int16_t>(4000, 1000)});
    for (const char* file : {"sound/own.ogg", "sound/others.ogg", "sound/fall.ogg", "sound/hit-stone-1.ogg",
                             "sound/hit-stone-2.ogg", "sound/hit-flesh-1.ogg", "sound/hit-flesh-2.ogg"})
        tables.Add(file, "sound", sound);
    const auto attackWithSound = [](const std::string& name) {
        return Motion("SPECIAL_1", 1, "",
                      fmt::format(R"(<Sound Frame="1" SoundFileName="sound/{}.ogg"/>)", name) +
                          Attack(R"(InvisibleTime="1" MotionType="MOTION_TYPE_NORMAL" HittingType="HIT_TYPE_GOOD")"));
    };
    const std::string death = Motion("DEAD", 0.5f, "", R"(<Sound Frame="1" SoundFileName="sound/fall.ogg"/>)");
    // Modes with a short reach: the player and the others don't hit each other.
    CreateFighterRaces(Mode("TWOHAND_SWORD", attackWithSound("own")) + Mode("CLAW", attackWithSound("others") + death));
    VoiceRecorder voices;
    Object::Create("Camera")->Add<Camera>();
    Object::Create("Sounds")->Add<AudioEventManager>();
    const auto attacker = AddAttacker(MODE_TWOHAND_SWORD);
    attacker->SetMainInstance(); // as in the game: after the body exists
    AddFighter({0, 0, -1.5f}, TYPE_STONE);
    std::vector<Ref<Actor>> crowd;
    for (int i = 0; i < Others; ++i)
    {
        crowd.push_back(AddFighter({2 + float(i % 5) * 0.5f, 0, float(i / 5) * 0.5f}));
        crowd.back()->SetMotionMode(MODE_CLAW);
    }
    for (int round = 0; round < Attacks; ++round)
    {
        for (const Ref<Actor>& other : crowd)
            other->ComboAttack(NAME_SPECIAL_1, 90, 0);
        RunFor(0.05);
        attacker->ComboAttack(NAME_SPECIAL_1, 0, 0);
        RunFor(1.5);
    }
    EXPECT_EQ(voices.Count("sound/own.ogg"), Attacks);
    EXPECT_EQ(voices.Count("sound/hit-stone-1.ogg") + voices.Count("sound/hit-stone-2.ogg"), Attacks);
    const int soundsOfOthers = voices.Count("sound/others.ogg") + voices.Count("sound/hit-flesh-1.ogg") +
                               voices.Count("sound/hit-flesh-2.ogg");
    EXPECT_GT(soundsOfOthers, Attacks) << "others should be heard, too";
    EXPECT_LT(soundsOfOthers, Others * Attacks) << "others should not all be heard at once";
    for (int fallen = 0; fallen < 6; ++fallen)
    {
        for (const Ref<Actor>& other : crowd)
            other->ComboAttack(NAME_SPECIAL_1, 90, 0);
        RunFor(0.05);
        crowd[size_t(fallen)]->DieEnd();
        RunFor(1);
        EXPECT_EQ(voices.Count("sound/fall.ogg"), fallen + 1);
    }
}
