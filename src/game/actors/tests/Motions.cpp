#include "actors/ActorMotionController.h"
#include "actors/tests/ActorTest.h"
#include "effects/FlyManager.h"

using namespace GameMain;
using namespace GameMain::Testing;
using enum EnumMotionPushType;

namespace
{
std::string General(const std::string& motions) { return R"(<Mode Mode="MODE_GENERAL">)" + motions + "</Mode>"; }
// A motion event that shows an effect. There are 60 frames per second.
std::string EffectEvent(int frame, const char* file = "spark")
{
    return fmt::format(R"(<Effect Frame="{}" EffectFileName="{}" IsIndependent="true"/>)", frame, file);
}

struct Motions : ActorTest
{
    const std::string Wait = Motion("WAIT", 2), Running = Motion("RUN", 1, R"(AccumulationPosition="0,0,-3")"),
                      Hurt = Motion("DAMAGE", 0.5f);
    MovementListener listener;
};
}

TEST_F(Motions, ClipsBlendSmoothly)
{
    // The ends are limited to 0 and 1.
    for (const auto& [progress, weight] : {std::pair(0.25f, 0.15625f), {0.5f, 0.5f}, {-1.0f, 0.0f}, {7.0f, 1.0f}})
        EXPECT_EQ(ActorMotionController::SmoothedWeight(progress), weight);
}

TEST_F(Motions, EventsFireAtTheirFrameOrNearTheEnd)
{
    CreateRaces(General(Wait + Motion("DIG", 2, "", EffectEvent(90) + EffectEvent(130, "flash")) +
                        Motion("CLAP", 2, "", EffectEvent(30) + EffectEvent(60, "flash")) +
                        Motion("JOY", 1, "", EffectEvent(30))));
    const auto actor = CreateActor();
    actor->InterceptOnceMotion(NAME_DIG, 0.2f);
    // Frame 130 is after the end of the clip. Such events fire 0.15 seconds before the end.
    EXPECT_EQ(EventsDuring(2), "1.50 effect:spark, 1.84 effect:flash");

    actor->InterceptOnceMotion(NAME_CLAP, 0.2f);
    EXPECT_EQ(EventsDuring(0.4), "");
    actor->InterceptOnceMotion(NAME_WAIT, 0.2f); // interrupts it, which fires the remaining events at once
    EXPECT_EQ(EventsDuring(1), "effect:spark effect:flash");

    actor->SetLoopMotion(NAME_JOY, 0.2f, 2);
    // At double speed, each loop takes half a second, less the frame in which it restarts.
    EXPECT_EQ(EventsDuring(1.2), "0.25 effect:spark, 0.73 effect:spark");
}

TEST_F(Motions, SingleMotionKeepsLastPose)
{
    CreateRaces(General(Wait + Motion("DEAD", 0.5f, "", EffectEvent(6))));
    const auto actor = CreateActor();
    actor->DieEnd();
    RunFor(2);
    EXPECT_NEAR(RightHand(actor), 0.5f, 0.001f);
    EXPECT_FALSE(actor->InterceptOnceMotion(NAME_WAIT, 0.2f)); // a dead actor can only fall
    EXPECT_TRUE(actor->InterceptOnceMotion(NAME_DEAD, 0.2f));
    RunFor(1);
    TakeEvents();

    const auto corpse = CreateActor();
    corpse->AppearDead();
    EXPECT_EQ(EventsDuring(0.1), "") << "should not repeat the effects of the fall";
    RunFor(0.1);
    EXPECT_NEAR(RightHand(corpse), 0.5f, 0.001f);
}

TEST_F(Motions, VariantsFollowTheirPercentages)
{
    CreateRaces(General(Motion("WAIT", 1, R"(Percentage="30")") + Motion("WAIT", 2, R"(Percentage="70")")));
    const auto actor = CreateActor();
    int firstVariant = 0;
    for (int i = 0; i < 1000; ++i)
    {
        actor->InterceptOnceMotion(NAME_WAIT, 0.2f);
        if (actor->GetMotion().MotionKey.Type == 0) ++firstVariant;
    }
    EXPECT_NEAR(firstVariant, 300, 50);
}

