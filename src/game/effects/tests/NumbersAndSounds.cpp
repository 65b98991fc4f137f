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
struct Hit
{
    int32_t damage;
    bool isMiss = false, isCritical = false, isOnPlayer = false;
};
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
    std::string ShownNumbers() const
    {
        std::string texts;
        for (const Ref<Label>& label : parent->AllInChildren<Label>())
            texts += label->Text() + " ";
        return texts;
    }
    void ShowNumber(Ref<Object> victim, const Hit& hit)
    {
        numbers->Create(victim, hit.damage, hit.isMiss, hit.isCritical, hit.isOnPlayer);
    }
    Ref<Object> parent, target;
    Ref<DamageEffectManager> numbers;
};
}

TEST_F(DamageNumbers, NumbersRiseFadeAndEndWithinOneSecond)
{
    ShowNumber(target, {.damage = 0});
    ShowNumber(target, {.damage = -1, .isCritical = true, .isOnPlayer = true}); // shown as an unsigned number
    ShowNumber(target, {.damage = 50, .isMiss = true});
    EXPECT_EQ(ShownNumbers(), "0 4294967295 Miss ");
    const auto number = parent->Child(0);
    EXPECT_EQ(number->Position(), glm::vec3(0, 2, 5)) << "the number should begin above the character";
    std::set<float> offsets;
    for (const Ref<Label>& label : parent->AllInChildren<Label>())
        offsets.insert(label->Host()->LocalPosition().x);
    EXPECT_EQ(offsets.size(), 3u) << "the numbers should be side by side";
    Frames(13, 0.05);
    EXPECT_NEAR(number->FindInChildren<Label>()->Alpha(), 0.65f, 0.001f); // after 0.65 s; it fades from 0.3 s on
    Frames(8, 0.05);
    EXPECT_EQ(ShownNumbers(), "");
    for (int i = 0; i < 130; ++i) // a new one is only dropped if more than 128 are shown
        ShowNumber(target, {.damage = 1});
    EXPECT_EQ(numbers->CountActive(), 129u) << "further ones should be dropped";
}

TEST_F(DamageNumbers, ManyHitsAtOnceBecomeOneNumber)
{
    const auto throttle = Object::Create("Throttle")->Add<DamageTextThrottleManager>();
    const auto request = [&](Ref<Object> victim, const Hit& hit) {
        throttle->RequestDamageText(victim, hit.damage, hit.isMiss, hit.isCritical, hit.isOnPlayer);
    };
    for (int i = 0; i < 4; ++i)
    {
        const auto monster = Object::Create("Monster");
        monster->SetPosition({i * 0.3f, 0, 5});
        request(monster, {.damage = 50});
        const bool isLast = i == 3;
        if (isLast) request(monster, {.damage = 0, .isMiss = true}); // misses aren't merged
        Frames(1, 0.02);
    }
    EXPECT_EQ(ShownNumbers(), "Miss ");
    Frames(3, 0.02);
    EXPECT_EQ(ShownNumbers(), "Miss 200 ");
}

TEST_F(DamageNumbers, InvisibleNumbersBesideCameraHideNoOthers)
{
    const Ref<Object> beside = Object::Create("Beside");
    for (const glm::vec3 position : {glm::vec3(4, -2, 1), {4, -2, 0.8f}, {8, -2, 1.5f}, {30, -2, 1.7f}, {0, -2, -5}})
    {
        beside->SetPosition(position);
        ShowNumber(target, {.damage = 50});
        ShowNumber(beside, {.damage = 70, .isMiss = true, .isCritical = true});
        Frames(10, 0.01);
        for (const Ref<Label>& label : parent->AllInChildren<Label>())
            if (label->Text() == "50") EXPECT_EQ(label->Alpha(), 1) << position.x << " " << position.z;
        Frames(11, 0.1); // until both have ended
    }
}

namespace
{
struct WorldSounds : SceneTest
{
    static constexpr float Volume = 1, Pitch = 1;
    static constexpr bool IsMovement = false, IsMainActor = false;
    WorldSounds()
    {
        Object::Create("Camera")->Add<Camera>();
        manager = Object::Create("Sounds")->Add<AudioEventManager>();
        manager->SetGrid({-50, -50}, 20);
    }
    void RequestSound(glm::vec3 position, int actorId)
    {
        manager->RequestAudioEvent(position, clip, Volume, Pitch, actorId, IsMovement, IsMainActor);
    }
    size_t CountPlayingInNextFrame()
    {
        Frames(1, 0.01);
        return manager->CountPlaying();
    }
    Asset<Sound> clip = Asset<Sound>::Make(Sound{.rate = 100, .channels = 1, .samples = std::vector<int16_t>(500)});
    Ref<AudioEventManager> manager;
};
}

TEST_F(WorldSounds, FiveSoundsStartPerFrameAndFifteenPlayAtOnce)
{
    constexpr int Actors = 16;
    for (int i = 0; i < Actors; ++i) // on a circle around the listener
    {
        const float angle = float(i) * 6.2831853f / Actors;
        RequestSound(glm::vec3(std::cos(angle), 0, std::sin(angle)) * 40.0f, i);
    }
    for (const size_t playing : {5u, 10u, 15u, 15u})
        EXPECT_EQ(CountPlayingInNextFrame(), playing);
    RequestSound({10, 0, 0}, 99);
    EXPECT_EQ(CountPlayingInNextFrame(), 15u) << "a nearer sound should replace another one";
}

TEST_F(WorldSounds, CacheKeepsFiftyRecentClips)
{
    std::vector<Asset<Sound>> others;
    for (int i = 0; i < 60; ++i)
        others.push_back(Asset<Sound>::Make(Sound{.rate = 100, .channels = 1, .samples = std::vector<int16_t>(500)}));
    RequestSound({10, 0, 0}, 1);
    for (const Asset<Sound>& other : others)
        manager->RequestAudioEvent({0, 0, 90}, other, Volume, Pitch, 2, IsMovement, IsMainActor);
    EXPECT_EQ(manager->CountCachedClips(), 50u);
    EXPECT_EQ(CountPlayingInNextFrame(), 0u) << "a sound whose clip has left the cache should not play";
    Frames(800, 0.1); // clips leave the cache after a minute without use
    EXPECT_EQ(manager->CountCachedClips(), 0u);
}

TEST_F(WorldSounds, OneActorPerCellIsHeardAndNoneBeyondFiftyMetres)
{
    RequestSound({11, 0, 1}, 1);
    RequestSound({11, 0, 1}, 2);
    RequestSound({11, 0, 1}, 1);
    EXPECT_EQ(CountPlayingInNextFrame(), 2u) << "the second actor should be silent";
    RequestSound({-30, 0, 0}, 3);
    RequestSound({-10, 0, 0}, 4);
    EXPECT_EQ(CountPlayingInNextFrame(), 4u) << "also where x is negative";
    RequestSound({0, 0, 50.01f}, 5);
    EXPECT_EQ(CountPlayingInNextFrame(), 4u) << "too far away";
    RequestSound({0, 0, 50}, 6);
    EXPECT_EQ(CountPlayingInNextFrame(), 5u);
}
