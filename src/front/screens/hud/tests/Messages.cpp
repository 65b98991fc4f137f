#include "TargetTest.h"
#include "assets/Assets.h"
#include "model/QuestManager.h"
#include "model/events/FishingEvents.h"
#include "model/events/ProgramEvents.h"
#include "model/events/QuickBarEvents.h"
#include "screens/quests/QuestLayer.h"
#include "testing/FakeSpeakers.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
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

TEST_F(Toasts, MessagesFromOthersWaitUntilPlayerCanSeeThem)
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

    const Ref<Canvas> hud = panel.Host()->FindInParents<Canvas>();
    hud->SetEnabled(false); // as while the player is dead
    MessageEvents::Instance().OnReceiveBigNoticeMessage(std::string("Peace!"));
    Frames(2, 0.1);
    EXPECT_EQ(Part(panel, "Popup")->ChildCount(), 1u);
    hud->SetEnabled(true);
    Frames(2, 0.1);
    EXPECT_EQ(Part(panel, "Popup")->ChildCount(), 2u);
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
