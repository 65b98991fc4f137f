#include "assets/Template.h"
#include "effects/legacy/CustomParticleEmitter.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "testing/TestCatalogue.h"
#include <numeric>

using namespace VuriZaz;
using namespace Platform::Testing;

struct LegacyEffects : SceneTest
{
};

TEST_F(LegacyEffects, ModelPlaysItsLoopsThenHides)
{
    const Ref<Object> object = Object::Create("Model");
    const Ref<MeshView> view = object->Add<MeshView>();
    const Ref<Effect::MeshEffectModel> model = object->Add<Effect::MeshEffectModel>();
    Effect::MeshEffectModel& one = *model;
    SetField(one, "Loop", "true");
    SetField(one, "LoopCount", "2");
    Effect::MeshEffectModel::Fields(one, [](std::string_view name, auto& field) {
        if constexpr (requires { field.front().Visibility; })
            if (name == "Frame") field.resize(4);
    });
    one.Play(0.1f);
    std::string seen;
    for (int step = 0; step < 100 && one.IsPlaying(); ++step)
    {
        if (step % 5 == 0) seen += std::to_string(one.GetCurrentFrame());
        one.OnFixedUpdate();
    }
    EXPECT_EQ(seen, "01230123");
    EXPECT_FALSE(view->Enabled());
    EXPECT_EQ(one.GetLoopCount(), 1);
}

TEST_F(LegacyEffects, MaterialPoolLendsLimitedNumberOfCopies)
{
    const auto source = Asset<Material>::Make();
    source->name = "ring";
    std::vector<Asset<Material>> lent;
    for (int i = 0; i < 50; ++i)
        lent.push_back(Effect::MaterialPool::Get(source));
    EXPECT_EQ(lent[5]->name, "ring_Pool_5");
    CapturedLog log;
    EXPECT_EQ(Effect::MaterialPool::Get(source), source);
    EXPECT_EQ(log.Take(), std::vector<std::string>{"MaterialPool: Hit max pool size (50) for material ring"});
    lent[7]->rim = 3;
    Effect::MaterialPool::Return(lent[7]);
    EXPECT_EQ(Effect::MaterialPool::Get(source), lent[7]);
    EXPECT_EQ(lent[7]->rim, 0);
    Effect::MaterialPool::Return(lent[8]);
    int32_t pools, materials, available;
    Effect::MaterialPool::GetPoolStats(pools, materials, available);
    EXPECT_EQ(fmt::format("{} {} {}", pools, materials, available), "1 50 1");
    Effect::MaterialPool::ClearPools();
}

TEST_F(LegacyEffects, CurvesAreSampledEvenly)
{
    std::array<float, 64> samples;
    std::iota(samples.begin(), samples.end(), 0.0f);
    EXPECT_EQ(Effect::EffectExtensions::EvaluateSampledCurve(samples, 50, 100), 32);
    EXPECT_NEAR(Effect::EffectExtensions::EvaluateSampledCurve(samples, 50.5f, 100), 32.32f, 0.001f);
    EXPECT_EQ(Effect::EffectExtensions::EvaluateSampledCurve(samples, 100, 100), 63);
}

