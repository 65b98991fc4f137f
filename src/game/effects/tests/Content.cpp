#include "assets/AssetCatalogue.h"
#include "assets/Assets.h"
#include "assets/Template.h"
#include "drawing/Model.h"
#include "effects/FlyAsset.h"
#include "effects/legacy/ParticleSystem.h"
#include "effects/runtime/EmitterSteps.h"
#include "entities/CommonEffects.h"
#include "sound/Sound.h"
#include "testing/Testing.h"
#include "ui/Widgets.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
// Effects that the code names itself, in addition to CommonEffects.
constexpr const char* EffectsInCode[] = {"effect/etc/appear_die/npc2_appear.mse",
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
constexpr const char* SoundNames[] = {"swing",     "bow-draw",   "shout",     "splash",   "neigh",
                                      "step-left", "step-right", "hoof-left", "paw-left", "hit-flesh-1",
                                      "wind",      "birds",      "stream"};
constexpr const char* ProjectileNames[] = {"arrow", "bolt", "fire", "ice", "venom"};

// Phones must be able to draw many effects at once.
void ExpectFewParticles(const std::string& file, const EffectAsset& effect)
{
    int32_t particles = 0;
    for (const Emitter& emitter : effect.Emitters)
        particles += emitter.emitterData.calculatedMaxEmissionCount;
    EXPECT_LE(effect.Emitters.size(), 6u) << file;
    EXPECT_LE(particles, 150) << file;
    EXPECT_GT(particles, 0) << file;
}

void ExpectAudible(const char* name)
{
    const auto sound = Assets::LoadNow<Sound>(fmt::format("sound/{}.ogg", name));
    ASSERT_TRUE(sound) << name;
    EXPECT_EQ(sound->channels, 1) << name << " should be mono, as it plays at a position";
    const auto [min, max] = std::ranges::minmax(sound->samples);
    const int peak = std::max(-int(min), int(max));
    EXPECT_GT(peak, 500) << name << " should be loud enough";
    EXPECT_LT(peak, 32000) << name << " should not be distorted";
}

// Returns the mean position of all particles within two seconds, relative to the hand.
glm::vec3 MeanPosition(const EffectAsset& effect)
{
    glm::vec3 sum(0);
    size_t count = 0;
    for (const Emitter& emitter : effect.Emitters)
    {
        EmitterSteps steps{1 / 60.0f};
        EmitterStatus status{.asset = &emitter};
        for (int frame = 0; frame < 120; ++frame)
        {
            ++steps.seed;
            steps.Run(status, {}, /*index=*/0);
            for (size_t i = 0; i < status.particles.Count(); ++i)
                sum += status.particles.Get(Particles::PositionX, i);
            count += status.particles.Count();
        }
    }
    return sum / float(count);
}

struct Bounds
{
    glm::vec3 min{100}, max{-100};
    bool Contains(glm::vec3 position) const
    {
        return glm::all(glm::lessThanEqual(min, position)) && glm::all(glm::lessThanEqual(position, max));
    }
};
Bounds BoundsOf(const Model& model)
{
    Bounds bounds;
    for (const Model::Part& part : model.parts)
        for (const Model::Primitive& look : part.primitives)
            for (const MeshVertex& vertex : look.mesh->Vertices())
            {
                const glm::vec3 position = part.position + part.rotation * vertex.position;
                bounds.min = glm::min(bounds.min, position);
                bounds.max = glm::max(bounds.max, position);
            }
    return bounds;
}
}

