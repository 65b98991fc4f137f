#include "SessionTest.h"
#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "session/LocalizedMessage.h"
#include "testing/FakeWorld.h"
#include "testing/FuzzInputs.h"
#include "testing/GameTables.h"

namespace GameMain
{
using namespace Testing;

namespace
{
constexpr uint32_t Punch = 50806, Potion = 50801; // items. The receipt of a potion is an ordinary message.

// Numbers of the system texts in the table below.
constexpr uint16_t PlainText = 1, FourArguments = 2, BrokenFormat = 3, ReceivedItem = 266, Leaving = 345;

// The bytes of a localized message: its type and text, then the arguments, each after its tag. Values are
// little-endian.
class MessageBytes
{
public:
    MessageBytes(EnumChatType type, uint16_t text) : _bytes{uint8_t(type)} { Append(text); }
    MessageBytes& Add(int8_t value) { return AddTagged(1, value); }
    MessageBytes& Add(int16_t value) { return AddTagged(2, value); }
    MessageBytes& Add(int32_t value) { return AddTagged(3, value); }
    MessageBytes& Add(int64_t value) { return AddTagged(4, value); }
    MessageBytes& Add(uint8_t value) { return AddTagged(5, value); }
    MessageBytes& Add(uint16_t value) { return AddTagged(6, value); }
    MessageBytes& Add(uint32_t value) { return AddTagged(7, value); }
    MessageBytes& Add(uint64_t value) { return AddTagged(8, value); }
    MessageBytes& Add(float value) { return AddTagged(9, value); }
    MessageBytes& Add(double value) { return AddTagged(10, value); }
    MessageBytes& AddText(std::string_view text)
    {
        AddTagged(11, uint16_t(text.size()));
        _bytes.insert(_bytes.end(), text.begin(), text.end());
        return *this;
    }
    MessageBytes& AddEmpire(uint8_t empire) { return AddTagged(12, empire); }
    MessageBytes& AddBonus(uint8_t bonus) { return AddTagged(13, bonus); }
    MessageBytes& AddItem(uint32_t item) { return AddTagged(14, item); }
    MessageBytes& UseShownValue() { return AddTagged(15, uint32_t(0x09090909)); } // the value is ignored
    MessageBytes& AddUnknownTag() { return AddTagged(16, uint8_t(1)); }
    std::vector<uint8_t> End() const
    {
        std::vector<uint8_t> bytes = _bytes;
        bytes.push_back(0);
        return bytes;
    }

private:
    template<class T> MessageBytes& AddTagged(uint8_t tag, T value)
    {
        _bytes.push_back(tag);
        Append(value);
        return *this;
    }
    template<class T> void Append(T value)
    {
        const auto* first = reinterpret_cast<const uint8_t*>(&value);
        _bytes.insert(_bytes.end(), first, first + sizeof value);
    }
    std::vector<uint8_t> _bytes;
};

struct ChatPackets : SessionTest
{
    ChatPackets()
    {
        tables.Use();
        GameChat::Create(chat);
        world.Add(bob);
        world.Add(wolf);
        bob.AnswerIsPC = true;
        player.SetName("Ilveth");
        player.SetMainCharacterIndex(bob.GetVID());
        TakeEvents();
        for (const char* emoticon : {"(sweat)", "(money)"})
            game.RegisterEmoticon(emoticon);

        model.EventReceiveInfoMessage.Add(*this, [](const std::string& text) { RecordEvent("info:" + text); });
        model.EventReceiveNoticeMessagee.Add(*this, [](const std::string& text) { RecordEvent("notice:" + text); });
        model.EventReceiveBigNoticeMessage.Add(*this, [](const std::string& text) { RecordEvent("big:" + text); });
        model.EventServerCommand.Add(*this, [](const std::string& text) { RecordEvent("command:" + text); });
        model.EventReceiveWhisper.Add(*this,
                                      [](EnumWhisperType type, const std::string& from, const std::string& text) {
                                          RecordEvent(fmt::format("whisper:{}:{}:{}", int(type), from, text));
                                      });
        screens.EventServerInfo_ReceivedItem.Add(*this, [](uint32_t item, uint32_t count, uint32_t socket) {
            RecordEvent(fmt::format("item:{}:{}:{}", item, count, socket));
        });
        // "line:TYPE:PLAYER:TEXT:EMPIRE"
        screens.EventChattingMessageReceived.Add(*this, [](const ChatLine& line, bool isSilent) {
            RecordEvent(fmt::format("{}line:{}:{}:{}:{}", isSilent ? "silent-" : "", int(line.Type), line.Username,
                                    line.Text, int(line.Empire)));
        });
        game.SetPhase(Phase_Game);
    }
    std::string ReceiveLocalized(std::vector<uint8_t> bytes)
    {
        return Receive(PacketGCChat{.Type = CHAT_TYPE_QMLOCALIZATON, .Buffer = std::move(bytes)});
    }

