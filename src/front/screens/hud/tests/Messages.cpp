#include "TargetTest.h"
#include "assets/Assets.h"
#include "model/GameEventToInGame.h"
#include "model/QuestManager.h"
#include "model/events/FishingEvents.h"
#include "model/events/ProgramEvents.h"
#include "model/events/QuickBarEvents.h"
#include "screens/quests/QuestLayer.h"
#include "server/Console.h"
#include "testing/FakeSpeakers.h"
#include "testing/Fingers.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Affects : TargetTest
{
    void SetUp() override
    {
        TargetTest::SetUp();
        shower = windows->Get<UIAffectShower>();
    }
    static void AddAffect(int32_t affect, int32_t point = 0, int32_t value = 0, int32_t seconds = 0)
    {
        PopupEvents::Instance().AddAffect(EnumAffect(affect), EnumPointTypes(point), value, seconds);
    }
    size_t CountIcons() const
    {
        return size_t(
            std::ranges::count_if(Part(*shower, "Icons")->Children(), [](const auto& icon) { return icon->Active(); }));
    }
    std::string GetListTexts() const // "DESCRIPTION(TIME LEFT);" for each affect
    {
        std::string texts;
        for (const auto& row : Part(*shower, "List/Scroll/Content")->Children())
        {
            if (!row->Active()) continue;
            texts += row->Find("Texts/Name")->Get<Label>()->Text();
            texts += row->Find("Texts/Time")->Get<Label>()->Text() + ";";
        }
        return texts;
    }
    Ref<UIAffectShower> shower;
};
struct Toasts : TargetTest
{
    static std::vector<std::string> GetMessages(const Component& panel) // the newest first
    {
        std::vector<std::string> texts;
        for (const auto& toast : Part(panel, "Texts")->Children())
            texts.push_back(toast->Find("Text")->Get<Label>()->Text());
        return texts;
    }
};
struct PvpMode : TargetTest
{
    std::vector<Ref<PopupPkMode>> FindPopups() const { return canvas->AllInChildren<PopupPkMode>(); }
    void ChangeModeOnServer(EnumPkMode mode)
    {
        hero.AnswerGetPKMode = mode;
        player.NotifyChangePKMode();
    }
};
}

TEST_F(Affects, ListShowsValueAndTimeLeft)
{
    constexpr int32_t LongestDuration = UIAffectShower::INFINITE_AFFECT_DURATION;
    const struct
    {
        int32_t affect, point, value, seconds;
        const char* text;
    } rows[] = {
        {NEW_AFFECT_EXP_BONUS - 1, 0, 0, 60, ""}, // lower ones are only shown as flags
        {NEW_AFFECT_EXP_BONUS, 0, 0, 90, "Experience bonus(Time left : 1m30s);"},
        {NEW_AFFECT_AUTOLOOT, 0, 0, 90, "Loot is picked up by itself;"},
        {NEW_AFFECT_NO_DEATH_PENALTY, 0, 0, 90, "No experience lost on the next death;"},
        {NEW_AFFECT_MALL, POINT_MALL_GOLDBONUS, 50, 0, "Gold found 150%;"},
        {NEW_AFFECT_MALL, POINT_MALL_EXPBONUS, 50, 0, "Experience +50%;"},
        {NEW_AFFECT_MALL, POINT_MAX_HP, 500, 0, "Max. HP +500;"},
        // Only the lowest byte of 306 counts.
        {NEW_AFFECT_MALL, POINT_MALL_EXPBONUS, 306, LongestDuration + 1, "Experience +50%;"},
        {NEW_AFFECT_MALL, POINT_MALL_EXPBONUS, 306, LongestDuration, "Experience +50%(Time left : 6213d 18h 48m31s);"},
    };
    for (const auto& row : rows)
    {
        AddAffect(row.affect, row.point, row.value, row.seconds);
        EXPECT_EQ(GetListTexts(), row.text) << "affect " << row.affect << ", value " << row.value;
        CharacterEvents::Instance().RemoveAffect(EnumAffect(row.affect), uint8_t(row.point));
    }
}

