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

Emitter Sparks(float rate, float life, int32_t most)
{
    Emitter emitter;
    emitter.emitterData.maxEmissionCount = emitter.emitterData.calculatedMaxEmissionCount = most;
    emitter.emitterData.isLoop = true;
    emitter.rateOverTime = {{0, rate}};
    emitter.lifetimeOverTime = {{0, life}};
    static const auto spark = Asset<Material>::Make();
    emitter.material = spark;
    return emitter;
}

// One particle at a place, ready to be moved.
struct OneParticle
{
    explicit OneParticle(Emitter asset_, glm::vec3 at = {0, 0, 0}) : asset(std::move(asset_))
    {
        status.isEmitting = false;
        status.particles.Add(1);
        for (int n = 0; n < P::FloatFieldCount; ++n)
            status.particles[P::FloatField(n)][0] = 0;
        status.particles[P::Frame][0] = uint32_t(asset.particleData.texAniType) << 8;
        status.particles[P::LifeTime][0] = status.particles[P::Remaining][0] = 1;
        status.particles.Set(P::PositionX, 0, at);
    }
    void Step(float dt) { EmitterSteps{dt}.Update(status, {}, 0); }
    glm::vec3 At() const { return status.particles.Get(P::PositionX, 0); }
    Emitter asset;
    EmitterStatus status{.asset = &asset};
};
void ExpectNear(glm::vec3 is, glm::vec3 wanted)
{
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(is[i], wanted[i], 0.0001f) << "at " << i;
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
    EXPECT_EQ(TimeEventHelpers::EvaluateColor(colors, 0.5f), 0xFE7F007Fu);
    EXPECT_EQ(TimeEventHelpers::EvaluateColor({}, 0.5f), 0xFFFFFFFFu);
    ExpectNear(TimeEventHelpers::EvaluatePosition({{0, {0, 0, 0}, MOVING_TYPE_BEZIER_CURVE}, {1, {4, 0, 0}}}, 0.5f),
               {1, 0, 0});

    float times[97], values[97];
    uint32_t packed[97];
    for (int i = 0; i < 97; ++i)
        times[i] = float(i - 8) / 80;
    TimeEventHelpers::Evaluate(step, times, values, 97);
    TimeEventHelpers::EvaluateColor(colors, times, packed, 97);
    for (int i = 0; i < 97; ++i)
    {
        EXPECT_EQ(values[i], TimeEventHelpers::Evaluate(step, times[i])) << times[i];
        EXPECT_EQ(packed[i], TimeEventHelpers::EvaluateColor(colors, times[i])) << times[i];
    }
}

TEST(ParticleSpawning, NewParticlesAreRandomInEachFrame)
{
    ParticleRandom random(1, 0);
    for (const float wanted : {0.5384026f, 0.1602043f, 0.9626085f, 0.5267779f})
        EXPECT_FLOAT_EQ(random.Float(), wanted);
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
    int first = 0;
    while (!status.particles.Count() && first < 20)
    {
        EmitterSteps{0.1f}.Run(status, {}, 0);
        ++first;
    }
    EXPECT_EQ(first, 6);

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
    for (const auto& [dt, end] : {std::pair(TimeEventHelpers::Fps60DeltaT, glm::vec3(0, 0, -1)),
                                  {2 * TimeEventHelpers::Fps60DeltaT, glm::vec3(-1, 0, -2)}})
    {
        OneParticle one(orbit, {1, 0, 0});
        one.Step(dt);
        ExpectNear(one.At(), end);
    }

    Emitter air = Sparks(0, 1, 1);
    air.airResistanceOverTime = {{0, 0.5f}};
    air.gravityOverTime = {{0, 9.8f}};
    OneParticle falls(air);
    falls.status.particles.Set(P::VelocityX, 0, {4, 0, 0});
    falls.Step(2 * TimeEventHelpers::Fps60DeltaT);
    ExpectNear(falls.status.particles.Get(P::VelocityX, 0), {1, -9.8f * 2 * TimeEventHelpers::Fps60DeltaT / 4, 0});

    Emitter frames = Sparks(0, 1, 1);
    frames.particleData.texAniFrameCount = 4;
    frames.particleData.texAniFrameDelay = 0.1f;
    for (const auto& [type, wanted] :
         {std::pair(ParticleTextureAniType::Clockwise, "12301"), {ParticleTextureAniType::CounterClockwise, "32103"}})
    {
        frames.particleData.texAniType = type;
        OneParticle one(frames);
        std::string seen;
        for (int i = 0; i < 5; ++i)
        {
            one.Step(i ? 0.1f : 0.15f);
            seen += std::to_string(one.status.particles[P::Frame][0] & 0xFF);
        }
        EXPECT_EQ(seen, wanted);
    }

    OneParticle dies(Sparks(0, 1, 1));
    dies.status.particles[P::Remaining][0] = 0.05f;
    dies.Step(0.05f);
    EXPECT_EQ(dies.status.particles.Count(), 1u) << "a particle should still live with 0 seconds left";
    dies.Step(0.01f);
    EXPECT_EQ(dies.status.particles.Count(), 0u);
}

