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
        Frames(10);
    }
    std::string Line() const { return At(*panel, "Window/General/Input")->Get<InputField>()->Value(); }
    std::string Say(std::string text) // returns what the server has received
    {
        At(*panel, "Window/General/Input")->Get<InputField>()->Set(text);
        panel->SendChat();
        return TakeRequests();
    }
    std::string Last() const
    {
        const auto& rows = *At(*panel, "Window/General/History/List")->Get<ChatView>()->DataSource();
        return rows.Count() ? rows[rows.Count() - 1].Message : "";
    }
    size_t Count() const { return At(*panel, "Window/General/History/List")->Get<ChatView>()->DataSource()->Count(); }
    static void Hear(EnumChatType type, const std::string& text) { GameChat::Instance().AppendChat(type, text); }

    Ref<PanelChat> panel;
};
}

TEST_F(Chat, SendsOnlyAllowedMessages)
{
    operators.GetCurrentServer().ChatRegex = {"buy.gold", "(", "(a+)+$"};
    player.SetStatus(POINT_LEVEL, 40);
    const struct
    {
        const char* text;
        EnumChatType type;
        double pause; // seconds before the message
        const char *sent, *left;
    } rows[] = {
        {"  <b>hi ", CHAT_TYPE_TALKING, 0, "0:&lt;b&gt;hi;", ""},
        {"again", CHAT_TYPE_TALKING, 1, "", "again"},
        {"all of you", CHAT_TYPE_SHOUT, 0, "6:all of you;", ""},
        {"again", CHAT_TYPE_SHOUT, 5, "", "again"},
        {"/war <b>", CHAT_TYPE_TALKING, 0, "0:/war <b>;", ""},
        {" x ", CHAT_TYPE_TALKING, 0, "", ""},
        {"Buy GOLD here", CHAT_TYPE_TALKING, 4, "", ""},
        {"after it", CHAT_TYPE_TALKING, 1, "", "after it"},
        {"aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa!", CHAT_TYPE_TALKING, 4,
         "0:aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa!;", ""},
    };
    for (const auto& row : rows)
    {
        Frames(int(row.pause * 10));
        panel->SetType(row.type);
        EXPECT_EQ(Say(row.text), row.sent) << row.text;
        EXPECT_EQ(Line(), row.left) << row.text;
    }
    EXPECT_EQ(Last(), "Buy GOLD here") << "a filtered line should be visible to its sender";
    hero.AnswerIsGameMaster = true;
    EXPECT_EQ(Say("one") + Say("two"), "0:one;0:two;");
}