TEST_F(Affects, ServerAddsAndRemovesAffectsByKind)
{
    AddAffect(NEW_AFFECT_MALL, POINT_MALL_ATTBONUS, 10, 5);
    AddAffect(NEW_AFFECT_MALL, POINT_MALL_ATTBONUS, 20, 900); // ignored: the first one is still shown
    AddAffect(NEW_AFFECT_MALL, POINT_MELEE_MAGIC_ATT_BONUS_PER, 30, 0);
    CharacterEvents::Instance().SetAffect(AFFECT_POISON);
    EXPECT_EQ(GetListTexts(), "Attack +10%(Time left : 5 s);Attack +30%;Poisoned: you lose HP;");
    Press(*shower, "Icons");
    Frames(4, 0.3);
    EXPECT_THAT(GetListTexts(), testing::StartsWith("Attack +10%(Time left : 3 s);"));
    RunFor(6);
    EXPECT_THAT(GetListTexts(), testing::StartsWith("Attack +10%;")) << "only the server ends an affect";
    CharacterEvents::Instance().RemoveAffect(NEW_AFFECT_MALL, uint8_t(POINT_MALL_ATTBONUS));
    CharacterEvents::Instance().ResetAffect(AFFECT_POISON);
    EXPECT_EQ(GetListTexts(), "Attack +30%;");
    CharacterEvents::Instance().SetAffect(AFFECT_POISON);
    CharacterEvents::Instance().ClearAffects();
    EXPECT_EQ(GetListTexts(), "Attack +30%;") << "a change of armour doesn't end premium affects";
    PressKey(Key::Back);
    EXPECT_FALSE(Part(*shower, "List")->Active());
    EXPECT_EQ(CountIcons(), 1u);
}

TEST_F(Affects, PremiumAffectOutlastsDeathButNotLandChange)
{
    AddAffect(NEW_AFFECT_MALL, POINT_MALL_EXPBONUS, 50);
    CharacterEvents::Instance().SetAffect(AFFECT_POISON);
    CharacterEvents::Instance().ClearAffects();
    EXPECT_EQ(GetListTexts(), "Experience +50%;");
    windows->NotifyMapLoading();
    EXPECT_EQ(GetListTexts(), "");
}

TEST_F(Affects, AdminCommandsAddAffects)
{
    // 1118 is MALL_DESC_IDX_START + POINT_MALL_GOLDBONUS.
    for (const char* command : {"affect 1118 3600", "affect POISON 0", "affect GOLD_BONUS 90", "announce Hello"})
        EXPECT_EQ(DevServer::RunCommand(server, command), "") << command;
    EXPECT_NE(DevServer::RunCommand(server, "affect NOTHING 5"), "");
    WaitForReplies();
    // The command raises a point by 50. The text adds the normal 100%.
    EXPECT_THAT(GetListTexts(), testing::AllOf(testing::StartsWith("Gold found 150%(Time left : "),
                                               testing::HasSubstr("More gold drops(Time left : 1m")));
    EXPECT_EQ(Text(windows->Get<PanelToast>(), "Popup/BigToast/TextName1"), "Hello");
}

TEST_F(Affects, AllAffectsHavePictureAndText)
{
    ASSERT_EQ(AffectRows().size(), 62u);
    for (const AffectRow& row : AffectRows())
    {
        EXPECT_TRUE(Assets::Exists(row.Picture)) << row.Picture;
        EXPECT_NE(TR::LocalizeGame(row.Name), row.Name);
        CharacterEvents::Instance().SetAffect(EnumAffect(row.Key));
    }
    EXPECT_EQ(CountIcons(), 14u) << "13 affects, and the number of the others";
    EXPECT_EQ(Text(*shower, "Icons/More/Count"), "+49");
}

