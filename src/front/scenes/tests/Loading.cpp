#include "assets/Template.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "scenes/Components.h"
#include "scenes/PanelLoading.h"
#include "scenes/PreloadingUI.h"
#include "testing/Fakes.h"
#include "ui/Canvas.h"

using namespace GameMain;
using namespace Platform;
using namespace Platform::Testing;

namespace
{
struct Loading : SceneTest
{
    Loading()
    {
        RegisterGameComponents();
        Assets::Init();
        GameEventToUI::Create(model);
        GameEventToInGame::Create(game);
        GameEventUIToUI::Create(screens);
        canvas->Add<Canvas>();
    }
    static std::string Percent(const Ref<Object>& screen)
    {
        return screen->Find("TextLoadingPercent")->Get<Label>()->Text();
    }

    GameEventToUI model;
    GameEventToInGame game;
    GameEventUIToUI screens;
    const Ref<Object> canvas = Object::Create("Canvas");
};
}

TEST_F(Loading, BarWaitsForTheMap)
{
    const Ref<Object> panel =
        Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Loading/PanelLoading.xml"), canvas);
    panel->SetActive(true);
    EXPECT_EQ(Percent(panel), "%0"); // this layout puts the sign first
    Frames(45);
    EXPECT_EQ(Percent(panel), "%90") << "after 4.5 s";
    Frames(50);
    EXPECT_EQ(Percent(panel), "%90") << "the bar should wait until the map is loaded";
    model.SceneLoadComplete(true);
    Frames(1);
    EXPECT_EQ(Percent(panel), "%100");

    panel->SetActive(false);
    panel->SetActive(true);
    Frames(1);
    EXPECT_EQ(Percent(panel), "%2") << "the next map should start at 0 again";
    EXPECT_TRUE(panel->Find("Picture")->Get<Image>()->Shown());
}

TEST_F(Loading, ScreenDarkensAndClears)
{
    const Ref<PreloadingUI> screen =
        Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Loading/PreloadingUI.xml"), canvas)
            ->Get<PreloadingUI>();
    const Ref<Panel> black = screen->Host()->Find("Black")->Get<Panel>();
    Frames(1);
    screen->StartBlackScreenShow(1, 1, [] { RecordEvent("dark"); });
    Frames(2);
    EXPECT_LT(black->Alpha(), 1);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "dark");
    screen->StartBlackScreenShow(0, -1, [] { RecordEvent("clear"); });
    Frames(3);
    EXPECT_EQ(TakeEvents(), "clear");
    EXPECT_FALSE(black->Host()->Active());
}
