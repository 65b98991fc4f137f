#include "core/TextExtensions.h"
#include "core/Timer.h"
#include "model/EventManager.h"
#include "model/GameQuest.h"
#include "model/QuestManager.h"
#include "model/QuestTrackManager.h"
#include "model/events/QuestEvents.h"
#include "net/packets/CGPlay.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "screens/quests/PanelQuestTrack.h"
#include "screens/quests/QuestConfirm.h"
#include "screens/quests/QuestLayer.h"
#include "screens/quests/QuestLists.h"
#include "screens/quests/UIQuestDialog.h"
#include "server/connections/GameConnection.h"
#include "testing/Fingers.h"
#include "testing/FuzzInputs.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001;

// A player on a test server that only records the requests of quest windows.
struct QuestWindows : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterQuestScreens();
        RegisterComponent<QuestManager>("QuestManager");
        layer = OpenScreen<QuestLayer>(canvas)->Host();
        Record<PacketCGScriptAnswer, PacketCGQuestInputString, PacketCGScriptButton, PacketCGQuestConfirm>();
    }
    std::string Describe(const IncomingPacket& request) const override
    {
        if (request.OpCode == PacketCGScriptAnswer::Header)
            return fmt::format("answer {};", request.As<PacketCGScriptAnswer>()._id);
        if (request.OpCode == PacketCGQuestInputString::Header)
            return fmt::format("typed {};", request.As<PacketCGQuestInputString>()._str);
        if (request.OpCode == PacketCGScriptButton::Header)
            return fmt::format("button {};", request.As<PacketCGScriptButton>()._id);
        if (request.OpCode == PacketCGQuestConfirm::Header)
            return fmt::format("confirm {};", request.As<PacketCGQuestConfirm>()._answer);
        return {};
    }
    // Opens a dialog with the script and runs the script to its end. Returns null if the dialog has closed itself.
    Ref<UIQuestDialog> Open(const std::string& script, EnumQuestSkin skin = QUEST_SKIN_NORMAL, uint32_t speaker = 0)
    {
        constexpr int MaxSteps = 20; // more than any script here has
        // A delay of 0: no pause after each row.
        const int32_t index = EventManager::Instance().RegisterEventSetFromString("[DELAY value;0]" + script);
        UIQuestDialog::Open(skin, index, speaker);
        const Ref<IQuestDialog> dialog = QuestManager::Instance().GetDialog(index);
        for (int step = 0; step < MaxSteps; ++step)
        {
            Timer::Instance().Advance();
            EventManager::Instance().UpdateEventSet(index);
        }
        return dialog ? dialog->Host()->Get<UIQuestDialog>() : Ref<UIQuestDialog>();
    }
    static void TapWindow(const UIQuestDialog& dialog) // beside its buttons
    {
        dialog.Host()->Find("Window")->Get<Button>()->Click();
    }
    static std::vector<Ref<Button>> Answers(const UIQuestDialog& dialog)
    {
        return dialog.Host()->Find("Window/Rows")->AllInChildren<Button>(true);
    }

    Ref<Object> layer;
};
}