TEST_F(Chat, BlockShowsReasonAndReturnsFocus)
{
    const auto why = [this] {
        Frames(11);
        return At(*panel, "Window/General/Block")->Active() ? Text(*panel, "Window/General/Block/Text") : "free";
    };
    const auto input = At(*panel, "Window/General/Input")->Get<InputField>();
    EXPECT_EQ(why(), "free");
    panel->SetType(CHAT_TYPE_PARTY);
    EXPECT_EQ(why(), "You don't belong to a party.");
    player.SetStatus(POINT_LEVEL, 29);
    panel->SetType(CHAT_TYPE_SHOUT);
    EXPECT_EQ(why(), "You can shout from level 30 on.");
    panel->SetType(CHAT_TYPE_INFO);
    EXPECT_EQ(why(), "");
    panel->SetType(CHAT_TYPE_TALKING);
    EXPECT_EQ(why(), "free");

    input->Focus();
    Type("hello");
    PressKey(Key::Enter);
    // Full seconds
    EXPECT_THAT(Text(*panel, "Window/General/Block/Text"), testing::MatchesRegex("You can write again in [23] s."));
    EXPECT_NE(why(), "free");
    EXPECT_FALSE(input->Interactable);
    Frames(35);
    EXPECT_EQ(why(), "free");
    EXPECT_TRUE(input->HasFocus()) << "the input line should get the focus back";
    PressKey(Key::Enter);
    Frames(2);
    EXPECT_FALSE(input->HasFocus());
    const auto send = At(*panel, "Window/General/ButtonSend")->Get<Button>();
    for (const auto busy :
         {&FakeEntity::AnswerIsMoving, &FakeEntity::AnswerIsAttacking, &FakeEntity::AnswerIsUsingSkill})
    {
        input->Focus();
        Type("bye");
        EXPECT_TRUE(send->Interactable);
        PressKey(Key::Enter);
        EXPECT_FALSE(send->Interactable) << "an empty line shouldn't be sendable";
        hero.*busy = true;
        Frames(5);
        hero.*busy = false;
        Frames(40);
        EXPECT_FALSE(input->HasFocus()) << "a player who has moved or fought should keep the keyboard for the game";
    }
    input->Focus();
    Type("again");
    input->Leave();
    send->Click();
    Frames(45);
    EXPECT_TRUE(input->HasFocus()) << "the send button should return the focus";
    input->Leave();

    panel->SetType(CHAT_TYPE_INFO);
    panel->Write();
    Frames(2);
    EXPECT_FALSE(input->HasFocus()) << "a covered line shouldn't get the focus";
    panel->SetType(CHAT_TYPE_TALKING);
    Frames(12);
    EXPECT_TRUE(input->HasFocus());

    player.SetStatus(POINT_LEVEL, 30);
    panel->SetType(CHAT_TYPE_SHOUT);
    Type("I sell a sword");
    PressKey(Key::Enter);
    Frames(310, 1);
    EXPECT_EQ(why(), "free");
    EXPECT_FALSE(input->HasFocus()) << "the focus shouldn't return after minutes";
}

TEST_F(Chat, TabsFilterLinesAndListStaysAtEnd)
{
    const auto list = At(*panel, "Window/General/History/List")->Get<ChatView>();
    const auto tab = [this](const char* name) {
        At(*panel, "Window/Tabs/" + std::string(name))->Get<Toggle>()->PointerClick({});
    };
    const size_t before = Count();
    Hear(CHAT_TYPE_GUILD, "Ann: guild");
    Hear(CHAT_TYPE_TALKING, "Ann: talk");
    Hear(CHAT_TYPE_NOTICE, "notice");
    EXPECT_EQ(Count(), before + 3);
    tab("Guild");
    EXPECT_EQ(Text(*panel, "Window/General/ButtonType/Text"), "Guild");
    const size_t guild = Count();
    Hear(CHAT_TYPE_TALKING, "Ann: unheard");
    EXPECT_EQ(Count(), guild);
    Hear(CHAT_TYPE_NOTICE, "heard");
    EXPECT_EQ(Last(), "heard");
    panel->Host()->SetActive(false);
    Hear(CHAT_TYPE_TALKING, "Ann: while it is closed");
    panel->Host()->SetActive(true);
    EXPECT_EQ(Last(), "heard");
    Press(*panel, "Window/General/ButtonType");
    tab("All");
    EXPECT_EQ(Text(*panel, "Window/General/ButtonType/Text"), "Talk");
    EXPECT_FALSE(At(*panel, "Window/General/Types")->Active()) << "the list of chat types should close";

    const auto fromEnd = [&list] {
        return list->Rows().ContentSize() - list->Rows().ViewportSize() - list->Rows().Position();
    };
    for (int i = 0; i < 20; ++i)
        Hear(CHAT_TYPE_TALKING, "Ann: talk");
    Frames(5);
    for (const char* back : {"Talk", "All"})
    {
        tab("Guild");
        tab("Private");
        for (int i = 0; i < 5; ++i)
        {
            Hear(CHAT_TYPE_TALKING, "Ann: meanwhile");
            Frames(1, 0.02);
        }
        tab(back);
        Frames(5);
        EXPECT_NEAR(fromEnd(), 0, 1) << "the latest line should be visible after a private conversation: " << back;
    }
    for (int i = 0; i < 40; ++i)
    {
        Hear(CHAT_TYPE_TALKING, fmt::format("Ann: line {}", i));
        Frames(1, 0.02);
    }
    Frames(5);
    EXPECT_NEAR(fromEnd(), 0, 1) << "the list should stay at its end during a burst";
    list->Rows().Area().SetPosition({0, 0.3f});
    const float at = list->Rows().Position();
    Hear(CHAT_TYPE_TALKING, "Ann: later");
    Frames(11);
    EXPECT_EQ(list->Rows().Position(), at);
    EXPECT_TRUE(At(*panel, "Window/General/History/ButtonDown")->Active());
    Press(*panel, "Window/General/History/ButtonDown");
    Frames(5);
    EXPECT_NEAR(fromEnd(), 0, 1);
}

