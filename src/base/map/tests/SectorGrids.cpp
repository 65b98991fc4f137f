#include "map/MapGrids.h"
#include "testing/Testing.h"
#include <glm/geometric.hpp>

using namespace GameMain;

TEST(SectorGrids, HeightsFollowTheTwoTriangles)
{
    SectorGrids sector;
    std::ranges::fill(sector.heights, int16_t(1000));
    EXPECT_FLOAT_EQ(sector.HeightAt(17.3f, 200.9f), 10) << "flat ground";
    std::ranges::fill(sector.heights, int16_t(0));
    sector.Sample(1, 0) = 200;
    EXPECT_FLOAT_EQ(sector.HeightAt(1, 0), 1) << "halfway to the raised sample";
    EXPECT_FLOAT_EQ(sector.HeightAt(1.5f, 1), 0.5f) << "in the triangle with the raised sample";
    EXPECT_FLOAT_EQ(sector.HeightAt(0.5f, 1), 0) << "in the other triangle";
}

TEST(SectorGrids, NormalsPointAwayFromHigherGround)
{
    const struct
    {
        int heightPerColumn, heightPerRow;
        glm::vec3 normal; // in the scene, where x is reversed
    } slopes[] = {{200, 0, {1, 1, 0}}, {0, 200, {0, 1, -1}}};
    for (const auto& slope : slopes)
    {
        const auto sector = std::make_shared<SectorGrids>();
        for (int row = -1; row < SectorGrids::HeightsPerRow - 1; ++row)
            for (int column = -1; column < SectorGrids::HeightsPerRow - 1; ++column)
                sector->Sample(column, row) = int16_t(column * slope.heightPerColumn + row * slope.heightPerRow);
        MapGrids map({1, 1});
        map.SetSector({0, 0}, sector);
        const auto normal = map.NormalAt(31, 99);
        ASSERT_TRUE(normal);
        EXPECT_LT(glm::distance(*normal, glm::normalize(slope.normal)), 0.001f);
        EXPECT_FALSE(map.NormalAt(256, 0)) << "outside";
    }
}

TEST(SectorGrids, FilesRoundTripAndDamagedOnesAreRejected)
{
    SectorGrids sector;
    sector.Sample(-1, 129) = 321;
    sector.cells[5] = 0x21;
    sector.water[7] = 1;
    sector.waterLevels = {1200, 3050};
    const std::string file = sector.Write();
    const SectorGrids copy{std::string_view(file)};
    EXPECT_EQ(copy.heights, sector.heights);
    EXPECT_EQ(copy.CellAt(5, 0), 0x21);
    float height = 0;
    // A water cell is 2 units wide: cell 7 reaches from x = 14 to 16.
    EXPECT_TRUE(copy.WaterAt(15, 1.9f, height));
    EXPECT_FLOAT_EQ(height, 30.5f);
    EXPECT_FALSE(copy.WaterAt(17, 1, height));
    EXPECT_FLOAT_EQ(height, -1); // no water

    for (const size_t size : {size_t(0), size_t(3), size_t(5000), file.size() - 1})
        EXPECT_ANY_THROW(SectorGrids(std::string_view(file).substr(0, size))) << "cut off after " << size << " bytes";
    EXPECT_ANY_THROW(SectorGrids(std::string_view(file + "x"))) << "too long";

    const size_t levelsSize = 1 + sector.waterLevels.size() * sizeof(int16_t); // their number and the levels
    const size_t waterBegin = file.size() - levelsSize - sector.water.size();
    std::string damaged = file;
    damaged[waterBegin + 9] = 2; // only the levels 0 and 1 exist
    EXPECT_ANY_THROW(SectorGrids{std::string_view(damaged)}) << "water without a level";
}
