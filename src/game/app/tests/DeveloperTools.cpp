#include "app/developer/AStarTest.h"
#include "app/developer/DebugDrawers.h"
#include "app/developer/LegacyTerrain.h"
#include "drawing/RendererFeatures.h"
#include "testing/Testing.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
const AStarTest::Walkable Anywhere = [](glm::vec3, glm::vec3) { return true; };
const auto Even = [](glm::vec3) { return 0.0f; };
std::optional<std::string> LegacyFile(const std::string& name)
{
    if (name.ends_with("tile.raw")) return std::string(size_t(258 * 258), name.starts_with("000004") ? '\2' : '\1');
    std::string heights(size_t(131 * 131 * 2), '\0');
    if (name == "002001/height.raw") heights[size_t(7 * 131 + 5) * 2] = '\xFF'; // row 7, column 5
    if (name == "000000/height.raw") heights.resize(20);
    return heights;
}
}

struct DeveloperTools : SceneTest
{
};

TEST_F(DeveloperTools, DrawerFindsCellsOfSector)
{
    SectorGrids grids;
    grids.cells[size_t(3 * SectorGrids::Side + 2)] = 3; // wall and water at 2, 3
    const Ref<Object> sector = Object::Create("001002", {}, false);
    sector->Add<MapAttribute>()->Sector = Asset<SectorGrids>::Make(grids);
    const Ref<MapAttributeDrawer> drawer = sector->Add<MapAttributeDrawer>();
    sector->SetActive(true);
    ASSERT_TRUE(drawer->Walls().size() == 1 && drawer->Water().size() == 1 && drawer->Peace().empty());
    EXPECT_EQ(drawer->Walls()[0].A, glm::vec3(-258, 0.1f, 515));
    EXPECT_EQ(drawer->Walls()[0].C, drawer->Water()[0].C);
}

TEST_F(DeveloperTools, OldMapsAreRead)
{
    const LegacyTerrain terrain = LegacyTerrain::Read(2, LegacyFile);
    EXPECT_GT(terrain.HeightAt(129 * 3 + 129 - 7, 129 * 2 + 4), 0);
    EXPECT_EQ(std::ranges::count_if(terrain.heights, [](float height) { return height > 0; }), 1);
    EXPECT_THAT(terrain.WeightsAt(0, 0), testing::ElementsAre(0, 1)) << "a corner has four tiles";
    EXPECT_THAT(terrain.WeightsAt(5, 257),
                testing::ElementsAre(testing::FloatEq(3 / 9.0f), testing::FloatEq(6 / 9.0f)));
    EXPECT_THROW(LegacyTerrain::Read(1, LegacyFile), std::runtime_error)
        << "a tile of an unknown layer should be refused";
    EXPECT_THROW(LegacyTerrain::Read(2, [](const std::string&) { return std::nullopt; }), std::runtime_error);
}

TEST_F(DeveloperTools, PathsAreShortened)
{
    AStarTest::Path path{{0, 0, 0}, {5, 0, 1}, {10, 0, 0}};
    EXPECT_EQ(AStarTest::SmoothPathRecurse(path, Anywhere).size(), 2u);
    AStarTest::SmoothPath(path, Anywhere);
    EXPECT_EQ(path.size(), 2u);
    EXPECT_EQ(AStarTest::CreateMesh(path, Even).corners.size(), 40u) << "each segment should be one unit long";
    EXPECT_EQ(AStarTest::CreateMesh({{0, 0, 0}, {0.5f, 0, 0}}, Even).corners.size(), 0u);
    path = {{0, 0, 0}, {10, 0, 0}, {10, 0, 10}};
    AStarTest::SmoothPathQuaters(path, Anywhere, Even);
    EXPECT_EQ(path[1], glm::vec3(10, 0, 7.5f));
}

TEST(RendererFeatures, FeaturesAreFoundByPartOfName)
{
    EXPECT_TRUE(RendererFeatures::IsActive("Outline"));
    RendererFeatures::SetActive("Feature", false); // the first of both
    EXPECT_FALSE(RendererFeatures::IsActive("HighlightOutlineFeature"));
    RendererFeatures::SetActive("Outline", true);
    RendererFeatures::SetActive("Fog", true);
    EXPECT_TRUE(RendererFeatures::IsActive("Fog", true));
    EXPECT_FALSE(RendererFeatures::IsActive("Fog"));
}
