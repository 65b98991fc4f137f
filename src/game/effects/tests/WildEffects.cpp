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
constexpr const char* EffectFiles[] = {"effect/hit/critical.mse", "effect/hit/blow_flame/flame_loop.mse",
                                       "effect/etc/levelup_1/level_up.mse", "effect/etc/emoticon/love_s.mse"};

// Makes one to three random errors: cuts the text off, or replaces the value of an attribute.
std::string AddErrors(std::string text, std::minstd_rand& random)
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
    const size_t errors = 1 + random() % 3;
    for (size_t i = 0; i < errors; ++i)
    {
        const bool cutsOff = random() % 8 == 0;
        if (cutsOff)
        {
            text.resize(random() % text.size() + 1);
            continue;
        }
        constexpr std::string_view ValueStart = "=\"";
        const size_t attribute = text.find(ValueStart, random() % text.size());
        if (attribute == text.npos) continue;
        const size_t begin = attribute + ValueStart.size(), end = text.find('"', begin);
        text.replace(begin, end - begin, Values[random() % std::size(Values)]);
    }
    return text;
}

bool IsFinite(const DrawnElement& element)
{
    constexpr int Flags = 2; // in SizeValue; any bits
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
        {
            const bool isFlags = row == SizeValue && column == Flags;
            if (!std::isfinite(element.rows[row][column])) return false;
            if (!isFlags && !std::isfinite(element.values[row][column])) return false;
        }
    return true;
}
bool IsFinite(const ParticleEffectManagerSystem::Drawn& drawn)
{
    for (const EffectDraw& draw : drawn.draws)
        for (size_t i = draw.first; i < draw.first + draw.count; ++i)
            if (!IsFinite(drawn.instances[i])) return false;
    return true;
}
}

// Runs with --gtest_shuffle use another seed each time.
static std::minstd_rand CreateRandom()
{
    return std::minstd_rand(uint32_t(testing::UnitTest::GetInstance()->random_seed()) + 1);
}

// Returns null if the text is refused. The error must name the file.
template<class T> static Asset<T> ReadWithErrors(const std::string& text)
{
    try
    {
        return Asset<T>(AssetReader<T>::Make(*AssetReader<T>::Read({"wild", text})));
    }
    catch (const std::runtime_error& error)
    {
        EXPECT_TRUE(std::string_view(error.what()).starts_with("wild:")) << error.what() << text;
        return {};
    }
}

// A file with typing errors is either refused or can be drawn.
TEST(WildEffects, ChangedEffectsAreRefusedOrFinite)
{
    Assets::Init();
    std::minstd_rand random = CreateRandom();
    ParticleEffectManagerSystem runtime;
    Frames(1, 0.05);
    int played = 0;
    for (int i = 0; i < 4000; ++i)
    {
        const std::string text = AddErrors(*Assets::LoadNow<std::string>(EffectFiles[i % 4]), random);
        const auto effect = ReadWithErrors<EffectAsset>(text);
        if (!effect) continue;
        ++played;
        effect->BoundingSphereRadius = 0; // always visible
        runtime.CreateParticles(effect, {}, {1, 0, 0, 0}, ParticleEffectStopAction::Keep);
        for (int frame = 0; frame < 30; ++frame)
        {
            runtime.Playback();
            runtime.Update();
            ASSERT_TRUE(IsFinite(runtime.DrawnParticles())) << text;
        }
        runtime.ClearEffects();
    }
    EXPECT_GT(played, 200) << "most errors are harmless";
}

TEST(WildEffects, ChangedProjectilesKeepFinitePositions)
{
    Assets::Init();
    constexpr const char* ProjectileFiles[] = {"effect/motion/arrow.asset", "effect/motion/ice.asset",
                                               "effect/motion/venom.asset"};
    constexpr float StepTime = 0.01f; // seconds
    constexpr bool CanAttack = false;
    std::minstd_rand random = CreateRandom();
    int flown = 0;
    for (int i = 0; i < 4000; ++i)
    {
        const std::string text = AddErrors(*Assets::LoadNow<std::string>(ProjectileFiles[i % 3]), random);
        const auto fly = ReadWithErrors<FlyAsset>(text);
        if (!fly) continue;
        ++flown;
        const auto target = std::make_shared<FlyTarget>(glm::vec3(3, 1, -8));
        FlyingInstance projectile(1, fly->FlyData, glm::vec3(0), target, CanAttack);
        for (int step = 1; step < 100 && projectile.OnUpdate(double(float(step) * StepTime), StepTime); ++step)
            ASSERT_TRUE(std::isfinite(glm::dot(projectile.Position(), projectile.Velocity()))) << text;
    }
    EXPECT_GT(flown, 200);
    ParticleEffectManagerSystem::GetSingleton().ClearEffects();
}

TEST(WildEffects, ChangedMaterialsHaveFiniteValues)
{
    std::minstd_rand random = CreateRandom();
    int read = 0;
    for (int i = 0; i < 4000; ++i)
    {
        const std::string text =
            AddErrors(R"(<material columns="4" rows="4" source="SrcAlpha" behind="One" colour="#FFD080" rim="0.5">
            <number name="_Softness" value="0.5"/><vector name="_Flow" value="0,1,0,0"/></material>)",
                      random);
        const auto material = ReadWithErrors<Material>(text);
        if (!material) continue;
        ++read;
        const glm::vec4 flow = material->values.Get("_Flow");
        ASSERT_TRUE(
            std::isfinite(material->rim + material->values.Get("_Softness").x + flow.x + flow.y + flow.z + flow.w))
            << text;
    }
    EXPECT_GT(read, 200);
}