TEST_F(QuestWindows, AnswersGoToTheServer)
{
    constexpr int Beside = -1; // a tap in the window, but not on a button
    const struct
    {
        const char* script;
        int button;          // index of the tapped button, or Beside
        const char* request; // 254 stands for "next"
        bool staysOpen = false;
        const char* typed = "Bram";
    } rows[] = {
        {"Well?[QUESTION 1;Yes|2;No|3;Later]", 0, "answer 0;"},
        {"Well?[QUESTION 1;Yes|2;No|3;Later]", 2, "answer 2;"},
        {"Well?[QUESTION 1;Yes|2;No|3;Later]", Beside, "", true},
        {"[QUESTION 1;Yes][CLEAR]Then not.[SLEEP value;0]", Beside, "answer 254;"},
        {"a[NEXT]", 0, "answer 254;"},
        {"a[NEXT]", Beside, "answer 254;"},
        {"a[DONE]", 0, ""},
        {"a[DONE]", Beside, ""},
        {"[CONFIRM_WAIT timeout;5]", 0, "answer 254;"},
        {"Your name?[INPUT]", 0, "typed Bram;"},
        {"Your name?[INPUT]", Beside, "", true},
        {"Your name?[INPUT]", 0, "typed Bram;", false, "Bram "}, // phone keyboards add the blank
        {"Your name?[INPUT]", 0, "", true, "Жук"},               // the server would receive ???
        {"a[WAIT]b[NEXT]", Beside, "answer 254;"},
    };
    for (const auto& row : rows)
    {
        const Ref<UIQuestDialog> dialog = Open(row.script);
        if (const Ref<InputField> input = dialog->Host()->Find("Window/Rows")->FindInChildren<InputField>())
            input->Set(row.typed);
        if (row.button == Beside)
            TapWindow(*dialog);
        else
            Answers(*dialog).at(size_t(row.button))->Click();
        EXPECT_EQ(TakeRequests(), row.request) << row.script;
        EXPECT_EQ(bool(dialog), row.staysOpen) << row.script;
        if (dialog) dialog->CloseSelf();
        TakeRequests();
    }
}

TEST_F(QuestWindows, RepeatedRequestOpensOneDialog)
{
    const char* question = "What is it?[QUESTION 1;This|2;That]";
    const Ref<UIQuestDialog> dialog = Open(question);
    EXPECT_FALSE(Open(question));
    EXPECT_TRUE(Open("And then?[NEXT]")) << "another script should open a dialog";
    EXPECT_EQ(layer->ChildCount(), 2u);
    Answers(*dialog).at(0)->Click();
    EXPECT_TRUE(Open(question)) << "a request after the answer should open it again";
}

TEST_F(QuestWindows, NextSpeakerReplacesUnansweredDialog)
{
    constexpr uint32_t NoSpeaker = 0, Smith = 71, Guard = 72; // VIDs
    const Ref<UIQuestDialog> message = Open("You feel watched.[DONE]", QUEST_SKIN_NORMAL, NoSpeaker);
    const Ref<UIQuestDialog> left = Open("Your name?[INPUT]", QUEST_SKIN_NORMAL, Smith);
    EXPECT_TRUE(Open("You feel hungry.[DONE]", QUEST_SKIN_NORMAL, NoSpeaker));
    EXPECT_TRUE(Open("And your town?[NEXT]", QUEST_SKIN_NORMAL, Smith));
    EXPECT_TRUE(left) << "neither a message nor the same speaker should close it";
    EXPECT_TRUE(Open("Halt![NEXT]", QUEST_SKIN_NORMAL, Guard));
    EXPECT_FALSE(left);
    EXPECT_TRUE(message) << "only dialogs of other speakers should close";
    EXPECT_EQ(layer->ChildCount(), 3u) << "the two messages and the guard's dialog";
    EXPECT_EQ(TakeRequests(), "") << "the server would take an answer for the guard's";
}

TEST_F(QuestWindows, ScriptsWithoutAnswersCloseThemselves)
{
    const struct
    {
        EnumQuestSkin skin;
        const char* script;
        bool isOpen;
    } rows[] = {{QUEST_SKIN_NOWINDOW, "a[DONE]", false},
                {QUEST_SKIN_NOWINDOW, "a[SLEEP value;0]", false},
                {QUEST_SKIN_NOWINDOW, "[TITLE_IMAGE]a[NEXT]", true},
                {QUEST_SKIN_NORMAL, "a[DONE]", true},
                {QUEST_SKIN_CINEMATIC, "a[DONE]", false},
                {QUEST_SKIN_CINEMATIC, "a[NEXT]", true},
                // answered in another window
                {QUEST_SKIN_NORMAL, "[SELECT_ITEM]", false},
                {QUEST_SKIN_NORMAL, "a[SELECT_REWARD][DONE]", false}};
    for (const auto& row : rows)
    {
        const Ref<UIQuestDialog> dialog = Open(row.script, row.skin);
        EXPECT_EQ(bool(dialog), row.isOpen) << int(row.skin) << row.script;
        if (dialog) EXPECT_TRUE(dialog->Host()->ActiveInTree()) << row.script;
    }
}

