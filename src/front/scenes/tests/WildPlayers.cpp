#include "WildPlayersTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

// After the tap on Play, only some bytes of the server arrive. Then it is silent forever, or the connection is cut.
TEST_F(WildPlayers, PlayerReturnsAfterCutOnTheWay)
{
    constexpr double Forever = 1e9;
    for (const auto& [bytes, delay] : {std::pair<size_t, double>{60, Forever}, {500, 0}, {2000, 0}})
    {
        const std::string fault = fmt::format("after {} bytes, {}", bytes, delay ? "silent" : "gone");
        const FaultyProxy faultyProxy(server.GamePort(), SIZE_MAX, bytes, delay);
        server.ProxyPort = faultyProxy.Port(); // where the server sends the player after the tap on Play
        for (int attempt = 0; attempt < MaxAttempts && !FindReachable("Intro/CharacterSelect/ButtonPlay"); ++attempt)
        {
            TapNextStep();
            RunFrames(10);
        }
        RunFrames(40); // the list has faded in
        ASSERT_TRUE(TapNextStep()) << fault;
        server.ProxyPort = toGame.Port();
        RunFrames(delay ? 1300 : 200); // the player is told after a minute
        EXPECT_FALSE(IsPlaying() || FindReachable("Intro/CharacterSelect/ButtonPlay")) << fault;
        ASSERT_TRUE(ReturnsToWorld()) << fault << DescribeActions();
        toGame.Disconnect();
    }
}

// CORVANE_WILD=40,100 runs the seeds 40 to 100, with more actions each.
TEST_F(WildPlayers, RandomPlayerAlwaysReturnsToWorld)
{
    const int actionCount = std::getenv("CORVANE_WILD") ? 100 : 60;
    for (const int seed : Seeds())
    {
        random.seed(unsigned(seed));
        actions = {fmt::format("player {}", seed)};
        for (int i = 0; i < actionCount; ++i)
            DoRandomAction();
        ASSERT_TRUE(ReturnsToWorld()) << DescribeActions();
        EXPECT_THAT(TakeExceptions(), testing::IsEmpty()) << DescribeActions();
    }
}
