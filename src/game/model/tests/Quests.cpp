#include "model/EventManager.h"
#include "model/GameEventToUI.h"
#include "model/GameQuest.h"
#include "model/QuestManager.h"
#include "model/QuestTrackManager.h"
#include "testing/FuzzInputs.h"
#include "testing/GameTables.h"

namespace GameMain
{
using namespace Testing;

namespace
{
std::string Describe(Colour c) { return c == Colour() ? "" : fmt::format("#{:02x}{:02x}{:02x}", c.r, c.g, c.b); }
std::string Describe(const QuestTradeItem& item)
{
    return fmt::format("{}:{}:{}:{}", item.ItemId, item.Name, item.CountText, item.Price);
}

// Records what a script makes the dialog do, such as "'Hello' NEXT complete".
class RecordingDialog final : public IQuestDialog
{
public:
    void Clear() override { RecordEvent("clear"); }
    void CreateText(const std::string& text, Colour color) override { RecordEvent("'" + text + "'" + Describe(color)); }
    void CreateItem(const QuestItemRow& row) override
    {
        RecordEvent(fmt::format("item:{}:{}:{}{}", row.ItemId, row.Count, row.Text, Describe(row.Color)));
    }
    void CreateItemEvent(const QuestTradeItem& required, const QuestTradeItem& given) override
    {
        RecordEvent(Describe(required) + "->" + Describe(given));
    }
    void CreateInput() override { RecordEvent("input"); }
    void MakeQuestion(const std::vector<ScriptArgument>& answers) override
    {
        for (size_t i = 0; i < answers.size(); ++i)
            RecordEvent(fmt::format("{}={}", i, answers[i].Value));
    }
    void MakeButton(EnumButtonType type) override
    {
        constexpr std::string_view Prefix = "BUTTON_TYPE_";
        RecordEvent(std::string(EnumName(type).substr(Prefix.size())));
    }
    void Done() override { RecordEvent("done"); }
    void OnComplete() override { RecordEvent("complete"); }
    void OnTitleImage() override { RecordEvent("title"); }
    void CloseSelf() override
    {
        RecordEvent("close");
        constexpr int32_t MaxIndex = 20000; // of all scripts in these tests
        for (int32_t index = 0; index < MaxIndex; ++index)
            if (QuestManager::Instance().GetDialog(index) == Ref<IQuestDialog>(*this))
                return QuestManager::Instance().DestroyDialog(index);
    }
};

struct Quests : SceneTest
{
    Quests()
    {
        files.Add("Dialog.xml", "template", "<object><RecordingDialog/></object>");
        files.Add("Scene.xml", "template", R"(<object><QuestManager Root="." Dialog="Dialog.xml"/></object>)",
                  {"Dialog.xml"});
        files.Use();
        RegisterComponent<RecordingDialog>("RecordingDialog");
        RegisterComponent<QuestManager>("QuestManager");
        GameEventToUI::Create(modelEvents);
        EventManager::Create(events);
        Timer::Create(timer);
        Instantiate(Assets::LoadNow<Template>("Scene.xml"));
        log.Take(); // the language of the previous test has no file yet
        TakeEvents();
    }

    // Starts a script and creates its dialog. Returns the index of both; -1 for an empty script.
    int32_t Open(const std::string& script)
    {
        const int32_t index = events.RegisterEventSetFromString(script);
        if (index >= 0) QuestManager::Instance().CreateDialog(index);
        return index;
    }
    // Returns what the dialogs recorded in this many frames of 0.1 seconds.
    std::string RunFrames(int frames)
    {
        while (frames--)
        {
            clock.Step(0.1);
            timer.Advance();
            Frames(1);
        }
        return TakeEvents();
    }

