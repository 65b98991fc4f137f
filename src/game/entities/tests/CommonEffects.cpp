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
struct Starter final : Component
{
    void Started() override { Start(*this, CommonEffects::Register()); }
};
std::string FileOf(uint32_t effect)
{
    const CommonEffect* found = CommonEffects::Find(effect);
    return found ? std::string(found->attachPoint) + ":" + found->file : "";
}
}

TEST_F(CommonEffectsTest, RegisterLoadsOnePerFrame)
{
    constexpr int Count = 139;
    GameNetworkStream game;
    GameNetworkStream::Create(game);
    Object::Create("Starter")->Add<Starter>();
    Frames(Count - 1);
    EXPECT_EQ(CommonEffects::Find(FLY_SKILL_MUYEONG), nullptr);
    Frames(1);
    ASSERT_NE(CommonEffects::Find(FLY_SKILL_MUYEONG), nullptr);
    EXPECT_EQ(CommonEffects::Find(FLY_SKILL_MUYEONG)->type, INDEX_FLY_TYPE_AUTO_FIRE);

    EXPECT_EQ(FileOf(EFFECT_DUST), ":effect/etc/dust/dust.mse");
    EXPECT_EQ(FileOf(EFFECT_STUN), "Bip01 Head:effect/etc/stun/stun.mse");
    EXPECT_EQ(FileOf(EFFECT_REFINED + 21), "Bip01:pc/common/effect/armor/armor-5-1.mse")
        << "the later of two entries should win";
    EXPECT_EQ(FileOf(EFFECT_BLOCK), "");
    EXPECT_EQ(game.GetEmoticon(0) + game.GetEmoticon(10) + game.GetEmoticon(11), "(sweat)(question)")
        << "the fish has no text";
}
