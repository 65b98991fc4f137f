#include "effects/DamageEffectManager.h"
#include "entities/Emotion.h"
#include "entities/tests/EntityTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
// Records the damage numbers that are shown: "5", "7!" for a critical hit, or "miss".
struct FakeDamageNumbers final : DamageEffectManager
{
    void Created() override
    {
        // NOLINTNEXTLINE(bugprone-parent-virtual-call): without its systems
        SingletonBehaviour<DamageEffectManager>::Created();
    }
    void Create(Ref<Object>, int32_t damage, bool isMiss, bool isCritical, bool) override
    {
        RecordEvent(isMiss ? "miss" : fmt::format("{}{}", damage, isCritical ? "!" : ""));
    }
};

struct EntityActions : EntityTest
{
    bool ObeysServer(GameEntity& entity)
    {
        static float rotation = 0;
        rotation += 1;
        entity.PushTCPState(GetServerTime(), entity.GetPixelPosition(), rotation, FUNC_WAIT, 0, 0);
        AdvanceTime(0.12); // these commands are carried out 0.1 seconds late
        return entity.GetRotation() == rotation;
    }
};
}

TEST_F(EntityActions, DamageNumbersAppearOneByOne)
{
    Object::Create("Numbers")->Add<FakeDamageNumbers>();
    GameEntity& wolf = AddMob(Wolf);
    struct Hit
    {
        int damage, flags; // EnumDamageFlag
    };
    const auto showHits = [&](std::initializer_list<Hit> hits) { // returns "|" and what was shown for each frame
        for (const Hit& hit : hits)
            wolf.AddDamageEffect(hit.damage, EnumDamageFlag(hit.flags), false, false);
        std::string frames;
        for (size_t i = 0; i < hits.size(); ++i)
        {
            AdvanceTime(0.02);
            frames += "|" + TakeEvents();
        }
        return frames;
    };
    EXPECT_EQ(showHits({{5, DAMAGE_NORMAL}, {7, DAMAGE_CRITICAL}, {0, DAMAGE_BLOCK}}), "|5|7!|miss");
    // A hit without damage is shown only if it is critical or a miss.
    EXPECT_EQ(
        showHits({{0, DAMAGE_CRITICAL}, {3, DAMAGE_CRITICAL | DAMAGE_DODGE}, {0, DAMAGE_NORMAL}, {-1, DAMAGE_NORMAL}}),
        "|0!|miss||");
    // The hit after these clears the whole queue, so only that one is shown.
    constexpr int MaxPending = 128;
    for (int i = 1; i <= MaxPending + 1; ++i)
        wolf.AddDamageEffect(i, DAMAGE_NORMAL, false, false);
    AdvanceTime(0.1);
    EXPECT_EQ(TakeEvents(), "129") << "older hits should be dropped if there are too many";
}

TEST_F(EntityActions, FishingLineIsCastAhead)
{
    GameEntity& angler = AddPlayer();
    angler.MoveToDirection(0); // looks in another direction first
    angler.Stop();
    angler.StartFishing(-90);
    EXPECT_NEAR(angler.GetActorBody()->GetFishingPosition().x, 6, 0.001f); // the length of the line
    AdvanceTime(0.04);
    EXPECT_FLOAT_EQ(angler.GetRotation(), 270);
}

TEST_F(EntityActions, IdleEntityStartsMotionAtOnce)
{
    GameEntity& dancer = AddPlayer();
    AdvanceTime(0.5); // the idle motion takes 2 seconds
    dancer.ActEmotion(NAME_SLAP_HIT_START);
    AdvanceTime(0.05);
    EXPECT_EQ(dancer.GetActor()->GetMotionName(), NAME_SLAP_HIT_START);

    GameEntity& miner = AddPlayer();
    AdvanceTime(0.5);
    for (int i = 0; i < 3; ++i)
        miner.PushOnceMotion(NAME_DIG, 0.1f, 1); // overlaps the one before by 0.1 seconds
    AdvanceTime(2.5);
    EXPECT_EQ(miner.GetActor()->GetMotionName(), NAME_DIG);
    AdvanceTime(0.4);
    EXPECT_EQ(miner.GetActor()->GetMotionName(), NAME_WAIT) << "each dig should take a second";
}

