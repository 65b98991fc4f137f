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
constexpr float StepTime = 0.01f; // seconds; the game makes two such steps in a fixed update
constexpr bool CanAttack = true;

struct FakeTarget final : IFlyTargetableObject
{
    glm::vec3 OnGetFlyTargetPosition() const override { return position; }
    void OnShootDamage() override { RecordEvent("damage"); }
    glm::vec3 position{0};
};
struct ExplosionRecorder final : IFlyEventHandler
{
    void OnExplodingOutOfRange() override { RecordEvent("range"); }
    void OnExplodingAtBackground() override { RecordEvent("background"); }
    void OnExplodingAtTarget(uint32_t skill) override { RecordEvent(fmt::format("target:{}", skill)); }
    void OnExplodingAtAnotherTarget(uint32_t, uint32_t vid) override { RecordEvent(fmt::format("another:{}", vid)); }
};
FlyEffect Arrow(float speed, float hitDistance)
{
    FlyEffect fly;
    fly.initialVelocity = speed;
    fly.range = 1000;
    fly.bombRange = hitDistance;
    return fly;
}
struct Flights : SceneTest
{
    static void AddObstacle(const char* layer, float z, uint32_t owner)
    {
        const Ref<Object> object = Object::Create(layer);
        object->Layer = *Layers::Find(layer);
        object->SetPosition({0, 0, z});
        const Ref<SphereCollider> sphere = object->Add<SphereCollider>();
        sphere->SetRadius(0.1f);
        sphere->SetOwner(owner);
    }
    // Starts a projectile at the origin.
    std::unique_ptr<FlyingInstance> Shoot(const FlyEffect& fly, std::shared_ptr<FlyTarget> aim)
    {
        auto projectile = std::make_unique<FlyingInstance>(1, fly, glm::vec3(0), std::move(aim), CanAttack);
        projectile->SetSkillIndex(7);
        projectile->SetEventHandler({&handler, handler.Life});
        return projectile;
    }
    static int CountStepsUntilEnd(FlyingInstance& projectile, int maxSteps = 1000)
    {
        for (int step = 1; step <= maxSteps; ++step)
            if (!projectile.OnUpdate(double(float(step) * StepTime), StepTime)) return step;
        return maxSteps;
    }
    ExplosionRecorder handler;
    FakeTarget target;
};
}

TEST_F(Flights, TargetBetweenTwoStepsIsHit)
{
    target.position = {0, 0, -20.5f};
    const auto arrow = Shoot(Arrow(100, 0.4f), std::make_shared<FlyTarget>(target));
    EXPECT_EQ(CountStepsUntilEnd(*arrow), 22) << "it should hit in the 21st step, and end with the next one";
    EXPECT_EQ(TakeEvents(), "damage target:7");
    const auto harmlessArrow = Shoot(Arrow(100, 0), std::make_shared<FlyTarget>(target));
    EXPECT_EQ(CountStepsUntilEnd(*harmlessArrow), 1000) << "it should never hit";
}

TEST_F(Flights, HitSoundIsPlayed)
{
    Object::Create("Camera")->Add<Camera>();
    const auto sounds = Object::Create("Sounds")->Add<AudioEventManager>();
    target.position = {0, 0, -20.5f};
    for (const auto& [hitDistance, playing] : {std::pair(0.0f, 0u), {0.4f, 1u}})
    {
        FlyEffect fire = Arrow(100, hitDistance);
        fire.hitSound = Asset<Sound>::Make(Sound{.rate = 100, .channels = 1, .samples = std::vector<int16_t>(500)});
        CountStepsUntilEnd(*Shoot(fire, std::make_shared<FlyTarget>(target)));
        Frames(1, 0.01);
        EXPECT_EQ(sounds->CountPlaying(), playing);
    }
    TakeEvents();
}

TEST_F(Flights, TargetIsPiercedOnce)
{
    FlyEffect fly = Arrow(10, 0.3f);
    fly.pierceCount = 2;
    fly.homing = true;
    fly.homingMaxAngle = 0.1f;
    target.position = {0, 0, -3};
    const auto projectile = Shoot(fly, std::make_shared<FlyTarget>(target));
    EXPECT_EQ(CountStepsUntilEnd(*projectile, 300), 300);
    EXPECT_EQ(TakeEvents(), "damage target:7");
    EXPECT_NEAR(glm::length(projectile->Velocity()), 10, 0.01f) << "turning back should not change the speed";
}

