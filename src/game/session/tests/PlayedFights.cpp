#include "PlaysInWorld.h"
#include "data/SkillData.h"
#include "server/Console.h"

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
    const DevServer::Creature& PutDogBeside(float away)
    {
        constexpr uint32_t Dog = 101;
        const glm::vec3 self = CharacterManager::Instance().GetMainEntity()->GetPixelPosition();
        const glm::vec2 beside = MapManager::Instance().LocalToGlobalPosition({self.x + away, self.z});
        DevServer::Creature& dog = *server.Data.monsters.Make(server.Data, Dog, beside, 0);
        dog.health = dog.mostHealth = 1'000'000;
        server.Data.LetLook();
        EXPECT_TRUE(Soon([&] { return bool(CharacterManager::Instance().GetEntity(dog.Vid())); }));
        return dog;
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
        DevServer::RunCommand(server, fmt::format("skill {} 20", skill.Id));
        ASSERT_TRUE(Soon([&] { return player.GetSkillLevel(uint32_t(*slot)) > 0; }));
        if (skill.IsNeedPoisonBottle()) Visitor().Give(PoisonBottle);
        ASSERT_TRUE(!skill.IsNeedPoisonBottle() || Soon([&] { return player.IsAnyItemById(PoisonBottle); }));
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

INSTANTIATE_TEST_SUITE_P(Everybody, PlayedFights,
                         testing::Values(Fighter{MAIN_RACE_WARRIOR_M, 1, 19}, Fighter{MAIN_RACE_WARRIOR_M, 2, 19}, Fighter{MAIN_RACE_ASSASSIN_W, 1, 1000},
                                         Fighter{MAIN_RACE_ASSASSIN_W, 2, 2000, 8000}, Fighter{MAIN_RACE_SURA_M, 1, 19}, Fighter{MAIN_RACE_SURA_M, 2, 19},
                                         Fighter{MAIN_RACE_SHAMAN_W, 1, 5000}, Fighter{MAIN_RACE_SHAMAN_W, 2, 5000}, Fighter{MAIN_RACE_WOLFMAN_M, 1, 6000}));
