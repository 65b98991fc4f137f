#include "ChatTest.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"
#include "screens/chat/PanelChat.h"
#include "screens/chat/PanelMiniChat.h"
#include "screens/chat/PanelReportAction.h"
#include "testing/FakeWeb.h"
#include "testing/FuzzInputs.h"

using namespace GameMain;
using namespace GameMain::Testing;
using namespace GameMain::UI::Chat;

namespace
{
struct Chat : ChatTest
{
    void SetUp() override
    {
        ChatTest::SetUp();
        panel = OpenScreen<PanelChat>(canvas);
        panel->AnimShow();
        RunFor(1);
        input = Part(*panel, "Window/General/Input")->Get<InputField>();
        list = Part(*panel, "Window/General/History/List")->Get<ChatView>();
    }
    std::string Send(std::string text) // returns what the server has received
    {
        input->Set(text);
        panel->SendChat();
        return TakeRequests();
    }
    static void ReceiveLine(EnumChatType type, const std::string& text) { GameChat::Instance().AppendChat(type, text); }
    size_t LineCount() const { return list->DataSource()->Count(); }
    std::string LastMessage() const { return LineCount() ? (*list->DataSource())[LineCount() - 1].Message : ""; }
    void SelectTab(const std::string& name) const
    {
        Part(*panel, "Window/Tabs/" + name)->Get<Toggle>()->PointerClick({});
    }
    float DistanceFromEnd() const // how far the list is scrolled away from its end, in units
    {
        const Scroller& rows = list->Rows();
        return rows.ContentSize() - rows.ViewportSize() - rows.Position();
    }
    // Why the input field is blocked; nullopt if it isn't.
    std::optional<std::string> BlockReason() const
    {
        RunFor(1.1); // the chat checks it once a second
        if (!Part(*panel, "Window/General/Block")->Active()) return {};
        return Text(*panel, "Window/General/Block/Text");
    }

    Ref<PanelChat> panel;
    Ref<InputField> input;
    Ref<ChatView> list;
};
}

TEST_F(Chat, SendsOnlyAllowedMessages)
{
    // The second pattern is invalid. The third takes exponential time to find that a text doesn't match.
    remoteConfig.GetCurrentServer().ChatRegex = {"buy.gold", "(", "(a+)+$"};
    player.SetStatus(POINT_LEVEL, 40);
    const std::string slowText = std::string(52, 'a') + "!";
    const struct
    {
        std::string text;
        EnumChatType type;
        double pause;     // seconds before the message; the cooldown is 3, after a shout 300
        std::string sent; // "TYPE:TEXT;", with the number of the chat type
        std::string left; // in the input field
    } rows[] = {
        {.text = "  <b>hi ", .type = CHAT_TYPE_TALKING, .pause = 0, .sent = "0:&lt;b&gt;hi;", .left = ""},
        {.text = "too early", .type = CHAT_TYPE_TALKING, .pause = 1, .sent = "", .left = "too early"},
        {.text = "all of you", .type = CHAT_TYPE_SHOUT, .pause = 0, .sent = "6:all of you;", .left = ""},
        {.text = "too early", .type = CHAT_TYPE_SHOUT, .pause = 5, .sent = "", .left = "too early"},
        {.text = "/war <b>", .type = CHAT_TYPE_TALKING, .pause = 0, .sent = "0:/war <b>;", .left = ""},
        {.text = " x ", .type = CHAT_TYPE_TALKING, .pause = 0, .sent = "", .left = ""}, // too short
        {.text = "Buy GOLD here", .type = CHAT_TYPE_TALKING, .pause = 4, .sent = "", .left = ""},
        {.text = "too early", .type = CHAT_TYPE_TALKING, .pause = 1, .sent = "", .left = "too early"},
        {.text = slowText, .type = CHAT_TYPE_TALKING, .pause = 4, .sent = "0:" + slowText + ";", .left = ""},
    };
    for (const auto& row : rows)
    {
        RunFor(row.pause);
        panel->SetType(row.type);
        EXPECT_EQ(Send(row.text), row.sent) << row.text;
        EXPECT_EQ(input->Value(), row.left) << row.text;
    }
    EXPECT_EQ(LastMessage(), "Buy GOLD here") << "a filtered line should be visible to its sender";
    hero.AnswerIsGameMaster = true;
    EXPECT_EQ(Send("one"), "0:one;");
    EXPECT_EQ(Send("two"), "0:two;") << "a game master should be able to write without a pause";
}

