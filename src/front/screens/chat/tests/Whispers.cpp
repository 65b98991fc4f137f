#include "ChatTest.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"
#include "scenes/tests/IntroTest.h"
#include "screens/chat/PanelChat.h"
#include "screens/chat/PanelChatAction.h"
#include "screens/chat/PanelMessenger.h"

using namespace GameMain;
using namespace GameMain::Testing;
using namespace GameMain::UI::Chat;

TEST_F(ChatTest, WhispersAreListedSentAndRead)
{
    const auto panel = OpenScreen<PanelChat>(canvas);
    panel->AnimShow();
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, "", "Ann", "hello");
    panel->ShowWhisper({});
    Frames(5);
    const std::string window = "Window/Private/PopupWhisper/";
    const auto list = At(*panel, window + "Persons/History/List")->Get<WhisperPersonList>();
    const auto rows = [&] {
        std::string all;
        for (const WhisperPersonData& one : *list->DataSource())
            all += one.CharacterName + (one.IsRead ? " " : "! ");
        return all;
    };
    const auto said = [&] {
        return At(*panel, window + "Chat/History/List")->Get<Scroller>()->Area().Content()->Host();
    };
    const auto shown = [&] {
        std::string all;
        for (const auto& cell : said()->Children())
            if (cell->Active() && cell->Get<WhisperChatCellView>())
                all += cell->Find("Bubble/Text")->Get<Label>()->Text() + "|";
        return all;
    };
    EXPECT_EQ(rows(), "Ann! ");
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, "", "Bob");
    EXPECT_EQ(rows(), "Ann! Bob ") << "an empty conversation shouldn't be unread";
    panel->ShowWhisper("Ann");
    Frames(2);
    EXPECT_EQ(rows() + shown(), "Ann Bob hello|");
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, "", "Ann", "again");
    EXPECT_EQ(rows(), "Ann Bob ") << "a message in the open conversation should be read at once";
    EXPECT_TRUE(GameChat::Instance().GetWhisper("Ann")->IsRead);

    const auto input = At(*panel, window + "Chat/Input")->Get<InputField>();
    const auto write = [&](const std::string& text) {
        input->Limit = 0;
        input->Set(text);
        At(*panel, window + "Chat")->Get<UI::Chat::WhisperChat>()->Send();
        EXPECT_EQ(input->Value(), "");
        return TakeRequests().size();
    };
    EXPECT_EQ(write(std::string(256, 'W')), 0u);
    EXPECT_EQ(write("   "), 0u);
    EXPECT_GT(write(std::string(255, 'W')), 255u);
    Frames(10);
    for (const auto& cell : said()->Children())
        if (const auto bubble = cell->Active() ? cell->Find("Bubble/Text") : Ref<Object>())
            EXPECT_FALSE(bubble->Get<Label>()->IsCut()) << "no text should be cut";
    EXPECT_EQ(write("<b>"), 11u);
    Frames(10);
    EXPECT_THAT(shown(), testing::HasSubstr("&lt;b&gt;"));
    EXPECT_EQ(rows(), "Ann Bob ");
    input->Set("I was about to");
    panel->Host()->SetActive(false); // as when a trade opens
    panel->Host()->SetActive(true);
    for (const auto& [name, begun] : {std::pair("Bob", ""), {"Ann", "I was about to"}})
    {
        panel->ShowWhisper(name);
        EXPECT_EQ(input->Value(), begun) << name;
    }
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, "", "Bob", "psst");
    EXPECT_EQ(rows(), "Ann Bob! ");
    TapTwice(MiddleOf(At(*panel, window + "Chat/ButtonBack")));
    EXPECT_TRUE(At(*panel, window + "Persons")->Active()) << "the second tap shouldn't open a conversation";
    list->Removed(0);
    EXPECT_EQ(rows(), "Bob! ");
    EXPECT_EQ(GameChat::Instance().GetWhisperList().size(), 1u);

    At(*panel, window + "Persons/Input")->Get<InputField>()->Set("X");
    Press(*panel, window + "Persons/ButtonWrite");
    EXPECT_EQ(rows(), "Bob! ");
    At(*panel, window + "Persons/Input")->Get<InputField>()->Set(" Łukasz ");
    Press(*panel, window + "Persons/ButtonWrite");
    EXPECT_EQ(rows() + Text(*panel, window + "Chat/Name"), "Bob! Lukasz Lukasz")
        << "answers come under the name that the server was sent";
}

