#include "SessionTest.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::HasSubstr;

namespace
{
struct ServerCommands : SessionTest
{
    ServerCommands()
    {
        world.Add(ann);
        world.Add(bob);
        RecordOn(model.EventServerCommand, "screens");
        RecordOn(model.EventMessengerAddFriendQuestion, "friend");
        RecordOn(model.EventCubeOpen, "open");
        RecordOn(model.EventCubeClose, "close");
        RecordOn(model.EventCubeInfo, "info");
        RecordOn(model.EventCubeSuccess, "success");
        RecordOn(model.EventCubeFailed, "fail");
        RecordOn(model.EventCubeResult, "result");
        RecordOn(model.EventCubeMaterialInfo, "materials");
        RecordOn(model.EventPrivateShopOpen, "shop");
        RecordOn(model.EventShowOfflineShop, "offline-shop");
        RecordOn(model.EventCloseRestartWindow, "restart");
        TakeEvents();
        log.Take();
    }
    FakeEntity ann{5, "Ann"}, bob{6, "Bob"};
};
}

TEST_F(ServerCommands, CommandsReachTheirHandlers)
{
    // Emotions are recorded with the numbers of their animations. Those for two have the partner's VID, then the
    // partner's animation, then the own one.
    const std::pair<const char*, const char*> rows[] = {
        {"dance1 5 0", "Ann.ActEmotion(334)"},
        {"dance6 5 0", "Ann.ActEmotion(339)"},
        {"joy 6 0", "Bob.ActEmotion(359)"},
        {"dance1 5", ""},
        {"dance1 9 0", ""},
        {"kiss 5 6", "Ann.ActDualEmotion(6,309,309)"},
        {"french_kiss 5 6", "Ann.ActDualEmotion(6,315,315)"},
        {"slap 6 5", "Bob.ActDualEmotion(5,327,321)"},
        {"kiss 5 9", ""},
        {"messenger_auth Tom", "friend:Tom"},
        {"cube open 20383", "open:20383"},
        {"cube open", ""},
        {"cube close", "close"},
        {"cube info 1 2 3", "info:1:2:3"},
        {"cube success 2 3", "success:2:3"},
        {"cube fail", "fail"},
        {"cube r_list 20383 x 1,2/3", "result:20383:1,2/3"}, // the number of recipes, here x, is ignored
        {"cube m_info 0 2 a@b", "materials:0:2:a@b"},
        {"cube what", ""},
        {"OpenPrivateShop", "shop"},
        {"ShowMeOfflineShop", "offline-shop:false:false"},
        {"CloseRestartWindow", "restart"},
        {"gift a b", ""},
        {"ObserverCount 3", ""},
        {"ObserverTeamInfo", ""},
        {"enable_tutorial", ""},
        {"horse_state 1 2 3", "screens:horse_state 1 2 3"},
        {"RefineSuceeded", "screens:RefineSuceeded"},
        {"mall  http://a b", "screens:mall  http://a b"},
        {"", "screens:"},
    };
    for (const auto& [command, events] : rows)
    {
        game.ServerCommand(command);
        EXPECT_EQ(TakeEvents(), events) << command;
    }
    EXPECT_TRUE(player.IsHorseCalled());
    game.ServerCommand("hide_horse_state");
    game.ServerCommand("setblockmode 12");
    game.ServerCommand("enable_tutorial 0");
    EXPECT_FALSE(player.IsHorseCalled());
    EXPECT_EQ(player.BlockMode, 12);
    EXPECT_FALSE(player.EnableTutorial);
    EXPECT_THAT(log.Take(), testing::IsEmpty());
}

TEST_F(ServerCommands, CommandsWithWrongArgumentsChangeNothing)
{
    const char* const rows[] = {"cube",
                                "cube info 1 2",
                                "cube open x",
                                "cube success 1",
                                "cube m_info a 2 b",
                                "StartStaminaConsume 1",
                                "StopStaminaConsume",
                                "messenger_auth",
                                "setblockmode",
                                "setblockmode x",
                                "combo",
                                "combo x",
                                "StoneDetect 5",
                                "enable_tutorial x"};
    for (const std::string command : rows)
    {
        game.ServerCommand(command);
        const std::string name = command.substr(0, command.find(' '));
        const auto wordCount = 1 + std::ranges::count(command, ' ');
        const std::string error =
            fmt::format("GameNetworkStream.ServerCommand(command={}) - Strange Parameter Count: {}", name, wordCount);
        EXPECT_THAT(log.Take(), testing::ElementsAre(HasSubstr(error)));
    }
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_EQ(player.BlockMode, 0);
    EXPECT_TRUE(player.EnableTutorial);
    game.ServerCommand("StoneDetect 9 1 90");
    EXPECT_THAT(log.Take(), testing::ElementsAre(HasSubstr("(command=StoneDetect) - Entity not found: 9")));
}
