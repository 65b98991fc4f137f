#include "drawing/Camera.h"
#include "effects/runtime/CullingHelpers.h"
#include "effects/runtime/MeshSteps.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "effects/runtime/ParticleRandom.h"
#include "effects/runtime/TimeEventHelpers.h"
#include "runtime/Jobs.h"
#include "testing/Testing.h"
#include <set>

using namespace GameMain;
using namespace Platform::Testing;
using P = Particles;

namespace
{
constexpr float Frame60 = 1 / 60.0f;

Emitter Sparks(float rate, float lifeTime, int32_t maxCount)
{
    Emitter emitter;
    emitter.emitterData.maxEmissionCount = emitter.emitterData.calculatedMaxEmissionCount = maxCount;
    emitter.emitterData.isLoop = true;
    emitter.rateOverTime = {{0, rate}};
    emitter.lifetimeOverTime = {{0, lifeTime}};
    static const auto spark = Asset<Material>::Make();
    emitter.material = spark;
    return emitter;
}

// An emitter with a single particle, which lives for a second.
struct SingleParticle
{
    explicit SingleParticle(Emitter emitter, glm::vec3 position = {0, 0, 0}) : asset(std::move(emitter))
    {
        status.isEmitting = false;
        status.particles.Add(1);
        for (int n = 0; n < P::FloatFieldCount; ++n)
            status.particles[P::FloatField(n)][0] = 0;
        status.particles[P::Frame][0] = uint32_t(asset.particleData.texAniType) << 8;
        status.particles[P::LifeTime][0] = status.particles[P::Remaining][0] = 1;
        status.particles.Set(P::PositionX, 0, position);
    }
    void Step(float dt) { EmitterSteps{dt}.Update(status, {}, 0); }
    glm::vec3 Position() const { return status.particles.Get(P::PositionX, 0); }
    Emitter asset;
    EmitterStatus status{.asset = &asset};
};
void ExpectNear(glm::vec3 actual, glm::vec3 expected)
{
    for (int axis = 0; axis < 3; ++axis)
        EXPECT_NEAR(actual[axis], expected[axis], 0.0001f) << "axis " << axis;
}
}

TEST(Curves, FirstOfEqualKeysCountsAndManyTimesGiveSameResults)
{
    const Curve line{{0, 1}, {1, 3}}, step{{0, 1}, {0.5f, 5}, {0.5f, 7}, {1, 1}};
    const ColorCurve colors{{0, 0xFF0000FF}, {1, 0xFFFF0000}};
    const struct
    {
        const Curve& curve;
        float time, value;
    } rows[] = {{line, -1, 1}, {line, 0, 1},    {line, 0.25f, 1.5f}, {line, 1, 3},
                {line, 2, 3},  {step, 0.5f, 5}, {step, 0.75f, 4},    {{}, 0.5f, 0}};
    for (const auto& [curve, time, value] : rows)
        EXPECT_EQ(TimeEventHelpers::Evaluate(curve, time), value) << time;
    EXPECT_EQ(TimeEventHelpers::EvaluateColor(colors, 0.5f), 0xFE7F007Fu); // both halves are rounded down
    EXPECT_EQ(TimeEventHelpers::EvaluateColor({}, 0.5f), 0xFFFFFFFFu);
    ExpectNear(TimeEventHelpers::EvaluatePosition({{0, {0, 0, 0}, MOVING_TYPE_BEZIER_CURVE}, {1, {4, 0, 0}}}, 0.5f),
               {1, 0, 0}); // not the middle: the control point is at the start

    constexpr int Count = 97;
    float times[Count], manyValues[Count];
    uint32_t manyColors[Count];
    for (int i = 0; i < Count; ++i)
        times[i] = float(i - 8) / 80; // from -0.1 to 1.1
    TimeEventHelpers::Evaluate(step, times, manyValues, Count);
    TimeEventHelpers::EvaluateColor(colors, times, manyColors, Count);
    for (int i = 0; i < Count; ++i)
    {
        EXPECT_EQ(manyValues[i], TimeEventHelpers::Evaluate(step, times[i])) << times[i];
        EXPECT_EQ(manyColors[i], TimeEventHelpers::EvaluateColor(colors, times[i])) << times[i];
    }
}