TEST_F(ChatTest, MessengerAddsRemovesAndUpdatesFriends)
{
    GameMessenger::Instance().Clear();
    for (const char* name : {"Ann", "Bob"})
        GameMessenger::Instance().FriendLogout(name);
    guild.Clear();
    const auto panel = OpenScreen<PanelMessenger>(canvas);
    panel->Host()->SetActive(true);
    Frames(2);
    const auto list = At(*panel, "Window/Rows/List")->Get<MessengerList>();
    const auto rows = [&] {
        std::string all;
        for (const MessengerItem& one : *list->DataSource())
            all += one.CharacterName + (one.MemberState == EnumMessengerMemberState::Online ? "+ " : " ");
        return all;
    };
    EXPECT_FALSE(At(*panel, "Window/Tabs/Guild")->Active());
    list->Select(1);
    GameMessenger::Instance().FriendLogin("Bob");
    EXPECT_EQ(rows(), "Ann Bob+ ");
    EXPECT_EQ(list->SelectedItem()->CharacterName, "Bob") << "a friend's login should keep the selection";
    GameMessenger::Instance().GuildMemberLogin("Dara");
    GameMessenger::Instance().FriendLogout("Cole"); // a new friend
    EXPECT_EQ(rows(), "Ann Bob+ Cole ");
    GameMessenger::Instance().RemoveFriend("Cole");
    list->Select(1);

    const auto add = [&](const std::string& name) {
        Press(*panel, "Window/Actions/ButtonAddFriend");
        At(*panel, "DialogAddFriend/Dialog/InputPassword")->Get<InputField>()->Limit = 0;
        At(*panel, "DialogAddFriend/Dialog/InputPassword")->Get<InputField>()->Set(name);
        Press(*panel, "DialogAddFriend/Dialog/Buttons/ButtonOk");
        return TakeRequests();
    };
    EXPECT_EQ(add("X") + add(std::string(25, 'x')) + add("  "), "");
    EXPECT_EQ(add("Xa") + add(std::string(24, 'x') + " "), "friend;friend;")
        << "a trailing blank from a phone keyboard should be ignored";

    Press(*panel, "Window/Actions/Buttons/ButtonWhisper");
    At(*panel, "DialogWhisper/Dialog/InputPassword")->Get<InputField>()->Set("hi");
    Press(*panel, "DialogWhisper/Dialog/Buttons/ButtonOk");
    EXPECT_EQ(TakeRequests(), "to Bob:hi;");
    Press(*panel, "Window/Actions/Buttons/ButtonRemove");
    panel->Host()->SetActive(false); // as when the player dies
    panel->Host()->SetActive(true);
    EXPECT_FALSE(At(*panel, "DialogInfo")->Active());
    list->Select(1);
    Press(*panel, "Window/Actions/Buttons/ButtonRemove");
    Press(*panel, "DialogInfo/Dialog/Buttons/ButtonOk");
    EXPECT_EQ(rows() + TakeRequests(), "Ann friend;");

    guild.SetGuildInfo({.GuildID = 7});
    panel->Reload();
    EXPECT_TRUE(At(*panel, "Window/Tabs/Guild")->Active());
    At(*panel, "Window/Tabs/Guild")->Get<Toggle>()->PointerClick({});
    EXPECT_FALSE(At(*panel, "Window/Actions/Buttons/ButtonRemove")->Active()) << "the player may not expel members";
    EXPECT_FALSE(At(*panel, "Window/Actions/ButtonAddFriend")->Active());
}

TEST_F(ServerSessionTest, CompanionsAnswerWhispers)
{
    game.SendWhisperPacket("Brakka", "Are you there?");
    WaitForReplies();
    const auto& said = GameChat::Instance().GetWhisper("Brakka")->Chats;
    ASSERT_EQ(said.size(), 1u);
    EXPECT_FALSE(said[0].IsSelf);
}

// The chat is closed at first.
TEST_F(IntroTest, WhisperRequestOpensChatWithConversation)
{
    WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Additive));
    const Ref<Object> main = Scene::Find("MainUI");
    GameEventToUI::Instance().OnPhaseChanged(Phase_Game);
    const MessageEvents& events = MessageEvents::Instance();
    for (const std::string& name : {std::string(25, 'x'), std::string("  ")})
        events.WhisperRequest(name);
    EXPECT_FALSE(main->InChildren<PanelChat>());
    events.WhisperRequest(std::string(" Stranger "));
    Frames(10);
    const auto chat = main->InChildren<PanelChat>();
    ASSERT_TRUE(chat);
    EXPECT_EQ(chat->Host()->Find("Window/Private/PopupWhisper/Chat/Name")->Get<Label>()->Text(), "Stranger");
    EXPECT_TRUE(chat->Host()->Find("Window/Private/PopupWhisper/Chat")->ActiveInTree());
    EXPECT_TRUE(GameChat::Instance().GetWhisper("Stranger")->Chats.empty());

    PressKey(Key::Back);
    Frames(10);
    EXPECT_FALSE(main->InChildren<PanelChat>());
    PressKey(Key::Enter);
    Frames(10);
    EXPECT_TRUE(main->InChildren<PanelChat>()) << "Enter should open the chat";
    ChatWindowEvents::Instance().ShowChatAction("Ann", CHAT_TYPE_TALKING, "hello", Clock::UtcNow(), 0);
    EXPECT_TRUE(main->InChildren<PanelChatAction>());
    main->InChildren<PanelChat>()->AnimHide();
    Frames(10);
    EXPECT_FALSE(main->InChildren<PanelChatAction>()) << "closing the chat should close the sender menu";
}