TEST(EffectContent, GlowsLieOnWeapons)
{
    Assets::Init();
    const struct
    {
        const char *weapon, *glow;
        glm::vec3 offset{0}; // at which the glow is attached
        bool isUpsideDown = false;
    } rows[] = {{"sword_1", "pc/common/effect/sword/sword_{}.mse"},
                {"greatsword_1", "pc/common/effect/sword/sword_{}.mse"},
                {"dagger_1", "pc/common/effect/sword/sword_{}_s.mse"},
                {"bell_1", "pc/common/effect/sword/sword_{}_s.mse"},
                {"claw_1", "pc/common/effect/sword/sword_{}_s.mse", {0, -0.18f, 0.2f}},
                {"bow_1", "pc/common/effect/sword/sword_{}_b.mse"},
                {"fan_1", "pc/common/effect/sword/sword_{}_f.mse", {}, true},
                {"sword_1", "pc/warrior/effect/geom_sword_loop.mse"},
                {"greatsword_1", "pc/warrior/effect/geom_spear_loop.mse"},
                {"sword_1", "pc/sura/effect/gwigeom_loop.mse"},
                {"sword_1", "effect/hit/blow_flame/flame_3_weapon.mse"},
                {"sword_1", "effect/hit/blow_electric/light_1_weapon.mse"}};
    for (const auto& row : rows)
        for (int grade = 7; grade <= 9; ++grade) // the refinement levels with a glow
        {
            const std::string file = fmt::format(fmt::runtime(row.glow), grade);
            const auto model = Assets::LoadNow<Model>(fmt::format("item/weapon/{}.glb", row.weapon));
            const auto effect = Assets::LoadNow<EffectAsset>(file);
            ASSERT_TRUE(model && effect) << file;
            const glm::vec3 rotation = row.isUpsideDown ? glm::vec3(1, -1, -1) : glm::vec3(1);
            const glm::vec3 middle = MeanPosition(*effect) * rotation + row.offset;
            EXPECT_TRUE(BoundsOf(*model).Contains(middle))
                << file << " on " << row.weapon << ": " << middle.x << " " << middle.y << " " << middle.z;
        }
}

TEST(EffectContent, EffectsHaveFewEnoughParticlesForPhones)
{
    Assets::Init();
    for (const AssetEntry& entry : AssetCatalogue::Current().List().All())
    {
        const std::string file(entry.address);
        if (file.ends_with(".mse")) ExpectFewParticles(file, *Assets::LoadNow<EffectAsset>(file));
    }
}

TEST(EffectContent, AllEffectsThatTheGameNamesExist)
{
    Assets::Init();
    RegisterWidgets();
    RegisterComponent<ParticleSystem>("ParticleSystem");
    RegisterComponent<VisualEffect>("VisualEffect");
    std::vector<std::string> files(std::begin(EffectsInCode), std::end(EffectsInCode));
    for (const CommonEffect& effect : CommonEffects::All())
        files.emplace_back(effect.file);
    for (const std::string& file : files)
        if (file.ends_with(TemplateExtension))
            EXPECT_TRUE(Assets::LoadNow<Template>(file)) << file;
        else if (const auto effect = Assets::LoadNow<EffectAsset>(file))
            ExpectFewParticles(file, *effect);
        else
            ADD_FAILURE() << file;
    for (const CommonFly& projectile : CommonEffects::AllFlies())
        EXPECT_TRUE(Assets::LoadNow<FlyAsset>(projectile.file)) << projectile.file;
    for (const char* name : SoundNames)
        ExpectAudible(name);
    for (const char* name : ProjectileNames)
        EXPECT_TRUE(Assets::LoadNow<FlyAsset>(fmt::format("effect/motion/{}.asset", name))) << name;
}

// The code only starts these effects, so they have to end by themselves.
TEST(EffectContent, EffectsThatPlayOnceEnd)
{
    Assets::Init();
    for (const char* name : {"appear_die/npc2_appear", "firecracker/find_out", "compass/appear_small",
                             "compass/appear_middle", "compass/appear_large"})
        for (const Emitter& emitter : Assets::LoadNow<EffectAsset>(fmt::format("effect/etc/{}.mse", name))->Emitters)
            EXPECT_TRUE(!emitter.emitterData.isLoop || emitter.emitterData.loopCount > 0) << name;
}