TEST_F(Chat, BlockShowsItsReason)
{
    EXPECT_EQ(BlockReason(), std::nullopt);
    panel->SetType(CHAT_TYPE_PARTY);
    EXPECT_EQ(BlockReason(), "You don't belong to a party.");
    player.SetStatus(POINT_LEVEL, 29);
    panel->SetType(CHAT_TYPE_SHOUT);
    EXPECT_EQ(BlockReason(), "You can shout from level 30 on.");
    panel->SetType(CHAT_TYPE_INFO);
    EXPECT_EQ(BlockReason(), ""); // players can't send this type, which needs no explanation
    panel->SetType(CHAT_TYPE_TALKING);
    EXPECT_EQ(BlockReason(), std::nullopt);

    input->Focus();
    Type("hello");
    PressKey(Key::Enter);
    EXPECT_THAT(Text(*panel, "Window/General/Block/Text"), testing::MatchesRegex("You can write again in [23] s."));
    EXPECT_NE(BlockReason(), std::nullopt);
    EXPECT_FALSE(input->Interactable);
}

TEST_F(Chat, InputFieldGetsFocusBackAfterCooldown)
{
    input->Focus();
    Type("hello");
    PressKey(Key::Enter);
    RunFor(4.5);
    EXPECT_TRUE(input->HasFocus());
    PressKey(Key::Enter);
    RunFor(0.2);
    EXPECT_FALSE(input->HasFocus()) << "Enter in an empty field should return the keyboard to the game";

    const auto send = Part(*panel, "Window/General/ButtonSend")->Get<Button>();
    for (const auto busy :
         {&FakeEntity::AnswerIsMoving, &FakeEntity::AnswerIsAttacking, &FakeEntity::AnswerIsUsingSkill})
    {
        input->Focus();
        Type("bye");
        EXPECT_TRUE(send->Interactable);
        PressKey(Key::Enter);
        EXPECT_FALSE(send->Interactable) << "an empty line shouldn't be sendable";
        hero.*busy = true;
        RunFor(0.5);
        hero.*busy = false;
        RunFor(4);
        EXPECT_FALSE(input->HasFocus()) << "a player who has moved or fought should keep the keyboard for the game";
    }
    input->Focus();
    Type("again");
    input->Leave();
    send->Click();
    RunFor(4.5);
    EXPECT_TRUE(input->HasFocus()) << "the send button should return the focus, too";
}

TEST_F(Chat, InputFieldGetsFocusWhenBlockEnds)
{
    panel->SetType(CHAT_TYPE_INFO); // players can't send this type
    panel->Write();
    RunFor(0.2);
    EXPECT_FALSE(input->HasFocus()) << "a blocked field shouldn't get the focus";
    panel->SetType(CHAT_TYPE_TALKING);
    RunFor(1.2);
    EXPECT_TRUE(input->HasFocus());
}

TEST_F(Chat, FocusDoesntReturnMinutesAfterShout)
{
    player.SetStatus(POINT_LEVEL, 30);
    panel->SetType(CHAT_TYPE_SHOUT);
    input->Focus();
    Type("I sell a sword");
    PressKey(Key::Enter);
    Frames(310, 1); // the cooldown takes 300 seconds
    EXPECT_EQ(BlockReason(), std::nullopt);
    EXPECT_FALSE(input->HasFocus());
}

TEST_F(Chat, TabsFilterLinesAndSetType)
{
    const size_t oldLines = LineCount();
    ReceiveLine(CHAT_TYPE_GUILD, "Ann: guild");
    ReceiveLine(CHAT_TYPE_TALKING, "Ann: talk");
    ReceiveLine(CHAT_TYPE_NOTICE, "notice");
    EXPECT_EQ(LineCount(), oldLines + 3);
    SelectTab("Guild");
    EXPECT_EQ(Text(*panel, "Window/General/ButtonType/Text"), "Guild");
    const size_t guildLines = LineCount();
    ReceiveLine(CHAT_TYPE_TALKING, "Ann: hidden");
    EXPECT_EQ(LineCount(), guildLines);
    ReceiveLine(CHAT_TYPE_NOTICE, "visible");
    EXPECT_EQ(LastMessage(), "visible") << "notices should be visible in all tabs";
    panel->Host()->SetActive(false);
    ReceiveLine(CHAT_TYPE_TALKING, "Ann: while the chat is closed");
    panel->Host()->SetActive(true);
    EXPECT_EQ(LastMessage(), "visible");

    Press(*panel, "Window/General/ButtonType");
    SelectTab("All");
    EXPECT_EQ(Text(*panel, "Window/General/ButtonType/Text"), "Talk");
    EXPECT_FALSE(Part(*panel, "Window/General/Types")->Active()) << "the list of chat types should close";
}