    // In LocaleSystem, the texts 64 and 175 trigger actions, 188 stands for no empire, 790 is the second empire's name,
    // and names of bonuses begin with 792.
    GameTables tables{
        {{"ItemData", "Id\n50806\n50801\n"},
         {"LocaleItem", "name,en\n50806,Festival Punch\n50801,Potion\n"},
         {"LocaleQuest", "name,en\nGROWL,Grr {0}\n"},
         {"LocaleGame", "name,en\nCANNOT_WHISPER_NOT_LOGON,{0} isn't online.\nRECEIVE_MESSAGE,Message from {0}\n"},
         {"LocaleSystem", "name,en\n1,Plain[ENTER]text\n2,{0}|{1}|{2}|{3}\n3,{0} {\n64,x\n175,x\n188,none\n266,You "
                          "receive {0}.\n345,Leaving in {0}\n"
                          "790,Goldmere\n792,Bonus I\n793,Bonus II\n"}}};
    FakeEntity bob{5, "Bob"}, wolf{6, "Wolf"};
    GameChat chat;
};
}

TEST_F(ChatPackets, MessagesReachBubblesChatAndPopups)
{
    bob.AnswerGetEmpireId = EMPIRE_C;
    const std::pair<PacketGCChat, std::string> rows[] = {
        {{.Type = CHAT_TYPE_TALKING, .VID = 5, .Message = "Bob : hi: <b>you\n"},
         "Bob.ChatMessage(hi: &lt;b&gt;you) line:0:Bob:hi: &lt;b&gt;you:3"},
        {{.Type = CHAT_TYPE_SHOUT, .VID = 5, .Empire = EMPIRE_B, .Message = "Bob : hi"}, "line:6:Bob:hi:2"},
        // Without the tag "|r", the text has a second line break.
        {{.Type = CHAT_TYPE_SHOUT, .VID = 5, .Empire = EMPIRE_B, .Message = "Bob : a\\n\\|rnb"}, "line:6:Bob:a  b:2"},
        {{.Type = CHAT_TYPE_TALKING, .VID = 5, .Message = "Bob : (sweat)"}, "Bob.SetEmoticon(0)"},
        {{.Type = CHAT_TYPE_TALKING, .VID = 5, .Message = "<b>"}, "Bob.ChatMessage(&lt;b&gt;) line:0:Bob:&lt;b&gt;:3"},
        {{.Type = CHAT_TYPE_TALKING, .VID = 6, .Message = "<{GROWL}{now}>"}, "Wolf.ChatMessage(Grr now)"},
        {{.Type = CHAT_TYPE_TALKING, .VID = 7, .Message = "Nobody : hi"}, ""},
        {{.Type = CHAT_TYPE_COMMAND, .VID = 5, .Message = "lover_far"}, "command:lover_far"},
        {{.Type = CHAT_TYPE_INFO, .Message = "a[ENTER]<{GROWL}{b}>"}, "info:a Grr b"},
        {{.Type = CHAT_TYPE_NOTICE, .Message = "a"}, "notice:a"},
        // Big notices aren't localized, which would replace the line break by a space.
        {{.Type = CHAT_TYPE_BIG_NOTICE, .Message = "a[ENTER]b"}, "big:ab"},
        {{.Type = CHAT_TYPE_DICE_INFO, .Message = "|cFF112233|H|h[Tom]|h|r rolls"},
         "line:10:<color=#112233FF>[Tom]</color>: rolls:0"},
        {{.Type = CHAT_TYPE_SHOUT, .Empire = EMPIRE_A, .Message = "Tom : <color=red>GM"},
         "line:6:Tom:&lt;color=red&gt;GM:1"},
        {{.Type = EnumChatType(13), .Message = "a"}, ""}, // there is no such type
        {{.Type = CHAT_TYPE_INFO, .Message = ""}, "info:"},
    };
    for (const auto& [packet, events] : rows)
        EXPECT_EQ(Receive(packet), events) << packet.Message;
}

TEST_F(ChatPackets, LocalizedMessagesAreTranslated)
{
    const struct
    {
        MessageBytes message;
        std::string events;
    } rows[] = {
        {MessageBytes(CHAT_TYPE_PARTY, PlainText), "line:3::Plaintext:0"},
        {MessageBytes(CHAT_TYPE_INFO, FourArguments)
             .Add(int8_t(-1))
             .Add(int16_t(-2))
             .Add(int32_t(-2147483647))
             .Add(int64_t(-9223372036854775807)),
         "info:-1|-2|-2147483647|-9223372036854775807 silent-line:1::-1|-2|-2147483647|-9223372036854775807:0"},
        {MessageBytes(CHAT_TYPE_NOTICE, FourArguments)
             .Add(uint8_t(255))
             .Add(uint16_t(65534))
             .Add(uint32_t(2147483649))
             .Add(uint64_t(9223372036854775809u)),
         "notice:255|65534|2147483649|9223372036854775809 silent-line:2::255|65534|2147483649|9223372036854775809:0"},
        {MessageBytes(CHAT_TYPE_BIG_NOTICE, FourArguments).Add(1.5f).Add(-2.5).AddText("\u00E4").AddEmpire(2),
         "big:1.5|-2.5|\u00E4|Goldmere silent-line:8::1.5|-2.5|\u00E4|Goldmere:0"},
        {MessageBytes(CHAT_TYPE_GUILD, FourArguments).AddEmpire(9).AddBonus(2).AddBonus(7).AddItem(9),
         "line:4::none|Bonus II|Bonus I|???:0"},
        // Players may have written it.
        {MessageBytes(CHAT_TYPE_PARTY, ReceivedItem).AddText("<b>"), "line:3::You receive &lt;b&gt;.:0"},

        {MessageBytes(CHAT_TYPE_INFO, ReceivedItem).Add(Punch).Add(uint8_t(3)),
         "item:50806:3:0 silent-line:1::You receive 50806.:0"},
        {MessageBytes(CHAT_TYPE_INFO, ReceivedItem).AddItem(Punch).Add(uint8_t(3)).Add(uint16_t(7)),
         "item:50806:3:7 silent-line:1::You receive Festival Punch.:0"},
        {MessageBytes(CHAT_TYPE_INFO, ReceivedItem).AddItem(Potion),
         "info:You receive Potion. silent-line:1::You receive Potion.:0"},
        // The name replaces the number, so that the item isn't known.
        {MessageBytes(CHAT_TYPE_INFO, ReceivedItem).AddItem(Punch).UseShownValue(),
         "info:You receive Festival Punch. silent-line:1::You receive Festival Punch.:0"},
        {MessageBytes(CHAT_TYPE_INFO, ReceivedItem).Add(uint32_t(0)), ""},
    };
    for (const auto& row : rows)
        EXPECT_EQ(ReceiveLocalized(row.message.End()), row.events);
    // Logged by GameTables if an earlier test has left a language: it loads the rows before the texts.
    EXPECT_THAT(log.Take(), testing::Each(testing::HasSubstr("texts of language")));
}

TEST_F(ChatPackets, DamagedLocalizedMessagesAreDropped)
{
    const std::vector<uint8_t> complete = MessageBytes(CHAT_TYPE_INFO, ReceivedItem).Add(Punch).Add(uint8_t(3)).End();
    log.Take();
    for (size_t size = 0; size < complete.size(); ++size)
    {
        EXPECT_EQ(ReceiveLocalized({complete.begin(), complete.begin() + long(size)}), "") << size;
        EXPECT_EQ(log.Take().size(), 1u);
    }

    constexpr uint8_t Number = 1;
    const std::vector<uint8_t> textWithoutEnd{CHAT_TYPE_INFO, FourArguments, 0, 11, 255, 255, 'a', 0};
    const std::pair<std::vector<uint8_t>, const char*> rows[] = {
        {MessageBytes(CHAT_TYPE_INFO, FourArguments).Add(Number).Add(Number).Add(Number).Add(Number).Add(Number).End(),
         "too many arguments"},
        {MessageBytes(CHAT_TYPE_INFO, FourArguments).UseShownValue().End(), "no argument to show"},
        {MessageBytes(CHAT_TYPE_INFO, FourArguments).AddUnknownTag().End(), "no such kind of argument"},
        {textWithoutEnd, "ends too early"},
        {MessageBytes(CHAT_TYPE_INFO, FourArguments).Add(Number).End(), "invalid format {0}|{1}|{2}|{3} for 1"},
        {MessageBytes(CHAT_TYPE_INFO, BrokenFormat).Add(Number).End(), "invalid format {0} {"},
    };
    for (const auto& [bytes, warning] : rows)
    {
        EXPECT_EQ(ReceiveLocalized(bytes), "");
        EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr(warning)));
    }
}