namespace
{
struct SteeredParticles : SceneTest
{
    SteeredParticles()
    {
        RegisterComponent<GameMain::ParticleSystem>("ParticleSystem");
        RegisterComponent<Effect::CustomParticleEmitter>("CustomParticleEmitter");
        RegisterComponent<Effect::ParticleEffect>("ParticleEffect");
        files.Add(
            "sparks.mse", "effect",
            R"(<effect><emitter isLoop="true" duration="1" rateOverTime="0 100" lifetimeOverTime="0 0.5" attachFlag="true" stretchFlag="true"/></effect>)");
        files.Add(
            "two.mse", "effect",
            R"(<effect><emitter isLoop="true" duration="1" rateOverTime="0 100" lifetimeOverTime="0 0.5" attachFlag="true"/>
            <emitter isLoop="true" duration="1" rateOverTime="0 50" lifetimeOverTime="0 0.5" attachFlag="true"/></effect>)");
        files.Add("nested.xml", "template", R"(<object name="Top"><ParticleSystem Effect="sparks.mse"/>
            <object name="Below"><ParticleSystem Effect="two.mse"/><CustomParticleEmitter Position="0 0 5 0"/></object></object>)",
                  {"sparks.mse", "two.mse"});
        files.Add("sparks.xml", "template",
                  R"(<object name="Effect"><ParticleEffect><Effect>Sparks</Effect></ParticleEffect>
            <object name="Sparks"><ParticleSystem Effect="sparks.mse"/>
            <CustomParticleEmitter LoopCount="2" Shape="Square" EmittingSize="2,0,2" AdvancedType="Inner" Position="0 0 5 0" VelocityOverTime="0 0.02"
                AirResistance="0 0.1" LengthScaleOverTime="0 3"/></object></object>)",
                  {"sparks.mse"});
        files.Use();
        system = Instantiate(Assets::LoadNow<Template>("sparks.xml"))->InChildren<GameMain::ParticleSystem>();
    }
    ~SteeredParticles() override
    {
        GameMain::ParticleEffectManagerSystem::GetSingleton().ClearEffects();
        Assets::Init();
    }
    const GameMain::Particles& All() const { return system->Emitter()->particles; }
    TestCatalogue files;
    Ref<GameMain::ParticleSystem> system;
};
}

TEST_F(SteeredParticles, EmitterSetsPositionAndVelocity)
{
    using P = GameMain::Particles;
    Frames(1, 0.1);
    ASSERT_EQ(All().Count(), 10u);
    for (size_t i = 0; i < All().Count(); ++i)
    {
        const glm::vec3 at = All().Get(P::PositionX, i), velocity = All().Get(P::VelocityX, i);
        EXPECT_TRUE(std::abs(at.x) <= 1 && at.y == 5 && std::abs(at.z) <= 1);
        EXPECT_NEAR(glm::length(velocity), 2, 0.001f);
        EXPECT_LT(glm::dot(velocity, at - glm::vec3(0, 5, 0)), 0) << "towards the middle";
    }
    const glm::vec3 before = All().Get(P::PositionX, 0);
    Frames(1, 0.1);
    EXPECT_NEAR(glm::length(All().Get(P::VelocityX, 0)), 1.8f, 0.001f) << "a tenth is lost in each frame";
    EXPECT_NEAR(glm::length(All().Get(P::PositionX, 0) - before), 0.2f, 0.001f)
        << "its position should be set only once";
    EXPECT_EQ(system->Emitter()->stretch, 3);

    system->Pause();
    Frames(3, 0.1);
    EXPECT_EQ(All().Count(), 20u);
    system->AdvanceOneFrame();
    system->Play();
    Frames(1, 0.1);
    EXPECT_GT(All().Count(), 20u);
}

TEST_F(SteeredParticles, EmissionEndsAfterItsLoops)
{
    Frames(19, 0.1);
    EXPECT_TRUE(system->Emitter()->isEmitting);
    Frames(3, 0.1);
    EXPECT_FALSE(system->Emitter()->isEmitting);
    EXPECT_TRUE(system->IsAlive()) << "the last particles should still live";
    Frames(6, 0.1);
    EXPECT_FALSE(system->IsAlive());
}

TEST_F(SteeredParticles, ParentControlsChildrenAndAllEmittersAreSteered)
{
    const Ref<Object> object = Instantiate(Assets::LoadNow<Template>("nested.xml"));
    const auto top = object->Get<GameMain::ParticleSystem>(),
               below = object->Find("Below")->Get<GameMain::ParticleSystem>();
    Frames(1, 0.1);
    for (size_t i = 0; i < 2; ++i)
        EXPECT_EQ(below->Emitter(i)->particles.Get(GameMain::Particles::PositionX, 0).y, 5) << i;
    EXPECT_EQ(below->Emitter(2), nullptr);
    top->Pause();
    Frames(2, 0.1);
    EXPECT_EQ(below->Emitter()->particles.Count(), 10u);
    top->Play();
    Frames(1, 0.1);
    EXPECT_EQ(below->Emitter()->particles.Count(), 20u);
    top->StopEmitting();
    EXPECT_FALSE(below->Emitter(1)->isEmitting);
    top->Stop();
    EXPECT_FALSE(below->Emitter() || top->IsAlive());
}
