#include "PlayedFights.h"

using namespace GameMain;
using namespace GameMain::Testing;

TEST_P(PlayedFights, AttacksAndShotsHurtEnemy)
{
    const Ref<IGameEntity> hero = GamePlayer::Instance().GetMainActor();
    ASSERT_EQ(hero->IsBowMode(), GetParam().arrows != 0);
    const DevServer::WorldEntity& dog = PutDogBeside(hero->IsBowMode() ? 10 : 1);
    GamePlayer::Instance().SetTarget(dog.Vid(), true);
    hero->AttackToDestEntityDirection(*CharacterManager::Instance().GetEntity(dog.Vid()), nullptr);
    EXPECT_TRUE(Soon([&] { return dog.health < dog.mostHealth; }));
}

TEST_P(PlayedFights, SkillsHurtNearbyEnemy)
{
    GamePlayer& player = GamePlayer::Instance();
    constexpr uint32_t PoisonBottle = 27996;
    int tried = 0;
    for (const MetaData::SkillData& skill : MetaData::SkillData::All())
    {
        const auto slot = player.GetSkillSlotIndex(skill.Id);
        if (!slot || !skill.IsAttackSkill() || skill.IsHorseSkill()) continue;
        ++tried;
        ASSERT_NO_FATAL_FAILURE(Learn(skill));
        const DevServer::WorldEntity& dog = PutDogBeside(1);
        player.SetTarget(dog.Vid(), true);
        EXPECT_TRUE(player.UseSkill(uint32_t(*slot))) << skill.Id;
        EXPECT_TRUE(Soon([&] { return dog.health < dog.mostHealth; })) << skill.Id;
        server.Data.Remove(dog.Vid());
        EXPECT_TRUE(Soon([&] { return !player.GetMainActor()->IsUsingSkill(); })) << skill.Id;
    }
    EXPECT_GE(tried, 2);
    EXPECT_TRUE(Soon([&] { return !player.IsAnyItemById(PoisonBottle); })) << "the poison bottles should be used up";
}

TEST_P(PlayedFights, SkillsHitPromisedNumberOfEnemies)
{
    constexpr int Dogs = 8; // the client doesn't show more that stand so close together
    GamePlayer& player = GamePlayer::Instance();
    for (const MetaData::SkillData& skill : MetaData::SkillData::All())
    {
        const auto slot = player.GetSkillSlotIndex(skill.Id);
        if (!slot || !skill.IsAttackSkill() || skill.IsHorseSkill()) continue;
        ASSERT_NO_FATAL_FAILURE(Learn(skill));
        const int promised =
            std::min(skill.GetTargetCount(player.GetSkillCurrentEfficientPercentage(uint32_t(*slot))), Dogs);
        if (promised < 2) continue;
        std::vector<const DevServer::WorldEntity*> dogs;
        for (float i = 0; i < Dogs; ++i)
            dogs.push_back(&PutDogBeside(2 * std::cos(i), 2 * std::sin(i)));
        const auto hurt = [&] {
            return std::ranges::count_if(dogs, [](const auto* dog) { return dog->health < dog->mostHealth; });
        };
        player.SetTarget(0, true); // the player only presses the button
        EXPECT_TRUE(player.UseSkill(uint32_t(*slot))) << skill.Id;
        EXPECT_TRUE(Soon([&] { return hurt() >= promised; })) << skill.Id << " hurts " << hurt() << " of " << promised;
        EXPECT_TRUE(Soon([&] { return !player.GetMainActor()->IsUsingSkill(); })) << skill.Id;
        EXPECT_EQ(hurt(), promised) << skill.Id;
        for (const auto* dog : dogs)
            server.Data.Remove(dog->Vid());
    }
}

TEST_F(WorldTest, ComboStaysActiveUntilSwitchedOff)
{
    GamePlayer& player = GamePlayer::Instance();
    const auto becomes = [&](bool isOn) {
        return FramesUntil([&] { return IsInGame() && player.IsSkillActive(SkillIndex_Combo) == isOn; });
    };
    DevServer::RunCommand(server, fmt::format("skill {} 2", SkillIndex_Combo));
    ASSERT_TRUE(FramesUntil([&] { return player.GetSkillLevel(SkillIndex_Combo) == 2; }));
    EXPECT_TRUE(player.ClickSkillSlot(SkillIndex_Combo));
    EXPECT_TRUE(becomes(true));
    DevServer::RunCommand(server, "warp map_b1/square");
    ASSERT_TRUE(FramesUntil([&] { return CurrentMap() == "map_b1" && IsInGame(); }));
    EXPECT_TRUE(becomes(true));
    EXPECT_TRUE(player.ClickSkillSlot(SkillIndex_Combo));
    EXPECT_TRUE(becomes(false));
}

TEST_F(WorldTest, TrainedRiderIsFasterOnHorseback)
{
    const uint8_t& speed = ServerPlayer().Body().looks.MovingSpeed;
    const int onFoot = speed;
    GameRequests::Instance().SendChatPacket("/user_horse_ride", CHAT_TYPE_TALKING);
    EXPECT_TRUE(FramesUntil([&] { return speed > onFoot; }));
    GameRequests::Instance().SendChatPacket("/ride", CHAT_TYPE_TALKING);
    EXPECT_TRUE(FramesUntil([&] { return speed == onFoot; }));
}

INSTANTIATE_TEST_SUITE_P(Everybody, PlayedFights, EveryFighter());