TEST_F(ChatPackets, LocalizedMessagesTriggerActions)
{
    SteppedClock clock;
    GameNetworkStream::PlayEffect = [](std::string_view file, glm::vec3 at) {
        RecordEvent(fmt::format("{}@{}", file, at.x));
    };
    bob.AnswerGetPixelPosition = {7, 0, 0};
    player.SetAutoPlay(true);
    TakeEvents();
    EXPECT_EQ(ReceiveLocalized(MessageBytes(CHAT_TYPE_INFO, UITT_MSG_FISHING_BLOCK).End()), "");
    EXPECT_FALSE(player.IsAutoPlay());
    EXPECT_EQ(ReceiveLocalized(MessageBytes(CHAT_TYPE_INFO, UITT_MSG_STONE_DETECT_FAIL_0).End()),
              "effect/etc/appear_die/npc2_appear.mse@7");
    EXPECT_EQ(ReceiveLocalized(MessageBytes(CHAT_TYPE_PARTY, Leaving).Add(uint8_t(9)).End()), "line:3::Leaving in 9:0");
    EXPECT_TRUE(player.IsInteractionCooldown());
    clock.Step(3);
    EXPECT_FALSE(player.IsInteractionCooldown());
    GameNetworkStream::PlayEffect = [](std::string_view, glm::vec3) {};
}