TEST_F(Chat, SecondTapOnChatTypeOpensNoSenderMenu)
{
    ChatWindowEvents::Instance().EventShowChatAction.Add(
        *panel, [](const std::string& name, const auto&...) { Platform::Testing::RecordEvent(name); });
    for (int i = 0; i < 20; ++i)
        Hear(CHAT_TYPE_TALKING, "Ann: as long as the view is wide, so that it lies below all of them");
    Frames(5);
    TakeEvents();
    for (const char* kind : {"Normal", "Shout", "Party", "Guild"})
    {
        Press(*panel, "Window/General/ButtonType");
        Frames(1);
        TapTwice(MiddleOf(At(*panel, "Window/General/Types/" + std::string(kind))));
        Frames(6);
    }
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Chat, ListShowsFilteredLines)
{
    const auto list = At(*panel, "Window/General/History/List")->Get<ChatView>();
    const auto all = std::make_shared<ObservableList<UI::Chat::ChatLine>>();
    for (const char* name : {"Ann", "Bob", "Ann"})
        all->Add({.UserName = name, .Message = "hi"});
    list->SetFullDataSource(all);
    EXPECT_EQ(Count(), 3u);
    list->SetFilter([](const UI::Chat::ChatLine& line) { return line.UserName == "Ann"; });
    EXPECT_EQ(Count(), 2u);
    for (const char* name : {"Bob", "Ann"})
        all->Add({.UserName = name, .Message = "hi"});
    EXPECT_EQ(Count(), 3u);
    list->SetFilter({});
    EXPECT_EQ(Count(), 5u);
}

TEST_F(Chat, LastOpenOrCloseWins)
{
    for (int i = 0; i < 10; ++i)
    {
        i % 2 ? panel->AnimShow() : panel->AnimHide();
        Frames(1, 0.03);
    }
    Frames(5);
    EXPECT_TRUE(panel->Host()->Active() && panel->Host()->Get<Group>()->Interactable);
    panel->AnimHide();
    Frames(5);
    EXPECT_FALSE(panel->Host()->Active());
    panel->AnimHide();
    panel->AnimShow();
    Frames(5);
    EXPECT_EQ(panel->Host()->Get<Group>()->Alpha, 1);
}

TEST_F(Chat, MiniChatShowsLastFourLines)
{
    const auto mini = OpenScreen<PanelMiniChat>(canvas);
    const auto view = At(*mini, "PopupMiniChat");
    MessageEvents::Instance().EventWhisperRequest.Add(
        *mini, [](const std::string& name) { Platform::Testing::RecordEvent("whisper " + name); });
    const auto step = [&](int frames) {
        for (int i = 0; i < frames; ++i)
        {
            Frames(1);
            mini->OnUpdate(0.1f);
        }
    };
    step(1);
    Hear(CHAT_TYPE_TALKING, "Ann : one");
    const Ref<Object> first = view->Child(0);
    for (const char* line : {"Event at 18:30", "three", "four", "five"})
        Hear(CHAT_TYPE_INFO, line);
    EXPECT_EQ(view->ChildCount(), 4u);
    EXPECT_EQ(view->Child(3), first) << "the oldest row should be reused";
    EXPECT_EQ(first->Get<Label>()->Text(), "<color=#FFC8C8FF>five");
    GameChat::Instance().AppendChat(CHAT_TYPE_INFO, "silent", true);
    EXPECT_EQ(view->Child(3), first);

    TakeEvents();
    for (const char* line : {"Ann : hello", "Arven: me"})
        Hear(CHAT_TYPE_TALKING, line);
    for (const auto& row : view->Children())
        row->Get<ChatCellView>()->PointerClick({});
    EXPECT_EQ(TakeEvents(), "whisper Ann") << "a time of day or the player's own line shouldn't open a conversation";

    step(45);
    EXPECT_EQ(view->Get<Group>()->Alpha, 1);
    step(12);
    EXPECT_EQ(view->Get<Group>()->Alpha, 0);
    Hear(CHAT_TYPE_INFO, "again");
    step(6);
    EXPECT_EQ(view->Get<Group>()->Alpha, 1);
}