TEST_F(EntityActions, RunnerArrivesBeforeGesture)
{
    GameEntity& runner = AddPlayer();
    constexpr float Rotation = 90;
    const glm::vec3 destination(0, 0, -3);
    runner.PushTCPState(GetServerTime(), destination, Rotation, FUNC_MOVE, 0);
    AdvanceTime(0.5);
    runner.PushTCPState(GetServerTime(), destination, Rotation, FUNC_WAIT, 0);
    runner.ActEmotion(NAME_SLAP_HIT_START); // gestures come by chat, which isn't delayed
    AdvanceTime(0.2);
    EXPECT_TRUE(runner.IsMoving());
    AdvanceTime(0.5);
    EXPECT_EQ(runner.GetActor()->GetMotionName(), NAME_SLAP_HIT_START);
    AdvanceTime(3);
    EXPECT_LT(glm::distance(runner.GetPixelPosition(), destination), 0.1f);
    EXPECT_FLOAT_EQ(runner.GetRotation(), Rotation);
}

TEST_F(EntityActions, TwoPlayersMeetForKiss)
{
    EntityCreateData herData;
    herData.Race = MAIN_RACE_ASSASSIN_W;
    herData.PosZ = -4;
    GameEntity &he = AddPlayer(), &she = AddPlayer(herData);
    he.ActDualEmotion(she, NAME_SLAP_HIT_START, NAME_KISS_START);
    EXPECT_FALSE(ObeysServer(she));
    AdvanceTime(0.6);
    EXPECT_TRUE(he.IsMoving());
    AdvanceTime(1);
    EXPECT_EQ(he.GetActor()->GetMotionName(), NAME_KISS_WITH_WARRIOR); // for an assassin: the names are one off
    EXPECT_EQ(she.GetActor()->GetMotionName(), NAME_SLAP_HIT_START);
    EXPECT_NEAR(he.GetPixelPosition().z, -3, 0.1f);
    AdvanceTime(2);
    EXPECT_TRUE(ObeysServer(he) && ObeysServer(she));
}

TEST_F(EntityActions, PartnerGoesAfterKissWhereTheirPlayerHasStopped)
{
    EntityCreateData herData;
    herData.PosZ = -4;
    GameEntity &he = AddPlayer(), &she = AddPlayer(herData);
    he.ActDualEmotion(she, NAME_KISS_START, NAME_KISS_START);
    she.PushTCPState(GetServerTime(), {3, 0, -4}, 0, FUNC_WAIT, 0); // on her own client, the kiss was over earlier
    AdvanceTime(1);
    EXPECT_NEAR(she.GetPixelPosition().x, 0, 0.1f);
    AdvanceTime(8);
    EXPECT_NEAR(she.GetPixelPosition().x, 3, 0.1f);
}

TEST_F(EntityActions, NewKissReleasesFirstPartner)
{
    EntityCreateData aside, ahead;
    aside.PosX = 4;
    ahead.PosZ = -4;
    GameEntity &he = AddPlayer(), &first = AddPlayer(aside), &second = AddPlayer(ahead);
    he.ActDualEmotion(first, NAME_KISS_START, NAME_KISS_START);
    AdvanceTime(0.7);
    EXPECT_TRUE(he.IsMoving());
    he.ActDualEmotion(second, NAME_KISS_START, NAME_KISS_START);
    EXPECT_TRUE(ObeysServer(first));
    EXPECT_FALSE(ObeysServer(second));
    AdvanceTime(5);
    EXPECT_TRUE(ObeysServer(he) && ObeysServer(second));
    EXPECT_NEAR(he.GetPixelPosition().z, -3, 0.1f);
}