TEST_F(Affects, AutoPotionShowsWhatIsLeft)
{
    AddAffect(NEW_AFFECT_AUTO_HP_RECOVERY);
    constexpr uint32_t AutoPotion = 72723, IsOn = 1, Used = 175, Total = 1000;
    player.SetItemData(ItemPos(7), {.Vnum = AutoPotion, .Count = 1, .Sockets = {IsOn, Used, Total}, .Attr = {}});
    Press(*shower, "OwnState");
    EXPECT_EQ(GetListTexts(), "Left: 82.5%;");
}

TEST_F(Affects, HorseHasAnIcon)
{
    const auto receive = [](const char* line) { MessageEvents::Instance().ServerCommand(std::string(line)); };
    CharacterEvents::Instance().SetAffect(AFFECT_POISON);
    receive("horse_state 1 3 2");
    CharacterEvents::Instance().ClearAffects();
    EXPECT_EQ(CountIcons(), 1u);
    const struct
    {
        const char* line; // "horse_state LEVEL HEALTH BATTERY"
        size_t icons;     // after this line
        const char* reason;
    } rows[] = {
        {"horse_state 1 0 7", 1, "the horse is exhausted"},
        {"horse_state", 1, "the line is invalid"},
        {"horse_state x 2 2", 1, "the level is invalid"},
        {"horse_state 999 2 2", 1, "the level is too large"},
        {"horse_states 0 0 0", 1, "this is another command"},
        {"horse_state 0 3 3", 0, "level 0 means no horse"},
        {"horse_state 1 255 9", 0, "there is no picture for this state"},
        {"horse_state 2 1 1", 1, "there is a horse again"},
        {"hide_horse_state", 0, "the horse is gone"},
    };
    for (const auto& row : rows)
    {
        receive(row.line);
        EXPECT_EQ(CountIcons(), row.icons) << row.line << ": " << row.reason;
    }
}

TEST_F(Toasts, BurstIsLimited)
{
    const PanelToastBottom& panel = windows->Get<PanelToastBottom>();
    for (int i = 1; i <= 10; ++i)
        PopupEvents::Instance().OnErrorMessage(std::to_string(i));
    std::vector<std::string> shownInTurn;
    for (int i = 0; i < 18; ++i)
    {
        Frames(1, 0.05);
        const std::vector<std::string> messages = GetMessages(panel);
        ASSERT_LE(messages.size(), 3u);
        if (messages.empty()) continue;
        const std::string& newest = messages.front();
        if (shownInTurn.empty() || shownInTurn.back() != newest) shownInTurn.push_back(newest);
    }
    EXPECT_EQ(shownInTurn, (std::vector<std::string>{"1", "2", "3", "4", "5", "6"})) << "only five messages may wait";
    RunFor(2.5);
    EXPECT_EQ(GetMessages(panel).size(), 0u);
}

TEST_F(Toasts, ErrorsPlaySound)
{
    RecordedSpeakers speakers;
    PopupEvents::Instance().OnInfoMessage("Done");
    Frames(2, 0.1);
    EXPECT_FALSE(speakers.last.sound);
    PopupEvents::Instance().OnErrorMessage("No");
    Frames(2, 0.1);
    EXPECT_EQ(speakers.last.sound, Assets::LoadNow<Sound>("sounds/error.ogg"));
    TakeEvents();
}

TEST_F(Toasts, RepeatedRefusalIsShownOnce)
{
    const PanelToastBottom& panel = windows->Get<PanelToastBottom>();
    const QuickBarEvents& refusals = QuickBarEvents::Instance();
    for (int i = 0; i < 30; ++i)
    {
        refusals.OnCannotAttack(7, "CANNOT_ATTACK_SELF_IN_SAFE");
        Frames(1, 0.05);
    }
    EXPECT_EQ(GetMessages(panel), (std::vector<std::string>{"You can't attack from a safe zone."}));
    refusals.OnCannotUseSkill(7, "CANNOT_SKILL_NOT_ENOUGH_SP");
    refusals.OnCannotShot(7, "CANNOT_SHOOT_EMPTY_ARROW");
    refusals.OnCannotUseSkill(7, "CANNOT_PICK_ITEM_INVENTORY_FULL");
    Frames(2, 0.1);
    EXPECT_EQ(GetMessages(panel).front(), "Your bag is full.");
    EXPECT_EQ(GetMessages(panel).size(), 2u) << "the other refusals are shown elsewhere";
}

