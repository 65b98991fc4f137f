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
        EnterMap("map_a1");
    }
    void EnterMap(const char* name)
    {
        map.Name = name;
        SceneEvents::Instance().OnMapEnter();
        Frames(2, 0.01);
    }
    // Adds a character at an offset from the player, in map units, and returns its dot.
    MinimapEntity* AddCharacter(float offsetX, float offsetY)
    {
        FakeEntity& character = characters.Add(TYPE_PC, "Odrin", {-400 - offsetX, 0, 500 + offsetY});
        character.VID += 5000; // so that it differs from the player's
        TargetEvents::Instance().OnEntityCreate(Ref<IGameEntity>(character));
        return panel->Host()->FindInChildren<MiniMapDots>()->Find(character.VID);
    }
    Ref<PanelMiniMap> panel;
    FakeCrowd characters;
};
}

TEST_F(MiniMap, MapShowsNearCharacters)
{
    const MinimapEntity* dot = AddCharacter(10, 5);
    EXPECT_EQ(dot->position, glm::vec2(50, -25)); // 5 screen units per map unit; Y runs down on maps, up on the screen
    const auto isVisible = [](const MinimapEntity& dot) { return dot.colour.a != 0; };
    EXPECT_TRUE(isVisible(*dot));
    EXPECT_FALSE(isVisible(*AddCharacter(18, 0))) << "the character is beyond the edge"; // dots end at 85 screen units
    hero.AnswerGetAdvancingRotation = 90;
    Frames(1, 0.01);
    EXPECT_FLOAT_EQ(Rectangle::GetOrAdd(*panel->Host()->FindDeep("Self")).Rotation(), 270);
    SceneEvents::Instance().OnMapLeave();
    EXPECT_TRUE(panel->Host()->FindInChildren<MiniMapDots>()->All.empty());
}

TEST_F(MiniMap, ButtonsZoomFromFourToEight)
{
    const auto zoomToLimit = [this](const char* button) {
        for (int i = 0; i < 20; ++i)
            panel->Host()->FindDeep(button)->Get<Button>()->Click();
        return panel->GetMagnification();
    };
    EXPECT_EQ(zoomToLimit("ButtonPlus"), 8);
    EXPECT_EQ(zoomToLimit("ButtonMinus"), 4);
}

TEST_F(MiniMap, PictureIsCentredOnPlayer)
{
    const Ref<MiniMapPicture> picture = panel->Host()->FindInChildren<MiniMapPicture>();
    for (const char* name : {"map_a1", "map_b1", "map_c1"})
    {
        EnterMap(name);
        Painter painter;
        painter.Begin({1280, 720});
        picture->Draw(painter);
        ASSERT_EQ(painter.QuadCount(), 1u) << name;
        const auto maps = MetaData::AtlasInfo::All();
        const auto& info = *std::ranges::find(maps, std::string(name), &MetaData::AtlasInfo::MapName);
        const glm::vec2 min = painter.Vertices()[0].position, max = painter.Vertices()[3].position;
        constexpr float TerrainSize = 256; // units
        const glm::vec2 mapSize = glm::vec2(info.SizeX, info.SizeY) * TerrainSize;
        const glm::vec2 fraction = glm::vec2(400, 500) / mapSize; // of the picture, from its upper left corner
        const glm::vec2 playerPosition{glm::mix(min.x, max.x, fraction.x), glm::mix(max.y, min.y, fraction.y)};
        EXPECT_LE(glm::distance(playerPosition, picture->Area().Centre()), 1.5f) << name;
    }
    EnterMap("map_spiderdungeon"); // has no picture
    EXPECT_FALSE(panel->IsCanvasEnabled());
}
