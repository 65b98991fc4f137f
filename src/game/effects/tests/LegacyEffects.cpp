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
    SetField(*model, "Loop", "true");
    SetField(*model, "LoopCount", "2");
    Effect::MeshEffectModel::Fields(*model, [](std::string_view /*name*/, auto& field) {
        if constexpr (requires { field.front().Visibility; }) field.resize(4); // the list of frames
    });
    model->Play(0.1f);
    std::string frames;
    for (int step = 0; step < 100 && model->IsPlaying(); ++step)
    {
        if (step % 5 == 0) frames += std::to_string(model->GetCurrentFrame()); // a frame lasts five fixed steps
        model->OnFixedUpdate();
    }
    EXPECT_EQ(frames, "01230123");
    EXPECT_FALSE(view->Enabled());
    EXPECT_EQ(model->GetLoopCount(), 1); // counts down to the last loop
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
    std::iota(samples.begin(), samples.end(), 0.0f); // sample i belongs to i / 64 of the time
    EXPECT_EQ(Effect::EffectExtensions::EvaluateSampledCurve(samples, 50, 100), 32);
    EXPECT_NEAR(Effect::EffectExtensions::EvaluateSampledCurve(samples, 50.5f, 100), 32.32f, 0.001f);
    EXPECT_EQ(Effect::EffectExtensions::EvaluateSampledCurve(samples, 100, 100), 63);
}

namespace
{
struct CustomEmitters : SceneTest
{
    CustomEmitters()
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
        system = Instantiate(Assets::LoadNow<Template>("sparks.xml"))->FindInChildren<GameMain::ParticleSystem>();
    }
    ~CustomEmitters() override
    {
        GameMain::ParticleEffectManagerSystem::GetSingleton().ClearEffects();
        Assets::Init();
    }
    const GameMain::Particles& GetParticles() const { return system->Emitter()->particles; }
    TestCatalogue files;
    Ref<GameMain::ParticleSystem> system;
};
}

TEST_F(CustomEmitters, EmitterSetsPositionAndVelocity)
{
    using P = GameMain::Particles;
    Frames(1, 0.1);
    ASSERT_EQ(GetParticles().Count(), 10u);
    for (size_t i = 0; i < GetParticles().Count(); ++i)
    {
        constexpr glm::vec3 Middle(0, 5, 0);
        const glm::vec3 position = GetParticles().Get(P::PositionX, i), velocity = GetParticles().Get(P::VelocityX, i);
        EXPECT_TRUE(std::abs(position.x) <= 1 && position.y == 5 && std::abs(position.z) <= 1);
        EXPECT_NEAR(glm::length(velocity), 2, 0.001f); // 100 * VelocityOverTime
        EXPECT_LT(glm::dot(velocity, position - Middle), 0) << "it should fly towards the middle";
    }
    const glm::vec3 before = GetParticles().Get(P::PositionX, 0);
    Frames(1, 0.1);
    EXPECT_NEAR(glm::length(GetParticles().Get(P::VelocityX, 0)), 1.8f, 0.001f) << "a tenth is lost in each frame";
    EXPECT_NEAR(glm::length(GetParticles().Get(P::PositionX, 0) - before), 0.2f, 0.001f)
        << "its position should be set only once";
    EXPECT_EQ(system->Emitter()->stretch, 3);

    system->Pause();
    Frames(3, 0.1);
    EXPECT_EQ(GetParticles().Count(), 20u);
    system->AdvanceOneFrame();
    system->Play();
    Frames(1, 0.1);
    EXPECT_GT(GetParticles().Count(), 20u);
}

TEST_F(CustomEmitters, EmissionEndsAfterItsLoops)
{
    Frames(19, 0.1);
    EXPECT_TRUE(system->Emitter()->isEmitting);
    Frames(3, 0.1);
    EXPECT_FALSE(system->Emitter()->isEmitting);
    EXPECT_TRUE(system->IsAlive()) << "the last particles should still live";
    Frames(6, 0.1);
    EXPECT_FALSE(system->IsAlive());
}

TEST_F(CustomEmitters, ParentControlsChildrenWithAllTheirEmitters)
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