TEST_F(Toasts, AnnouncementsEndAfterTheirOwnTime)
{
    const PanelToast& panel = windows->Get<PanelToast>();
    const auto countAnnouncements = [&] { return Part(panel, "Popup")->ChildCount(); };
    MessageEvents::Instance().OnReceiveBigNoticeMessage(std::string("War!"));
    EXPECT_EQ(countAnnouncements(), 1u) << "notices show even before a land is entered";
    // Each one stays for 10 s and is destroyed 4 s later.
    RunFor(5);
    MessageEvents::Instance().OnReceiveBigNoticeMessage(std::string("Peace!"));
    EXPECT_EQ(countAnnouncements(), 2u);
    RunFor(9.5);
    EXPECT_EQ(countAnnouncements(), 1u);
    RunFor(5.5);
    EXPECT_EQ(countAnnouncements(), 0u);
}

TEST_F(Toasts, LandNameShowsMonsterLevels)
{
    const struct
    {
        const char* map;
        float x, y;
        const char *name, *details;
    } rows[] = {{"map_a1", 5, 5, "Ravenmoor", "Monster level 1 - 12"},
                {"map_deviltower1", -150, 400, "Tower of the Nine Oaths", "Floor 2<br>(Monster level 40 - 51)"},
                {"map_devilsCatacomb", -600, 100, "Catacomb of the Drowned", "Floor 2<br>(Monster level 50 - 62)"},
                {"map_trent", 5, 5, "Whispering Grove", "Monster level 12 - 20"}};
    const PanelToast& panel = windows->Get<PanelToast>();
    for (const auto& row : rows)
    {
        PopupEvents::Instance().OnEventShowMapName(std::string(row.map), row.x, row.y);
        EXPECT_EQ(Part(panel, "Popup")->ChildCount(), 1u);
        EXPECT_EQ(Text(panel, "Popup/AreaToast/Wrapper/TopText"), row.name);
        EXPECT_EQ(Text(panel, "Popup/AreaToast/Wrapper/BottomTextMask/BottomText"), row.details);
    }
    PopupEvents::Instance().OnEventShowMapName(std::string(" "), 0.0f, 0.0f);
    EXPECT_EQ(Part(panel, "Popup")->ChildCount(), 0u);
}

TEST_F(Toasts, MessagesFromOthersShowAtTop)
{
    const PanelToast& panel = windows->Get<PanelToast>();
    const float top = Rectangle::GetOrAdd(*panel.Host()).Position().y;
    MessageEvents::Instance().OnReceiveNoticeMessage(std::string("a whisper"));
    TargetEvents::Instance().SetHPTargetBoard(hero.VID, uint8_t(5));
    Frames(1, 0.1);
    EXPECT_EQ(GetMessages(panel), (std::vector<std::string>{"a whisper"}));
    EXPECT_LT(Rectangle::GetOrAdd(*panel.Host()).Position().y, top) << "the messages move below the target";
}

TEST_F(Toasts, NotificationsShowOverWindows)
{
    ProgramEvents::Instance().OnNotify(std::string("a gift"));
    EXPECT_EQ(GetMessages(windows->Get<PanelToastBottom>()), (std::vector<std::string>{"a gift"}));
}

