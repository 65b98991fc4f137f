#include "ChatTest.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"
#include "scenes/tests/IntroTest.h"
#include "screens/chat/PanelChat.h"
#include "screens/chat/PanelChatAction.h"

using namespace GameMain;
using namespace GameMain::Testing;
using namespace GameMain::UI::Chat;

namespace
{
struct Whispers : ChatTest
{
    void SetUp() override
    {
        ChatTest::SetUp();
        panel = OpenScreen<PanelChat>(canvas);
        panel->AnimShow();
        ReceiveWhisper("Ann", "hello");
        ReceiveWhisper("Bob", "");
        panel->ShowWhisper({});
        RunFor(0.5);
        list = WhisperPart("Persons/History/List")->Get<WhisperPersonList>();
        input = WhisperPart("Chat/Input")->Get<InputField>();
    }
    static void ReceiveWhisper(const std::string& from, const std::string& message)
    {
        GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, "", from, message);
    }
    Ref<Object> WhisperPart(const std::string& path) const
    {
        return Part(*panel, "Window/Private/PopupWhisper/" + path);
    }
    // The other players' names. An exclamation mark follows those with unread messages.
    std::string Conversations() const
    {
        std::string names;
        for (const WhisperPersonData& row : *list->DataSource())
            names += row.CharacterName + (row.IsRead ? " " : "! ");
        return names;
    }
    std::vector<Ref<Label>> VisibleMessages() const // of the open conversation
    {
        std::vector<Ref<Label>> labels;
        const auto& content = WhisperPart("Chat/History/List")->Get<Scroller>()->Area().Content();
        for (const auto& cell : content->Host()->Children())
            if (cell->Active() && cell->Get<WhisperChatCellView>())
                labels.push_back(cell->Find("Bubble/Text")->Get<Label>());
        return labels;
    }
    std::string Send(const std::string& text) // returns what the server has received
    {
        input->Limit = 0; // none
        input->Set(text);
        WhisperPart("Chat")->Get<UI::Chat::WhisperChat>()->Send();
        EXPECT_EQ(input->Value(), "");
        return TakeRequests();
    }

    Ref<PanelChat> panel;
    Ref<WhisperPersonList> list;
    Ref<InputField> input; // of the open conversation
};
}

TEST_F(Whispers, ListMarksUnreadConversations)
{
    EXPECT_EQ(Conversations(), "Ann! Bob ") << "an empty conversation shouldn't be unread";
    panel->ShowWhisper("Ann");
    Frames(2);
    EXPECT_EQ(Conversations(), "Ann Bob ");
    ASSERT_EQ(VisibleMessages().size(), 1u);
    EXPECT_EQ(VisibleMessages()[0]->Text(), "hello");
    ReceiveWhisper("Ann", "again");
    EXPECT_EQ(Conversations(), "Ann Bob ") << "a message in the open conversation should be read at once";
    EXPECT_TRUE(GameChat::Instance().GetWhisper("Ann")->IsRead);
    ReceiveWhisper("Bob", "psst");
    EXPECT_EQ(Conversations(), "Ann Bob! ");
}

TEST_F(Whispers, OnlyValidMessagesAreSent)
{
    panel->ShowWhisper("Ann");
    Frames(2);
    const std::string longest(255, 'W');
    EXPECT_EQ(Send(longest + "W"), "");
    EXPECT_EQ(Send("   "), "");
    EXPECT_EQ(Send(longest), "to Ann:" + longest + ";");
    EXPECT_EQ(Send("<b>"), "to Ann:<b>;");
    RunFor(1);
    std::vector<std::string> texts;
    for (const Ref<Label>& message : VisibleMessages())
    {
        EXPECT_FALSE(message->IsCut()) << message->Text();
        texts.push_back(message->Text());
    }
    EXPECT_THAT(texts, testing::Contains("&lt;b&gt;")) << "markup should be shown as text";
    EXPECT_EQ(Conversations(), "Ann Bob ");
}

TEST_F(Whispers, EachConversationKeepsItsDraft)
{
    panel->ShowWhisper("Ann");
    input->Set("I was about to");
    panel->Host()->SetActive(false); // as when a trade opens
    panel->Host()->SetActive(true);
    panel->ShowWhisper("Bob");
    EXPECT_EQ(input->Value(), "");
    panel->ShowWhisper("Ann");
    EXPECT_EQ(input->Value(), "I was about to");
}

TEST_F(Whispers, ConversationsCanBeLeftAndDeleted)
{
    panel->ShowWhisper("Ann");
    RunFor(0.5);
    TapTwice(CentreOf(WhisperPart("Chat/ButtonBack")));
    EXPECT_TRUE(WhisperPart("Persons")->Active()) << "the second tap shouldn't open a conversation";
    list->Removed(0);
    EXPECT_EQ(Conversations(), "Bob ");
    EXPECT_EQ(GameChat::Instance().GetWhisperList().size(), 1u);
}

TEST_F(Whispers, PlayerStartsConversationByName)
{
    const auto startWith = [this](const char* name) {
        WhisperPart("Persons/Input")->Get<InputField>()->Set(name);
        WhisperPart("Persons/ButtonWrite")->Get<Button>()->Click();
    };
    startWith("X");
    EXPECT_EQ(Conversations(), "Ann! Bob ") << "no name is that short";
    startWith(" Łukasz ");
    EXPECT_EQ(Conversations(), "Ann! Bob Lukasz ") << "replies come under the name that the server stores";
    EXPECT_EQ(WhisperPart("Chat/Name")->Get<Label>()->Text(), "Lukasz");
}

TEST_F(IntroTest, WhisperRequestOpensClosedChat)
{
    WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Additive));
    const Ref<Object> main = Scene::Find("MainUI");
    GameEventToUI::Instance().OnPhaseChanged(Phase_Game);
    const auto openChat = [&] { return main->FindInChildren<PanelChat>(); }; // null while it is closed
    const auto openSenderMenu = [&] { return main->FindInChildren<PanelChatAction>(); };

    const MessageEvents& events = MessageEvents::Instance();
    for (const std::string& invalidName : {std::string(25, 'x'), std::string("  ")})
        events.WhisperRequest(invalidName);
    EXPECT_FALSE(openChat());
    events.WhisperRequest(std::string(" Stranger "));
    Frames(10);
    ASSERT_TRUE(openChat());
    const Ref<Object> conversation = openChat()->Host()->Find("Window/Private/PopupWhisper/Chat");
    EXPECT_EQ(conversation->Find("Name")->Get<Label>()->Text(), "Stranger");
    EXPECT_TRUE(conversation->ActiveInTree());
    EXPECT_TRUE(GameChat::Instance().GetWhisper("Stranger")->Chats.empty());

    PressKey(Key::Back);
    Frames(10);
    EXPECT_FALSE(openChat());
    PressKey(Key::Enter);
    Frames(10);
    EXPECT_TRUE(openChat()) << "Enter should open the chat";
    ChatWindowEvents::Instance().ShowChatAction("Ann", CHAT_TYPE_TALKING, "hello", Clock::UtcNow(), 0);
    EXPECT_TRUE(openSenderMenu());
    openChat()->AnimHide();
    Frames(10);
    EXPECT_FALSE(openSenderMenu()) << "closing the chat should close the sender menu";
}
