#include "drawing/Camera.h"
#include "effects/AudioEventManager.h"
#include "effects/FlyManager.h"
#include "physics/Collider.h"
#include "runtime/Layers.h"
#include "testing/FakeWorld.h"
#include "testing/Testing.h"
#include <random>

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
constexpr float Half = 0.01f; // of a fixed step

struct Prey final : IFlyTargetableObject
{
    glm::vec3 OnGetFlyTargetPosition() const override { return at; }
    void OnShootDamage() override { RecordEvent("damage"); }
    glm::vec3 at{0};
};
struct Handler final : IFlyEventHandler
{
    void OnExplodingOutOfRange() override { RecordEvent("range"); }
    void OnExplodingAtBackground() override { RecordEvent("background"); }
    void OnExplodingAtTarget(uint32_t skill) override { RecordEvent(fmt::format("target:{}", skill)); }
    void OnExplodingAtAnotherTarget(uint32_t, uint32_t vid) override { RecordEvent(fmt::format("another:{}", vid)); }
};
FlyEffect Arrow(float speed, float bombRange)
{
    FlyEffect fly;
    fly.initialVelocity = speed;
    fly.range = 1000;
    fly.bombRange = bombRange;
    return fly;
}
struct Flights : SceneTest
{
    static void Stand(const char* layer, float z, uint32_t owner)
    {
        const Ref<Object> object = Object::Create(layer);
        object->Layer = *Layers::Find(layer);
        object->SetPosition({0, 0, z});
        const Ref<SphereCollider> ball = object->Add<SphereCollider>();
        ball->SetRadius(0.1f);
        ball->SetOwner(owner);
    }
    std::unique_ptr<FlyingInstance> Shoot(const FlyEffect& fly, std::shared_ptr<FlyTarget> at)
    {
        auto flight = std::make_unique<FlyingInstance>(1, fly, glm::vec3(0), std::move(at), true);
        flight->SetSkillIndex(7);
        flight->SetEventHandler({&handler, handler.Life});
        return flight;
    }
    int StepsUntilEnd(FlyingInstance& flight, int most = 1000)
    {
        int steps = 0;
        while (steps < most && flight.OnUpdate(double(++steps * Half), Half))
            ;
        return steps;
    }
    Handler handler;
    Prey prey;
};
}

TEST_F(Flights, TargetBetweenTwoStepsIsHit)
{
    prey.at = {0, 0, -20.5f};
    const auto flight = Shoot(Arrow(100, 0.4f), std::make_shared<FlyTarget>(prey));
    EXPECT_EQ(StepsUntilEnd(*flight), 22) << "at the 21st step";
    EXPECT_EQ(TakeEvents(), "damage target:7");
    const auto misses = Shoot(Arrow(100, 0), std::make_shared<FlyTarget>(prey));
    EXPECT_EQ(StepsUntilEnd(*misses), 1000);
}

TEST_F(Flights, HitSoundIsPlayed)
{
    Object::Create("Camera")->Add<Camera>();
    const auto sounds = Object::Create("Sounds")->Add<AudioEventManager>();
    prey.at = {0, 0, -20.5f};
    for (const auto& [bombRange, heard] : {std::pair(0.0f, 0u), {0.4f, 1u}})
    {
        FlyEffect fire = Arrow(100, bombRange);
        fire.hitSound = Asset<Sound>::Make(Sound{.rate = 100, .channels = 1, .samples = std::vector<int16_t>(500)});
        StepsUntilEnd(*Shoot(fire, std::make_shared<FlyTarget>(prey)));
        Frames(1, 0.01);
        EXPECT_EQ(sounds->CountPlaying(), heard);
    }
    TakeEvents();
}

TEST_F(Flights, TargetIsPiercedOnce)
{
    FlyEffect fly = Arrow(10, 0.3f);
    fly.pierceCount = 2;
    fly.homing = true;
    fly.homingMaxAngle = 0.1f;
    prey.at = {0, 0, -3};
    const auto flight = Shoot(fly, std::make_shared<FlyTarget>(prey));
    EXPECT_EQ(StepsUntilEnd(*flight, 300), 300);
    EXPECT_EQ(TakeEvents(), "damage target:7");
    EXPECT_NEAR(glm::length(flight->Velocity()), 10, 0.01f) << "turning back should not change the speed";
}