TEST_F(Toasts, MessagesFromOthersWaitForEndOfDialog)
{
    RegisterQuestScreens();
    RegisterComponent<QuestManager>("QuestManager");
    const Ref<Object> dialog = Object::Create("Dialog", windows->AddPanel<QuestLayer>(MainCanvas::Canvas1).Host());
    const PanelToast& panel = windows->Get<PanelToast>();
    Frames(1, 0.1);
    MessageEvents::Instance().OnReceiveNoticeMessage(std::string("a whisper"));
    MessageEvents::Instance().OnReceiveBigNoticeMessage(std::string("War!"));
    RunFor(3);
    EXPECT_EQ(GetMessages(panel).size(), 0u);
    EXPECT_EQ(Part(panel, "Popup")->ChildCount(), 0u);
    dialog->SetActive(false);
    Frames(2, 0.1);
    EXPECT_EQ(GetMessages(panel).size(), 1u);
    EXPECT_EQ(Part(panel, "Popup")->ChildCount(), 1u);
}

TEST_F(Toasts, CatchIsReportedAfterLanding)
{
    const PanelToastBottom& panel = windows->Get<PanelToastBottom>();
    FishingEvents::Instance().OnFishingSuccess(true, std::string("a carp"));
    FishingEvents::Instance().OnFishingWrongPlace();
    Frames(2, 0.1);
    EXPECT_EQ(GetMessages(panel), (std::vector<std::string>{"You can't fish here."}));
    RunFor(2.1);
    EXPECT_EQ(GetMessages(panel), (std::vector<std::string>{"You have caught a carp!"}));
}

TEST_F(PvpMode, ModeChangesWhenServerConfirms)
{
    const PanelPkBar& bar = windows->Get<PanelPkBar>();
    hero.AnswerGetGuildID = 7;
    bar.Host()->Get<Button>()->Click();
    ASSERT_EQ(FindPopups().size(), 1u);
    const Ref<PopupPkMode> popup = FindPopups()[0];
    const auto press = [&](const char* mode) {
        Part(*popup, fmt::format("Window/Modes/{}", mode))->Get<Toggle>()->PointerClick({});
    };
    const auto getChosenMode = [&] { return Part(*popup, "Window/Modes")->Get<ToggleGroup>()->Chosen()->Host()->Name; };
    press("Free");
    EXPECT_EQ(TakeRequests(), "/PKMode 2;"); // PK_MODE_FREE
    EXPECT_EQ(getChosenMode(), "Peace") << "the server hasn't confirmed the new mode yet";
    ChangeModeOnServer(PK_MODE_FREE);
    EXPECT_EQ(getChosenMode(), "Free");
    EXPECT_EQ(GetActiveChildren(bar.Host()), "Free");
    EXPECT_EQ(Text(*popup, "Window/Description"), "You can attack everybody.");
    ChangeModeOnServer(PK_MODE_PROTECT); // the windows show it as peace
    EXPECT_EQ(getChosenMode(), "Peace");
    EXPECT_EQ(GetActiveChildren(bar.Host()), "Peace");
    ChangeModeOnServer(PK_MODE_GUILD);
    press("Guild");
    EXPECT_EQ(TakeRequests(), "");
    EXPECT_FALSE(popup) << "pressing the active mode closes the window";
    hero.AnswerGetPKMode = PK_MODE_PEACE;
    GameEventToInGame::Instance().OnMyCharacterDataReceived(Ref<Object>());
    EXPECT_EQ(GetActiveChildren(bar.Host()), "Peace") << "the mode is read again on a new map";
}

TEST_F(PvpMode, GuildModeNeedsGuild)
{
    for (int i = 0; i < 2; ++i) // each press opens another window
        windows->Get<PanelPkBar>().Host()->Get<Button>()->Click();
    ASSERT_EQ(FindPopups().size(), 2u);
    const Ref<Toggle> guild = Part(*FindPopups()[0], "Window/Modes/Guild")->Get<Toggle>();
    guild->PointerClick({});
    EXPECT_FALSE(guild->On());
    PopupEvents::Instance().OnEventCloseAllPopup();
    EXPECT_EQ(FindPopups().size(), 0u);
}