TEST_F(QuestWindows, EachDialogCanBeClosed)
{
    EventManager::Instance().Clear(); // drops scripts that the server has sent before
    std::mt19937 random(5);
    FuzzInputs scripts({"Hello[QUESTION 1;Yes|2;No]", "a[WAIT]b[NEXT]", "[INPUT][CLEAR]",
                        "[INSERT_IMAGE idx;19|total;3|desc;sharp][DONE]", "[QUESTION 1;a][CLEAR_TEXT]",
                        "[EVENT_REWARD r;19|rc;2|g;5000|i;11200|ic;1][ITEM value;19][MOB value;101]",
                        "[CONFIRM_WAIT timeout;5][END_CONFIRM_WAIT]", "[TITLE_IMAGE]x[NEXT]"},
                       "[]; |abI019;/");
    constexpr EnumQuestSkin Skins[] = {QUEST_SKIN_NOWINDOW, QUEST_SKIN_NORMAL, QUEST_SKIN_SCROLL, QUEST_SKIN_CINEMATIC};
    for (int i = 0; i < 10'000; ++i)
    {
        const std::string script = scripts.Next();
        // Each tap may close the dialog.
        Ref<UIQuestDialog> dialog = Open(script, Skins[random() % std::size(Skins)]);
        if (dialog && random() % 2) TapWindow(*dialog);
        if (dialog)
            if (const auto answers = Answers(*dialog); !answers.empty()) answers[random() % answers.size()]->Click();
        if (dialog) TapWindow(*dialog);
        ASSERT_FALSE(dialog) << script;
        if (i % 100 == 0)
        {
            TakeRequests();
            log.Take();
        }
    }
    Frames(1);
    EXPECT_EQ(layer->ChildCount(), 0u);
    EXPECT_TRUE(EventManager::Instance().GetEventSets().empty());
    log.Take(); // errors of broken scripts
}

// ---- lists

TEST_F(QuestWindows, PressedRowSendsItsOwnQuest)
{
    const Ref<PanelQuest> panel = OpenScreen<PanelQuest>(canvas);
    const auto names = [&](const char* list) {
        std::map<int, std::string> all;
        for (const auto& row : panel->Host()->Find(list)->Find("List/Content")->Children())
            if (row->Active())
                all[row->Get<ScrollerCell>()->DataIndex] = row->Find("Button/QuestName")->Get<Label>()->Text();
        std::string text;
        for (const auto& [index, name] : all)
            text += name;
        return text;
    };
    const auto press = [&](const char* list, size_t row) {
        panel->Host()->Find(list)->Find("List/Content")->Child(row)->Find("Button")->Get<Button>()->Click();
    };
    constexpr const char *PendingList = "Window/Body/Waiting", *ActiveList = "Window/Body/Running";
    for (int32_t id = 1; id <= 7; ++id) // named from "a" to "g"
        QuestEvents::Instance().OnQuestReceive(id, std::string(1, char('a' + id - 1)), std::string(), std::string());
    GameQuest::Instance().Clear();
    GameQuest::Instance().RegisterQuest({.Id = 12, .ClockValue = 5, .ClockName = "Left", .Title = "Wolves"});
    panel->ToggleQuestList();
    panel->Host()->Find("Window/Body/New/Toggle")->Get<Toggle>()->Set(true);
    RunFor(0.9);
    EXPECT_EQ(names(PendingList) + names(ActiveList), "Wolves") << "pending quests should appear after a second";
    QuestEvents::Instance().OnQuestClear(2);
    RunFor(0.9);
    EXPECT_EQ(names(PendingList), "") << "each change should restart the delay";
    RunFor(0.2);
    EXPECT_EQ(names(PendingList), "acdefg");
    EXPECT_EQ(panel->Host()->Find(PendingList)->Find("List/Content/Row")->Get<QuestRowCellView>()->DataIndex, 0);

    press(PendingList, 2);
    Finger finger;
    finger.Down(CentreOf(panel->Host()->Find(ActiveList)->Find("List/Content/Row/Button")));
    GameQuest::Instance().SetQuestClockValue(12, 4); // the clock changes while the finger is down
    QuestEvents::Instance().RefreshQuest();
    finger.Up();
    const auto activeQuestButton = int32_t(12 | 0x80000000); // the quest's ID with the flag of active quests
    EXPECT_EQ(TakeRequests(), fmt::format("button 4;button {};", activeQuestButton));
    RunFor(1.1);
    EXPECT_EQ(names(PendingList), "acefg");
    panel->Host()->Find("Window/Close")->Get<Button>()->Click();
    EXPECT_FALSE(panel->Host()->Find("Window")->Active());
}

TEST_F(QuestWindows, RowShowsCounterAndClockAboveZero)
{
    const auto text = [](int32_t counter, int32_t clock) {
        const QuestListData quest{
            .CounterName = "Pelts", .ClockName = "Left", .CounterValue = counter, .ClockValue = clock};
        return ReplaceAll(ReplaceAll(quest.TimeText(), "<b><color=#F4DFA9>", ""), "</color></b>", "");
    };
    EXPECT_EQ(text(0, 0) + text(0, -1), "");
    EXPECT_EQ(text(0, 5), "Left<br>5");
    EXPECT_EQ(text(3, 5), "Pelts<br>3<br>Left<br>5");
}

TEST_F(QuestWindows, TrackerShowsGoalsOfQuests)
{
    const Ref<PanelQuestTrack> panel = OpenScreen<PanelQuestTrack>(canvas);
    const auto text = [&] { return panel->Host()->Find("Goals/Text")->Get<Label>()->Text(); };
    QuestTrackManager& tracks = QuestTrackManager::Instance();
    QuestTrack forge(1, "Forge", "Bram waits.");
    forge.AddObjective({1, QuestTrackType_CollectItem, "", "three"});
    forge.GetObjective(1)->SetItem(RedPotion);
    forge.GetObjective(1)->Complete();
    forge.AddObjective({2, QuestTrackType_UseItem, "", "an unknown item, which isn't listed"});
    forge.AddObjective({3, QuestTrackType_GoToLocation, "", "at dusk"});
    forge.GetObjective(3)->SetLocation(12, 7.5f);
    tracks.RegisterQuestTrack(forge);
    RunFor(2.9);
    EXPECT_EQ(text(), "") << "the text should be updated every three seconds";
    RunFor(0.2);
    const std::string shown =
        "<b>(1) Forge</b>\nBram waits.\n<color=green>    - Collect Item Red Potion: three</color>\n"
        "<color=red>    - Go to Location 12, 7.5: at dusk</color>\n-------------------------";
    EXPECT_EQ(text(), shown);
    tracks.GetQuestTrack(1)->AddObjective({4, EnumQuestTrackType(9), "", ""});
    RunFor(3.1);
    EXPECT_EQ(text(), shown) << "an unknown kind of goal should keep the old text";
    tracks.Clear();
    RunFor(3.1);
    EXPECT_FALSE(panel->Host()->Find("Goals")->Active());
}

// ---- timing

// A dialog that replies to the player has the requested quest as its title, and ignores taps for a shorter time than
// one that opens by itself.
TEST_F(QuestWindows, NewDialogIgnoresTapsUntilSeen)
{
    const auto title = [](const UIQuestDialog& dialog) {
        return dialog.Host()->Find("Window/Title")->Get<Label>()->Text();
    };
    const auto tapFirstAnswer = [&](const UIQuestDialog& dialog) { // returns the request that this sends
        Frames(1);
        Tap(Answers(dialog).at(0)->Host());
        return TakeRequests();
    };
    QuestManager::Instance().SetRequestedQuest("Strays");
    for (int page = 0; page < 2; ++page)
    {
        const Ref<UIQuestDialog> dialog = Open("And then?[QUESTION 1;This|2;That]");
        EXPECT_EQ(title(*dialog), "Strays");
        EXPECT_EQ(tapFirstAnswer(*dialog), "") << "taps should be ignored until the player can have read it";
        RunFor(0.5);
        EXPECT_EQ(tapFirstAnswer(*dialog), "answer 0;");
    }
    RunFor(6); // no reply is expected any more
    const Ref<UIQuestDialog> dialog = Open("Which path?[QUESTION 1;This|2;That]");
    EXPECT_EQ(title(*dialog), GamePlayer::Instance().GetName());
    EXPECT_EQ(tapFirstAnswer(*dialog), "");
    RunFor(1.1);
    EXPECT_EQ(tapFirstAnswer(*dialog), "answer 0;");
}

TEST_F(QuestWindows, DialogOpensInFrontOfOtherWindows)
{
    constexpr uint32_t Smith = 71, Guard = 72; // VIDs
    Open("Your name?[INPUT]", QUEST_SKIN_NORMAL, Smith);
    RunFor(0.1);
    const Ref<Object> window = Object::Create("Friends", canvas); // opens while the player leaves the smith
    Rectangle::GetOrAdd(*window).Read("fill");
    window->Add<Button>();
    const Ref<UIQuestDialog> dialog = Open("And then?[QUESTION 1;This|2;That]", QUEST_SKIN_NORMAL, Guard);
    RunFor(1.1); // until it takes taps
    Tap(Answers(*dialog).at(0)->Host());
    EXPECT_EQ(TakeRequests(), "answer 0;");
}

TEST_F(QuestWindows, SecondTapOnAnswerDoesNotReachButtonBehind)
{
    ASSERT_TRUE(connection->inventory.Put(RedPotion, 5));
    WaitForReplies();
    const Ref<Object> shortcut = Object::Create("Shortcut", canvas);
    Rectangle::GetOrAdd(*shortcut).Read("fill");
    shortcut->MoveFirst();
    SetClickActions(*shortcut->Add<Button>(), *canvas->Get<Canvas>(),
                    {[this] { game.SendItemUsePacket(player.GetItemById(RedPotion).first); }});
    const uint32_t potions = connection->inventory.CountOwned(RedPotion);
    const auto tap = [this](glm::vec2 position) {
        Finger finger;
        finger.Down(position);
        finger.Up();
        WaitForReplies();
    };

    const Ref<UIQuestDialog> dialog = Open("Farewell.[DONE]");
    RunFor(1.1);
    const glm::vec2 position = CentreOf(Answers(*dialog).at(0)->Host());
    tap(position);
    EXPECT_FALSE(dialog);
    tap(position);
    EXPECT_EQ(connection->inventory.CountOwned(RedPotion), potions);
    RunFor(0.5);
    tap(position);
    EXPECT_EQ(connection->inventory.CountOwned(RedPotion), potions - 1);
}

TEST_F(QuestWindows, UnansweredQuestionIsDeclinedAfterItsTime)
{
    using UI::Dialogs::PopupDialogInfo;
    const Ref<PopupDialogInfo> dialog = OpenScreen<PopupDialogInfo>(canvas);
    const Ref<QuestConfirm> confirm = canvas->Add<QuestConfirm>();
    const auto isShown = [&] { return dialog->Host()->Active(); };
    const auto ask = [&] {
        constexpr uint32_t Pid = 7;
        constexpr int32_t Duration = 3; // seconds
        confirm->Ask(*dialog, Pid, "Fight?", Duration);
    };
    ask();
    RunFor(2.9);
    EXPECT_TRUE(isShown());
    RunFor(0.6);
    EXPECT_FALSE(isShown());
    EXPECT_EQ(TakeRequests(), "confirm 0;");

    ask();
    RunFor(1);
    dialog->Host()->Find("Dialog/Buttons/ButtonOk")->Get<Button>()->Click();
    RunFor(4);
    EXPECT_EQ(TakeRequests(), "confirm 1;") << "the time that runs out later shouldn't send a second answer";

    ask();
    dialog->ShowDialog("", "Something else?", "OK", nullptr, "", nullptr);
    RunFor(4);
    EXPECT_TRUE(isShown()) << "the other question should stay";
    EXPECT_EQ(TakeRequests(), "confirm 0;");
}
