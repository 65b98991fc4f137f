#include "model/events/MessageEvents.h"
#include "screens/crafts/tests/CraftTest.h"
#include "screens/events/PanelEventOkey.h"
#include "session/GameRequests.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct CardGame : RecordedCraftTest
{
    void SetUp() override
    {
        RecordedCraftTest::SetUp();
        RegisterEventScreens();
        board = OpenScreen<UI::PanelEventOkey>(canvas);
        board->Host()->SetActive(true);
        board->Restart(true);
        Frames(1, 0);
    }
    // "d2h 0 1 3" moves a card of colour 1 and value 3 from the deck to cell 0 of the hand. "n2f" (hand to field) and
    // "f2h" (field to hand) begin with the cell that it leaves.
    void ReceiveCommand(const std::string& command) const { board->OnServerCommand("cards " + command); }
    bool HasCard(const char* slot) const { return Part(*board, slot)->Find("Image")->Active(); }

    Ref<UI::PanelEventOkey> board;
};
}

TEST_F(CardGame, BoardShowsMovesOfServer)
{
    ReceiveCommand("d2h 2 2 7");
    EXPECT_FALSE(HasCard("Window/Hand/2")) << "the card is still moving";
    RunFor(0.4);
    EXPECT_TRUE(HasCard("Window/Hand/2"));
    Press(*board, "Window/Hand/2");
    Press(*board, "Window/Hand/2/ButtonDiscard");
    Press(*board, "Window/Deck");
    EXPECT_EQ(TakeRequests(), "/cards a 2;/cards d 2;/cards p;"); // play, discard, draw

    ReceiveCommand("discardh 2");
    ReceiveCommand("n2f 2 1 2 7");
    board->Host()->SetActive(false); // closed while the card moves, and before the next one comes
    ReceiveCommand("d2h 0 1 3");
    for (const char* invalid : {"d2h -1 1 3", "d2h 9 1 3", "f2h 7 0 1 1", "n2f 0", "remaincard x", "", "fpoint"})
        ReceiveCommand(invalid);
    board->Host()->SetActive(true);
    EXPECT_TRUE(HasCard("Window/Field/1"));
    EXPECT_TRUE(HasCard("Window/Hand/0"));
    EXPECT_FALSE(HasCard("Window/Hand/2"));
}

TEST_F(CardGame, RewardBlocksRequestsUntilItEnds)
{
    ReceiveCommand("reward");
    Press(*board, "Window/Deck");
    EXPECT_EQ(TakeRequests(), "");
    board->Host()->SetActive(false);
    board->Host()->SetActive(true);
    Press(*board, "Window/Deck");
    EXPECT_EQ(TakeRequests(), "/cards p;");
}

TEST_F(CardGame, NewGameStartsWithEmptyBoard)
{
    ReceiveCommand("d2h 4 1 1");
    Press(*board, "Window/ButtonEnd");
    EXPECT_TRUE(Part(*board, "Question")->Active());
    board->Host()->SetActive(false);
    board->Host()->SetActive(true);
    EXPECT_FALSE(Part(*board, "Question")->Active()) << "another game may have begun since";
    ReceiveCommand("d2h 3 1 1");
    board->Restart(true); // while the card moves
    RunFor(0.5);
    EXPECT_FALSE(HasCard("Window/Hand/3"));
    EXPECT_FALSE(HasCard("Window/Hand/4"));
    EXPECT_EQ(Text(*board, "Window/Deck/Count/Text"), "x 24"); // the whole deck
}

using CardsOnServer = CraftTest;
TEST_F(CardsOnServer, GameStartsAndEnds)
{
    constexpr uint32_t DeckOfCards = 79505;
    RegisterEventScreens();
    const Ref<UI::PanelEventOkey> board = OpenScreen<UI::PanelEventOkey>(canvas);
    board->Host()->SetActive(true);
    MessageEvents::Instance().EventServerCommand.Add(*board, [](const std::string& command) {
        if (command == "cards open" || command == "cards end") RecordEvent(command);
    });
    const auto sendCommand = [](const std::string& command) {
        GameRequests::Instance().SendChatPacket("/cards " + command, CHAT_TYPE_TALKING);
    };
    sendCommand("o 1"); // starts a game
    EXPECT_THAT(WaitForReplies(), testing::HasSubstr("deck of cards")) << "a game without cards should be refused";
    Give({{DeckOfCards, 1}});
    sendCommand("o 1");
    EXPECT_THAT(WaitForReplies(), testing::HasSubstr("cards open"));
    EXPECT_EQ(player.GetItemCountById(DeckOfCards), 0u);
    RunFor(0.5);
    EXPECT_TRUE(Part(*board, "Window/Hand/4/Image")->Active());
    sendCommand("e"); // ends it
    EXPECT_THAT(WaitForReplies(), testing::HasSubstr("cards end"));
}