TEST(ParticleSpawning, NewParticlesAreRandomInEachFrame)
{
    ParticleRandom random(1, 0); // with the same seed, an effect must always look the same
    for (const float expected : {0.5384026f, 0.1602043f, 0.9626085f, 0.5267779f})
        EXPECT_FLOAT_EQ(random.Float(), expected);
    std::set<uint32_t> seeds;
    for (uint32_t frame = 0; frame < 60; ++frame)
        seeds.insert(EmitterSteps::SeedOf(1.8e9 + frame / 60.0, Frame60, frame));
    EXPECT_EQ(seeds.size(), 60u);
}

TEST(ParticleSpawning, NumberOfParticlesFollowsRateLimitAndDelay)
{
    Emitter asset = Sparks(30, 100, 10000);
    EmitterStatus status{.asset = &asset};
    for (int i = 0; i < 600; ++i)
        EmitterSteps{Frame60}.Run(status, {}, 0);
    EXPECT_NEAR(double(status.particles.Count()), 300, 1);

    asset = Sparks(50, 100, 10);
    status.particles.Clear();
    status.particles.Add(8);
    EmitterSteps{0.1f}.Spawn(status, {}, 0);
    EXPECT_EQ(status.particles.Count(), 10u) << "the limit should be kept";

    asset = Sparks(20, 100, 100);
    asset.emitterData.startTime = 0.5f;
    status.Restart();
    int steps = 0;
    while (!status.particles.Count() && steps < 20)
    {
        EmitterSteps{0.1f}.Run(status, {}, 0);
        ++steps;
    }
    EXPECT_EQ(steps, 6) << "the first particle should follow the delay of 0.5 seconds";

    asset = Sparks(60, 1, 1);
    asset.emitterData.isLoop = false;
    asset.emitterData.duration = 0.15f;
    status.Restart();
    for (const float dt : {0.01f, 0.3f})
        EmitterSteps{dt}.Run(status, {}, 0);
    EXPECT_EQ(status.particles.Count(), 1u) << "a short effect should emit even in a long frame";
}

TEST(ParticleUpdate, ParticlesMoveTurnAndAge)
{
    Emitter orbit = Sparks(0, 1, 1);
    orbit.angularVelocityOverTime = {{0, 90}};
    // In a longer frame, the particle moves further along the same line.
    for (const auto& [dt, end] : {std::pair(TimeEventHelpers::Fps60DeltaT, glm::vec3(0, 0, -1)),
                                  {2 * TimeEventHelpers::Fps60DeltaT, glm::vec3(-1, 0, -2)}})
    {
        SingleParticle orbiting(orbit, {1, 0, 0});
        orbiting.Step(dt);
        ExpectNear(orbiting.Position(), end);
    }

    Emitter air = Sparks(0, 1, 1);
    air.airResistanceOverTime = {{0, 0.5f}};
    air.gravityOverTime = {{0, 9.8f}};
    SingleParticle falling(air);
    falling.status.particles.Set(P::VelocityX, 0, {4, 0, 0});
    falling.Step(2 * TimeEventHelpers::Fps60DeltaT);
    // Half of the speed remains after each frame, so a quarter after two.
    ExpectNear(falling.status.particles.Get(P::VelocityX, 0), {1, -9.8f * 2 * TimeEventHelpers::Fps60DeltaT / 4, 0});

    Emitter frames = Sparks(0, 1, 1);
    frames.particleData.texAniFrameCount = 4;
    frames.particleData.texAniFrameDelay = 0.1f;
    for (const auto& [type, expected] :
         {std::pair(ParticleTextureAniType::Clockwise, "12301"), {ParticleTextureAniType::CounterClockwise, "32103"}})
    {
        frames.particleData.texAniType = type;
        SingleParticle animated(frames);
        std::string shownFrames;
        for (const float dt : {0.15f, 0.1f, 0.1f, 0.1f, 0.1f})
        {
            animated.Step(dt);
            shownFrames += std::to_string(animated.status.particles[P::Frame][0] & 0xFF);
        }
        EXPECT_EQ(shownFrames, expected);
    }

    SingleParticle dying(Sparks(0, 1, 1));
    dying.status.particles[P::Remaining][0] = 0.05f;
    dying.Step(0.05f);
    EXPECT_EQ(dying.status.particles.Count(), 1u) << "a particle should still live with 0 seconds left";
    dying.Step(0.01f);
    EXPECT_EQ(dying.status.particles.Count(), 0u);
}

TEST(MeshElements, MeshFramesAdvance)
{
    MeshEffect asset;
    asset.meshFrames.resize(4); // 0.1 seconds each
    MeshStatus status{.asset = &asset};
    status.AdvanceTime(0.45f);
    EXPECT_FALSE(status.isPlaying);
    EXPECT_EQ(status.currentFrame, 0);
    EXPECT_EQ(status.currentLoop, 1);
}

