#include "PlaysInWorld.h"

using namespace GameMain;
using namespace GameMain::Testing;

TEST_F(PlaysInWorld, TheWorldIsEntered)
{
    const CharacterManager& characters = CharacterManager::Instance();
    EXPECT_TRUE(FramesUntil([&] { return characters.GetEntities().size() > 5; }));
    const auto hero = characters.GetMainEntity();
    EXPECT_EQ(MapManager::Instance().GetMapName(), "map_a1");
    EXPECT_EQ(hero->GetName(), GamePlayer::Instance().GetName());
    EXPECT_NEAR(hero->GetPixelPosition().y, MapManager::Instance().GetHeight(hero->GetPixelPosition().x, hero->GetPixelPosition().z), 0.1f);
    for (const auto& entity : characters.GetEntities()) std::printf("%u race %u %s\n", entity->GetVID(), entity->GetRace(), entity->GetName().c_str());
}
