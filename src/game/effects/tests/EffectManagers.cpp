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
        // "hit" ends, "glow" doesn't.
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
        manager = *Object::Create("Effects")->Add<EffectManager>();
    }
    ~EffectManagers() override
    {
        ParticleEffectManagerSystem::GetSingleton().ClearEffects();
        Assets::Init();
    }
    Ref<IParticleEffect> Create(const char* name, bool isDestroyOnEnd = true)
    {
        return manager->CreateEffect(name, glm::vec3(0), glm::vec3(0), isDestroyOnEnd);
    }
    TestCatalogue files;
    Ref<EffectManager> manager;
};
}

TEST_F(EffectManagers, EndedEffectsAreDestroyed)
{
    constexpr bool IsPrototype = true, IsDestroyOnEnd = false;
    manager->RegisterEffect("hit.mse", IsPrototype);
    const auto hit = Create("hit.mse"), kept = Create("hit.mse", IsDestroyOnEnd), glow = Create("glow.mse"),
               gold = Create("gold.xml"), empty = Create("empty.xml");
    Frames(2, 0.05);
    EXPECT_FALSE(empty) << "an effect without content should end";
    EXPECT_TRUE(hit && kept && glow && gold);
    Frames(20, 0.05);
    EXPECT_FALSE(hit || gold);
    EXPECT_TRUE(kept && glow);
    EXPECT_FALSE(kept->IsAlive());
    EXPECT_TRUE(manager->DestroyEffectInstance(kept));
    EXPECT_FALSE(manager->DestroyEffectInstance(kept));
    manager->Destroy();
    EXPECT_FALSE(glow);

    const Ref<ParticleSystem> sceneEffect =
        Instantiate(Assets::LoadNow<Template>("gold.xml"))->FindInChildren<ParticleSystem>();
    EXPECT_TRUE(sceneEffect->IsAlive());
    ParticleEffectManagerSystem::GetSingleton().ClearEffects();
    EXPECT_FALSE(sceneEffect->IsAlive());
    Frames(1, 0.05);
    EXPECT_TRUE(sceneEffect->IsAlive()) << "effects of a scene should play again";
}

TEST_F(EffectManagers, TemplateReportsLifetimeOfItsEffect)
{
    const auto update = [](EffectInstance& effect, int frames) { // as its owner does
        for (int i = 0; i < frames; ++i)
        {
            Frames(1, 0.02);
            effect.OnUpdate();
        }
    };
    // The visual effect of "dark.xml" shows nothing. It still counts as alive for 0.1 seconds, in which it may start.
    for (const auto& [name, hasEffect] :
         {std::pair("held.xml", true), {"flash.xml", true}, {"dark.xml", true}, {"none.xml", false}})
    {
        const Ref<EffectInstance> effect = Instantiate(Assets::LoadNow<Template>(name))->Get<EffectInstance>();
        EXPECT_EQ(effect->IsAlive(), hasEffect) << name;
        update(*effect, 4);
        EXPECT_EQ(effect->IsAlive(), hasEffect) << name << " after 0.08 seconds";
        update(*effect, 46);
        EXPECT_FALSE(effect->IsAlive()) << name << " after a second";
    }
}

TEST_F(EffectManagers, VisualEffectsAreVisibleInFirstFrame)
{
    ASSERT_TRUE(Create("flash.xml"));
    const ParticleEffectManagerSystem& runtime = ParticleEffectManagerSystem::GetSingleton();
    const auto expectStarted = [&] {
        ASSERT_FALSE(runtime.Emitters().Order().empty());
        EXPECT_GT(runtime.Emitters()[runtime.Emitters().Order()[0]].status.time, 0);
    };
    expectStarted();
    Frames(1, 0); // a frame in which no time passes
    expectStarted();
}

TEST_F(EffectManagers, ParticlesAreCreatedAtEffectPosition)
{
    constexpr glm::vec3 Position(3, 4, 5);
    constexpr bool IsDestroyOnEnd = false;
    for (const char* name : {"hit.mse", "gold.xml", "flash.xml"})
    {
        manager->CreateEffect(name, Position, glm::vec3(0), IsDestroyOnEnd);
        Frames(1, 0.05);
        const auto& emitters = ParticleEffectManagerSystem::GetSingleton().Emitters();
        ASSERT_EQ(emitters.Order().size(), 1u) << name;
        const Particles& particles = emitters[emitters.Order()[0]].status.particles;
        EXPECT_GT(particles.Count(), 0u) << name;
        for (size_t i = 0; i < particles.Count(); ++i)
            EXPECT_EQ(particles.Get(Particles::PositionX, i), Position) << name << i;
        manager->Destroy();
        ParticleEffectManagerSystem::GetSingleton().ClearEffects();
    }
}

TEST_F(EffectManagers, RegisterEffectReturnsOneForm)
{
    enum Form { EffectForm, TemplateForm, PrototypeForm };
    struct Row
    {
        const char* name;
        bool isPrototype;
        Form form;
    };
    for (const Row& row : {Row{"hit.mse", false, EffectForm},
                           {"gold.xml", false, TemplateForm},
                           {"gold.xml", true, TemplateForm},
                           {"hit.mse", true, PrototypeForm},
                           {"hit.mse", false, PrototypeForm}}) // because the prototype exists by now
    {
        // The function has to clear the other references.
        auto effect = Asset<EffectAsset>::Make();
        auto model = Assets::LoadNow<Template>("empty.xml");
        ParticleEntity prototype{7, 7};
        EXPECT_TRUE(manager->RegisterEffect(row.name, row.isPrototype, effect, model, prototype));
        EXPECT_EQ(bool(effect), row.form == EffectForm) << row.name;
        EXPECT_EQ(bool(model), row.form == TemplateForm) << row.name;
        EXPECT_EQ(bool(prototype), row.form == PrototypeForm) << row.name;
    }
}

TEST_F(EffectManagers, MissingEffectsAreLoggedOnce)
{
    const std::string longName(127, 'x'); // should be logged completely
    for (const std::string& name : {std::string("nowhere.mse"), longName})
    {
        CapturedLog log;
        EXPECT_FALSE(manager->RegisterEffect(name));
        EXPECT_EQ(log.Take(), std::vector{"<b><color=red>[Error]</color></b> EffectManager.RegisterEffect(fileName=" +
                                          name + ") asset load error (maybe not found)."});
    }
    EXPECT_FALSE(Create("bag.png"));
}