namespace
{
struct EffectLife : SceneTest
{
    static Asset<EffectAsset> CreateAsset(int emitters, int meshes = 0, int32_t maxParticles = 20)
    {
        auto effect = std::make_unique<EffectAsset>();
        for (int i = 0; i < emitters; ++i)
            effect->Emitters.push_back(Sparks(60, 0.2f, maxParticles));
        for (int i = 0; i < meshes; ++i)
            effect->Meshes.emplace_back().meshFrames.resize(1);
        return Asset<EffectAsset>(std::move(effect));
    }
    ParticleEntity Play(const Asset<EffectAsset>& asset,
                        ParticleEffectStopAction onStop = ParticleEffectStopAction::Keep)
    {
        return runtime.CreateParticles(asset, {}, {1, 0, 0, 0}, onStop);
    }
    ParticleEntity CreatePrototype(const Asset<EffectAsset>& asset)
    {
        constexpr bool IsPrototype = true;
        return runtime.CreateParticles(asset, {}, {1, 0, 0, 0}, IsPrototype, ParticleEffectStopAction::Keep);
    }
    void EndFrame() // and begins the next one, in which the test's last calls take effect
    {
        Frames(1);
        runtime.Update();
        runtime.Playback();
    }
    ParticleEffectManagerSystem runtime;
};
}

TEST_F(EffectLife, EffectsShareBatchesUntilFull)
{
    const auto asset = CreateAsset(1);
    for (int i = 0; i < 26; ++i) // a batch has room for 512 particles
        Play(asset);
    EndFrame();
    std::map<uint32_t, int> batches;
    for (const uint32_t i : runtime.Emitters().Order())
        ++batches[runtime.Emitters()[i].batch];
    ASSERT_EQ(batches.size(), 2u);
    // Planned are 24, as 20 of the 512 particles stay in reserve. Join() doesn't count the first effect in its first
    // frame, so one more fits.
    EXPECT_EQ(batches.begin()->second, 25) << "with 20 particles each";
}

TEST_F(EffectLife, EffectsEndOnceAndAtMost1024PerFrame)
{
    const auto asset = CreateAsset(1);
    std::vector<ParticleEntity> effects;
    for (int i = 0; i < 1025; ++i)
        effects.push_back(Play(asset));
    for (int i = 0; i < 1024; ++i)
        EXPECT_TRUE(runtime.Destroy(effects[size_t(i)]));
    EXPECT_FALSE(runtime.Destroy(effects[1024])) << "too many";
    EXPECT_FALSE(runtime.Destroy(effects[0])) << "twice";
    runtime.Update();
    EXPECT_TRUE(runtime.IsAlive(effects[0])) << "still drawn in this frame";
    runtime.Playback();
    EXPECT_FALSE(runtime.IsAlive(effects[0]));
    EXPECT_TRUE(runtime.Destroy(effects[1024]));
}

TEST_F(EffectLife, ClearKeepsOnlyPrototypes)
{
    const auto oldPrototype = CreatePrototype(CreateAsset(1));
    EndFrame();
    const auto newPrototype = CreatePrototype(CreateAsset(2, 1));
    runtime.CreateParticles(oldPrototype, {}, {1, 0, 0, 0});
    runtime.ClearEffects();
    EXPECT_EQ(runtime.Emitters().Order().size(), 0u);
    const auto copy = runtime.CreateParticles(newPrototype, {}, {1, 0, 0, 0});
    EXPECT_TRUE(runtime.IsAlive(copy));
    EndFrame();
    ASSERT_EQ(runtime.Effects()[copy.index].emitters.size(), 2u);
    EXPECT_EQ(runtime.Effects()[copy.index].meshes.size(), 1u);
    EXPECT_NE(runtime.Emitters()[runtime.Effects()[copy.index].emitters[0]].batch, 0u);
}

TEST_F(EffectLife, JoinedElementsBelongToParent)
{
    const auto first = Play(CreateAsset(1));
    EndFrame();
    const auto join = [&](ParticleEntity parent, bool isPrototype = false) {
        return runtime.CreateParticles(CreateAsset(2, 1), {7, 0, 0}, {1, 0, 0, 0}, isPrototype,
                                       ParticleEffectStopAction::Keep, parent);
    };
    EXPECT_EQ(join(first), first);
    EndFrame(); // only the effect holds the joined asset
    const auto& effect = runtime.Effects()[first.index];
    EXPECT_EQ(effect.emitters.size() + effect.meshes.size(), 4u);
    EXPECT_EQ(effect.transform.position.x, 7);
    for (const uint32_t i : effect.emitters)
        EXPECT_NE(runtime.Emitters()[i].batch, 0u);
    EXPECT_THROW(join(first, true), std::logic_error);
    runtime.Destroy(first);
    EXPECT_FALSE(join(first));
    EndFrame();
    EXPECT_EQ(runtime.Emitters().Order().size(), 0u);
}

