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
    void Hear(const std::string& line) const { board->OnServerCommand("cards " + line); }
    std::string Card(const char* slot) const // "card" if the slot holds one
    {
        const Ref<Object> image = board->Host()->Find(slot)->Find("Image");
        return image->Active() ? "card" : "";
    }
    Ref<UI::PanelEventOkey> board;
};
}

TEST_F(CardGame, BoardShowsMovesOfServer)
{
    Hear("d2h 2 2 7");
    EXPECT_EQ(Card("Window/Hand/2"), "") << "the card is still moving";
    Frames(4, 0.1);
    EXPECT_EQ(Card("Window/Hand/2"), "card");
    board->Host()->Find("Window/Hand/2")->Get<Button>()->Click();
    board->Host()->Find("Window/Hand/2/ButtonDiscard")->Get<Button>()->Click();
    board->Host()->Find("Window/Deck")->Get<Button>()->Click();
    EXPECT_EQ(TakeRequests(), "/cards a 2;/cards d 2;/cards p;");

    Hear("discardh 2");
    Hear("n2f 2 1 2 7");
    board->Host()->SetActive(false); // closed while the card moves, and before the next one comes
    Hear("d2h 0 1 3");
    for (const char* bad : {"d2h -1 1 3", "d2h 9 1 3", "f2h 7 0 1 1", "n2f 0", "remaincard x", "", "fpoint"})
        Hear(bad);
    board->Host()->SetActive(true);
    EXPECT_EQ(Card("Window/Field/1") + Card("Window/Hand/0") + Card("Window/Hand/2"), "cardcard");

    Hear("reward");
    board->Host()->Find("Window/Deck")->Get<Button>()->Click();
    EXPECT_EQ(TakeRequests(), "") << "nothing is sent while a reward shows";
    board->Host()->SetActive(false);
    board->Host()->SetActive(true);
    board->Host()->Find("Window/Deck")->Get<Button>()->Click();
    EXPECT_EQ(TakeRequests(), "/cards p;");

    Hear("d2h 4 1 1");
    board->Host()->Find("Window/ButtonEnd")->Get<Button>()->Click();
    EXPECT_TRUE(board->Host()->Find("Question")->Active());
    for (const bool isOpen : {false, true})
        board->Host()->SetActive(isOpen);
    EXPECT_FALSE(board->Host()->Find("Question")->Active()) << "the game may be another one by now";
    board->Restart(true); // a new game while a card flies
    Frames(5, 0.1);
    EXPECT_EQ(Card("Window/Hand/4"), "");
    EXPECT_EQ(board->Host()->Find("Window/Deck/Count/Text")->Get<Label>()->Text(), "x 24");
}

using CardsOnServer = CraftTest;
TEST_F(CardsOnServer, GameStartsAndEnds)
{
    RegisterEventScreens();
    const Ref<UI::PanelEventOkey> board = OpenScreen<UI::PanelEventOkey>(canvas);
    board->Host()->SetActive(true);
    MessageEvents::Instance().EventServerCommand.Add(*board, [](const std::string& line) {
        if (line == "cards open" || line == "cards end") RecordEvent(line);
    });
    const auto ask = [](const std::string& what) {
        GameRequests::Instance().SendChatPacket("/cards " + what, CHAT_TYPE_TALKING);
    };
    ask("o 1");
    EXPECT_THAT(WaitForReplies(), testing::HasSubstr("deck of cards"));
    Give({{79505, 1}});
    ask("o 1");
    EXPECT_THAT(WaitForReplies(), testing::HasSubstr("cards open"));
    EXPECT_EQ(player.GetItemCountById(79505), 0u);
    Frames(5, 0.1);
    EXPECT_TRUE(board->Host()->Find("Window/Hand/4/Image")->Active());
    ask("e");
    EXPECT_THAT(WaitForReplies(), testing::HasSubstr("cards end"));
}
