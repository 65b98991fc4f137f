#include "MainSceneTest.h"
#include "machine/Preferences.h"
#include "model/GameEventUIToUI.h"
#include <glm/gtx/component_wise.hpp>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct HudLayout : MainScene
{
    HudLayout() { Enter(); }
    ~HudLayout() override { Canvas::SetScreen(Canvas::Reference); }
    void Enter()
    {
        main = Scene::Find("MainUI");
        model.OnPhaseChanged(Phase_Loading);
        model.OnPhaseChanged(Phase_Game);
        AddLocalPlayer();
    }
    void Again() // as after the next start
    {
        WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Single));
        Enter();
    }
    Ref<Object> Editor(const char* part) const
    {
        return main->Find("CanvasLayoutCustomizer/LayoutCustomizer/Ground" + std::string(part));
    }
    // Distance of the minimap's upper right corner from that of the screen.
    glm::vec2 MapPlace() const
    {
        const Ref<Object> map = main->Find("Canvas/Panels/PanelMiniMap/Canvas/Map");
        const glm::vec2 away =
            (Canvas::Screen() - Rectangle::Of(*map)->Corners()[2]) / main->Find("Canvas")->Get<Canvas>()->Scale();
        return glm::round(away);
    }
    void DragMap(glm::vec2 way) const // in pixels
    {
        const glm::vec2 start = MiddleOf(Editor("/Map"));
        Finger finger;
        finger.Down(start);
        EXPECT_TRUE(Editor("/Sign")->ActiveInTree());
        for (const float share : {0.5f, 1.0f})
            finger.Move(start + way * share);
        finger.Up();
        EXPECT_FALSE(Editor("/Sign")->ActiveInTree());
    }
};
}

TEST_F(HudLayout, MovedGroupKeepsItsPosition)
{
    const glm::vec2 home = MapPlace();
    main->Find("Canvas/Layout/RightTop/PanelMenuSide/ButtonLayoutEdit")->Get<Button>()->Click();
    Frames(1);
    DragMap({-450, -60});
    EXPECT_EQ(MapPlace(), home + glm::vec2(450, 60));
    Editor("/Panel/ButtonDone")->Get<Button>()->Click();
    EXPECT_FALSE(Editor("")->Active());

    Again();
    EXPECT_EQ(MapPlace(), home + glm::vec2(450, 60));
    Canvas::SetScreen({2400, 1080});
    EXPECT_EQ(MapPlace(), home + glm::vec2(450, 60)) << "the group should keep its distance to the nearest corner";

    GameEventUIToUI::Instance().OnEventVisibleMainUI(false);
    EXPECT_FALSE(Editor("")->Active()) << "death should close the editor";
}

TEST_F(HudLayout, NoGroupCoversTheRowOfButtons)
{
    const Ref<Object> row = main->Find("Canvas/Layout/RightTop/PanelMenuSide");
    Editor("")->SetActive(true);
    for (const float way : {-40.0f, -30.0f, -60.0f, -100.0f})
    {
        DragMap({0, way});
        const auto map = Rectangle::Of(*Editor("/Map"))->Corners(), buttons = Rectangle::Of(*row)->Corners();
        EXPECT_TRUE(map[0].y >= buttons[2].y - 0.5f || map[2].y <= buttons[0].y + 0.5f) << way;
    }
    EXPECT_GT(MapPlace().y, 250) << "the map should have moved past the row";
}

TEST_F(HudLayout, NoGroupLeavesTheScreen)
{
    const glm::vec2 home = MapPlace();
    Editor("")->SetActive(true);
    for (const glm::vec2 way : {glm::vec2(-5000, 0), {0, -5000}, {5000, 5000}})
    {
        DragMap(way);
        const Rectangle& frame = *Rectangle::Of(*Editor("/Map"));
        EXPECT_GE(glm::compMin(frame.Corners()[0]), -0.5f);
        EXPECT_TRUE(glm::all(glm::lessThan(frame.Corners()[2], Canvas::Screen() + 0.5f)));
    }
    Editor("/Panel/ButtonReset")->Get<Button>()->Click();
    EXPECT_EQ(MapPlace(), home);
    Preferences::Set("HudGroup.Map", std::string("7,nan,1e30,x"));
    Again();
    EXPECT_EQ(MapPlace(), home) << "an invalid saved position should be ignored";
}
