#include "effects/DamageEffectManager.h"
#include "entities/Emotion.h"
#include "entities/tests/EntityTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct FakeNumbers final : DamageEffectManager
{
    void Created() override
    {
        SingletonBehaviour<DamageEffectManager>::Created();
    } // NOLINT(bugprone-parent-virtual-call): without its systems
    void Create(Ref<Object>, int32_t damage, bool miss, bool critical, bool) override
    {
        RecordEvent(miss ? "miss" : fmt::format("{}{}", damage, critical ? "!" : ""));
    }
};

struct EntityDeeds : EntityTest
{
    bool MayCommand(GameEntity& entity) // whether it obeys commands from the server
    {
        static float rotation = 0;
        entity.PushTCPState(Now(), entity.GetPixelPosition(), rotation += 1, FUNC_WAIT, 0, 0);
        Pass(0.12);
        return entity.GetRotation() == rotation;
    }
};
}

TEST_F(EntityDeeds, DamageIsShownOneByOne)
{
    Object::Create("Numbers")->Add<FakeNumbers>();
    GameEntity& wolf = AddMob(Wolf);
    const auto shown = [&](std::initializer_list<std::pair<int, int>> hits) {
        for (const auto& [damage, flag] : hits)
            wolf.AddDamageEffect(damage, EnumDamageFlag(flag), false, false);
        std::string all;
        for (size_t i = 0; i < hits.size(); ++i)
        {
            Pass(0.02);
            all += "|" + TakeEvents();
        }
        return all;
    };
    EXPECT_EQ(shown({{5, DAMAGE_NORMAL}, {7, DAMAGE_CRITICAL}, {0, DAMAGE_BLOCK}}), "|5|7!|miss");
    EXPECT_EQ(
        shown({{0, DAMAGE_CRITICAL}, {3, DAMAGE_CRITICAL | DAMAGE_DODGE}, {0, DAMAGE_NORMAL}, {-1, DAMAGE_NORMAL}}),
        "|0!|miss||");
    for (int i = 1; i <= 129; ++i)
        wolf.AddDamageEffect(i, DAMAGE_NORMAL, false, false);
    Pass(0.1);
    EXPECT_EQ(TakeEvents(), "129");
}

TEST_F(EntityDeeds, FishingLineIsCastAhead)
{
    GameEntity& angler = AddPlayer();
    angler.MoveToDirection(0); // faces elsewhere before
    angler.Stop();
    angler.StartFishing(-90);
    EXPECT_NEAR(angler.GetActorBody()->GetFishingPosition().x, 6, 0.001f);
    Pass(0.04);
    EXPECT_FLOAT_EQ(angler.GetRotation(), 270);
}

TEST_F(EntityDeeds, IdleEntityStartsMotionAtOnce)
{
    GameEntity& dancer = AddPlayer();
    Pass(0.5); // its idle motion goes on for seconds
    dancer.ActEmotion(NAME_SLAP_HIT_START);
    Pass(0.05);
    EXPECT_EQ(dancer.GetActor()->GetMotionName(), NAME_SLAP_HIT_START);

    GameEntity& miner = AddPlayer();
    Pass(0.5);
    for (int i = 0; i < 3; ++i)
        miner.PushOnceMotion(NAME_DIG, 0.1f, 1);
    Pass(2.5);
    EXPECT_EQ(miner.GetActor()->GetMotionName(), NAME_DIG);
    Pass(0.4);
    EXPECT_EQ(miner.GetActor()->GetMotionName(), NAME_WAIT) << "each dig should take a second";
}

TEST_F(EntityDeeds, TwoPlayersMeetForKiss)
{
    EntityCreateData her;
    her.Race = MAIN_RACE_ASSASSIN_W;
    her.PosZ = -4;
    GameEntity &he = AddPlayer(), &she = AddPlayer(her);
    he.ActDualEmotion(she, NAME_SLAP_HIT_START, NAME_KISS_START);
    EXPECT_FALSE(MayCommand(she));
    Pass(0.6);
    EXPECT_TRUE(he.IsMoving());
    Pass(1);
    EXPECT_EQ(he.GetActor()->GetMotionName(), NAME_KISS_WITH_WARRIOR);
    EXPECT_EQ(she.GetActor()->GetMotionName(), NAME_SLAP_HIT_START);
    EXPECT_NEAR(he.GetPixelPosition().z, -3, 0.1f);
    Pass(2);
    EXPECT_TRUE(MayCommand(he) && MayCommand(she));
}