TEST(MeshElements, MeshFramesAdvance)
{
    MeshEffect asset;
    asset.meshFrames.resize(4);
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
    static Asset<EffectAsset> Make(int emitters, int meshes = 0, int32_t most = 20)
    {
        auto made = std::make_unique<EffectAsset>();
        for (int i = 0; i < emitters; ++i)
            made->Emitters.push_back(Sparks(60, 0.2f, most));
        for (int i = 0; i < meshes; ++i)
            made->Meshes.emplace_back().meshFrames.resize(1);
        return Asset<EffectAsset>(std::move(made));
    }
    ParticleEntity Play(const Asset<EffectAsset>& asset,
                        ParticleEffectStopAction onStop = ParticleEffectStopAction::Keep)
    {
        return all.CreateParticles(asset, {}, {1, 0, 0, 0}, false, onStop);
    }
    ParticleEntity Prototype(const Asset<EffectAsset>& asset)
    {
        return all.CreateParticles(asset, {}, {1, 0, 0, 0}, true, ParticleEffectStopAction::Keep);
    }
    void Frame() // the test's last calls count as part of this frame
    {
        Frames(1);
        all.Update();
        all.Playback();
    }
    ParticleEffectManagerSystem all;
};
}

TEST_F(EffectLife, EffectsShareBatchesUntilFull)
{
    const auto asset = Make(1);
    for (int i = 0; i < 26; ++i)
        Play(asset);
    Frame();
    std::map<uint32_t, int> batches;
    for (const uint32_t i : all.Emitters().Order())
        ++batches[all.Emitters()[i].batch];
    ASSERT_EQ(batches.size(), 2u);
    EXPECT_EQ(batches.begin()->second, 25);
}

TEST_F(EffectLife, EffectsEndOnceAndAtMost1024PerFrame)
{
    const auto asset = Make(1);
    std::vector<ParticleEntity> made;
    for (int i = 0; i < 1025; ++i)
        made.push_back(Play(asset));
    for (int i = 0; i < 1024; ++i)
        EXPECT_TRUE(all.Destroy(made[size_t(i)]));
    EXPECT_FALSE(all.Destroy(made[1024])) << "too many";
    EXPECT_FALSE(all.Destroy(made[0])) << "twice";
    all.Update();
    EXPECT_TRUE(all.IsAlive(made[0])) << "still drawn in this frame";
    all.Playback();
    EXPECT_FALSE(all.IsAlive(made[0]));
    EXPECT_TRUE(all.Destroy(made[1024]));
}

TEST_F(EffectLife, ClearKeepsOnlyPrototypes)
{
    const auto b = Prototype(Make(1));
    Frame();
    const auto a = Prototype(Make(2, 1));
    all.CreateParticles(b, {}, {1, 0, 0, 0});
    all.ClearEffects();
    EXPECT_EQ(all.Emitters().Order().size(), 0u);
    const auto copy = all.CreateParticles(a, {}, {1, 0, 0, 0});
    EXPECT_TRUE(all.IsAlive(copy));
    Frame();
    ASSERT_EQ(all.Effects()[copy.index].emitters.size(), 2u);
    EXPECT_EQ(all.Effects()[copy.index].meshes.size(), 1u);
    EXPECT_NE(all.Emitters()[all.Effects()[copy.index].emitters[0]].batch, 0u);
}

