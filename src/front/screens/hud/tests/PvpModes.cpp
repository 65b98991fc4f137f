#include "TargetTest.h"
#include "model/GameEventToInGame.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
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
