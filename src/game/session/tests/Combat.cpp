#include "CombatTest.h"
#include "OtherPlayer.h"
#include "actors/Actor.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Combat : CombatTest
{
    struct AttackSkill
    {
        const MetaData::SkillData& data;
        uint32_t slot;
    };
    static std::vector<AttackSkill> AttackSkills() // without those that need a horse
    {
        std::vector<AttackSkill> skills;
        for (const MetaData::SkillData& skill : MetaData::SkillData::All())
        {
            const auto slot = GamePlayer::Instance().GetSkillSlotIndex(skill.Id);
            if (slot && skill.IsAttackSkill() && !skill.IsHorseSkill()) skills.push_back({skill, uint32_t(*slot)});
        }
        return skills;
    }
    static bool WaitForEndOfSkill()
    {
        return WaitUntil([] { return !GamePlayer::Instance().GetMainActor()->IsUsingSkill(); });
    }
};
}

TEST_P(Combat, AttacksAndShotsHurtEnemy)
{
    const Ref<IGameEntity> character = GamePlayer::Instance().GetMainActor();
    const bool isArcher = GetParam().arrows != 0;
    ASSERT_EQ(character->IsBowMode(), isArcher);
    const DevServer::WorldEntity& dog = SpawnDog({isArcher ? 10 : 1, 0});
    GamePlayer::Instance().SetTarget(dog.Vid(), true);
    character->AttackToDestEntityDirection(*CharacterManager::Instance().GetEntity(dog.Vid()), nullptr);
    EXPECT_TRUE(WaitUntil([&] { return IsHurt(dog); }));
}

TEST_P(Combat, SkillsHurtNearbyEnemy)
{
    GamePlayer& player = GamePlayer::Instance();
    const std::vector<AttackSkill> skills = AttackSkills();
    EXPECT_GE(skills.size(), 2u);
    for (const auto& [skill, slot] : skills)
    {
        ASSERT_NO_FATAL_FAILURE(LearnSkill(skill));
        const DevServer::WorldEntity& dog = SpawnDog({1, 0});
        player.SetTarget(dog.Vid(), true);
        EXPECT_TRUE(player.UseSkill(slot)) << skill.Id;
        EXPECT_TRUE(WaitUntil([&] { return IsHurt(dog); })) << skill.Id;
        server.GameWorld.Remove(dog.Vid());
        EXPECT_TRUE(WaitForEndOfSkill()) << skill.Id;
    }
    EXPECT_TRUE(WaitUntil([&] { return !player.IsAnyItemById(ItemIds::PoisonBottle); }))
        << "the poison bottles should be used up";
}

TEST_P(Combat, SkillsHitPromisedNumberOfEnemies)
{
    constexpr int DogCount = 8; // the client doesn't show more that stand so close together
    GamePlayer& player = GamePlayer::Instance();
    for (const auto& [skill, slot] : AttackSkills())
    {
        ASSERT_NO_FATAL_FAILURE(LearnSkill(skill));
        const int targetCount =
            std::min(skill.GetTargetCount(player.GetSkillCurrentEfficientPercentage(slot)), DogCount);
        if (targetCount < 2) continue;
        std::vector<const DevServer::WorldEntity*> dogs; // in a circle around the character
        for (float i = 0; i < DogCount; ++i)
            dogs.push_back(&SpawnDog({2 * std::cos(i), 2 * std::sin(i)}));
        const auto hurtCount = [&] {
            return std::ranges::count_if(dogs, [](const DevServer::WorldEntity* dog) { return IsHurt(*dog); });
        };
        player.SetTarget(0, true); // the player only presses the button
        EXPECT_TRUE(player.UseSkill(slot)) << skill.Id;
        EXPECT_TRUE(WaitUntil([&] { return hurtCount() >= targetCount; })) << skill.Id;
        EXPECT_TRUE(WaitForEndOfSkill()) << skill.Id;
        EXPECT_EQ(hurtCount(), targetCount) << skill.Id;
        for (const DevServer::WorldEntity* dog : dogs)
            server.GameWorld.Remove(dog->Vid());
    }
}

