#include "assets/Assets.h"
#include "effects/FlyAsset.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "runtime/Clock.h"
#include "testing/Testing.h"
#include <cmath>
#include <random>

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
constexpr const char* Files[] = {"effect/hit/critical.mse", "effect/hit/blow_flame/flame_loop.mse", "effect/etc/levelup_1/level_up.mse",
                                 "effect/etc/emoticon/love_s.mse"};

std::string Change(std::string text, std::minstd_rand& random)
{
    constexpr const char* Values[] = {
        "0",         "-1",   "1e9",       "100000", "-100000", "nan", "", "0 1e5, 1 -1e5", "0 1,", "0 100000", "0 -100000", "0 0", "0 0, 0 1, 0 100000",
        "-100000 1", "3600", "0.0000001", "true",   "255",     "\""};
    for (uint32_t times = 1 + random() % 3; times-- > 0;)
        if (random() % 8 == 0) text.resize(random() % text.size() + 1);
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
                const EffectInstance& one = drawn.instances[i];
                if (!std::isfinite(one.rows[part / 4][part % 4])) return false;
                if (part != 6 && !std::isfinite(one.values[part / 4][part % 4])) return false; // flags
            }
    return true;
}
}

// What a slip of a finger makes of a file is refused with its line, or can be drawn.
TEST(WildEffects, AreRefusedOrHaveOnlyNumbers)
{
    Assets::Init();
    std::minstd_rand random;
    ParticleEffectManagerSystem all;
    Frames(1, 0.05);
    int played = 0;
    for (int i = 0; i < 4000; ++i)
    {
        const std::string text = Change(*Assets::LoadNow<std::string>(Files[i % 4]), random);
        Asset<EffectAsset> effect;
        try
        {
            effect = Asset<EffectAsset>(AssetReader<EffectAsset>::Make(*AssetReader<EffectAsset>::Read({"wild.mse", text})));
        }
        catch (const std::runtime_error& refused)
        {
            ASSERT_TRUE(std::string_view(refused.what()).starts_with("wild.mse:")) << refused.what();
            continue;
        }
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