TEST_F(EntityDeeds, NewKissReleasesFirstPartner)
{
    EntityCreateData aside, ahead;
    aside.PosX = 4;
    ahead.PosZ = -4;
    GameEntity &he = AddPlayer(), &first = AddPlayer(aside), &second = AddPlayer(ahead);
    he.ActDualEmotion(first, NAME_KISS_START, NAME_KISS_START);
    Pass(0.7);
    EXPECT_TRUE(he.IsMoving());
    he.ActDualEmotion(second, NAME_KISS_START, NAME_KISS_START);
    EXPECT_TRUE(MayCommand(first));
    EXPECT_FALSE(MayCommand(second));
    Pass(5);
    EXPECT_TRUE(MayCommand(he) && MayCommand(second));
    EXPECT_NEAR(he.GetPixelPosition().z, -3, 0.1f);
}

TEST_F(EntityDeeds, WaitForKissAlwaysEnds)
{
    const auto begin = [&](float distance) -> std::pair<GameEntity&, GameEntity&> {
        EntityCreateData her;
        her.PosZ = distance;
        GameEntity &he = AddPlayer(), &she = AddPlayer(her);
        he.ActDualEmotion(she, NAME_KISS_START, NAME_KISS_START);
        return {he, she};
    };
    {
        const auto [he, she] = begin(-4);
        characters.DestroyEntity(she.GetVID());
        Pass(0.7);
        EXPECT_TRUE(MayCommand(he));
    }
    {
        const auto [he, she] = begin(-4);
        characters.DestroyEntity(he.GetVID());
        EXPECT_TRUE(MayCommand(she));
    }
    {
        const auto [he, she] = begin(-4);
        he.Die();
        Pass(0.02);
        EXPECT_TRUE(MayCommand(she));
    }
    {
        const auto [he, she] = begin(-4);
        Pass(0.7);
        he.Stop(); // hit, or led elsewhere
        Pass(0.02);
        EXPECT_TRUE(MayCommand(she));
    }
    {
        const auto [he, she] = begin(-150); // too far
        Pass(9.8);
        EXPECT_FALSE(MayCommand(she));
        Pass(0.2);
        EXPECT_TRUE(MayCommand(she));
    }
    const auto [he, she] = begin(0); // both at the same place
    Pass(0.7);
    EXPECT_TRUE(std::isfinite(he.GetPixelPosition().x));
}

TEST_F(EntityDeeds, EmoticonsAreOneSecondApart)
{
    GameEntity& hero = AddPlayer();
    const auto shows = [&] {
        TakeEvents();
        hero.SetEmoticon(EMOTICON_HAPPY);
        for (const auto& effect : Effects().all)
            effect->isAlive = false;
        return TakeEvents().find("effect:") != std::string::npos;
    };
    Pass(1.1);
    EXPECT_TRUE(shows());
    Pass(0.5);
    EXPECT_FALSE(shows());
    Pass(0.6);
    EXPECT_TRUE(shows());
}

TEST_F(EntityDeeds, RiderHasHigherEmoticon)
{
    const auto height = [this](uint32_t mount) {
        EntityCreateData data;
        data.MountVnum = mount;
        GameEntity& hero = AddPlayer(data);
        Pass(1.1);
        hero.SetEmoticon(EMOTICON_HAPPY);
        return Effects().all.back()->position.y;
    };
    EXPECT_GT(height(Pony), height(0) + 0.5f) << "otherwise the rider's name would hide it";
}

TEST_F(EntityDeeds, EmotionsHaveNamesAndCommands)
{
    EXPECT_EQ(Emotion::All().size(), 21u);
    EXPECT_EQ(Emotion::GetName(EMOTION_KISS), "Kiss");
    EXPECT_EQ(Emotion::GetCommand(EMOTION_CHEERS_1), "/cheer1");
    EXPECT_EQ(Emotion::GetIcon(EnumEmotion(19)) + Emotion::GetName(EnumEmotion(50)), "");
}

TEST_F(EntityDeeds, EmpireSignDisappearsAtDeath)
{
    AddMain({.EmpireID = 1});
    GameEntity& other = AddPlayer({.EmpireID = 2});
    Pass(0.1);
    const auto size = [] {
        const auto sign = std::ranges::find(Effects().all, "effect/etc/empire/empire_b.mse",
                                            [](const auto& one) { return one->name; });
        return sign == Effects().all.end() ? -1 : (*sign)->scale;
    };
    EXPECT_EQ(size(), 1);
    other.Die();
    Pass(0.1);
    EXPECT_EQ(size(), 0);
}