TEST_F(ChatPackets, WhispersReachTheirConversation)
{
    EXPECT_EQ(Receive(PacketGCWhisper{WHISPER_TYPE_CHAT, "Tom", 7, "<color=green>hi"}),
              "whisper:0:Tom:&lt;color=green&gt;hi notice:Message from Tom");
    EXPECT_EQ(Receive(PacketGCWhisper{WHISPER_TYPE_NOT_EXIST, "Tom", 0, ""}),
              "whisper:1:Tom:<color=red>Tom isn't online.</color>");
    EXPECT_EQ(chat.GetWhisper("Tom")->Chats.size(), 2u);
}

TEST_F(ChatPackets, EmotionCommandsPlayMotions)
{
    GameNetworkStream::HandleEmotion(NAME_CLAP, {"clap", "5", "0"});
    GameNetworkStream::HandleEmotion(NAME_CLAP, {"clap", "5"});
    GameNetworkStream::HandleEmotion(NAME_CLAP, {"clap", "x", "0"});
    GameNetworkStream::HandleActEmotion(NAME_SLAP_HURT_START, NAME_SLAP_HIT_START, {"slap", "5", "6"});
    GameNetworkStream::HandleActEmotion(NAME_SLAP_HURT_START, NAME_SLAP_HIT_START, {"slap", "5", "9"});
    // 306, 327 and 321 are the motions above; 6 is the wolf.
    EXPECT_EQ(TakeEvents(), "Bob.ActEmotion(306) Bob.ActDualEmotion(6,327,321)");
}

TEST_F(ChatPackets, RandomMessagesDoNoHarm)
{
    using namespace std::string_literals;
    FuzzInputs messages({"\1\x0A\1\7\x76\xC6\0\0\5\3\0"s, "\2\2\0\x0B\2\0ab\x0C\1\x0D\1\x0E\x76\xC6\0\0\0"s,
                         "\3\2\0\4abcdefgh\12abcdefgh\x0E\x76\xC6\0\0\x0F\0\0\0\0\0"s},
                        "\0\1\2\3\4\5\6\7\x08\x09\x0A\x0B\x0C\x0D\x0E\x0F\x10\xFF"s);
    FuzzInputs lines(
        {"Bob : (sweat)", "Bob : <b>hi</b>", "|cFF112233|H|h[Tom]|h|r rolls", "a[ENTER]<{GROWL}{<{GROWL}{b}>}>"},
        ":()<>{}|cHhr[]/=\\n &\xC3\xA4");
    for (int i = FuzzInputs::Count(); i > 0; --i)
    {
        const std::string bytes = messages.Next(), line = lines.Next();
        ReceiveLocalized({bytes.begin(), bytes.end()});
        // The VID is that of Bob, the wolf or nobody; or 0, for the server.
        Receive(PacketGCChat{.Type = EnumChatType(lines.Below(14)),
                             .VID = uint32_t(4 + lines.Below(4)) % 7,
                             .Empire = EnumEmpire(lines.Below(6)),
                             .Message = line});
        Receive(PacketGCWhisper{EnumWhisperType(lines.Below(7)), line.substr(0, 2), 0, line});
        log.Take();
    }
    EXPECT_EQ(chat.GetChatSet(0)->Lines.size(), 50u); // a chat window keeps no more
    for (const ChatLine& line : chat.GetChatSet(0)->Lines)
        if (line.Type == CHAT_TYPE_SHOUT) EXPECT_EQ(line.Text.find('<'), std::string::npos) << line.Text;
    EXPECT_EQ(Receive(PacketGCChat{.Type = CHAT_TYPE_SHOUT, .VID = 5, .Empire = EMPIRE_B, .Message = "Bob : hi"}),
              "line:6:Bob:hi:2");
}
}
