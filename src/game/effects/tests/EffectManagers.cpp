#include "effects/EffectInstances.h"
#include "effects/EffectManager.h"
#include "effects/legacy/ParticleSystem.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "testing/TestCatalogue.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct EffectManagers : SceneTest
{
    EffectManagers()
    {
        RegisterComponent<ParticleSystem>("ParticleSystem");
        RegisterComponent<VisualEffect>("VisualEffect");
        RegisterComponent<EffectInstance>("EffectInstance");
        files.Add("hit.mse", "effect",
                  R"(<effect><emitter duration="0.2" rateOverTime="0 100" lifetimeOverTime="0 0.2"/></effect>)");
        files.Add("glow.mse", "effect",
                  R"(<effect><emitter isLoop="true" rateOverTime="0 100" lifetimeOverTime="0 0.2"/></effect>)");
        files.Add("empty.xml", "template", R"(<object name="Empty"/>)");
        files.Add("gold.xml", "template",
                  R"(<object name="Gold"><object name="Shine"><ParticleSystem Effect="hit.mse"/></object></object>)",
                  {"hit.mse"});
        files.Add(
            "held.xml", "template",
            R"(<object name="A"><EffectInstance/><object name="B"><ParticleSystem Effect="hit.mse"/></object></object>)",
            {"hit.mse"});
        files.Add("flash.xml", "template",
                  R"(<object name="A"><EffectInstance/><VisualEffect Effect="hit.mse"/></object>)", {"hit.mse"});
        files.Add("dark.xml", "template", R"(<object name="A"><EffectInstance/><VisualEffect/></object>)");
        files.Add("none.xml", "template", R"(<object name="A"><EffectInstance/></object>)");
        files.Add("bag.png", "image", "no effect");
        files.Use();
        all = *Object::Create("Effects")->Add<EffectManager>();
    }
    ~EffectManagers() override
    {
        ParticleEffectManagerSystem::GetSingleton().ClearEffects();
        Assets::Init();
    }
    Ref<IParticleEffect> Create(const char* name, bool isDestroyOnEnd = true)
    {
        return all->CreateEffect(name, glm::vec3(0), glm::vec3(0), isDestroyOnEnd);
    }
    TestCatalogue files;
    Ref<EffectManager> all;
};
}

TEST_F(EffectManagers, EndedEffectsAreDestroyed)
{
    all->RegisterEffect("hit.mse", true);
    const auto hit = Create("hit.mse"), kept = Create("hit.mse", false), glow = Create("glow.mse"),
               gold = Create("gold.xml"), empty = Create("empty.xml");
    Frames(2, 0.05);
    EXPECT_FALSE(empty) << "an effect without content should end";
    EXPECT_TRUE(hit && kept && glow && gold);
    Frames(20, 0.05);
    EXPECT_FALSE(hit || gold);
    EXPECT_TRUE(kept && glow);
    EXPECT_FALSE(kept->IsAlive());
    EXPECT_TRUE(all->DestroyEffectInstance(kept));
    EXPECT_FALSE(all->DestroyEffectInstance(kept));
    all->Destroy();
    EXPECT_FALSE(glow);

    const Ref<ParticleSystem> placed = Instantiate(Assets::LoadNow<Template>("gold.xml"))->InChildren<ParticleSystem>();
    EXPECT_TRUE(placed->IsAlive());
    ParticleEffectManagerSystem::GetSingleton().ClearEffects();
    EXPECT_FALSE(placed->IsAlive());
    Frames(1, 0.05);
    EXPECT_TRUE(placed->IsAlive()) << "effects of a scene should play again";
}

TEST_F(EffectManagers, TemplateReportsLifetimeOfItsEffect)
{
    // Expected: whether it lives at once, after 0.08 s and after one second of updates by its owner.
    for (const auto& [name, expected] :
         {std::pair("held.xml", "110"), {"flash.xml", "110"}, {"dark.xml", "110"}, {"none.xml", "000"}})
    {
        const Ref<EffectInstance> effect = Instantiate(Assets::LoadNow<Template>(name))->Get<EffectInstance>();
        std::string lives = effect->IsAlive() ? "1" : "0";
        for (int i = 1; i <= 50; ++i)
        {
            Frames(1, 0.02);
            effect->OnUpdate();
            if (i == 4 || i == 50) lives += effect->IsAlive() ? "1" : "0";
        }
        EXPECT_EQ(lives, expected) << name;
    }
}

TEST_F(EffectManagers, VisualEffectsAreVisibleInFirstFrame)
{
    ASSERT_TRUE(Create("flash.xml"));
    const ParticleEffectManagerSystem& runtime = ParticleEffectManagerSystem::GetSingleton();
    for (int frame = 0; frame < 2; ++frame, Frames(1, 0)) // in which no time passes
    {
        ASSERT_FALSE(runtime.Emitters().Order().empty());
        EXPECT_GT(runtime.Emitters()[runtime.Emitters().Order()[0]].status.time, 0) << frame;
    }
}

TEST_F(EffectManagers, ParticlesAreCreatedAtEffectPosition)
{
    constexpr glm::vec3 Place(3, 4, 5);
    for (const char* name : {"hit.mse", "gold.xml", "flash.xml"})
    {
        all->CreateEffect(name, Place, glm::vec3(0), false);
        Frames(1, 0.05);
        const auto& emitters = ParticleEffectManagerSystem::GetSingleton().Emitters();
        ASSERT_EQ(emitters.Order().size(), 1u) << name;
        const Particles& born = emitters[emitters.Order()[0]].status.particles;
        EXPECT_GT(born.Count(), 0u) << name;
        for (size_t i = 0; i < born.Count(); ++i)
            EXPECT_EQ(born.Get(Particles::PositionX, i), Place) << name << i;
        all->Destroy();
        ParticleEffectManagerSystem::GetSingleton().ClearEffects();
    }
}

TEST_F(EffectManagers, RegisterEffectReturnsOneForm)
{
    for (const auto& [name, isPrototype, expected] : {std::tuple("hit.mse", false, "100"),
                                                      {"gold.xml", false, "010"},
                                                      {"gold.xml", true, "010"},
                                                      {"hit.mse", true, "001"},
                                                      {"hit.mse", false, "001"}})
    {
        auto effect = Asset<EffectAsset>::Make();
        auto model = Assets::LoadNow<Template>("empty.xml");
        ParticleEntity prototype{7, 7};
        EXPECT_TRUE(all->RegisterEffect(name, isPrototype, effect, model, prototype));
        EXPECT_EQ(fmt::format("{:d}{:d}{:d}", bool(effect), bool(model), bool(prototype)), expected)
            << name << isPrototype;
    }
}

TEST_F(EffectManagers, MissingEffectsAreLoggedOnce)
{
    const std::string longName(127, 'x');
    for (const std::string& name : {std::string("nowhere.mse"), longName})
    {
        CapturedLog log;
        EXPECT_FALSE(all->RegisterEffect(name));
        EXPECT_EQ(log.Take(), std::vector{"<b><color=red>[Error]</color></b> EffectManager.RegisterEffect(fileName=" +
                                          name + ") asset load error (maybe not found)."});
    }
    EXPECT_FALSE(Create("bag.png"));
}