TEST_F(EntityActions, WaitForKissAlwaysEnds)
{
    const auto startKiss = [&](float distance) -> std::pair<GameEntity&, GameEntity&> {
        EntityCreateData herData;
        herData.PosZ = -distance;
        GameEntity &he = AddPlayer(), &she = AddPlayer(herData);
        he.ActDualEmotion(she, NAME_KISS_START, NAME_KISS_START);
        return {he, she};
    };
    {
        const auto [he, she] = startKiss(4);
        characters.DestroyEntity(she.GetVID());
        AdvanceTime(0.7);
        EXPECT_TRUE(ObeysServer(he));
    }
    {
        const auto [he, she] = startKiss(4);
        characters.DestroyEntity(he.GetVID());
        EXPECT_TRUE(ObeysServer(she));
    }
    {
        const auto [he, she] = startKiss(4);
        he.Die();
        AdvanceTime(0.02);
        EXPECT_TRUE(ObeysServer(she));
    }
    {
        const auto [he, she] = startKiss(4);
        AdvanceTime(0.7);
        he.Stop(); // hit, or led elsewhere
        AdvanceTime(0.02);
        EXPECT_TRUE(ObeysServer(she));
    }
    {
        const auto [he, she] = startKiss(150); // too far
        AdvanceTime(9.8);
        EXPECT_FALSE(ObeysServer(she));
        AdvanceTime(0.2);
        EXPECT_TRUE(ObeysServer(she));
    }
    const auto [he, she] = startKiss(0); // both at the same position
    AdvanceTime(0.7);
    EXPECT_TRUE(std::isfinite(he.GetPixelPosition().x));
}

TEST_F(EntityActions, EmoticonsAreOneSecondApart)
{
    GameEntity& hero = AddPlayer();
    const auto canShowEmoticon = [&] {
        TakeEvents();
        hero.SetEmoticon(EMOTICON_HAPPY);
        for (const auto& effect : Effects().all)
            effect->isAlive = false; // only the time counts
        return TakeEvents().find("effect:") != std::string::npos;
    };
    AdvanceTime(1.1);
    EXPECT_TRUE(canShowEmoticon());
    AdvanceTime(0.5);
    EXPECT_FALSE(canShowEmoticon());
    AdvanceTime(0.6);
    EXPECT_TRUE(canShowEmoticon());
}

TEST_F(EntityActions, RiderHasHigherEmoticon)
{
    const auto getEmoticonHeight = [this](uint32_t mount) {
        EntityCreateData data;
        data.MountVnum = mount;
        GameEntity& hero = AddPlayer(data);
        AdvanceTime(1.1);
        hero.SetEmoticon(EMOTICON_HAPPY);
        return Effects().all.back()->position.y;
    };
    EXPECT_GT(getEmoticonHeight(Pony), getEmoticonHeight(0) + 0.5f) << "otherwise the rider's name would hide it";
}

TEST_F(EntityActions, EmotionsHaveNamesAndCommands)
{
    EXPECT_EQ(Emotion::All().size(), 21u);
    EXPECT_EQ(Emotion::GetName(EMOTION_KISS), "Kiss");
    EXPECT_EQ(Emotion::GetCommand(EMOTION_CHEERS_1), "/cheer1");
    constexpr auto Unknown = EnumEmotion(50);
    EXPECT_EQ(Emotion::GetIcon(Unknown) + Emotion::GetName(Unknown), "");
}

TEST_F(EntityActions, EmpireSignDisappearsAtDeath)
{
    AddMain({.EmpireID = 1});
    GameEntity& other = AddPlayer({.EmpireID = 2});
    AdvanceTime(0.1);
    const auto getScaleOfSign = [] {
        const auto sign = std::ranges::find(Effects().all, "effect/etc/empire/empire_b.mse",
                                            [](const auto& effect) { return effect->name; });
        return sign == Effects().all.end() ? -1 : (*sign)->scale;
    };
    EXPECT_EQ(getScaleOfSign(), 1);
    other.Die();
    AdvanceTime(0.1);
    EXPECT_EQ(getScaleOfSign(), 0);
}
