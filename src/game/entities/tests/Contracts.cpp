#include "testing/FakeWorld.h"

using namespace GameMain;
using namespace GameMain::Testing;

TEST(AffectFlags, TwoWordsMakeSixtyFourBits)
{
    const uint32_t words[] = {128, 1};
    AffectFlagContainer affects(words);
    EXPECT_TRUE(affects.IsSet(AFFECT_SHOW_ALWAYS) && affects.IsSet(32));
    const AffectFlagContainer copy = affects;
    affects.Set(AFFECT_SHOW_ALWAYS, false);
    affects.Set(63, true);
    for (const uint32_t bit : {7u, 0u, 31u, 64u, 200u})
        EXPECT_FALSE(affects.IsSet(bit)) << bit;
    EXPECT_TRUE(affects.IsSet(63) && copy.IsSet(7) && !copy.IsSet(63));
}

TEST(AffectFlags, CopyDataWritesWholeBytes)
{
    AffectFlagContainer affects;
    const auto bytes = [&] {
        std::string all;
        for (uint32_t i = 0; i < 8; ++i)
            all += fmt::format("{:02X}", affects.GetElement(i));
        return all;
    };
    affects.CopyData(0, 4, 128);
    affects.CopyData(32, 4, 0xFF00000001); // five bytes, of which four are copied
    EXPECT_EQ(bytes(), "8000000001000000");
    affects.CopyData(0, 4, 0);
    EXPECT_EQ(bytes(), "0000000001000000");
    affects.CopyData(40, 3, std::array<uint8_t, 4>{1, 2, 3, 4});
    EXPECT_EQ(bytes(), "0000000001010203");
    affects.CopyData(56, 8, UINT64_MAX); // only the last byte is left
    affects.CopyData(64, 1, UINT64_MAX);
    EXPECT_EQ(bytes(), "00000000010102FF");
    affects.CopyData(0, 8, 0x0102030405060708);
    EXPECT_EQ(bytes(), "0807060504030201");
}

TEST(World, MapMirrorsSceneX)
{
    const FakeMap map({1000, 2000});
    EXPECT_EQ(MapManager::Instance().GlobalToLocalPosition({1010, 2020}), glm::vec2(-10, 20));
    EXPECT_EQ(map.LocalToGlobalPosition({-10, 20}), glm::vec2(1010, 2020));
}

TEST(World, ManagerForgetsDestroyedEntity)
{
    FakeCharacters world;
    {
        FakeEntity hero(7);
        world.Add(hero);
        world.Main = hero;
        CharacterManager::Instance().GetEntity(7)->SetLevel(30);
        EXPECT_EQ(TakeEvents(), "Hero.SetLevel(30)");
    }
    EXPECT_FALSE(world.GetEntity(7));
    EXPECT_FALSE(world.GetMainEntity());
}
