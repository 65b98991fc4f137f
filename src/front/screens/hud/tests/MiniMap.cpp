#include "data/WorldTables.h"
#include "drawing/Painter.h"
#include "model/events/SceneEvents.h"
#include "model/events/TargetEvents.h"
#include "screens/hud/PanelMiniMap.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "testing/FakeCrowd.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct MiniMap : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterHudScreens();
        panel = OpenScreen<PanelMiniMap>(canvas);
        hero.AnswerGetPixelPosition = {-400, 0, 500};
        Enter("map_a1");
    }
    void Enter(const char* name)
    {
        map.Name = name;
        SceneEvents::Instance().OnMapEnter();
        Frames(2, 0.01);
    }
    MinimapEntity* DotAt(float x, float y)
    {
        FakeEntity& one = people.Add(TYPE_PC, "Odrin", {-400 - x, 0, 500 + y});
        one.VID += 5000;
        TargetEvents::Instance().OnEntityCreate(Ref<IGameEntity>(one));
        return panel->Host()->InChildren<MiniMapDots>()->Find(one.VID);
    }
    Ref<PanelMiniMap> panel;
    FakeCrowd people;
};
}

TEST_F(MiniMap, MapShowsNearCharacters)
{
    const MinimapEntity* dot = DotAt(10, 5);
    EXPECT_EQ(dot->position, glm::vec2(50, -25));
    EXPECT_TRUE(dot->colour.a);
    EXPECT_FALSE(DotAt(18, 0)->colour.a);
    hero.AnswerGetAdvancingRotation = 90;
    Frames(1, 0.01);
    EXPECT_FLOAT_EQ(Rectangle::GetOrAdd(*panel->Host()->FindDeep("Self")).Rotation(), 270);
    SceneEvents::Instance().OnMapLeave();
    EXPECT_TRUE(panel->Host()->InChildren<MiniMapDots>()->All.empty());
}

TEST_F(MiniMap, ButtonsZoomFromFourToEight)
{
    const auto press = [this](const char* button) {
        for (int i = 0; i < 20; ++i)
            panel->Host()->FindDeep(button)->Get<Button>()->Click();
        return panel->GetMagnification();
    };
    EXPECT_EQ(press("ButtonPlus"), 8);
    EXPECT_EQ(press("ButtonMinus"), 4);
}

TEST_F(MiniMap, PictureIsCentredOnPlayer)
{
    const Ref<MiniMapPicture> picture = panel->Host()->InChildren<MiniMapPicture>();
    for (const char* name : {"map_a1", "map_b1", "map_c1"})
    {
        Enter(name);
        Painter painter;
        painter.Begin({1280, 720});
        picture->Draw(painter);
        ASSERT_EQ(painter.QuadCount(), 1u) << name;
        const auto maps = MetaData::AtlasInfo::All();
        const auto& info = *std::ranges::find(maps, std::string(name), &MetaData::AtlasInfo::MapName);
        const PaintVertex &low = painter.Vertices()[0], &high = painter.Vertices()[3];
        // Share of the picture, from its upper left corner.
        const glm::vec2 place = glm::vec2(400, 500) / (glm::vec2(info.SizeX, info.SizeY) * 256.0f);
        const glm::vec2 seen{glm::mix(low.position.x, high.position.x, place.x),
                             glm::mix(high.position.y, low.position.y, place.y)};
        EXPECT_LE(glm::distance(seen, picture->Area().Centre()), 1.5f) << name;
    }
    Enter("map_spiderdungeon");
    EXPECT_FALSE(panel->IsCanvasEnabled());
}