TEST_F(Motions, OnlyMainCharacterStopsWhenHit)
{
    CreateRaces(General(Wait + Running + Hurt));
    for (const bool isMain : {false, true})
    {
        const auto actor = CreateActor();
        actor->SetIsMain(isMain);
        actor->SetEventHandler(&listener);
        actor->Move();
        EXPECT_EQ(TakeEvents(), "move");
        EXPECT_EQ(actor->InterceptOnceMotion(NAME_DAMAGE, 0.1f), isMain);
        EXPECT_EQ(TakeEvents(), isMain ? "stop" : "");
        EXPECT_EQ(actor->GetMotionName(), isMain ? NAME_DAMAGE : NAME_RUN);
    }
}

TEST_F(Motions, QueuedMotionsFollowEachOther)
{
    CreateRaces(General(Wait + Motion("DAMAGE_FLYING", 1) + Motion("STAND_UP", 0.5f)));
    const auto actor = CreateActor();
    actor->InterceptOnceMotion(NAME_DAMAGE_FLYING, 0.1f);
    const double start = Clock::Time();
    actor->PushOnceMotion(NAME_STAND_UP, 0.1f);
    actor->PushLoopMotion(NAME_WAIT, 0.1f);
    // A motion starts before the end of the one before: by its blend time of 0.1 seconds, and after the current motion,
    // which ends 0.15 seconds early, by 0.25.
    constexpr double FirstStart = 1 - 0.25, SecondStart = FirstStart + 1 - 0.1;
    EXPECT_NEAR(actor->GetMotionQueue()[0].StartTime - start, FirstStart, 1e-4);
    EXPECT_NEAR(actor->GetMotionQueue()[1].StartTime - start, SecondStart, 1e-4);
    RunFor(0.74);
    EXPECT_EQ(actor->GetMotionName(), NAME_DAMAGE_FLYING);
    RunFor(0.02);
    EXPECT_EQ(actor->GetMotionName(), NAME_STAND_UP);
    RunFor(1);
    EXPECT_EQ(actor->GetMotionName(), NAME_WAIT);
    RunFor(2);
    // CurrentMotionStep() blends from one wait into the next within 0.2 seconds.
    EXPECT_EQ(actor->GetMotion().BlendTime, 0.2f) << "the next wait should begin once";
}

TEST_F(Motions, MotionsMoveTheirActor)
{
    CreateRaces(General(Wait + Running));
    const auto actor = CreateActor();
    actor->SetAdvancingRotation(90);
    actor->Move();
    Frames(60, 1 / 60.0);
    EXPECT_NEAR(actor->GetInternalPosition().x, -3, 0.01f);
    EXPECT_NEAR(actor->GetInternalPosition().z, 0, 0.01f);
    // TimeAtSpeed() explains these durations.
    for (const auto& [speed, duration] : {std::pair(80, 1200), {100, 1000}, {150, 660}, {0, 2000}})
        EXPECT_EQ(Actor::CalculateDuration(speed, 1000), duration);
}

TEST_F(Motions, ActorKilledInFallStaysDown)
{
    CreateRaces(
        General(Wait + Motion("DAMAGE_FLYING", 1, R"(AccumulationPosition="0,0,2")") + Motion("STAND_UP", 0.5f)));
    const auto actor = CreateActor();
    actor->InterceptOnceMotion(NAME_DAMAGE_FLYING, 0.1f);
    actor->PushOnceMotion(NAME_STAND_UP, 0.1f);
    Frames(30, 1 / 60.0);
    actor->DieEnd();
    Frames(600, 1 / 60.0);
    EXPECT_NEAR(glm::length(actor->GetInternalPosition()), 2, 0.6f); // 20 if the fall went on
}

