#include "entities/tests/EntityTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct EntityCommands : EntityTest
{
    static float X(const GameEntity& entity) { return entity.GetPixelPosition().x; }
    static float Z(const GameEntity& entity) { return entity.GetPixelPosition().z; }
};
}

TEST_F(EntityCommands, AWalkerGoesOnUntilTheNextCommandAndComesBack)
{
    GameEntity& wolf = AddMob(Wolf);
    wolf.PushTCPState(Now(), {0, 0, -3}, 90, FUNC_MOVE, 0);
    Pass(1.1);
    EXPECT_TRUE(wolf.IsMoving());
    EXPECT_LT(Z(wolf), -3);
    Pass(0.3);
    EXPECT_LT(Z(wolf), -3.9f);
    Pass(1);
    EXPECT_TRUE(wolf.IsWaiting());
    EXPECT_FLOAT_EQ(Z(wolf), -3);
    EXPECT_FLOAT_EQ(wolf.GetRotation(), 90);
}