TEST_F(Flights, ProjectileFliesToLastPositionOfLostTarget)
{
    prey.at = {0, 0, -3};
    const auto target = std::make_shared<FlyTarget>(prey);
    const auto flight = Shoot(Arrow(10, 0.3f), target);
    flight->OnUpdate(0, Half);
    prey.ClearFlyTargeter();
    prey.at = {50, 0, 0};
    EXPECT_TRUE(target->IsPosition());
    EXPECT_LT(StepsUntilEnd(*flight), 32);
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Flights, ProjectileEndsAtRangeCharactersAndGround)
{
    FlyEffect fly = Arrow(10, 0.3f);
    fly.range = 1.05f;
    const auto far = std::make_shared<FlyTarget>(glm::vec3(0, 0, -100));
    EXPECT_EQ(StepsUntilEnd(*Shoot(fly, far)), 11);
    EXPECT_EQ(TakeEvents(), "range");

    GameMain::Testing::FakeMap map;
    map.Height = 0.05f;
    fly.hitOnBackground = true;
    EXPECT_EQ(StepsUntilEnd(*Shoot(fly, far)), 2);
    EXPECT_EQ(TakeEvents(), "background");

    Stand("Entity_Defending", -0.4f, 8);
    Stand("Entity_Defending", -0.8f, 9);
    fly.hitOnBackground = false;
    fly.hitOnAnotherMonster = true;
    fly.pierceCount = 1;
    if (Clock::Frame() % 2) Frames(1);
    const auto flight = Shoot(fly, far);
    flight->SetOwner(8);
    StepsUntilEnd(*flight);
    EXPECT_EQ(TakeEvents(), "another:9 range") << "the owner should never be hit, others only once";

    Stand("Object_Collider", -0.5f, 0);
    fly.hitOnAnotherMonster = false;
    fly.hitOnBackground = true;
    map.Height = -5;
    StepsUntilEnd(*Shoot(fly, far));
    EXPECT_EQ(TakeEvents(), "background");
}

TEST_F(Flights, HomingTurnsByAtMostTwiceTheLimit)
{
    for (const auto& [limit, turned] : {std::pair(0.1f, 0.2f), {4.0f, 1.5707963f}})
    {
        FlyEffect fly = Arrow(10, 0.1f);
        fly.homing = true;
        fly.homingMaxAngle = limit;
        fly.homingStartTime = 0.5f;
        prey.at = {0, 0, -50};
        const auto flight = Shoot(fly, std::make_shared<FlyTarget>(prey));
        prey.at = {-1e6f, 0, 0};
        flight->OnUpdate(Clock::Time() + 0.5, Half);
        EXPECT_EQ(flight->Velocity().x, 0) << "not yet";
        flight->OnUpdate(Clock::Time() + 0.51, Half);
        EXPECT_NEAR(std::atan2(-flight->Velocity().x, -flight->Velocity().z), turned, 0.001f);
    }
    std::minstd_rand random;
    std::normal_distribution<float> any;
    for (int i = 0; i < 100000; ++i)
    {
        const glm::vec3 from = glm::normalize(glm::vec3(any(random), any(random), any(random)));
        const glm::vec3 to =
            glm::normalize(-from + glm::vec3(any(random), any(random), any(random)) * std::pow(10.0f, float(-i % 9)));
        const glm::vec3 turned = FlyingInstance::SafeRotationNormalizedArc(from, to) * from;
        if (!(std::abs(glm::length(turned) - 1) < 0.0001f && glm::dot(turned, to) > 0.99f))
        {
            FAIL() << from.x << " " << from.y << " " << from.z;
        }
    }
}

TEST_F(Flights, ReferencesAreValidUntilFlightEnds)
{
    const Ref<FlyManager> all = Object::Create("Flights")->Add<FlyManager>();
    const Ref<FlyingInstance> first =
        all->CreateFlyingInstanceFlyTarget(Arrow(10, 0.3f), glm::vec3(0), std::make_shared<FlyTarget>(prey), true);
    const Ref<FlyingInstance> second =
        all->CreateFlyingInstanceFlyTarget(Arrow(10, 0.3f), glm::vec3(0), std::make_shared<FlyTarget>(prey), true);
    ASSERT_TRUE(first && second);
    EXPECT_EQ(first.Get(), &all->Flights().front());
    EXPECT_EQ(second->Id(), 2);
    all->Clear();
    EXPECT_FALSE(first || second);
    const Ref<FlyingInstance> third =
        all->CreateFlyingInstanceFlyTarget(Arrow(10, 0.3f), glm::vec3(0), std::make_shared<FlyTarget>(prey), true);
    EXPECT_EQ(third->Id(), 3);
    third->Explode(false);
    EXPECT_FALSE(third->OnUpdate(0, Half));
}

TEST_F(Flights, TrailKeepsPositionsForItsLength)
{
    FlyAttachData data;
    data.tailLength = 0.3f;
    FlyTrail trail(data);
    for (int i = 0; i < 200; ++i)
        trail.UpdateNewPosition(i * 0.01, {i, 0, 0});
    EXPECT_NEAR(double(trail.Positions().size()), 31, 1);
    EXPECT_EQ(trail.Positions().back().position.x, 199);
}