TEST_F(EffectLife, JoinedElementsBelongToParent)
{
    const auto first = Play(Make(1));
    Frame();
    const auto join = [&](ParticleEntity parent, bool isPrototype = false) {
        return all.CreateParticles(Make(2, 1), {7, 0, 0}, {1, 0, 0, 0}, isPrototype, ParticleEffectStopAction::Keep,
                                   parent);
    };
    EXPECT_EQ(join(first), first);
    Frame(); // only the effect holds the joined asset
    const auto& effect = all.Effects()[first.index];
    EXPECT_EQ(effect.emitters.size() + effect.meshes.size(), 4u);
    EXPECT_EQ(effect.transform.position.x, 7);
    for (const uint32_t i : effect.emitters)
        EXPECT_NE(all.Emitters()[i].batch, 0u);
    EXPECT_THROW(join(first, true), std::logic_error);
    all.Destroy(first);
    EXPECT_FALSE(join(first));
    Frame();
    EXPECT_EQ(all.Emitters().Order().size(), 0u);
}

TEST_F(EffectLife, EffectStopsRestartsAndIsRemovedWhenEmpty)
{
    auto asset = Make(1);
    const auto kept = Play(asset);
    for (int i = 0; i < 30; ++i)
        Frame();
    EXPECT_TRUE(all.Stop(kept));
    Frame();
    const auto& emitter = all.Emitters()[all.Effects()[kept.index].emitters[0]];
    EXPECT_TRUE(emitter.isStopped);
    EXPECT_TRUE(all.Restart(kept));
    Frame();
    EXPECT_FALSE(emitter.isStopped);
    EXPECT_EQ(emitter.status.particles.Count(), 0u);

    asset->Emitters[0].emitterData.isLoop = false;
    const auto once = Play(asset, ParticleEffectStopAction::Destroy), empty = Play(Make(0));
    for (int i = 0; i < 3; ++i)
        Frame();
    EXPECT_FALSE(all.Destroy(empty));
    EXPECT_TRUE(all.IsAlive(once));
    for (int i = 0; i < 90; ++i)
        Frame();
    EXPECT_FALSE(all.Destroy(once)) << "it should have been removed by itself";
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
    ParticleEntity At(const Asset<EffectAsset>& asset, float distance)
    {
        return all.CreateParticles(asset, {0, 0, distance}, {1, 0, 0, 0}, false, ParticleEffectStopAction::Keep);
    }
    std::string Counts(const ParticleEffectManagerSystem::Drawn& drawn)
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
    auto few = Make(2), many = Make(1);
    few->Emitters[0].rateOverTime = {{0, 30}};
    few->Emitters[1].rateOverTime = {{0, 40}};
    for (Emitter& emitter : few->Emitters)
        emitter.lifetimeOverTime = {{0, 0.05f}};
    many->Emitters[0] = Sparks(6000, 100, 600);
    many->Emitters[0].material = Asset<Material>::Make();
    const auto seven = At(few, 5);
    Frame();
    EXPECT_EQ(Counts(all.DrawnParticles()), "") << "it should be visible only from the next frame on";
    Frame();
    EXPECT_EQ(Counts(all.DrawnParticles()), "7 ");
    At(many, 5);
    Frame();
    Frame();
    EXPECT_EQ(Counts(all.DrawnParticles()), "7 511 ");
    all.Scale(seven, 0);
    Frame();
    EXPECT_EQ(Counts(all.DrawnParticles()), "511 ");
}

TEST_F(EffectDrawing, DistantEffectsAreNotDrawn)
{
    for (const auto& [distance, radius, isSeen] :
         {std::tuple(299.0f, 5.0f, true), {301.0f, 5.0f, false}, {301.0f, 100.0f, false}, {900.0f, 0.0f, true}})
    {
        const auto asset = Make(1);
        asset->BoundingSphereRadius = radius;
        At(asset, distance);
        Frame();
        Frame();
        EXPECT_EQ(!all.DrawnParticles().draws.empty(), isSeen) << distance << " " << radius;
        all.ClearEffects();
    }
    EXPECT_EQ(HashHelpers::Combine(1, 0), 33u);
    EXPECT_EQ(HashHelpers::Combine(0x80000000, 0), 0x80000010u);
}

