#include "effects/AudioEventManager.h"
#include "effects/DamageEffectManager.h"
#include "effects/DamageTextThrottleManager.h"
#include "testing/Testing.h"
#include "ui/Widgets.h"
#include <set>

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct DamageNumbers : SceneTest
{
    DamageNumbers()
    {
        Assets::Init();
        RegisterWidgets();
        RegisterComponent<DamageText>("DamageText");
        Object::Create("Camera")->Add<Camera>();
        parent = Object::Create("DamageEffects");
        numbers = parent->Add<DamageEffectManager>();
        target = Object::Create("Target");
        target->SetPosition({0, 0, 5});
    }
    std::string Shown() const
    {
        std::string texts;
        for (const Ref<Label>& label : parent->AllInChildren<Label>())
            texts += label->Text() + " ";
        return texts;
    }
    Ref<Object> parent, target;
    Ref<DamageEffectManager> numbers;
};
}

TEST_F(DamageNumbers, NumbersRiseFadeAndEndWithinOneSecond)
{
    numbers->Create(target, 0, false, false, false);
    numbers->Create(target, -1, false, true, true);
    numbers->Create(target, 50, true, false, false);
    EXPECT_EQ(Shown(), "0 4294967295 Miss ");
    const auto number = parent->Child(0);
    EXPECT_EQ(number->Position(), glm::vec3(0, 2, 5)) << "the number should begin above the character";
    std::set<float> places;
    for (const Ref<Label>& label : parent->AllInChildren<Label>())
        places.insert(label->Host()->LocalPosition().x);
    EXPECT_EQ(places.size(), 3u) << "the numbers should be side by side";
    Frames(13, 0.05);
    EXPECT_NEAR(number->InChildren<Label>()->Alpha(), 0.65f, 0.001f);
    Frames(8, 0.05);
    EXPECT_EQ(Shown(), "");
    for (int i = 0; i < 130; ++i)
        numbers->Create(target, 1, false, false, false);
    EXPECT_EQ(numbers->CountActive(), 129u);
}

TEST_F(DamageNumbers, ManyHitsAtOnceBecomeOneNumber)
{
    const auto throttle = Object::Create("Throttle")->Add<DamageTextThrottleManager>();
    for (int i = 0; i < 4; ++i)
    {
        const auto monster = Object::Create("Monster");
        monster->SetPosition({i * 0.3f, 0, 5});
        throttle->RequestDamageText(monster, 50, false, false, false);
        if (i == 3) throttle->RequestDamageText(monster, 0, true, false, false);
        Frames(1, 0.02);
    }
    EXPECT_EQ(Shown(), "Miss ");
    Frames(3, 0.02);
    EXPECT_EQ(Shown(), "Miss 200 ");
}

TEST_F(DamageNumbers, NumbersBesideCameraTakeNoRoomFromOthers)
{
    const Ref<Object> aside = Object::Create("Aside");
    for (const glm::vec3 place : {glm::vec3(4, -2, 1), {4, -2, 0.8f}, {8, -2, 1.5f}, {30, -2, 1.7f}, {0, -2, -5}})
    {
        aside->SetPosition(place);
        numbers->Create(target, 50, false, false, false);
        numbers->Create(aside, 70, true, true, false); // the player's own number has priority
        Frames(10, 0.01);
        for (const Ref<Label>& label : parent->AllInChildren<Label>())
            if (label->Text() == "50") EXPECT_EQ(label->Alpha(), 1) << place.x << " " << place.z;
        Frames(11, 0.1);
    }
}

namespace
{
struct WorldSounds : SceneTest
{
    WorldSounds()
    {
        Object::Create("Camera")->Add<Camera>();
        all = Object::Create("Sounds")->Add<AudioEventManager>();
        all->SetGrid({-50, -50}, 20);
    }
    void Ask(glm::vec3 at, int actor) { all->RequestAudioEvent(at, clip, 1, 1, actor, false, false); }
    size_t PlayingAfterAFrame()
    {
        Frames(1, 0.01);
        return all->CountPlaying();
    }
    Asset<Sound> clip = Asset<Sound>::Make(Sound{.rate = 100, .channels = 1, .samples = std::vector<int16_t>(500)});
    Ref<AudioEventManager> all;
};
}

TEST_F(WorldSounds, FiveSoundsStartPerFrameAndFifteenPlayAtOnce)
{
    for (int i = 0; i < 16; ++i)
        Ask(glm::vec3(std::cos(float(i) * 0.3926991f), 0, std::sin(float(i) * 0.3926991f)) * 40.0f, i);
    for (const size_t playing : {5u, 10u, 15u, 15u})
        EXPECT_EQ(PlayingAfterAFrame(), playing);
    Ask({10, 0, 0}, 99);
    EXPECT_EQ(PlayingAfterAFrame(), 15u) << "a nearer sound should replace another one";
}

TEST_F(WorldSounds, CacheKeepsFiftyRecentClips)
{
    const auto clips = [](size_t count) {
        std::vector<Asset<Sound>> made;
        while (made.size() < count)
            made.push_back(Asset<Sound>::Make(Sound{.rate = 100, .channels = 1, .samples = std::vector<int16_t>(500)}));
        return made;
    };
    Ask({10, 0, 0}, 1);
    for (const auto& other : clips(60))
        all->RequestAudioEvent({0, 0, 90}, other, 1, 1, 2, false, false);
    EXPECT_EQ(all->CountCachedClips(), 50u);
    EXPECT_EQ(PlayingAfterAFrame(), 0u) << "a sound whose clip has left the cache should not play";
    Frames(800, 0.1);
    EXPECT_EQ(all->CountCachedClips(), 0u);
}

TEST_F(WorldSounds, OneActorPerCellIsHeardAndNoneFromAfar)
{
    Ask({11, 0, 1}, 1);
    Ask({11, 0, 1}, 2);
    Ask({11, 0, 1}, 1);
    EXPECT_EQ(PlayingAfterAFrame(), 2u) << "the second actor should be silent";
    Ask({-30, 0, 0}, 3);
    Ask({-10, 0, 0}, 4);
    EXPECT_EQ(PlayingAfterAFrame(), 4u) << "also where x is negative";
    Ask({0, 0, 50.01f}, 5);
    EXPECT_EQ(PlayingAfterAFrame(), 4u);
    Ask({0, 0, 50}, 6);
    EXPECT_EQ(PlayingAfterAFrame(), 5u);
}
