#include "app/developer/AStarTest.h"
#include "app/developer/DebugDrawers.h"
#include "app/developer/LegacyTerrain.h"
#include "drawing/RendererFeatures.h"
#include "testing/Testing.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
const AStarTest::Walkable WithoutWalls = [](glm::vec3, glm::vec3) { return true; };
const auto FlatGround = [](glm::vec3) { return 0.0f; };

// Returns a file of a flat map with one peak, in sector 2, 1. Only the sector 0, 4 has tiles of the second layer.
std::optional<std::string> ReadLegacyFile(const std::string& name)
{
    constexpr size_t TilesInRow = 258, SamplesInRow = 131, BytesOfSample = 2;
    if (name.ends_with("tile.raw"))
        return std::string(TilesInRow * TilesInRow, name.starts_with("000004") ? '\2' : '\1');
    std::string heights(SamplesInRow * SamplesInRow * BytesOfSample, '\0');
    if (name == "002001/height.raw") heights[(7 * SamplesInRow + 5) * BytesOfSample] = '\xFF'; // row 7, column 5
    if (name == "000000/height.raw") heights.resize(20);                                       // damaged
    return heights;
}
}

struct DeveloperTools : SceneTest
{
};

TEST_F(DeveloperTools, DrawerFindsCellsOfSector)
{
    SectorGrids grids;
    grids.cells[size_t(3 * SectorGrids::Side + 2)] = uint8_t(AttrFlags::Block) | uint8_t(AttrFlags::Water);
    const Ref<Object> sector = Object::Create("001002", {}, false);
    sector->Add<MapAttribute>()->Sector = Asset<SectorGrids>::Make(grids);
    const Ref<MapAttributeDrawer> drawer = sector->Add<MapAttributeDrawer>();
    sector->SetActive(true);
    ASSERT_TRUE(drawer->Walls().size() == 1 && drawer->Water().size() == 1 && drawer->Peace().empty());
    // Sector 1, 2 begins at 256, 512. The scene's x axis runs against that of the map.
    EXPECT_EQ(drawer->Walls()[0].A, glm::vec3(-256 - 2, 0.1f, 512 + 3));
    EXPECT_EQ(drawer->Walls()[0].C, drawer->Water()[0].C);
}

TEST_F(DeveloperTools, OldMapsAreRead)
{
    const LegacyTerrain terrain = LegacyTerrain::Read(/*layers=*/2, ReadLegacyFile);
    // Map rows run against y. Row 0 and column 0 of a height file repeat those of the neighbouring sectors.
    constexpr int Samples = LegacyTerrain::Samples;
    EXPECT_GT(terrain.HeightAt(Samples * 3 + Samples - 7, Samples * 2 + 4), 0) << "the peak should be here";
    EXPECT_EQ(std::ranges::count_if(terrain.heights, [](float height) { return height > 0; }), 1);
    // The map's first rows are those of the sectors with the greatest y, here 0, 4.
    EXPECT_THAT(terrain.WeightsAt(0, 0), testing::ElementsAre(0, 1));
    EXPECT_THAT(terrain.WeightsAt(5, 257), // beside the next sector
                testing::ElementsAre(testing::FloatEq(3 / 9.0f), testing::FloatEq(6 / 9.0f)));
    EXPECT_THROW(LegacyTerrain::Read(/*layers=*/1, ReadLegacyFile), std::runtime_error)
        << "a tile of an unknown layer should be refused";
    EXPECT_THROW(LegacyTerrain::Read(2, [](const std::string&) { return std::nullopt; }), std::runtime_error);
}

TEST_F(DeveloperTools, PathsAreShortened)
{
    AStarTest::Path path{{0, 0, 0}, {5, 0, 1}, {10, 0, 0}};
    EXPECT_EQ(AStarTest::SmoothPathRecurse(path, WithoutWalls).size(), 2u);
    AStarTest::SmoothPath(path, WithoutWalls);
    EXPECT_EQ(path.size(), 2u);
    EXPECT_EQ(AStarTest::CreateMesh(path, FlatGround).corners.size(), 10 * 4u)
        << "the ribbon should have a square for each unit";
    EXPECT_EQ(AStarTest::CreateMesh({{0, 0, 0}, {0.5f, 0, 0}}, FlatGround).corners.size(), 0u);
    path = {{0, 0, 0}, {10, 0, 0}, {10, 0, 10}};
    AStarTest::SmoothPathQuaters(path, WithoutWalls, FlatGround);
    EXPECT_EQ(path[1], glm::vec3(10, 0, 7.5f)) << "the corner should move three quarters of the way to the end";
}

TEST(RendererFeatures, FeaturesAreFoundByPartOfName)
{
    EXPECT_TRUE(RendererFeatures::IsActive("Outline"));
    RendererFeatures::SetActive("Feature", false); // switches only the first one with this part
    EXPECT_FALSE(RendererFeatures::IsActive("HighlightOutlineFeature"));
    RendererFeatures::SetActive("Outline", true);
    RendererFeatures::SetActive("Fog", true);
    EXPECT_TRUE(RendererFeatures::IsActive("Fog", /*fallback=*/true)); // there is no such feature
    EXPECT_FALSE(RendererFeatures::IsActive("Fog"));
}