TEST_F(Chat, ListStaysAtEndUntilPlayerScrolls)
{
    for (int i = 0; i < 20; ++i)
        ReceiveLine(CHAT_TYPE_TALKING, "Ann: talk");
    RunFor(0.5);
    for (const char* nextTab : {"Talk", "All"})
    {
        SelectTab("Guild");
        SelectTab("Private");
        for (int i = 0; i < 5; ++i)
        {
            ReceiveLine(CHAT_TYPE_TALKING, "Ann: meanwhile");
            Frames(1, 0.02);
        }
        SelectTab(nextTab);
        RunFor(0.5);
        EXPECT_NEAR(DistanceFromEnd(), 0, 1)
            << "the list should be at its end after a private conversation: " << nextTab;
    }
    for (int i = 0; i < 40; ++i)
    {
        ReceiveLine(CHAT_TYPE_TALKING, fmt::format("Ann: line {}", i));
        Frames(1, 0.02);
    }
    RunFor(0.5);
    EXPECT_NEAR(DistanceFromEnd(), 0, 1) << "the list should stay at its end during a burst";

    list->Rows().Area().SetPosition({0, 0.3f}); // 0 = end, 1 = start
    const float position = list->Rows().Position();
    ReceiveLine(CHAT_TYPE_TALKING, "Ann: later");
    RunFor(1.1);
    EXPECT_EQ(list->Rows().Position(), position) << "a new line shouldn't move what the player reads";
    EXPECT_TRUE(Part(*panel, "Window/General/History/ButtonDown")->Active());
    Press(*panel, "Window/General/History/ButtonDown");
    RunFor(0.5);
    EXPECT_NEAR(DistanceFromEnd(), 0, 1);
}

TEST_F(Chat, SecondTapOnChatTypeOpensNoSenderMenu)
{
    ChatWindowEvents::Instance().EventShowChatAction.Add(
        *panel, [](const std::string& name, const auto&...) { Platform::Testing::RecordEvent(name); });
    for (int i = 0; i < 20; ++i)
        ReceiveLine(CHAT_TYPE_TALKING, "Ann: as long as the view is wide, so that it lies below all of them");
    RunFor(0.5);
    TakeEvents();
    for (const std::string type : {"Normal", "Shout", "Party", "Guild"})
    {
        Press(*panel, "Window/General/ButtonType");
        Frames(1);
        TapTwice(CentreOf(Part(*panel, "Window/General/Types/" + type)));
        RunFor(0.6);
    }
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Chat, ListShowsFilteredLines)
{
    const auto allLines = std::make_shared<ObservableList<UI::Chat::ChatLine>>();
    const auto add = [&](const char* name) { allLines->Add({.UserName = name, .Message = "hi"}); };
    for (const char* name : {"Ann", "Bob", "Ann"})
        add(name);
    list->SetFullDataSource(allLines);
    EXPECT_EQ(LineCount(), 3u);
    list->SetFilter([](const UI::Chat::ChatLine& line) { return line.UserName == "Ann"; });
    EXPECT_EQ(LineCount(), 2u);
    for (const char* name : {"Bob", "Ann"})
        add(name);
    EXPECT_EQ(LineCount(), 3u);
    list->SetFilter({});
    EXPECT_EQ(LineCount(), 5u);
}

TEST_F(Chat, LastOpenOrCloseWins)
{
    for (int i = 0; i < 5; ++i)
    {
        panel->AnimHide();
        Frames(1, 0.03);
        panel->AnimShow();
        Frames(1, 0.03);
    }
    RunFor(0.5);
    EXPECT_TRUE(panel->Host()->Active());
    EXPECT_TRUE(panel->Host()->Get<Group>()->Interactable);
    panel->AnimHide();
    RunFor(0.5);
    EXPECT_FALSE(panel->Host()->Active());
    panel->AnimHide();
    panel->AnimShow();
    RunFor(0.5);
    EXPECT_EQ(panel->Host()->Get<Group>()->Alpha, 1);
}

