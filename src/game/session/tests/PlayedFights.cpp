#include "PlaysInWorld.h"
#include "data/SkillData.h"
#include "server/Console.h"
#include "session/GameRequests.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Fighter
{
    EnumRace race;
    uint8_t skillGroup;
    uint32_t weapon;
    uint32_t arrows = 0;
};

// Arven as somebody else, alone in the fields, with all that he can learn.
struct PlayedFights : PlaysInWorld, testing::WithParamInterface<Fighter>
{
    PlayedFights()
    {
        SimplePlayerInformation& self = server.Data.FindAccount("corvane")->characters[0].info;
        const glm::vec2 field = server.Data.atlas.Find("map_a1/field-1")->at;
        self.Job = GetParam().race, self.SkillGroup = GetParam().skillGroup;
        self.X = int32_t(field.x), self.Y = int32_t(field.y);
        server.Data.monsters.spawns.clear();
    }
    void SetUp() override
    {
        PlaysInWorld::SetUp();
        const GamePlayer& player = GamePlayer::Instance();
        for (const uint32_t item : {GetParam().weapon, GetParam().arrows})
        {
            if (!item) continue;
            Visitor().Give(item, 1);
            ASSERT_TRUE(Soon([&] { return player.IsAnyItemById(item); }));
            GameNetworkStream::Instance().SendItemUsePacket(player.GetItemById(item).first);
            ASSERT_TRUE(Soon([&] { return !player.IsAnyItemById(item) || player.GetItemIndex(Equipment_Weapon) == item; })) << "he wears it";
        }
        for (const char* point : {"MAX_SP", "SP"}) DevServer::RunCommand(server, fmt::format("point {} 30000", point));
    }
    template<class Test> static bool Soon(Test test) // the game runs faster than the clock
    {
        for (int i = 0; i < 500 && !test(); ++i)
        {
            Frames(1, 0.02);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return test();
    }
    const DevServer::Creature& PutDogBeside(float away, float ahead = 0)
    {
        constexpr uint32_t Dog = 101;
        const glm::vec3 self = CharacterManager::Instance().GetMainEntity()->GetPixelPosition();
        const glm::vec2 beside = MapManager::Instance().LocalToGlobalPosition({self.x + away, self.z + ahead});
        DevServer::Creature& dog = *server.Data.monsters.Make(server.Data, Dog, beside, 0);
        dog.health = dog.mostHealth = 1'000'000;
        server.Data.LetLook();
        EXPECT_TRUE(Soon([&] { return bool(CharacterManager::Instance().GetEntity(dog.Vid())); }));
        return dog;
    }
    void Learn(const MetaData::SkillData& skill)
    {
        constexpr uint32_t PoisonBottle = 27996;
        const GamePlayer& player = GamePlayer::Instance();
        DevServer::RunCommand(server, fmt::format("skill {} 20", skill.Id));
        ASSERT_TRUE(Soon([&] { return player.GetSkillLevel(uint32_t(*player.GetSkillSlotIndex(skill.Id))) > 0; }));
        if (skill.IsNeedPoisonBottle()) Visitor().Give(PoisonBottle);
        ASSERT_TRUE(!skill.IsNeedPoisonBottle() || Soon([&] { return player.IsAnyItemById(PoisonBottle); }));
    }
};
}

TEST_P(PlayedFights, BlowsAndShotsHurt)
{
    const Ref<IGameEntity> hero = GamePlayer::Instance().GetMainActor();
    ASSERT_EQ(hero->IsBowMode(), GetParam().arrows != 0);
    const DevServer::Creature& dog = PutDogBeside(hero->IsBowMode() ? 10 : 1);
    GamePlayer::Instance().SetTarget(dog.Vid(), true);
    hero->AttackToDestEntityDirection(*CharacterManager::Instance().GetEntity(dog.Vid()), nullptr);
    EXPECT_TRUE(Soon([&] { return dog.health < dog.mostHealth; }));
}

TEST_P(PlayedFights, SkillsHurtWhoeverStandsNear)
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
        const DevServer::Creature& dog = PutDogBeside(1);
        player.SetTarget(dog.Vid(), true);
        EXPECT_TRUE(player.UseSkill(uint32_t(*slot))) << skill.Id;
        EXPECT_TRUE(Soon([&] { return dog.health < dog.mostHealth; })) << skill.Id;
        server.Data.Remove(dog.Vid());
        EXPECT_TRUE(Soon([&] { return !player.GetMainActor()->IsUsingSkill(); })) << skill.Id;
    }
    EXPECT_GE(tried, 2);
    EXPECT_TRUE(Soon([&] { return !player.IsAnyItemById(PoisonBottle); })) << "they are used up";
}

