#include "assets/Assets.h"
#include "assets/Template.h"
#include "effects/FlyAsset.h"
#include "effects/legacy/ParticleSystem.h"
#include "entities/CommonEffects.h"
#include "sound/Sound.h"
#include "testing/Testing.h"
#include "ui/Widgets.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
constexpr const char* Others[] = {"effect/etc/appear_die/npc2_appear.mse",
                                  "effect/etc/firecracker/find_out.mse",
                                  "effect/etc/compass/appear_small.mse",
                                  "effect/etc/compass/appear_middle.mse",
                                  "effect/etc/compass/appear_large.mse",
                                  "effect/etc/direction/direction_land.mse",
                                  "effect/etc/christmas_tree/tree_1s.mse",
                                  "effect/etc/christmas_tree/tree_2s.mse",
                                  "effect/etc/christmas_tree/tree_3s.mse",
                                  "effect/etc/levelup_2/2.mse",
                                  "effect/background/blackblue_loop.mse",
                                  "effect/Gold/GoldSmall.xml",
                                  "effect/Items/Epic Item/ItemEpicGreen.xml",
                                  "effect/Items/Epic Item/ItemEpicOrange.xml",
                                  "effect/Items/Epic Item/ItemEpicPurple.xml",
                                  "effect/Items/Epic Item/ItemEpicRed.xml",
                                  "effect/Fish/FishCircle_New.xml",
                                  "effect/motion/smoke_1.mse",
                                  "effect/motion/smoke_2.mse",
                                  "effect/motion/smoke_3.mse",
                                  "effect/motion/smoke_4.mse"};
constexpr const char* Sounds[] = {"swing",     "bow-draw", "shout",       "splash", "neigh", "step-left", "step-right",
                                  "hoof-left", "paw-left", "hit-flesh-1", "wind",   "birds", "stream"};
constexpr const char* Shots[] = {"arrow", "bolt", "fire", "ice", "venom"};

// A phone draws many at once.
void ExpectLight(const std::string& file, const EffectAsset& effect)
{
    int32_t particles = 0;
    for (const Emitter& emitter : effect.Emitters) particles += emitter.emitterData.calculatedMaxEmissionCount;
    EXPECT_LE(effect.Emitters.size(), 6u) << file;
    EXPECT_LE(particles, 150) << file;
    EXPECT_GT(particles, 0) << file;
}

void ExpectHeard(const char* name)
{
    const auto sound = Assets::LoadNow<Sound>(fmt::format("sound/{}.ogg", name));
    ASSERT_TRUE(sound) << name;
    EXPECT_EQ(sound->channels, 1) << name << " must have a place";
    const auto [least, most] = std::ranges::minmax(sound->samples);
    const int peak = std::max(-int(least), int(most));
    EXPECT_TRUE(peak > 500 && peak < 32000) << name << ": " << peak;
}
}

TEST(EffectContent, AnswersEveryNameOfTheGame)
{
    Assets::Init();
    RegisterWidgets();
    RegisterComponent<ParticleSystem>("ParticleSystem");
    RegisterComponent<VisualEffect>("VisualEffect");
    std::vector<std::string> files(std::begin(Others), std::end(Others));
    for (const CommonEffect& one : CommonEffects::All()) files.emplace_back(one.file);
    for (const std::string& file : files)
        if (file.ends_with(TemplateExtension)) EXPECT_TRUE(Assets::LoadNow<Template>(file)) << file;
        else if (const auto effect = Assets::LoadNow<EffectAsset>(file)) ExpectLight(file, *effect);
        else ADD_FAILURE() << file;
    for (const CommonFly& one : CommonEffects::AllFlies()) EXPECT_TRUE(Assets::LoadNow<FlyAsset>(one.file)) << one.file;
    for (const char* name : Sounds) ExpectHeard(name);
    for (const char* name : Shots) EXPECT_TRUE(Assets::LoadNow<FlyAsset>(fmt::format("effect/motion/{}.asset", name))) << name;
}