INSTANTIATE_TEST_SUITE_P(AllBuilds, Combat, AllCharacterBuilds());

namespace
{
using CharacterSkills = WorldTest;
}

TEST_F(CharacterSkills, ComboStaysActiveUntilSwitchedOff)
{
    GamePlayer& player = GamePlayer::Instance();
    const auto waitForCombo = [&](bool isActive) {
        return FramesUntil([&] { return IsInGame() && player.IsSkillActive(SkillIndex_Combo) == isActive; });
    };
    DevServer::RunCommand(server, fmt::format("skill {} 2", SkillIndex_Combo));
    ASSERT_TRUE(FramesUntil([&] { return player.GetSkillLevel(SkillIndex_Combo) == 2; }));
    EXPECT_TRUE(player.ClickSkillSlot(SkillIndex_Combo));
    EXPECT_TRUE(waitForCombo(true));
    DevServer::RunCommand(server, "warp map_b1/square");
    ASSERT_TRUE(FramesUntil([&] { return CurrentMap() == "map_b1" && IsInGame(); }));
    EXPECT_TRUE(waitForCombo(true));
    EXPECT_TRUE(player.ClickSkillSlot(SkillIndex_Combo));
    EXPECT_TRUE(waitForCombo(false));
}

// All characters of this level have learned to ride.
TEST_F(CharacterSkills, TrainedRiderIsFasterOnHorseback)
{
    const uint8_t& speed = ServerPlayer().Body().visibleState.MovingSpeed;
    const int speedOnFoot = speed;
    GameRequests::SendCommand("/user_horse_ride");
    EXPECT_TRUE(FramesUntil([&] { return speed > speedOnFoot; }));
    GameRequests::SendCommand("/ride"); // gets off
    EXPECT_TRUE(FramesUntil([&] { return speed == speedOnFoot; }));
}

namespace
{
struct Challenges : WorldTest // outside of the village, where duels are possible
{
    Challenges()
    {
        SimplePlayerInformation& character = server.GameWorld.FindAccount("corvane")->characters[0].info;
        const glm::vec2 field = server.GameWorld.atlas.Find("map_a1/field-1")->position;
        character.X = int32_t(field.x);
        character.Y = int32_t(field.y);
        server.GameWorld.monsters.spawns.clear();
    }
};
}

TEST_F(Challenges, ChallengerHasSignAgainAfterReturn)
{
    constexpr float OutOfSight = 200; // units
    const glm::vec2 position = ServerPlayer().Body().Destination();
    OtherPlayer selka(server);
    const auto placeSelka = [&](float distance) {
        selka.connection->Body().SetPosition(position + glm::vec2(distance, 0));
        server.GameWorld.RefreshViews();
    };
    const auto hasSign = [&] {
        const Ref<IGameEntity> shown = CharacterManager::Instance().GetEntity(selka.vid);
        return shown && std::ranges::any_of(
                            static_cast<const Actor&>(*shown->GetActor()).GetAttachingEffects(),
                            [](const AttachingEffect& effect) { return uint32_t(effect.EffectIndex) == EFFECT_PVP; });
    };
    placeSelka(2);
    ASSERT_TRUE(FramesUntil([&] { return bool(CharacterManager::Instance().GetEntity(selka.vid)); }));
    selka.Say(fmt::format("/pvp {}", GamePlayer::Instance().GetMainCharacterIndex()));
    EXPECT_TRUE(FramesUntil(hasSign));
    placeSelka(OutOfSight);
    ASSERT_TRUE(FramesUntil([&] { return !CharacterManager::Instance().GetEntity(selka.vid); }));
    placeSelka(2);
    EXPECT_TRUE(FramesUntil(hasSign));
}