TEST_P(PlayedFights, SkillsForSeveralMeetSoMany)
{
    constexpr int Dogs = 8; // of more that stand so close, the client doesn't see all
    GamePlayer& player = GamePlayer::Instance();
    for (const MetaData::SkillData& skill : MetaData::SkillData::All())
    {
        const auto slot = player.GetSkillSlotIndex(skill.Id);
        if (!slot || !skill.IsAttackSkill() || skill.IsHorseSkill()) continue;
        ASSERT_NO_FATAL_FAILURE(Learn(skill));
        const int promised = std::min(skill.GetTargetCount(player.GetSkillCurrentEfficientPercentage(uint32_t(*slot))), Dogs);
        if (promised < 2) continue;
        std::vector<const DevServer::Creature*> dogs;
        for (float i = 0; i < Dogs; ++i) dogs.push_back(&PutDogBeside(2 * std::cos(i), 2 * std::sin(i)));
        const auto hurt = [&] { return std::ranges::count_if(dogs, [](const auto* dog) { return dog->health < dog->mostHealth; }); };
        player.SetTarget(0, true); // as somebody who only presses the button
        EXPECT_TRUE(player.UseSkill(uint32_t(*slot))) << skill.Id;
        EXPECT_TRUE(Soon([&] { return hurt() >= promised; })) << skill.Id << " hurts " << hurt() << " of " << promised;
        EXPECT_TRUE(Soon([&] { return !player.GetMainActor()->IsUsingSkill(); })) << skill.Id;
        EXPECT_EQ(hurt(), promised) << skill.Id;
        for (const auto* dog : dogs) server.Data.Remove(dog->Vid());
    }
}

TEST_F(PlaysInWorld, CombosStayOnUntilTheyAreSwitchedOff)
{
    GamePlayer& player = GamePlayer::Instance();
    const auto becomes = [&](bool isOn) { return FramesUntil([&] { return IsThere() && player.IsSkillActive(SkillIndex_Combo) == isOn; }); };
    DevServer::RunCommand(server, fmt::format("skill {} 2", SkillIndex_Combo));
    ASSERT_TRUE(FramesUntil([&] { return player.GetSkillLevel(SkillIndex_Combo) == 2; }));
    EXPECT_TRUE(player.ClickSkillSlot(SkillIndex_Combo));
    EXPECT_TRUE(becomes(true));
    DevServer::RunCommand(server, "warp map_b1/square");
    ASSERT_TRUE(FramesUntil([&] { return Map() == "map_b1" && IsThere(); }));
    EXPECT_TRUE(becomes(true));
    EXPECT_TRUE(player.ClickSkillSlot(SkillIndex_Combo));
    EXPECT_TRUE(becomes(false));
}

TEST_F(PlaysInWorld, WhoHasLearnedToRideIsFasterInTheSaddle)
{
    const uint8_t& speed = Visitor().Body().looks.MovingSpeed;
    const int onFoot = speed;
    GameRequests::Instance().SendChatPacket("/user_horse_ride", CHAT_TYPE_TALKING);
    EXPECT_TRUE(FramesUntil([&] { return speed > onFoot; }));
    GameRequests::Instance().SendChatPacket("/ride", CHAT_TYPE_TALKING);
    EXPECT_TRUE(FramesUntil([&] { return speed == onFoot; }));
}

INSTANTIATE_TEST_SUITE_P(Everybody, PlayedFights,
                         testing::Values(Fighter{MAIN_RACE_WARRIOR_M, 1, 19}, Fighter{MAIN_RACE_WARRIOR_M, 2, 19}, Fighter{MAIN_RACE_ASSASSIN_W, 1, 1000},
                                         Fighter{MAIN_RACE_ASSASSIN_W, 2, 2000, 8000}, Fighter{MAIN_RACE_SURA_M, 1, 19}, Fighter{MAIN_RACE_SURA_M, 2, 19},
                                         Fighter{MAIN_RACE_SHAMAN_W, 1, 5000}, Fighter{MAIN_RACE_SHAMAN_W, 2, 5000}, Fighter{MAIN_RACE_WOLFMAN_M, 1, 6000}));
