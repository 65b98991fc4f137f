#include "TargetTest.h"
#include "assets/Assets.h"
#include "server/Console.h"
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
