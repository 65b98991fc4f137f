#include "MainSceneTest.h"
#include "app/NotificationManager.h"
#include "model/GamePlayer.h"
#include "testing/FuzzInputs.h"
#include "ui/ProgressBar.h"
#include "ui/controls/StatusBoards.h"
#include "world/MapManager.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct ServerCommands : MainScene
{
    void SendCommand(const std::string& line) const { model.ServerCommand(line); } // as the server does
    std::string Text(std::string_view name, std::string_view path) const // of a label; path: from the named object
    {
        return main->FindDeep(name)->Find(path)->Get<Label>()->Text();
    }
    bool ShowsAny(std::string_view name) const
    {
        const Ref<Object> found = main->FindDeep(name);
        return found && found->ActiveInTree();
    }
};
}

TEST_F(ServerCommands, CommandsUpdateSeasonsAndCouples)
{
    model.OnPhaseChanged(Phase_Game);
    SendCommand("halloween_event 1");
    EXPECT_TRUE(ShowsAny("ButtonHalloween"));
    SendCommand("halloween_progress 1500");
    SendCommand("halloween_progress_goal 3000");
    EXPECT_EQ(Text("PanelHalloween", "Season/Bar/Text"), "1.500/3.000");
    EXPECT_FLOAT_EQ(main->FindDeep("PanelHalloween")->Find("Season/Bar")->Get<ProgressBar>()->Value(), 0.5f);
    SendCommand("halloween_progress_goal 0");
    SendCommand("valentine_progress_goal 0"); // only this season hides its numbers without a goal
    EXPECT_TRUE(main->FindDeep("PanelHalloween")->Find("Season/Bar/Text")->Active());
    EXPECT_FALSE(main->FindDeep("PanelValentine")->Find("Season/Bar/Text")->Active());
    SendCommand("halloween_event 3"); // 1 and 2 are its tasks; any other number ends it
    EXPECT_FALSE(ShowsAny("ButtonHalloween"));

    SendCommand("lover_bonus 5");
    SendCommand("lover_bonus 5 0 0 10 0 0");
    std::string bonuses;
    for (const auto& buff : main->FindDeep("PanelLovePoint")->Find("Buffs")->Children())
        if (buff->Active()) bonuses += buff->Name + buff->Find("Value")->Get<Label>()->Text() + " ";
    EXPECT_EQ(bonuses, "0+5% 3+10% ") << "only complete commands with bonuses above 0 should count";
    EXPECT_FALSE(main->FindDeep("PanelLovePoint")->Find("Far")->Active());
    model.OnPhaseChanged(Phase_Loading);
    EXPECT_TRUE(main->FindDeep("PanelLovePoint")->Find("Far")->Active())
        << "in a new land, the partner should be far away at first";
}

TEST_F(ServerCommands, CommandsChangeWorldAndReportSales)
{
    for (const auto& [line, isNight] : {std::pair{"DayMode dark", true},
                                        {"DayMode  night", false}, // the word between the two blanks is empty
                                        {"DayMode night", true},
                                        {"DayMode light", false}})
    {
        SendCommand(line);
        EXPECT_EQ(MapManager::Instance().IsNight(), isNight) << line;
    }
    model.OnPhaseChanged(Phase_Game);
    AddLocalPlayer();
    SendCommand("timer_start 125");
    EXPECT_TRUE(ShowsAny("PanelTimer"));
    SendCommand("timer_end");
    EXPECT_FALSE(ShowsAny("PanelTimer"));
    SendCommand("ObserverMode 1");
    EXPECT_EQ(VisibleCanvases(), "Touch,Hud,2,"); // names without "Canvas", see VisibleCanvases()
    SendCommand("ObserverMode 0");
    EXPECT_EQ(VisibleCanvases(), "Touch,Hud,,1,2,3,");

    // The arguments are the kind of the title (3 = the text itself), the title and the address.
    for (const auto& [line, isPage] :
         {std::pair{"web 3 A__page file:///x", false}, {"web 3 A__page", false}, {"web 3 A__page http://a/x", true}})
    {
        SendCommand(line);
        EXPECT_EQ(ShowsAny("PopupWebBrowser"), isPage) << line;
    }

    const std::string link = "mall http://mall/index?pid=7&c=de&sid=3&e=90&r=2";
    SendCommand(link + "&sas=signed");
    SendCommand(link + "9"); // isn't signed, so it should be ignored
    EXPECT_EQ(GamePlayer::Instance().GetMallUrlParameters().Sas, "signed");
    model.OnPhaseChanged(Phase_Loading);
    EXPECT_FALSE(GamePlayer::Instance().GetMallUrlParameters().IsValid())
        << "the link of the last character should be cleared";

    NotificationManager& notifications = NotificationManager::Instance();
    notifications.ClearNotifications();
    SendCommand("OfflineShop_NotifySoldItemAnon 27001");
    SendCommand("OfflineShop_NotifySoldItem <b>Bob 27001");
    SendCommand("OfflineShop_NotifySoldItem Bob 4000000");
    EXPECT_EQ(notifications.Notifications.Count(), 2u) << "an unknown item shouldn't be reported";
}

TEST_F(ServerCommands, StoragesAskForPasswordAndCloseOnlyThemselves)
{
    const Ref<MainWindows> windows = main->Get<MainWindows>();
    model.OnPhaseChanged(Phase_Game);
    SendCommand("ShowMeSafeboxPassword");
    EXPECT_TRUE(ShowsAny("PopupDialogPassword"));
    EXPECT_TRUE(main->FindDeep("PopupDialogPassword")->Find("Dialog/Buttons/ButtonOk")->Get<Button>()->Interactable)
        << "a storage without a password should open, too";
    model.SafeBoxOpen(uint8_t(1));
    EXPECT_FALSE(ShowsAny("PopupDialogPassword"));
    EXPECT_EQ(windows->CurrentPopup(), EnumMainMenu::SafeBox);
    SendCommand("ShowMeSafeboxPassword");
    EXPECT_FALSE(ShowsAny("PopupDialogPassword"));
    windows->OpenPopup(EnumMainMenu::Character, EnumSubMenu::CharacterInfo);
    SendCommand("CloseSafebox"); // late reply to a storage that is closed already
    EXPECT_EQ(windows->CurrentPopup(), EnumMainMenu::Character);
    windows->OpenPopup(EnumMainMenu::SafeBox, EnumSubMenu::SafeBox);
    SendCommand("CloseSafebox");
    Frames(2);
    EXPECT_EQ(windows->CurrentPopup(), EnumMainMenu());
}

TEST_F(ServerCommands, RandomCommandsDoNoHarm)
{
    FuzzInputs lines({"ShowMeSafeboxPassword", "lover_bonus 5 0 0 10 0 0", "halloween_event 1", "valentine_progress 9",
                      "halloween_progress_goal 3", "event okey 1", "DayMode night", "xmas_snow 1", "ObserverMode 1",
                      "timer_start 5", "timer_end", "web 3 A__title http://localhost/", "CloseMall",
                      "mall http://mall/?pid=7&sid=3&e=90&sas=x", "OfflineShop_NotifySoldItem Bob 27001", "item_mall",
                      "WarUC 1 2 3 4 5", "cards open"},
                     " 0123456789-_abcdefgh<>%");
    for (int i = FuzzInputs::Count() / 10; i; --i)
        SendCommand(lines.Next());
    Frames(2);
}