TEST_F(EffectLife, EffectStopsRestartsAndIsRemovedWhenEmpty)
{
    auto asset = CreateAsset(1);
    const auto kept = Play(asset);
    for (int i = 0; i < 30; ++i)
        EndFrame();
    EXPECT_TRUE(runtime.Stop(kept));
    EndFrame();
    const auto& emitter = runtime.Emitters()[runtime.Effects()[kept.index].emitters[0]];
    EXPECT_TRUE(emitter.isStopped);
    EXPECT_TRUE(runtime.Restart(kept));
    EndFrame();
    EXPECT_FALSE(emitter.isStopped);
    EXPECT_EQ(emitter.status.particles.Count(), 0u);

    asset->Emitters[0].emitterData.isLoop = false;
    const auto once = Play(asset, ParticleEffectStopAction::Destroy), empty = Play(CreateAsset(0));
    for (int i = 0; i < 3; ++i)
        EndFrame();
    EXPECT_FALSE(runtime.Destroy(empty));
    EXPECT_TRUE(runtime.IsAlive(once));
    for (int i = 0; i < 90; ++i)
        EndFrame();
    EXPECT_FALSE(runtime.Destroy(once)) << "it should have been removed by itself";
}

namespace
{
struct EffectDrawing : EffectLife
{
    EffectDrawing()
    {
        camera = Object::Create("Camera")->Add<Camera>();
        camera->Far = 300;
    }
    ParticleEntity PlayAhead(const Asset<EffectAsset>& asset, float distance) // of the camera
    {
        return runtime.CreateParticles(asset, {0, 0, distance}, {1, 0, 0, 0}, ParticleEffectStopAction::Keep);
    }
    // Returns the number of instances in each draw call, such as "7 511 ".
    static std::string Counts(const ParticleEffectManagerSystem::Drawn& drawn)
    {
        std::string counts;
        for (const EffectDraw& draw : drawn.draws)
            counts += fmt::format("{} ", draw.count);
        return counts;
    }
    Ref<Camera> camera;
};
}

TEST_F(EffectDrawing, BatchIsDrawnInOneCall)
{
    auto few = CreateAsset(2), many = CreateAsset(1);
    few->Emitters[0].rateOverTime = {{0, 30}};
    few->Emitters[1].rateOverTime = {{0, 40}};
    for (Emitter& emitter : few->Emitters)
        emitter.lifetimeOverTime = {{0, 0.05f}};
    many->Emitters[0] = Sparks(6000, 100, 600); // a draw call shows at most 511 particles
    many->Emitters[0].material = Asset<Material>::Make();
    const auto small = PlayAhead(few, 5); // (30 + 40) per second * 0.1 seconds = 7 particles
    EndFrame();
    EXPECT_EQ(Counts(runtime.DrawnParticles()), "") << "it should be visible only from the next frame on";
    EndFrame();
    EXPECT_EQ(Counts(runtime.DrawnParticles()), "7 ");
    PlayAhead(many, 5);
    EndFrame();
    EndFrame();
    EXPECT_EQ(Counts(runtime.DrawnParticles()), "7 511 ");
    runtime.Scale(small, 0);
    EndFrame();
    EXPECT_EQ(Counts(runtime.DrawnParticles()), "511 ");
}

TEST_F(EffectDrawing, DistantEffectsAreNotDrawn)
{
    struct Row
    {
        float distance, radius; // the centre must be within 300 units; effects without a radius are always drawn
        bool isDrawn;
    };
    for (const Row& row : {Row{299, 5, true}, {301, 5, false}, {301, 100, false}, {900, 0, true}})
    {
        const auto asset = CreateAsset(1);
        asset->BoundingSphereRadius = row.radius;
        PlayAhead(asset, row.distance);
        EndFrame();
        EndFrame();
        EXPECT_EQ(!runtime.DrawnParticles().draws.empty(), row.isDrawn) << row.distance << " " << row.radius;
        runtime.ClearEffects();
    }
}

TEST(HashHelpers, CombineRotatesFirstHash)
{
    EXPECT_EQ(HashHelpers::Combine(1, 0), 33u);
    EXPECT_EQ(HashHelpers::Combine(0x80000000, 0), 0x80000010u);
}