TEST_F(EffectDrawing, CullingUsesCurrentMainCamera)
{
    const auto asset = Make(1);
    asset->BoundingSphereRadius = 5;
    At(asset, 900);
    const Ref<Object> near = Object::Create("Near");
    near->SetPosition({0, 0, 880});
    near->Add<Camera>();
    Frame();
    Frame();
    EXPECT_FALSE(all.DrawnParticles().draws.empty()) << "the new camera should count, not the distant first one";
}

TEST_F(EffectDrawing, ParticleFlagsArePackedForShader)
{
    Emitter asset = Sparks(0, 1, 1);
    asset.particleData.billboardType = ParticleBillboardType::Horizontal;
    asset.particleData.stretchFlag = true;
    asset.particleData.colorOperation = ParticleColorOperation::Add;
    OneParticle one(asset);
    one.status.particles[P::Frame][0] = 5;
    one.status.particles.Set(P::PreviousX, 0, {0, 0, 0});
    DrawnElement packed;
    PackParticles(one.status, {}, 1, Frame60, 1, &packed);
    EXPECT_EQ(std::bit_cast<uint32_t>(packed.values[SizeValue].z), 0x05010007u);
    EXPECT_EQ(packed.values[StretchValue], glm::vec4(0, 1, 0, 0)) << "it stands still";
    one.status.particles.Set(P::PositionX, 0, {0, 0, 0.01f});
    PackParticles(one.status, {}, 1, Frame60, 1, &packed);
    EXPECT_NEAR(packed.values[StretchValue].z, 1.693f, 0.001f);
    PackParticles(one.status, {}, 1, 0, 1, &packed);
    EXPECT_EQ(packed.values[StretchValue].y, 1) << "in a paused game";
}

TEST_F(EffectDrawing, MeshElementsAppearOneFrameLater)
{
    auto asset = Make(0, 1);
    asset->Meshes[0].meshFrames.resize(4);
    asset->Meshes[0].frameDelay = 0.1f;
    asset->Meshes[0].isLoop = true;
    At(asset, 5);
    Frame();
    Frame();
    At(asset, 5);
    EXPECT_EQ(Counts(all.DrawnMeshes()), "");
    Frame();
    EXPECT_EQ(Counts(all.DrawnMeshes()), "1 ");
    At(asset, 5);
    for (int i = 0; i < 3; ++i)
        Frame();
    EXPECT_EQ(Counts(all.DrawnMeshes()), "1 1 1 ") << "each shows another frame";
}

TEST_F(EffectDrawing, AnyNumberOfWorkersGivesSameResult)
{
    std::vector<std::string> lists;
    for (const unsigned workers : {0u, 3u, 7u})
    {
        Jobs::SetWorkers(workers);
        Frames(1);
        ParticleEffectManagerSystem one;
        auto asset = Make(3, 0, 100);
        for (Emitter& emitter : asset->Emitters)
            emitter = Sparks(500, 0.9f, 100);
        for (int i = 0; i < 60; ++i)
            one.CreateParticles(asset, {i % 5, 0, 20}, {1, 0, 0, 0}, false, ParticleEffectStopAction::Keep);
        struct Stands : ClockSource
        {
            UtcTime Utc() const override { return {}; }
        } clock;
        Clock::Use(clock);
        for (int i = 0; i < 5; ++i)
        {
            one.Playback();
            one.Update();
        }
        const auto& drawn = one.DrawnParticles();
        const size_t count = drawn.draws.empty() ? 0 : drawn.draws.back().first + drawn.draws.back().count;
        EXPECT_GT(count, 4000u);
        std::string bytes;
        for (size_t i = 0; i < count; ++i)
            bytes.append(reinterpret_cast<const char*>(&drawn.instances[i]), offsetof(DrawnElement, values[2]));
        lists.push_back(std::move(bytes));
        Clock::UseMachine();
    }
    Jobs::SetWorkers(7);
    EXPECT_TRUE(lists[0] == lists[1] && lists[1] == lists[2]);
}