TEST_F(Motions, SectionOfMotionIsRepeated)
{
    const auto section = [&](int count) { // -1 = endless
        return fmt::format(R"(LoopStartTime="0.4" LoopEndTime="0.8" LoopCount="{}")", count);
    };
    CreateRaces(General(Wait + Motion("SKILL", 1.2f, section(3), EffectEvent(12) + EffectEvent(36, "flash")) +
                        Motion("INTRO_SELECTED", 1.2f, section(-1))));
    const auto actor = CreateActor();
    actor->InterceptOnceMotion(NAME_SKILL, 0.1f);
    const double start = Clock::Time();
    EXPECT_EQ(EventsDuring(1.8), "0.20 effect:spark, 0.61 effect:flash, 1.00 effect:flash, 1.39 effect:flash");
    EXPECT_NEAR(actor->GetMotion().EndTime - start, 1.85, 1e-4); // 1.2 + 2 * 0.4 - 0.15
    EXPECT_EQ(actor->GetMotionName(), NAME_SKILL);
    RunFor(0.1);
    EXPECT_EQ(actor->GetMotionName(), NAME_WAIT);

    actor->InterceptOnceMotion(NAME_INTRO_SELECTED, 0.1f);
    float latestClipTime = 0;
    for (int i = 0; i < 1000; ++i)
    {
        Frames(1, 0.01);
        latestClipTime = std::max(latestClipTime, RightHand(actor));
    }
    EXPECT_NEAR(latestClipTime, 0.8f, 0.02f) << "it should never get beyond the section";
    EXPECT_EQ(actor->GetMotionName(), NAME_INTRO_SELECTED);
}

TEST_F(Motions, FinishedMotionCanRestart)
{
    CreateRaces(General(Wait + Motion("DEAD", 0.5f)));
    const auto actor = CreateActor();
    AnimationMap& clips = data.raceAnimationManager.GetRace(0, *actor->GetRaceData());
    EXPECT_FALSE(clips.HasMotionLoaded({MODE_GENERAL, NAME_DEAD}));
    actor->DieEnd();
    EXPECT_TRUE(clips.HasMotionLoaded({MODE_GENERAL, NAME_DEAD}));
    RunFor(1);
    actor->GetModel(PART_MAIN)->GetMotionController()->AnimationFinished();
    RunFor(0.3);
    EXPECT_NEAR(RightHand(actor), 0.3f, 0.03f);
}

TEST_F(Motions, ReleasedAssetsAreLoadedAgain)
{
    CreateRaces(General(Wait + Running));
    const auto actor = CreateActor();
    actor->Move();
    AssetManager::ReleaseAll();
    EXPECT_FALSE(data.raceAnimationManager.HasRace(0));
    actor->Stop(0);
    RunFor(1);
    EXPECT_NEAR(RightHand(actor), 1, 0.02f);
}

TEST_F(Motions, HorseFollowsMotionsOfRider)
{
    CreateRaces(General(Wait + Running),
                General(Wait + Motion("RUN", 1, R"(AccumulationPosition="0,0,-6")") + Motion("NORMAL_ATTACK", 1)));
    const auto rider = CreateActor(), horse = CreateActor(Actor::HorseRace);
    rider->MountHorse(horse);
    rider->AttachActor("saddle", *horse, PART_MAIN);
    rider->Move();
    for (int i = 0; i < 100; ++i)
    {
        Frames(1, 0.01);
        const glm::vec3 saddle = horse->FindBoneTransform(PART_MAIN, "saddle")->Position();
        ASSERT_LT(glm::distance(rider->GetModel(PART_MAIN)->Host()->Position(), saddle), 0.001f) << i;
    }
    EXPECT_EQ(horse->GetMotionName(), NAME_RUN);
    EXPECT_NEAR(rider->GetInternalPosition().z, -6, 0.1f);
    rider->SetRotation(70);
    EXPECT_EQ(horse->GetRotation(), 70);
}

TEST_F(Motions, ShotsAreReported)
{
    tables.Add("arrow", "fly", R"(<fly initialVelocity="10" range="1"/>)");
    CreateRaces(General(Wait + Motion("SPECIAL_1", 1, "", R"(<Fly Frame="6" FlyFileName="arrow"/>)")));
    struct Archer final : IFlyEventHandler
    {
        void OnShoot(uint32_t skill) override { RecordEvent(fmt::format("shoot:{}", skill)); }
        void OnExplodingOutOfRange() override { RecordEvent("range"); }
    } archer;
    const Ref<FlyManager> flights = Object::Create("Flights")->Add<FlyManager>();
    const auto actor = CreateActor();
    actor->SetFlyEventHandler(&archer);
    actor->SetFlyTarget(FlyTarget(glm::vec3(10, 0, 0)));
    actor->InterceptOnceMotion(NAME_SPECIAL_1, 0.1f);
    EXPECT_EQ(EventsDuring(0.2), "0.11 shoot:0");
    ASSERT_EQ(flights->Flights().size(), 1u);
    const_cast<FlyingInstance&>(flights->Flights().front()).OnUpdate(Clock::Time(), 1);
    EXPECT_EQ(TakeEvents(), "range");
}