TEST_F(Flights, ProjectileFliesToLastPositionOfLostTarget)
{
    target.position = {0, 0, -3};
    const auto aim = std::make_shared<FlyTarget>(target);
    const auto projectile = Shoot(Arrow(10, 0.3f), aim);
    projectile->OnUpdate(0, StepTime);
    target.ClearFlyTargeter();
    target.position = {50, 0, 0};
    EXPECT_TRUE(aim->IsPosition());
    EXPECT_LT(CountStepsUntilEnd(*projectile), 32); // the last position is 30 steps away
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Flights, ProjectileEndsAtRangeCharactersAndGround)
{
    FlyEffect fly = Arrow(10, 0.3f);
    fly.range = 1.05f;
    const auto far = std::make_shared<FlyTarget>(glm::vec3(0, 0, -100));
    EXPECT_EQ(CountStepsUntilEnd(*Shoot(fly, far)), 11);
    EXPECT_EQ(TakeEvents(), "range");

    GameMain::Testing::FakeMap map;
    map.Height = 0.05f;
    fly.hitOnBackground = true;
    EXPECT_EQ(CountStepsUntilEnd(*Shoot(fly, far)), 2); // hits in the first step, and ends with the next one
    EXPECT_EQ(TakeEvents(), "background");

    AddObstacle("Entity_Defending", -0.4f, 8);
    AddObstacle("Entity_Defending", -0.8f, 9);
    fly.hitOnBackground = false;
    fly.hitOnAnotherMonster = true;
    fly.pierceCount = 1;
    if (Clock::Frame() % 2) Frames(1); // other characters are only tested in every second frame
    const auto projectile = Shoot(fly, far);
    projectile->SetOwner(8);
    CountStepsUntilEnd(*projectile);
    EXPECT_EQ(TakeEvents(), "another:9 range") << "the owner should never be hit, others only once";

    AddObstacle("Object_Collider", -0.5f, 0);
    fly.hitOnAnotherMonster = false;
    fly.hitOnBackground = true;
    map.Height = -5;
    CountStepsUntilEnd(*Shoot(fly, far));
    EXPECT_EQ(TakeEvents(), "background");
}

TEST_F(Flights, HomingTurnsByAtMostTwiceTheLimit)
{
    constexpr float QuarterTurn = 1.5707963f;
    // homingMaxAngle limits half the angle of a turn.
    for (const auto& [limit, angle] : {std::pair(0.1f, 0.2f), {4.0f, QuarterTurn}}) // above pi there is no limit
    {
        FlyEffect fly = Arrow(10, 0.1f);
        fly.homing = true;
        fly.homingMaxAngle = limit;
        fly.homingStartTime = 0.5f;
        target.position = {0, 0, -50};
        const auto projectile = Shoot(fly, std::make_shared<FlyTarget>(target));
        target.position = {-1e6f, 0, 0};
        projectile->OnUpdate(Clock::Time() + 0.5, StepTime);
        EXPECT_EQ(projectile->Velocity().x, 0) << "homing should begin after homingStartTime";
        projectile->OnUpdate(Clock::Time() + 0.51, StepTime);
        EXPECT_NEAR(std::atan2(-projectile->Velocity().x, -projectile->Velocity().z), angle, 0.001f);
    }
}

TEST_F(Flights, RotationBetweenNearlyOppositeDirectionsIsExact)
{
    std::minstd_rand random;
    std::normal_distribution<float> distribution;
    const auto randomVector = [&] {
        const float x = distribution(random), y = distribution(random), z = distribution(random);
        return glm::vec3(x, y, z);
    };
    for (int i = 0; i < 100000; ++i)
    {
        const float deviation = std::pow(10.0f, float(-i % 9)); // from the opposite direction
        const glm::vec3 from = glm::normalize(randomVector());
        const glm::vec3 to = glm::normalize(-from + randomVector() * deviation);
        const glm::vec3 rotated = FlyingInstance::SafeRotationNormalizedArc(from, to) * from;
        ASSERT_NEAR(glm::length(rotated), 1, 0.0001f) << from.x << " " << from.y << " " << from.z;
        ASSERT_GT(glm::dot(rotated, to), 0.99f) << from.x << " " << from.y << " " << from.z;
    }
}

TEST_F(Flights, ReferencesAreValidUntilFlightEnds)
{
    const Ref<FlyManager> manager = Object::Create("Flights")->Add<FlyManager>();
    const auto shoot = [&] {
        return manager->CreateFlyingInstanceFlyTarget(Arrow(10, 0.3f), glm::vec3(0),
                                                      std::make_shared<FlyTarget>(target), CanAttack);
    };
    const Ref<FlyingInstance> first = shoot(), second = shoot();
    ASSERT_TRUE(first && second);
    EXPECT_EQ(first.Get(), &manager->Flights().front());
    EXPECT_EQ(second->Id(), 2);
    manager->Clear();
    EXPECT_FALSE(first || second);
    const Ref<FlyingInstance> third = shoot();
    EXPECT_EQ(third->Id(), 3);
    constexpr bool HasBomb = false;
    third->Explode(HasBomb);
    EXPECT_FALSE(third->OnUpdate(0, StepTime));
}

TEST_F(Flights, TrailKeepsPositionsForItsLength)
{
    FlyAttachData data;
    data.tailLength = 0.3f;
    FlyTrail trail(data);
    for (int i = 0; i < 200; ++i)
        trail.UpdateNewPosition(i * 0.01, {i, 0, 0});
    EXPECT_NEAR(double(trail.Positions().size()), 31, 1) << "those of the last 0.3 seconds";
    EXPECT_EQ(trail.Positions().back().position.x, 199);
}