    RecordedCrash crash;
    SteppedClock clock;
    GameTables files{{{"ItemData", "Id\n11200\n19\n"},
                      {"LocaleItem", "name,en\n11200,Raven Cloak\n19,Sword\n"},
                      {"LocaleMob", "name,en\n101,Stray Dog\n"},
                      {"LocaleQuest", "name,en\nGREETING,Hello {0}\n"}}};
    GameEventToUI modelEvents;
    EventManager events;
    Timer timer;
    Lifetime Life;
};

// Returns all commands with their arguments, such as "LETTER value=Hello DONE"; "none" for a blank script.
std::string DescribeCommands(std::string_view script)
{
    ScriptGroup group;
    if (!group.Create(script)) return "none";
    std::string text;
    for (ScriptCommand next; group.ReadCmd(next);)
    {
        const auto command = group.GetCmd();
        EXPECT_EQ(command->Name, next.Name);
        text += (text.empty() ? "" : " ") + command->Name;
        for (const ScriptArgument& argument : command->Args)
            text += fmt::format(" {}={}", argument.Name, argument.Value);
    }
    return text;
}
}

TEST_F(Quests, ParsesTagsAndTexts)
{
    const std::string longestTag(1023, 'x');
    struct Row
    {
        std::string script, commands, loggedError;
    };
    for (const Row& row : {
             Row{" \n", "none", ""},
             Row{"no tag at all", "", ""},
             Row{"Hello world [DONE] rest", "LETTER value=Hello world DONE", ""},
             Row{"\t a [x]\r\n  [/y] b; c | d [z]", "LETTER value=a x /y LETTER value=b; c | d z", ""},
             Row{"[QUESTION 1;Yes|2;No thanks]", "QUESTION 1=Yes 2=No thanks", ""},
             Row{"[q a;][q a;|b;2][q  a b ; c;d ]", "q q a= b=2 q a b=cd", ""},
             Row{"[q a;1||b;2]", "q a=1", "no argument name"},
             Row{"[" + longestTag + "]", longestTag, ""},
             Row{"a[x][" + longestTag + "x]", "LETTER value=a x", "Script buffer overflow"},
             Row{"a[x][y", "LETTER value=a x", "Script parsing error"},
         })
    {
        EXPECT_EQ(DescribeCommands(row.script), row.commands) << row.script;
        EXPECT_EQ(fmt::format("{}", fmt::join(log.Take(), " ")),
                  row.loggedError.empty() ? "" : std::string(Log::ErrorPrefix) + row.loggedError)
            << row.script;
    }
}

TEST_F(Quests, ScriptsFillDialogs)
{
    for (const auto& [script, expected] : std::initializer_list<std::pair<std::string, std::string>>{
             {"Hello[ENTER]world[DONE]", "'Hello world' DONE done complete"},
             {"no tag", "complete"},
             {"<{GREETING}{Bob}>[NEXT]", "'Hello Bob' NEXT complete"},
             {"[QUESTION 1;Yes|2;No]", "0=Yes 1=No complete"},
             {"[COLOR r;1|g;0|b;0]Red[/COLOR]Plain[NEXT]", "'Red'#ff0000 'Plain' NEXT complete"},
             {"[COLOR256 r;300|g;-1|b;51]a[COLOR r;1|g;x]b[x]",
              "'a'#ff0033 crash-log:cannot parse EVENT_TYPE_COLOR=(1, x, ) report:std::invalid_argument: "
              "g=x is no such number 'b'#ff0033 complete"},
             {"[ITEM value;11200][ITEM value;5][MOB value;101]",
              "item:11200:0:Raven Cloak#ff3333 'Stray Dog'#ff3333 complete"},
             {"[INSERT_IMAGE idx;19|total;3|desc;sharp][INSERT_IMAGE idx;19|image_name;x]",
              "item:19:3:Sword\\nsharp item:0:0:Sword complete"},
             {"[EVENT_REWARD r;19|rc;2|g;5000|i;11200|ic;1][EVENT_REWARD r;5|rc;0|g;0|i;19|ic;1]",
              "19:Sword:x 2:5.000 Gold->11200:Raven Cloak:x 1: 0:::->19:Sword:x 1: complete"},
             {"[INPUT][CLEAR][CLEAR_TEXT][TITLE_IMAGE]", "input clear clear title complete"},
             {"a[WAIT]b[NEXT]", "'a' complete"}, // [WAIT] ends a script
             {"[ x]b[NEXT]", "complete"},        // and so does a tag without a name
             {"[FADE_OUT][QOBJ a;1][what][QUESTBUTTON idx;x]a[NEXT]", "'a' NEXT complete"},
             {"[QUESTBUTTON idx;3|name;Wolves|icon_type;scroll|icon_name;s.png][QUESTBUTTON_CLOSE idx;3]",
              "got:3:Wolves:scroll:s.png lost:3 complete"},
             {"[SELECT_ITEM][SELECT_REWARD]", "stone reward complete"},
         })
    {
        const Lifetime screen;
        modelEvents.EventQuestReceive.Add(
            screen, [](int32_t idx, const std::string& name, const std::string& type, const std::string& file) {
                RecordEvent(fmt::format("got:{}:{}:{}:{}", idx, name, type, file));
            });
        modelEvents.EventQuestClear.Add(screen, [](int32_t idx) { RecordEvent(fmt::format("lost:{}", idx)); });
        modelEvents.EventSelectRuvekStone.Add(screen, [] { RecordEvent("stone"); });
        modelEvents.EventSelectReward.Add(screen, [] { RecordEvent("reward"); });
        const int32_t index = Open(script);
        EXPECT_EQ(RunFrames(10), expected) << script;
        QuestManager::Instance().DestroyDialog(index);
    }
    EXPECT_EQ(Open(" [ENTER] "), -1);
}

TEST_F(Quests, RowsAppearAfterTheirDelays)
{
    Open("a[DELAY value;500]b[/DELAY]c[SLEEP value;1000]d[NEXT]");
    // Each dot is the end of a frame of 0.1 seconds. Pauses last more or less than written, see UpdateEventSet().
    std::string timeline;
    for (int frame = 0; frame < 20; ++frame)
        timeline += RunFrames(1) + ".";
    EXPECT_EQ(timeline, "'a'..'b'....'c'......'d'.NEXT.complete......");
}

TEST_F(Quests, AnswerOfOtherPlayerReplacesWaitingDialog)
{
    const int32_t waiting = Open("[CONFIRM_WAIT timeout;60][NEXT]");
    const int32_t other = Open("a[NEXT]");
    // CONFIRM_WAIT begins with an empty row and a button to cancel.
    EXPECT_EQ(RunFrames(3), "'' CANCEL 'a' NEXT NEXT complete complete");
    const int32_t answer = Open("[END_CONFIRM_WAIT timeout;5][NEXT]");
    EXPECT_EQ(RunFrames(3), "close '' CANCEL NEXT complete");
    EXPECT_FALSE(QuestManager::Instance().GetDialog(waiting));
    EXPECT_TRUE(QuestManager::Instance().GetDialog(other));
    EXPECT_TRUE(QuestManager::Instance().GetDialog(answer));
    Open("[CONFIRM_WAIT timeout;60][END_CONFIRM_WAIT][NEXT]");
    EXPECT_EQ(RunFrames(4), "'' CANCEL close '' CANCEL NEXT complete")
        << "the dialog of the previous answer should close, too";
}

TEST_F(Quests, ClosedScriptsAreRemoved)
{
    for (int i = 0; i < 10000; ++i)
    {
        ASSERT_EQ(Open("a[NEXT]"), i);
        QuestManager::Instance().DestroyDialog(i);
    }
    EXPECT_TRUE(events.GetEventSets().empty());
    Open("a[NEXT]");
    events.RegisterEventSetFromString("without a dialog[NEXT]");
    Destroy(QuestManager::Instance().Host());
    Frames(1);
    EXPECT_TRUE(events.GetEventSets().empty());
}

TEST_F(Quests, SurvivesMalformedScripts)
{
    FuzzInputs scripts({"Hello[ENTER]<{GREETING}{Bob}>[QUESTION 1;Yes|2;No]",
                        "[COLOR r;1|g;0|b;0]Red[/COLOR]Plain[DELAY value;50][SLEEP value;10]a[NEXT]",
                        "[INSERT_IMAGE idx;19|total;3|desc;sharp][EVENT_REWARD r;19|rc;2|g;5000|i;11200|ic;1][ITEM "
                        "value;19][MOB value;101]",
                        "[CONFIRM_WAIT timeout;60][END_CONFIRM_WAIT][INPUT][CLEAR][TITLE_IMAGE][QOBJ a;1][DONE]"},
                       "[]|;/ <>{}0123456789.-\n\tabcXYZ\xC3\xA4");
    clock.Step(1);
    timer.Advance();
    for (int remaining = FuzzInputs::Count(); remaining > 0; --remaining)
    {
        const int32_t index = Open(scripts.Next());
        for (int step = 0; step < 15; ++step)
            events.UpdateEventSet(index);
        QuestManager::Instance().DestroyDialog(index);
        if (remaining % 100 == 0) Frames(1); // frees the dialogs
        TakeEvents();
        log.Take();
    }
    EXPECT_TRUE(events.GetEventSets().empty());
    Open("a[NEXT]");
    EXPECT_EQ(RunFrames(3), "'a' NEXT complete");
}

TEST_F(Quests, ListKeepsCountdownsAndCounters)
{
    GameQuest quests;
    quests.RegisterQuest({.Id = 1, .ClockValue = 60, .Title = "Wolves"});
    quests.RegisterQuest({.Id = 2, .ClockValue = -1, .Title = "Bears"}); // no countdown
    clock.Step(20);
    quests.SetQuestCounterValue(1, 7);
    quests.SetQuestTitle(9, "no such quest");
    EXPECT_EQ(quests.GetQuestData(0).GetLastTime(), 40);
    EXPECT_EQ(quests.GetQuestData(1).GetLastTime(), 0);
    quests.SetQuestClockValue(1, 30);
    EXPECT_EQ(quests.GetQuestData(0).GetLastTime(), 30);
    quests.RegisterQuest({.Id = 1, .Title = "More wolves"}); // replaces the quest, and moves it to the end
    EXPECT_EQ(quests.GetQuestCount(), 2u);
    EXPECT_EQ(quests.GetQuestData(1).Title, "More wolves");
    EXPECT_EQ(quests.GetQuestData(1).CounterValue, 0);
}

TEST(QuestTracks, ObjectivesCanBeCompletedAndRemoved)
{
    QuestTrackManager tracks;
    tracks.RegisterQuestTrack({5, "Wolves", "They come at night"});
    tracks.RegisterQuestTrack({6, "Bears", ""});
    QuestTrack& wolves = *tracks.GetQuestTrack(5);
    wolves.AddObjective({1, QuestTrackType_KillEnemy, "Ten wolves", ""});
    wolves.AddObjective({2, QuestTrackType_TalkToNPC, "Brakka", ""});
    wolves.GetObjective(1)->Complete();
    EXPECT_TRUE(wolves.GetObjectives()[0].IsCompleted);
    wolves.RemoveObjective(1);
    EXPECT_EQ(wolves.GetObjective(1), nullptr);
    EXPECT_EQ(wolves.GetObjectives().size(), 1u);
    tracks.UnRegisterQuestTrack(5);
    tracks.UnRegisterQuestTrack(5);
    EXPECT_EQ(tracks.GetQuestTrack(5), nullptr);
    EXPECT_EQ(tracks.GetTracks().size(), 1u);
}
}
