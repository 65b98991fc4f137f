#pragma once
#include "WorldTest.h"
#include "data/SkillData.h"
#include "server/Console.h"
#include "session/GameRequests.h"

namespace GameMain::Testing
{
// A class with one of its two skill groups, and a weapon for it.
struct CharacterBuild
{
    EnumRace race;
    uint8_t skillGroup;
    uint32_t weapon;
    uint32_t arrows = 0; // 0 = the weapon needs none
};

namespace ItemIds
{
constexpr uint32_t Sword = 19, Daggers = 1000, Bow = 2000, Bell = 5000, Claws = 6000, Fan = 7000, Arrows = 8000,
                   PoisonBottle = 27996;
}

inline auto AllCharacterBuilds()
{
    using namespace ItemIds;
    return testing::Values(CharacterBuild{MAIN_RACE_WARRIOR_M, 1, Sword}, CharacterBuild{MAIN_RACE_WARRIOR_M, 2, Sword},
                           CharacterBuild{MAIN_RACE_ASSASSIN_W, 1, Daggers},
                           CharacterBuild{MAIN_RACE_ASSASSIN_W, 2, Bow, Arrows},
                           CharacterBuild{MAIN_RACE_SURA_M, 1, Sword}, CharacterBuild{MAIN_RACE_SURA_M, 2, Sword},
                           CharacterBuild{MAIN_RACE_SHAMAN_W, 1, Bell}, CharacterBuild{MAIN_RACE_SHAMAN_W, 2, Bell},
                           CharacterBuild{MAIN_RACE_WOLFMAN_M, 1, Claws});
}

// Arven with the class, skills and weapon of the parameter, in a field without monsters.
struct CombatTest : WorldTest, testing::WithParamInterface<CharacterBuild>
{
    CombatTest()
    {
        SimplePlayerInformation& character = server.GameWorld.FindAccount("corvane")->characters[0].info;
        const glm::vec2 field = server.GameWorld.atlas.Find("map_a1/field-1")->position;
        character.Job = GetParam().race;
        character.SkillGroup = GetParam().skillGroup;
        character.X = int32_t(field.x);
        character.Y = int32_t(field.y);
    }
    void SetUp() override
    {
        server.GameWorld.monsters.spawns.clear();
        WorldTest::SetUp();
        ASSERT_NO_FATAL_FAILURE(Equip(GetParam().weapon, 1));
        if (GetParam().arrows) ASSERT_NO_FATAL_FAILURE(Equip(GetParam().arrows, 200));
        DevServer::RunCommand(server, "point MAX_SP 30000");
        DevServer::RunCommand(server, "point SP 30000");
    }
    void Equip(uint32_t item, uint32_t count)
    {
        const GamePlayer& player = GamePlayer::Instance();
        ServerPlayer().inventory.Put(item, count);
        ASSERT_TRUE(WaitUntil([&] { return player.IsAnyItemById(item); }));
        UseItem(item);
        ASSERT_TRUE(WaitUntil([&] {
            return !player.IsAnyItemById(item) || player.GetItemIndex(Equipment_Weapon) == item;
        })) << "the item should be worn";
    }
    void LearnSkill(const MetaData::SkillData& skill) // and gives the player a poison bottle if the skill uses one
    {
        const GamePlayer& player = GamePlayer::Instance();
        DevServer::RunCommand(server, fmt::format("skill {} 20", skill.Id));
        ASSERT_TRUE(WaitUntil([&] { return player.GetSkillLevel(uint32_t(*player.GetSkillSlotIndex(skill.Id))) > 0; }));
        if (!skill.IsNeedPoisonBottle()) return;
        ServerPlayer().inventory.Put(ItemIds::PoisonBottle);
        ASSERT_TRUE(WaitUntil([&] { return player.IsAnyItemById(ItemIds::PoisonBottle); }));
    }

    // Runs the game, faster than real time, until the condition is true. Returns false after 10 s of game time.
    template<class Condition> static bool WaitUntil(Condition condition)
    {
        for (int i = 0; i < 500 && !condition(); ++i)
        {
            Frames(1, 0.02);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }

    // ---- monsters. Offsets are x and z from the player's character; tests let it face +z.

    static glm::vec2 ServerPosition(glm::vec2 offset)
    {
        const glm::vec3 character = CharacterManager::Instance().GetMainEntity()->GetPixelPosition();
        return MapManager::Instance().LocalToGlobalPosition({character.x + offset.x, character.z + offset.y});
    }
    // Creates a monster that looks at the player and stays there until it is hurt. The client doesn't show it yet.
    const DevServer::WorldEntity& AddMonster(uint32_t race, glm::vec2 offset)
    {
        DevServer::WorldEntity& monster =
            *server.GameWorld.monsters.SpawnMonster(server.GameWorld, race, ServerPosition(offset), /*range=*/0);
        monster.TurnTowards(ServerPosition({}));
        monster.health = monster.maxHealth = 1'000'000;
        monster.ai->flags = {};
        server.GameWorld.RefreshViews();
        return monster;
    }
    const DevServer::WorldEntity& SpawnMonster(uint32_t race, glm::vec2 offset) // also waits until the client shows it
    {
        const DevServer::WorldEntity& monster = AddMonster(race, offset);
        EXPECT_TRUE(WaitUntil([&] { return IsShown(monster); }));
        return monster;
    }
    static constexpr uint32_t Dog = 101; // race
    const DevServer::WorldEntity& SpawnDog(glm::vec2 offset) { return SpawnMonster(Dog, offset); }

    static bool IsShown(const DevServer::WorldEntity& creature)
    {
        return bool(CharacterManager::Instance().GetEntity(creature.Vid()));
    }
    static bool IsHurt(const DevServer::WorldEntity& creature) { return creature.health < creature.maxHealth; }
};
}
