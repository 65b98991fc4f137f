#pragma once
#include "WorldTest.h"
#include "data/SkillData.h"
#include "server/Console.h"
#include "session/GameRequests.h"

namespace GameMain::Testing
{
struct Fighter
{
    EnumRace race;
    uint8_t skillGroup;
    uint32_t weapon;
    uint32_t arrows = 0;
};

inline auto EveryFighter()
{
    return testing::Values(Fighter{MAIN_RACE_WARRIOR_M, 1, 19}, Fighter{MAIN_RACE_WARRIOR_M, 2, 19},
                           Fighter{MAIN_RACE_ASSASSIN_W, 1, 1000}, Fighter{MAIN_RACE_ASSASSIN_W, 2, 2000, 8000},
                           Fighter{MAIN_RACE_SURA_M, 1, 19}, Fighter{MAIN_RACE_SURA_M, 2, 19},
                           Fighter{MAIN_RACE_SHAMAN_W, 1, 5000}, Fighter{MAIN_RACE_SHAMAN_W, 2, 5000},
                           Fighter{MAIN_RACE_WOLFMAN_M, 1, 6000});
}

// Arven with the class, skills and weapon of the parameter, in a field without monsters.
struct PlayedFights : WorldTest, testing::WithParamInterface<Fighter>
{
    PlayedFights()
    {
        SimplePlayerInformation& self = server.Data.FindAccount("corvane")->characters[0].info;
        const glm::vec2 field = server.Data.atlas.Find("map_a1/field-1")->at;
        self.Job = GetParam().race;
        self.SkillGroup = GetParam().skillGroup;
        self.X = int32_t(field.x);
        self.Y = int32_t(field.y);
        server.Data.monsters.spawns.clear();
    }
    void SetUp() override
    {
        WorldTest::SetUp();
        const GamePlayer& player = GamePlayer::Instance();
        for (const uint32_t item : {GetParam().weapon, GetParam().arrows})
        {
            if (!item) continue;
            ServerPlayer().Give(item, item == GetParam().arrows ? 200 : 1);
            ASSERT_TRUE(Soon([&] { return player.IsAnyItemById(item); }));
            GameNetworkStream::Instance().SendItemUsePacket(player.GetItemById(item).first);
            ASSERT_TRUE(Soon([&] {
                return !player.IsAnyItemById(item) || player.GetItemIndex(Equipment_Weapon) == item;
            })) << "the weapon should be worn";
        }
        for (const char* point : {"MAX_SP", "SP"})
            DevServer::RunCommand(server, fmt::format("point {} 30000", point));
    }
    template<class Test> static bool Soon(Test test) // runs the game faster than real time
    {
        for (int i = 0; i < 500 && !test(); ++i)
        {
            Frames(1, 0.02);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return test();
    }
    // Creates a monster that looks at the player and stays there until it is hurt.
    const DevServer::WorldEntity& MakeBeside(uint32_t race, float away, float ahead)
    {
        const glm::vec3 self = CharacterManager::Instance().GetMainEntity()->GetPixelPosition();
        const glm::vec2 beside = MapManager::Instance().LocalToGlobalPosition({self.x + away, self.z + ahead});
        DevServer::WorldEntity& made = *server.Data.monsters.Make(server.Data, race, beside, 0);
        made.LookAt(MapManager::Instance().LocalToGlobalPosition({self.x, self.z}));
        made.health = made.mostHealth = 1'000'000;
        made.ai->flags = {};
        server.Data.RefreshViews();
        return made;
    }
    static bool IsSeen(const DevServer::WorldEntity* dog)
    {
        return bool(CharacterManager::Instance().GetEntity(dog->Vid()));
    }
    const DevServer::WorldEntity& PutBeside(uint32_t race, float away, float ahead)
    {
        const DevServer::WorldEntity& made = MakeBeside(race, away, ahead);
        EXPECT_TRUE(Soon([&] { return IsSeen(&made); }));
        return made;
    }
    static constexpr uint32_t Dog = 101;
    const DevServer::WorldEntity& MakeDogBeside(float away, float ahead) { return MakeBeside(Dog, away, ahead); }
    const DevServer::WorldEntity& PutDogBeside(float away, float ahead = 0) { return PutBeside(Dog, away, ahead); }
    void Learn(const MetaData::SkillData& skill)
    {
        constexpr uint32_t PoisonBottle = 27996;
        const GamePlayer& player = GamePlayer::Instance();
        DevServer::RunCommand(server, fmt::format("skill {} 20", skill.Id));
        ASSERT_TRUE(Soon([&] { return player.GetSkillLevel(uint32_t(*player.GetSkillSlotIndex(skill.Id))) > 0; }));
        if (skill.IsNeedPoisonBottle()) ServerPlayer().Give(PoisonBottle);
        ASSERT_TRUE(!skill.IsNeedPoisonBottle() || Soon([&] { return player.IsAnyItemById(PoisonBottle); }));
    }
};
}