TEST_F(Chat, MiniChatShowsLastFourLines)
{
    const auto miniChat = OpenScreen<PanelMiniChat>(canvas);
    const auto rows = Part(*miniChat, "PopupMiniChat");
    MessageEvents::Instance().EventWhisperRequest.Add(
        *miniChat, [](const std::string& name) { Platform::Testing::RecordEvent("whisper " + name); });
    RunFor(0.1);
    ReceiveLine(CHAT_TYPE_TALKING, "Ann : one");
    const Ref<Object> firstRow = rows->Child(0);
    for (const char* line : {"Event at 18:30", "three", "four", "five"})
        ReceiveLine(CHAT_TYPE_INFO, line);
    EXPECT_EQ(rows->ChildCount(), 4u);
    EXPECT_EQ(rows->Child(3), firstRow) << "the oldest row should be reused";
    EXPECT_EQ(firstRow->Get<Label>()->Text(), "<color=#FFC8C8FF>five");
    GameChat::Instance().AppendChat(CHAT_TYPE_INFO, "silent", /*isSilent=*/true);
    EXPECT_EQ(rows->Child(3), firstRow);

    TakeEvents();
    for (const char* line : {"Ann : hello", "Arven: me"})
        ReceiveLine(CHAT_TYPE_TALKING, line);
    for (const auto& row : rows->Children())
        row->Get<ChatCellView>()->PointerClick({});
    EXPECT_EQ(TakeEvents(), "whisper Ann") << "a time of day or the player's own line shouldn't open a conversation";

    RunFor(4.5);
    EXPECT_EQ(rows->Get<Group>()->Alpha, 1);
    RunFor(1.2);
    EXPECT_EQ(rows->Get<Group>()->Alpha, 0) << "the lines should fade out after 5 seconds";
    ReceiveLine(CHAT_TYPE_INFO, "again");
    RunFor(0.6);
    EXPECT_EQ(rows->Get<Group>()->Alpha, 1);
}

// Random names and lines, as other players may send them.
TEST_F(Chat, RandomTextsFitTheirBubbles)
{
    const auto miniChat = OpenScreen<PanelMiniChat>(canvas);
    constexpr float MiniChatRowHeight = 25;
    FuzzInputs texts({std::string(24, 'W') + ": " + std::string(96, 'W'), "<b>Ann: </color><size=90>big",
                      "اسم طويل: مرحبا بك في القرية", "Ann: a\\nb<br>c"},
                     "aW :<>/=\\n\n|%{}");
    for (int i = 0; i < 400; ++i)
    {
        const auto type = EnumChatType(texts.Below(CHAT_TYPE_MAX_NUM));
        const std::string message = GameChat::RemoveRichText(texts.Next());
        const bool isSilent = texts.Below(2);
        const auto empire = EnumEmpire(texts.Below(7));
        const auto race = uint32_t(texts.Below(300));
        GameChat::Instance().AppendChat(type, message, isSilent, empire, race);
        if (i % 8) continue;
        Frames(4);
        for (const auto& row : panel->Host()->AllInChildren<ChatLineComponent>())
        {
            const auto name = row->Host()->Find("Head/Name")->Get<Label>();
            const auto text = row->Host()->Find("Bubble/Message")->Get<Label>();
            EXPECT_LE(name->LayOut().Size().x, name->Area().Size().x + 1) << row->Item().ToString();
            EXPECT_FALSE(text->IsCut()) << row->Item().ToString();
        }
        for (const auto& row : Part(*miniChat, "PopupMiniChat")->Children())
            EXPECT_LE(row->Get<Label>()->LayOut().Size().y, MiniChatRowHeight) << row->Get<Label>()->Text();
    }
}

TEST_F(Chat, ReportsReachTheOperators)
{
    FakeHttp http;
    const auto report = OpenScreen<PanelReportAction>(canvas);
    const auto reason = [&](int number) {
        return Part(*report, fmt::format("Window/Types/Type{}", number))->Get<Toggle>();
    };
    const auto sentBody = [&] { return http.last.body.value_or(""); };

    const UtcTime time{std::chrono::seconds(1'700'000'000)};
    report->ShowGeneral("Ann", CHAT_TYPE_SHOUT, "gold!", time, 77);
    reason(4)->PointerClick({});
    Press(*report, "Window/Buttons/ButtonOk");
    EXPECT_FALSE(report->Host()->Active());
    const auto localTime = Clock::ToLocal(time).time_since_epoch();
    const std::string sentTime =
        fmt::format(R"("time":{})", std::chrono::floor<std::chrono::seconds>(localTime).count());
    for (const std::string& field : std::initializer_list<std::string>{R"("reportType":4)", R"("characterName":"Ann")",
                                                                       R"("hash":77)", R"("chatType":6)", sentTime})
        EXPECT_THAT(sentBody(), testing::HasSubstr(field));

    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, "", "Ann", "psst", 5);
    report->ShowWhisper("Ann");
    EXPECT_TRUE(reason(0)->On() && !reason(4)->On()) << "a new report should start with the first reason";
    Press(*report, "Window/Buttons/ButtonOk");
    EXPECT_THAT(sentBody(), testing::HasSubstr(R"("reportType":0)"));
    EXPECT_THAT(sentBody(), testing::HasSubstr("psst"));

    TakeEvents();
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_NOT_EXIST, "", "Bob");
    report->ShowWhisper("Bob");
    Press(*report, "Window/Buttons/ButtonOk");
    EXPECT_EQ(TakeEvents(), "") << "messages of the server shouldn't be reported";
    http.waiting.clear();
}
