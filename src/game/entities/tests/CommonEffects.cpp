#include "entities/CommonEffects.h"
#include "session/GameNetworkStream.h"
#include "testing/Testing.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct CommonEffectsTest : SceneTest
{
};
struct EffectRegistration final : Component
{
    void Started() override { Start(*this, CommonEffects::Register()); }
};
std::string Describe(uint32_t effect) // "bone:file"
{
    const CommonEffect* found = CommonEffects::Find(effect);
    return found ? std::string(found->attachPoint) + ":" + found->file : "";
}
}

TEST_F(CommonEffectsTest, RegisterLoadsOnePerFrame)
{
    constexpr int Count = 139; // of effects and projectiles
    GameNetworkStream game;
    GameNetworkStream::Create(game);
    Object::Create("Effects")->Add<EffectRegistration>();
    Frames(Count - 1);
    EXPECT_EQ(CommonEffects::Find(FLY_SKILL_MUYEONG), nullptr);
    Frames(1);
    ASSERT_NE(CommonEffects::Find(FLY_SKILL_MUYEONG), nullptr);
    EXPECT_EQ(CommonEffects::Find(FLY_SKILL_MUYEONG)->type, INDEX_FLY_TYPE_AUTO_FIRE);

    EXPECT_EQ(Describe(EFFECT_DUST), ":effect/etc/dust/dust.mse");
    EXPECT_EQ(Describe(EFFECT_STUN), "Bip01 Head:effect/etc/stun/stun.mse");
    EXPECT_EQ(Describe(GLOW_PRECIOUS_ARMOUR), "Bip01:pc/common/effect/armor/armor-5-1.mse")
        << "the later of two entries should win";
    EXPECT_EQ(Describe(EFFECT_BLOCK), ""); // no file is registered for it
    EXPECT_EQ(game.GetEmoticon(EMOTICON_SWEAT), "(sweat)");
    EXPECT_EQ(game.GetEmoticon(EMOTICON_QUESTION), "(question)");
    EXPECT_EQ(game.GetEmoticon(EMOTICON_FISH), "") << "the fish has no text";
}
