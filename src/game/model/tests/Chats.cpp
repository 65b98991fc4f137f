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
        GameEventToUI::Create(toUI);
        GameEventUIToUI::Create(among);
        player.SetName("Ilveth");
    }
    ~Chats() override { TakeEvents(); }
    // Returns the first and the last text in a chat window, and the number of its lines.
    std::string Shown(int32_t id)
    {
        const auto& lines = chat.GetChatSet(id)->Lines;
        return lines.empty() ? "" : fmt::format("{}..{}:{}", lines.front().Text, lines.back().Text, lines.size());
    }

    FakeCharacters world;
    GamePlayer player;
    GameEventToUI toUI;
    GameEventUIToUI among;
    GameChat chat;
    SteppedClock clock;
    Lifetime Life;
};
}

TEST_F(Chats, WindowKeepsLatestLinesOfEnabledModes)
{
    for (int i = 1; i <= 50; ++i)
        chat.AppendChat(i % 2 ? CHAT_TYPE_SHOUT : CHAT_TYPE_NOTICE, std::to_string(i));
    EXPECT_EQ(Shown(0), "1..50:50");
    chat.AppendChat(CHAT_TYPE_NOTICE, "51");
    chat.AppendChat(CHAT_TYPE_NOTICE, "");
    EXPECT_EQ(Shown(0), "2..51:50");

    chat.CreateChatSet(3);
    EXPECT_EQ(Shown(3), "");
    EXPECT_FALSE(chat.ToggleChatMode(3, CHAT_TYPE_NOTICE));
    EXPECT_EQ(Shown(3), "3..49:24");
    chat.DisableChatMode(0, CHAT_TYPE_SHOUT);
    EXPECT_EQ(Shown(0), "2..51:26");
    chat.AppendChat(CHAT_TYPE_SHOUT, "52"); // set 0 gets all lines; its window filters them
    EXPECT_EQ(Shown(0), "2..52:27");
    chat.EnableChatMode(0, CHAT_TYPE_SHOUT);
    EXPECT_EQ(Shown(0), "3..52:50");
    chat.EnableChatMode(0, CHAT_TYPE_MAX_NUM);
    chat.EnableChatMode(9, CHAT_TYPE_SHOUT);
    EXPECT_EQ(chat.GetChatSet(9), nullptr);

    chat.Clear();
    EXPECT_EQ(Shown(0), "");
    EXPECT_EQ(chat.GetChatSet(3), nullptr);
}

TEST_F(Chats, WhispersFormConversations)
{
    toUI.EventReceiveWhisper.Add(*this, [](EnumWhisperType, const std::string& from, const std::string& text) {
        RecordEvent(from + ":" + text);
    });
    toUI.EventReceiveNoticeMessagee.Add(*this, [](const std::string&) { RecordEvent("notice"); });
    const auto last = [&] {
        const auto& whisper = *chat.GetWhisper("Tom");
        return fmt::format("{}{}{}{}", whisper.Chats.size(), whisper.IsRead ? "read" : "",
                           whisper.Chats.empty() ? "" : whisper.Chats.back().Message,
                           !whisper.Chats.empty() && whisper.Chats.back().IsSelf ? " (me)" : "");
    };
    for (const auto& [type, from, text, heard, kept] :
         std::initializer_list<std::tuple<EnumWhisperType, std::string, std::string, std::string, std::string>>{
             {WHISPER_TYPE_CHAT, "", "", "Tom:", "0read"},
             {WHISPER_TYPE_CHAT, "", "a<b>", "Tom:a&lt;b&gt; notice", "1a&lt;b&gt;"},
             {WHISPER_TYPE_CHAT, "Ilveth", "b", "", "2readb (me)"},
             {WHISPER_TYPE_GM, "", "c", "Tom:<color=green><b>c</b></color> notice", "3<color=green><b>c</b></color>"},
             {WHISPER_TYPE_SENDER_BLOCKED, "", "", "Tom:<color=red>CANNOT_WHISPER_DEST_REFUSE</color>",
              "4<color=red>CANNOT_WHISPER_DEST_REFUSE</color>"},
             {WHISPER_TYPE_SYSTEM, "", "d", "Tom:<color=red>d</color>", "5<color=red>d</color>"},
         })
    {
        chat.GetWhisper("Tom")->IsRead = true;
        chat.AppendWhisper(type, from, "Tom", text);
        EXPECT_EQ(TakeEvents(), heard);
        EXPECT_EQ(last(), kept);
    }
    for (int i = 6; i <= 101; ++i)
        chat.AppendWhisper(WHISPER_TYPE_CHAT, "Ilveth", "Tom", std::to_string(i));
    EXPECT_EQ(last(), "100101 (me)"); // still unread
    EXPECT_EQ(chat.GetWhisper("Tom")->Chats.front().Message, "b");

    chat.AppendWhisper(WHISPER_TYPE_CHAT, "Ilveth", "Ann", "x");
    EXPECT_EQ(chat.GetWhisperList().size(), 2u);
    chat.DeleteWhisper("Tom");
    chat.DeleteWhisper("Tom");
    ASSERT_EQ(chat.GetWhisperList().size(), 1u);
    EXPECT_EQ(chat.GetWhisperList()[0]->CharacterName, "Ann");
    for (const char* name : {"Bob", "Tom", "Eve"})
        chat.GetWhisper(name);
    chat.DeleteWhisper(chat.GetWhisperList()[0]->CharacterName); // the name belongs to the deleted conversation
    EXPECT_EQ(chat.GetWhisperList().size(), 3u);
}

