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
    HudLayout() { StartGame(); }
    ~HudLayout() override { Canvas::SetScreen(Canvas::Reference); }
    void StartGame()
    {
        main = Scene::Find("MainUI");
        model.OnPhaseChanged(Phase_Loading);
        model.OnPhaseChanged(Phase_Game);
        AddLocalPlayer();
    }
    void RestartGame()
    {
        WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Single));
        StartGame();
    }
    Ref<Object> Editor(const char* part) const // part: path that begins with a slash; empty = the editor itself
    {
        return main->Find("CanvasLayoutCustomizer/LayoutCustomizer/Ground" + std::string(part));
    }
    // Distance of the minimap's upper right corner from that of the screen.
    glm::vec2 MapOffset() const
    {
        const Ref<Object> map = main->Find("Canvas/Panels/PanelMiniMap/Canvas/Map");
        const glm::vec2 pixels = Canvas::Screen() - Rectangle::Of(*map)->Corners()[2];
        return glm::round(pixels / main->Find("Canvas")->Get<Canvas>()->Scale());
    }
    void DragMap(glm::vec2 offset) const // in pixels
    {
        const glm::vec2 start = CentreOf(Editor("/Map"));
        Finger finger;
        finger.Down(start);
        EXPECT_TRUE(Editor("/Sign")->ActiveInTree());
        for (const float share : {0.5f, 1.0f})
            finger.Move(start + offset * share);
        finger.Up();
        EXPECT_FALSE(Editor("/Sign")->ActiveInTree());
    }
};
}

TEST_F(HudLayout, MovedGroupKeepsItsPosition)
{
    const glm::vec2 defaultOffset = MapOffset();
    main->Find("Canvas/Layout/RightTop/PanelMenuSide/ButtonLayoutEdit")->Get<Button>()->Click();
    Frames(1);
    DragMap({-450, -60});
    EXPECT_EQ(MapOffset(), defaultOffset + glm::vec2(450, 60));
    Editor("/Panel/ButtonDone")->Get<Button>()->Click();
    EXPECT_FALSE(Editor("")->Active());

    RestartGame();
    EXPECT_EQ(MapOffset(), defaultOffset + glm::vec2(450, 60));
    Canvas::SetScreen({2400, 1080});
    EXPECT_EQ(MapOffset(), defaultOffset + glm::vec2(450, 60))
        << "the group should keep its distance to the nearest corner";

    GameEventUIToUI::Instance().OnEventVisibleMainUI(false);
    EXPECT_FALSE(Editor("")->Active()) << "death should close the editor";
}

TEST_F(HudLayout, SecondFingerLeavesHeldGroupAlone)
{
    const glm::vec2 defaultOffset = MapOffset();
    Editor("")->SetActive(true);
    Frames(1);
    const glm::vec2 otherGroup = CentreOf(Editor("/Menu"));
    Finger first, second{.id = 1};
    first.Down(Editor("/Map"));
    second.Down(otherGroup);
    first.Move(first.position + glm::vec2(-450, 0));
    second.Up();
    first.Move(first.position + glm::vec2(0, -60));
    first.Up();
    EXPECT_EQ(MapOffset(), defaultOffset + glm::vec2(450, 60));
    EXPECT_EQ(CentreOf(Editor("/Menu")), otherGroup);
}

TEST_F(HudLayout, NoGroupCoversTheRowOfButtons)
{
    const Ref<Object> row = main->Find("Canvas/Layout/RightTop/PanelMenuSide");
    Editor("")->SetActive(true);
    for (const float offset : {-40.0f, -30.0f, -60.0f, -100.0f})
    {
        DragMap({0, offset});
        const auto map = Rectangle::Of(*Editor("/Map"))->Corners(), buttons = Rectangle::Of(*row)->Corners();
        EXPECT_TRUE(map[0].y >= buttons[2].y - 0.5f || map[2].y <= buttons[0].y + 0.5f) << offset;
    }
    EXPECT_GT(MapOffset().y, 250) << "the map should have moved past the row";
}

TEST_F(HudLayout, NoGroupLeavesTheScreen)
{
    const glm::vec2 defaultOffset = MapOffset();
    Editor("")->SetActive(true);
    for (const glm::vec2 offset : {glm::vec2(-5000, 0), {0, -5000}, {5000, 5000}})
    {
        DragMap(offset);
        const Rectangle& frame = *Rectangle::Of(*Editor("/Map"));
        EXPECT_GE(glm::compMin(frame.Corners()[0]), -0.5f);
        EXPECT_TRUE(glm::all(glm::lessThan(frame.Corners()[2], Canvas::Screen() + 0.5f)));
    }
    Editor("/Panel/ButtonReset")->Get<Button>()->Click();
    EXPECT_EQ(MapOffset(), defaultOffset);
    Preferences::Set("HudGroup.Map", std::string("7,nan,1e30,x"));
    RestartGame();
    EXPECT_EQ(MapOffset(), defaultOffset) << "an invalid saved position should be ignored";
}
