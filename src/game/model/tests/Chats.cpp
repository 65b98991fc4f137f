#include "model/GameChat.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/GameNotice.h"
#include "model/GamePlayer.h"
#include "testing/FakeWorld.h"
#include "testing/Fakes.h"

namespace GameMain
{
using namespace Testing;

namespace
{
struct Chats : testing::Test
{
    Chats()
    {
        GamePlayer::Create(player);
        GameChat::Create(chat);
        GameEventToUI::Create(modelEvents);
        GameEventUIToUI::Create(screenEvents);
        player.SetName("Ilveth");
    }
    ~Chats() override { TakeEvents(); }
    // Returns what a chat window shows, such as "3..49 (24 lines)": its first and last text, and the number of its
    // lines.
    std::string DescribeLines(int32_t chatSet)
    {
        const auto& lines = chat.GetChatSet(chatSet)->Lines;
        if (lines.empty()) return "";
        return fmt::format("{}..{} ({} lines)", lines.front().Text, lines.back().Text, lines.size());
    }

    FakeCharacters world;
    GamePlayer player;
    GameEventToUI modelEvents;
    GameEventUIToUI screenEvents;
    GameChat chat;
    SteppedClock clock;
    Lifetime Life;
};
}

TEST_F(Chats, WindowKeepsLatestLinesOfEnabledModes)
{
    constexpr int32_t MainWindow = 0, OtherWindow = 3, NoWindow = 9;
    for (int i = 1; i <= 50; ++i) // shouts have odd numbers, notices even ones
        chat.AppendChat(i % 2 ? CHAT_TYPE_SHOUT : CHAT_TYPE_NOTICE, std::to_string(i));
    EXPECT_EQ(DescribeLines(MainWindow), "1..50 (50 lines)");
    chat.AppendChat(CHAT_TYPE_NOTICE, "51");
    chat.AppendChat(CHAT_TYPE_NOTICE, "");
    EXPECT_EQ(DescribeLines(MainWindow), "2..51 (50 lines)");

    // A new window shows all modes, but stays empty until one of them is switched on or off.
    chat.CreateChatSet(OtherWindow);
    EXPECT_EQ(DescribeLines(OtherWindow), "");
    EXPECT_FALSE(chat.ToggleChatMode(OtherWindow, CHAT_TYPE_NOTICE));
    EXPECT_EQ(DescribeLines(OtherWindow), "3..49 (24 lines)");
    chat.DisableChatMode(MainWindow, CHAT_TYPE_SHOUT);
    EXPECT_EQ(DescribeLines(MainWindow), "2..51 (26 lines)");
    chat.AppendChat(CHAT_TYPE_SHOUT, "52");
    EXPECT_EQ(DescribeLines(MainWindow), "2..52 (27 lines)") << "set 0 gets all new lines; its window filters them";
    chat.EnableChatMode(MainWindow, CHAT_TYPE_SHOUT);
    EXPECT_EQ(DescribeLines(MainWindow), "3..52 (50 lines)");
    chat.EnableChatMode(MainWindow, CHAT_TYPE_MAX_NUM);
    chat.EnableChatMode(NoWindow, CHAT_TYPE_SHOUT);
    EXPECT_EQ(chat.GetChatSet(NoWindow), nullptr);

    chat.Clear();
    EXPECT_EQ(DescribeLines(MainWindow), "");
    EXPECT_EQ(chat.GetChatSet(OtherWindow), nullptr);
}

TEST_F(Chats, WhispersFormConversations)
{
    modelEvents.EventReceiveWhisper.Add(*this, [](EnumWhisperType, const std::string& from, const std::string& text) {
        RecordEvent(from + ":" + text);
    });
    modelEvents.EventReceiveNoticeMessagee.Add(*this, [](const std::string&) { RecordEvent("notice"); });
    const auto describeConversation = [&] { // number of lines, whether it is read, and the last line
        const auto& conversation = *chat.GetWhisper("Tom");
        std::string text = fmt::format("{}{}", conversation.Chats.size(), conversation.IsRead ? " read" : "");
        if (!conversation.Chats.empty())
            text += " " + conversation.Chats.back().Message + (conversation.Chats.back().IsSelf ? " (me)" : "");
        return text;
    };
    struct Row
    {
        EnumWhisperType type;
        std::string from, message, events, conversation;
    };
    for (const Row& row : {
             Row{WHISPER_TYPE_CHAT, "", "", "Tom:", "0 read"},
             Row{WHISPER_TYPE_CHAT, "", "a<b>", "Tom:a&lt;b&gt; notice", "1 a&lt;b&gt;"},
             Row{WHISPER_TYPE_CHAT, "Ilveth", "b", "", "2 read b (me)"},
             Row{WHISPER_TYPE_GM, "", "c", "Tom:<color=green><b>c</b></color> notice",
                 "3 <color=green><b>c</b></color>"},
             Row{WHISPER_TYPE_SENDER_BLOCKED, "", "", "Tom:<color=red>CANNOT_WHISPER_DEST_REFUSE</color>",
                 "4 <color=red>CANNOT_WHISPER_DEST_REFUSE</color>"},
             Row{WHISPER_TYPE_SYSTEM, "", "d", "Tom:<color=red>d</color>", "5 <color=red>d</color>"},
         })
    {
        chat.GetWhisper("Tom")->IsRead = true;
        chat.AppendWhisper(row.type, row.from, "Tom", row.message);
        EXPECT_EQ(TakeEvents(), row.events);
        EXPECT_EQ(describeConversation(), row.conversation);
    }
    for (int i = 6; i <= 101; ++i)
        chat.AppendWhisper(WHISPER_TYPE_CHAT, "Ilveth", "Tom", std::to_string(i));
    EXPECT_EQ(describeConversation(), "100 101 (me)") << "own messages shouldn't mark the conversation as read";
    EXPECT_EQ(chat.GetWhisper("Tom")->Chats.front().Message, "b");
}

TEST_F(Chats, ConversationsCanBeDeleted)
{
    for (const char* name : {"Tom", "Ann"})
        chat.AppendWhisper(WHISPER_TYPE_CHAT, "Ilveth", name, "x");
    EXPECT_EQ(chat.GetWhisperList().size(), 2u);
    chat.DeleteWhisper("Tom");
    chat.DeleteWhisper("Tom");
    ASSERT_EQ(chat.GetWhisperList().size(), 1u);
    EXPECT_EQ(chat.GetWhisperList()[0]->CharacterName, "Ann");
    for (const char* name : {"Bob", "Tom", "Eve"}) // GetWhisper() creates the conversations
        chat.GetWhisper(name);
    chat.DeleteWhisper(chat.GetWhisperList()[0]->CharacterName); // the name belongs to the deleted conversation
    EXPECT_EQ(chat.GetWhisperList().size(), 3u);
}

TEST_F(Chats, MarkupIsParsedAndEscaped)
{
    struct Row
    {
        std::string message, name, text;
    };
    for (const Row& row : {
             Row{"|cFF112233|H|h[Tom]|h|r rolls |cFF000000x", "<color=#112233FF>[Tom]</color>", " rolls |cFF000000x"},
             Row{"a |cFF112233b|r |Hitem:1|hc|h||", "", "a b c|"},
             Row{"|cFF112233no link|r", "", "|cFF112233no link|r"},
             Row{"|c|H|hTom|h|r", "", "|c|H|hTom|h|r"},
             Row{"||c", "", "|c"},
         })
        EXPECT_EQ(GameChat::ParseChatMessage(row.message), std::pair(row.name, row.text));

    const std::string escaped = GameChat::RemoveRichText("<b>\r\n\\n");
    EXPECT_EQ(escaped, "&lt;b&gt;   ");
    EXPECT_EQ(GameChat::RemoveRichText(escaped), escaped);
    EXPECT_EQ(GameChat::RemoveRichText2(
                  "<color=#11>a</color><b>b</b><sprite name=x><size=3>c</size><u>d</u><size=4<br>e<link=x"),
              "abcde<link=x");
}

TEST_F(Chats, WebNoticesAreRepeated)
{
    screenEvents.EventChattingMessageReceived.Add(*this,
                                                  [](const ChatLine& line, bool) { RecordEvent("chat:" + line.Text); });
    modelEvents.EventReceiveBigNoticeMessage.Add(*this, [](const std::string& text) { RecordEvent("big:" + text); });
    modelEvents.EventReceiveNoticeMessagee.Add(*this, [](const std::string& text) { RecordEvent("small:" + text); });
    modelEvents.EventReceiveInfoMessage.Add(*this, [](const std::string& text) { RecordEvent("info:" + text); });
    const auto notice = [](int32_t id, EnumNoticeType type, const char* text, int32_t seconds, int32_t repetitions) {
        return GameNotice{
            .Id = id, .Type = type, .Content = text, .DisplayInterval = seconds, .RepetitionCount = repetitions};
    };
    constexpr int32_t Endless = -1;
    // "c" never appears, as it has no repetitions.
    const GameNotice notices[] = {
        notice(1, EnumNoticeType::Notice, "a", 30, 2),        notice(2, EnumNoticeType::Chat, "b", 60, Endless),
        notice(3, EnumNoticeType::SmallNotice, "c", 30, 0),   notice(4, EnumNoticeType::Normal, "d", 90, Endless),
        notice(5, EnumNoticeType::Marquee, "e", 30, Endless), // isn't shown
        notice(6, EnumNoticeType::Notice, "f", 0, Endless),   // has no interval
        notice(7, EnumNoticeType::SmallNotice, "g", 90, 1),
    };
    std::map<int32_t, GameNoticeData> dataById;
    // Every 30 seconds. A new notice first waits for its interval.
    for (const char* events : {"", "big:a chat:a", "big:a chat:a chat:b", "info:d chat:d small:g chat:g", "chat:b"})
    {
        ShowNotices(notices, dataById);
        EXPECT_EQ(TakeEvents(), events);
        clock.Step(30);
    }
    EXPECT_EQ(dataById[5].DisplayCount, 4); // counted, although marquees aren't shown
}
}