TEST_F(Chats, MarkupIsParsedAndEscaped)
{
    for (const auto& [text, name, rest] : std::initializer_list<std::tuple<std::string, std::string, std::string>>{
             {"|cFF112233|H|h[Tom]|h|r rolls |cFF000000x", "<color=#112233FF>[Tom]</color>", " rolls |cFF000000x"},
             {"a |cFF112233b|r |Hitem:1|hc|h||", "", "a b c|"},
             {"|cFF112233no link|r", "", "|cFF112233no link|r"},
             {"|c|H|hTom|h|r", "", "|c|H|hTom|h|r"},
             {"||c", "", "|c"},
         })
        EXPECT_EQ(GameChat::ParseChatMessage(text), std::pair(name, rest));

    const std::string inert = GameChat::RemoveRichText("<b>\r\n\\n");
    EXPECT_EQ(inert, "&lt;b&gt;   ");
    EXPECT_EQ(GameChat::RemoveRichText(inert), inert);
    EXPECT_EQ(GameChat::RemoveRichText2(
                  "<color=#11>a</color><b>b</b><sprite name=x><size=3>c</size><u>d</u><size=4<br>e<link=x"),
              "abcde<link=x");
}

TEST_F(Chats, WebNoticesAreRepeated)
{
    among.EventChattingMessageReceived.Add(*this, [](const ChatLine& line, bool) { RecordEvent(line.Text); });
    toUI.EventReceiveBigNoticeMessage.Add(*this, [](const std::string& text) { RecordEvent("big:" + text); });
    toUI.EventReceiveNoticeMessagee.Add(*this, [](const std::string& text) { RecordEvent("small:" + text); });
    toUI.EventReceiveInfoMessage.Add(*this, [](const std::string& text) { RecordEvent("info:" + text); });
    using enum EnumNoticeType;
    const GameNotice notices[] = {{1, Notice, "a", {}, 30, 2},      {2, Chat, "b", {}, 60, -1},
                                  {3, SmallNotice, "c", {}, 30, 0}, {4, Normal, "d", {}, 90, -1},
                                  {5, Marquee, "e", {}, 30, -1},    {6, Notice, "f", {}, 0, -1},
                                  {7, SmallNotice, "g", {}, 90, 1}};
    std::map<int32_t, GameNoticeData> counts;
    std::string all;
    for (int i = 0; i < 5; ++i, clock.Step(30))
    {
        ShowNotices(notices, counts);
        all += TakeEvents() + ";";
    }
    EXPECT_EQ(all, ";big:a a;big:a a b;info:d d small:g g;b;");
    EXPECT_EQ(counts[5].DisplayCount, 4);
}
}
