#include "assets/Assets.h"
#include "effects/FlyingInstance.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "runtime/Clock.h"
#include "testing/Testing.h"
#include <cmath>
#include <random>

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
constexpr const char* Files[] = {"effect/hit/critical.mse", "effect/hit/blow_flame/flame_loop.mse",
                                 "effect/etc/levelup_1/level_up.mse", "effect/etc/emoticon/love_s.mse"};

std::string Change(std::string text, std::minstd_rand& random)
{
    constexpr const char* Values[] = {"0",
                                      "-1",
                                      "1e9",
                                      "100000",
                                      "-100000",
                                      "nan",
                                      "",
                                      "0 1e5, 1 -1e5",
                                      "0 1,",
                                      "0 100000",
                                      "0 -100000",
                                      "0 0",
                                      "0 0, 0 1, 0 100000",
                                      "-100000 1",
                                      "3600",
                                      "0.0000001",
                                      "true",
                                      "255",
                                      "\""};
    for (uint32_t times = 1 + random() % 3; times-- > 0;)
        if (random() % 8 == 0)
            text.resize(random() % text.size() + 1);
        else if (const size_t from = text.find("=\"", random() % text.size()); from != text.npos)
            text.replace(from + 2, text.find('"', from + 2) - from - 2, Values[random() % std::size(Values)]);
    return text;
}

bool HasOnlyNumbers(const ParticleEffectManagerSystem::Drawn& drawn)
{
    for (const EffectDraw& draw : drawn.draws)
        for (size_t i = draw.first; i < draw.first + draw.count; ++i)
            for (int part = 0; part < 12; ++part)
            {
                const DrawnElement& one = drawn.instances[i];
                if (!std::isfinite(one.rows[part / 4][part % 4])) return false;
                if (part != 6 && !std::isfinite(one.values[part / 4][part % 4])) return false; // flags
            }
    return true;
}
}

// Each repetition of a shuffled run uses another seed.
static std::minstd_rand Seeded()
{
    return std::minstd_rand(uint32_t(testing::UnitTest::GetInstance()->random_seed()) + 1);
}

// Returns null if the text is refused; the error must name the file.
template<class T> static Asset<T> ReadWild(const std::string& text)
{
    try
    {
        return Asset<T>(AssetReader<T>::Make(*AssetReader<T>::Read({"wild", text})));
    }
    catch (const std::runtime_error& refused)
    {
        EXPECT_TRUE(std::string_view(refused.what()).starts_with("wild:")) << refused.what() << text;
        return {};
    }
}

// A file with typing errors is either refused or can be drawn.
TEST(WildEffects, ChangedEffectsAreRefusedOrFinite)
{
    Assets::Init();
    std::minstd_rand random = Seeded();
    ParticleEffectManagerSystem all;
    Frames(1, 0.05);
    int played = 0;
    for (int i = 0; i < 4000; ++i)
    {
        const std::string text = Change(*Assets::LoadNow<std::string>(Files[i % 4]), random);
        const auto effect = ReadWild<EffectAsset>(text);
        if (!effect) continue;
        ++played;
        effect->BoundingSphereRadius = 0;
        all.CreateParticles(effect, {}, {1, 0, 0, 0}, false, ParticleEffectStopAction::Keep);
        for (int frame = 0; frame < 30; ++frame)
        {
            all.Playback();
            all.Update();
            ASSERT_TRUE(HasOnlyNumbers(all.DrawnParticles())) << text;
        }
        all.ClearEffects();
    }
    EXPECT_GT(played, 200);
}

TEST(WildEffects, ChangedProjectilesKeepFinitePositions)
{
    Assets::Init();
    constexpr const char* Flights[] = {"effect/motion/arrow.asset", "effect/motion/ice.asset",
                                       "effect/motion/venom.asset"};
    constexpr float Half = 0.01f; // of a fixed step
    std::minstd_rand random = Seeded();
    int flown = 0;
    for (int i = 0; i < 4000; ++i)
    {
        const std::string text = Change(*Assets::LoadNow<std::string>(Flights[i % 3]), random);
        const auto fly = ReadWild<FlyAsset>(text);
        if (!fly) continue;
        ++flown;
        FlyingInstance flight(1, fly->FlyData, glm::vec3(0), std::make_shared<FlyTarget>(glm::vec3(3, 1, -8)), false);
        for (int step = 1; step < 100 && flight.OnUpdate(double(float(step) * Half), Half); ++step)
            ASSERT_TRUE(std::isfinite(glm::dot(flight.Position(), flight.Velocity()))) << text;
    }
    EXPECT_GT(flown, 200);
    ParticleEffectManagerSystem::GetSingleton().ClearEffects();
}

TEST(WildEffects, ChangedMaterialsHaveFiniteValues)
{
    std::minstd_rand random = Seeded();
    int read = 0;
    for (int i = 0; i < 4000; ++i)
    {
        const std::string text =
            Change(R"(<material columns="4" rows="4" source="SrcAlpha" behind="One" colour="#FFD080" rim="0.5">
            <number name="_Softness" value="0.5"/><vector name="_Flow" value="0,1,0,0"/></material>)",
                   random);
        const auto material = ReadWild<Material>(text);
        if (!material) continue;
        ++read;
        const glm::vec4 flow = material->values.Get("_Flow");
        ASSERT_TRUE(
            std::isfinite(material->rim + material->values.Get("_Softness").x + flow.x + flow.y + flow.z + flow.w))
            << text;
    }
    EXPECT_GT(read, 200);
}