TEST_F(Motions, ProjectilesAtActorsStartHigherThanAtPositions)
{
    tables.Add("orb", "fly", R"(<fly initialVelocity="10" range="100"/>)");
    CreateRaces(General(Wait));
    const Ref<FlyManager> flights = Object::Create("Flights")->Add<FlyManager>();
    const auto shooter = CreateActor(), target = CreateActor();
    shooter->SetRotation(90);
    for (const auto& [type, heightToActor, heightToPosition] : {std::tuple(INDEX_FLY_TYPE_NORMAL, 1.0f, 0.0f),
                                                                {INDEX_FLY_TYPE_AUTO_FIRE, 2.0f, 1.0f},
                                                                {INDEX_FLY_TYPE_FIRE_CRACKER, 1.2f, 0.2f}})
    {
        const auto index = EnumFlyIndex(type + 1);
        flights->RegisterIndexedFlyData(index, type, "orb");
        flights->RegisterIndexedFlyData(index, EnumIndexFlyType(7), "orb"); // the first registration counts
        flights->CreateIndexedFly(index, *shooter, *target);
        EXPECT_FLOAT_EQ(flights->Flights().back().Position().y, heightToActor);
        flights->CreateIndexedFly(index, *shooter, glm::vec3(-9, 0, 0));
        EXPECT_FLOAT_EQ(flights->Flights().back().Position().y, heightToPosition);
        EXPECT_EQ(flights->Flights().back().Velocity().x > 0, type == INDEX_FLY_TYPE_FIRE_CRACKER)
            << "only fireworks should fly away from the target";
    }
    flights->CreateIndexedFly(FLY_SOUL, *shooter, *target);
    EXPECT_EQ(flights->Flights().size(), 6u) << "an index that isn't registered should start nothing";
}

TEST_F(Motions, WarpEndsBeforeTargetUnlessBlocked)
{
    CreateRaces(General(Wait + Motion("SPECIAL_1", 1, "", R"(<Warp Frame="6"/>)")));
    struct Wall final : MapManager
    {
        bool IsAttrOn(float, float, AttrFlags) const override { return isBlocked; }
        bool isBlocked = false;
    } map;
    MapManager::Create(map);
    const auto actor = CreateActor();
    actor->SetEventHandler(&listener);
    for (const bool isBlocked : {false, true})
    {
        map.isBlocked = isBlocked;
        actor->SetPixelPosition({0, 0, 0});
        actor->SetFlyTarget(FlyTarget(glm::vec3(10, 0, 0)));
        actor->InterceptOnceMotion(NAME_SPECIAL_1, 0.1f);
        TakeEvents();
        EXPECT_EQ(EventsDuring(0.2), "0.11 warp");
        EXPECT_NEAR(actor->GetInternalPosition().x, isBlocked ? 0 : 7.3f, 0.001f); // 2.7 metres before the target
        EXPECT_NEAR(actor->GetRotation(), 270, 0.001f) << "it should look along +x";
    }
}

TEST_F(Motions, ScreenShakesNearPlayer)
{
    CreateRaces(
        General(Wait + Motion("SPECIAL_1", 1, "",
                              R"(<ScreenWaving Frame="0" Power="100" AffectingRange="1000" DurationTime="0.5"/>)")));
    struct FakeCameraShake final : CameraShakeController
    {
        void DoShake(float amount, float seconds, bool) override
        {
            RecordEvent(fmt::format("shake:{},{}", amount, seconds));
        }
    };
    Object::Create("Camera")->Add<FakeCameraShake>();
    FakeCharacters characters;
    FakeEntity player(1);
    characters.Main = player;
    for (const float distance : {10.0f, 10.1f}) // the event's range is 1000 centimetres
    {
        player.AnswerGetPixelPosition = {distance, 0, 0};
        const auto actor = CreateActor();
        actor->InterceptOnceMotion(NAME_SPECIAL_1, 0.1f);
        RunFor(0.1);
        EXPECT_EQ(TakeEvents(), distance > 10 ? "" : "shake:0.5,0.5"); // a power of 200 is 1
    }
}
