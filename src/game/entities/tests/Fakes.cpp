#include "testing/FakeWorld.h"

using namespace GameMain;
using namespace GameMain::Testing;

// The fakes of testing/FakeWorld.h, which tests of many modules use.

TEST(Fakes, MapMirrorsSceneX)
{
    const FakeMap map({1000, 2000});
    EXPECT_EQ(MapManager::Instance().GlobalToLocalPosition({1010, 2020}), glm::vec2(-10, 20));
    EXPECT_EQ(map.LocalToGlobalPosition({-10, 20}), glm::vec2(1010, 2020));
}

TEST(Fakes, ManagerForgetsDestroyedEntity)
{
    constexpr uint32_t Vid = 7;
    FakeCharacters characters;
    {
        FakeEntity hero(Vid);
        characters.Add(hero);
        characters.Main = hero;
        CharacterManager::Instance().GetEntity(Vid)->SetLevel(30);
        EXPECT_EQ(TakeEvents(), "Hero.SetLevel(30)");
    }
    EXPECT_FALSE(characters.GetEntity(Vid));
    EXPECT_FALSE(characters.GetMainEntity());
}