// Random names and lines, as other players may send them.
TEST_F(Chat, RandomTextsFitTheirBubbles)
{
    const auto mini = OpenScreen<PanelMiniChat>(canvas);
    FuzzInputs texts({std::string(24, 'W') + ": " + std::string(96, 'W'), "<b>Ann: </color><size=90>big",
                      "اسم طويل: مرحبا بك في القرية", "Ann: a\\nb<br>c"},
                     "aW :<>/=\\n\n|%{}");
    for (int i = 0; i < 400; ++i)
    {
        GameChat::Instance().AppendChat(EnumChatType(texts.Below(CHAT_TYPE_MAX_NUM)),
                                        GameChat::RemoveRichText(texts.Next()), texts.Below(2),
                                        EnumEmpire(texts.Below(7)), uint32_t(texts.Below(300)));
        if (i % 8) continue;
        Frames(4);
        for (const auto& row : panel->Host()->AllInChildren<ChatLineComponent>())
        {
            const auto name = row->Host()->Find("Head/Name")->Get<Label>(),
                       text = row->Host()->Find("Bubble/Message")->Get<Label>();
            EXPECT_LE(name->LayOut().Size().x, name->Area().Size().x + 1) << row->Item().ToString();
            EXPECT_FALSE(text->IsCut()) << row->Item().ToString();
        }
        for (const auto& row : At(*mini, "PopupMiniChat")->Children())
            EXPECT_LE(row->Get<Label>()->LayOut().Size().y, 25) << row->Get<Label>()->Text();
    }
}

TEST_F(Chat, ReportsReachTheOperators)
{
    FakeHttp http;
    const auto report = OpenScreen<PanelReportAction>(canvas);
    const UtcTime time{std::chrono::seconds(1'700'000'000)};
    const auto toggle = [&](int type) { return At(*report, fmt::format("Window/Types/Type{}", type))->Get<Toggle>(); };
    report->ShowGeneral("Ann", CHAT_TYPE_SHOUT, "gold!", time, 77);
    toggle(4)->PointerClick({});
    Press(*report, "Window/Buttons/ButtonOk");
    EXPECT_FALSE(report->Host()->Active());
    const std::string body = http.last.body.value_or("");
    const auto local =
        std::chrono::duration_cast<std::chrono::seconds>(Clock::ToLocal(time).time_since_epoch()).count();
    for (const std::string& part :
         {std::string(R"("reportType":4)"), std::string(R"("characterName":"Ann")"), std::string(R"("hash":77)"),
          std::string(R"("chatType":6)"), fmt::format(R"("time":{})", local)})
        EXPECT_THAT(body, testing::HasSubstr(part));

    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, "", "Ann", "psst", 5);
    report->ShowWhisper("Ann");
    EXPECT_TRUE(toggle(0)->On() && !toggle(4)->On());
    Press(*report, "Window/Buttons/ButtonOk");
    EXPECT_THAT(http.last.body.value_or(""), testing::HasSubstr(R"("reportType":0)"));
    EXPECT_THAT(http.last.body.value_or(""), testing::HasSubstr("psst"));
    TakeEvents();
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_NOT_EXIST, "", "Bob");
    report->ShowWhisper("Bob");
    Press(*report, "Window/Buttons/ButtonOk");
    EXPECT_EQ(TakeEvents(), "") << "messages of the server shouldn't be reported";
    http.waiting.clear();
}