TEST_F(EffectDrawing, CullingUsesCurrentMainCamera)
{
    const auto asset = CreateAsset(1);
    asset->BoundingSphereRadius = 5;
    PlayAhead(asset, 900);
    const Ref<Object> near = Object::Create("Near");
    near->SetPosition({0, 0, 880});
    near->Add<Camera>();
    EndFrame();
    EndFrame();
    EXPECT_FALSE(runtime.DrawnParticles().draws.empty()) << "the new camera should count, not the distant first one";
}

TEST_F(EffectDrawing, ParticleFlagsArePackedForShader)
{
    Emitter asset = Sparks(0, 1, 1);
    asset.particleData.billboardType = ParticleBillboardType::Horizontal;
    asset.particleData.stretchFlag = true;
    asset.particleData.colorOperation = ParticleColorOperation::Add;
    SingleParticle one(asset);
    one.status.particles[P::Frame][0] = 5;
    one.status.particles.Set(P::PreviousX, 0, {0, 0, 0});
    DrawnElement packed;
    PackParticles(one.status, {}, 1, Frame60, 1, &packed);
    EXPECT_EQ(std::bit_cast<uint32_t>(packed.values[SizeValue].z), 0x05010007u); // see PackParticles()
    EXPECT_EQ(packed.values[StretchValue], glm::vec4(0, 1, 0, 0)) << "a particle at rest isn't stretched";
    one.status.particles.Set(P::PositionX, 0, {0, 0, 0.01f});
    PackParticles(one.status, {}, 1, Frame60, 1, &packed);
    EXPECT_NEAR(packed.values[StretchValue].z, 1.693f, 0.001f); // 1 + ln(1 + 100 * 0.01)
    PackParticles(one.status, {}, 1, 0, 1, &packed);
    EXPECT_EQ(packed.values[StretchValue].y, 1) << "in a paused game, the velocity should count, which is 0";
}

TEST_F(EffectDrawing, MeshElementsAppearOneFrameLater)
{
    auto asset = CreateAsset(0, 1);
    asset->Meshes[0].meshFrames.resize(4);
    asset->Meshes[0].frameDelay = 0.1f;
    asset->Meshes[0].isLoop = true;
    PlayAhead(asset, 5);
    EndFrame();
    EndFrame();
    PlayAhead(asset, 5);
    EXPECT_EQ(Counts(runtime.DrawnMeshes()), "");
    EndFrame();
    EXPECT_EQ(Counts(runtime.DrawnMeshes()), "1 ");
    PlayAhead(asset, 5);
    for (int i = 0; i < 3; ++i)
        EndFrame();
    EXPECT_EQ(Counts(runtime.DrawnMeshes()), "1 1 1 ") << "each shows another frame";
}

TEST_F(EffectDrawing, AnyNumberOfWorkersGivesSameResult)
{
    std::vector<std::string> results;
    for (const unsigned workers : {0u, 3u, 7u})
    {
        Jobs::SetWorkers(workers);
        Frames(1);
        ParticleEffectManagerSystem ownRuntime;
        auto asset = CreateAsset(3, 0, 100);
        for (Emitter& emitter : asset->Emitters)
            emitter = Sparks(500, 0.9f, 100);
        for (int i = 0; i < 60; ++i)
            ownRuntime.CreateParticles(asset, {i % 5, 0, 20}, {1, 0, 0, 0}, ParticleEffectStopAction::Keep);
        struct StoppedClock : ClockSource // the time is a part of the random seed
        {
            UtcTime Utc() const override { return {}; }
        } clock;
        Clock::Use(clock);
        for (int i = 0; i < 5; ++i)
        {
            ownRuntime.Playback();
            ownRuntime.Update();
        }
        const auto& drawn = ownRuntime.DrawnParticles();
        const size_t count = drawn.draws.empty() ? 0 : drawn.draws.back().first + drawn.draws.back().count;
        EXPECT_GT(count, 4000u); // fewer would run on a single thread: see RunParallel()
        std::string bytes;       // without StretchValue, which is only set for stretched particles
        for (size_t i = 0; i < count; ++i)
            bytes.append(reinterpret_cast<const char*>(&drawn.instances[i]), offsetof(DrawnElement, values[2]));
        results.push_back(std::move(bytes));
        Clock::UseMachine();
    }
    Jobs::SetWorkers(7);
    EXPECT_TRUE(results[0] == results[1] && results[1] == results[2]);
}
