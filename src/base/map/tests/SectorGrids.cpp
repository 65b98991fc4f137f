#include "map/MapGrids.h"
#include "testing/Testing.h"
#include <glm/geometric.hpp>

using namespace GameMain;

TEST(SectorGrids, HeightsFollowTheTwoTriangles)
{
    SectorGrids sector;
    std::ranges::fill(sector.heights, int16_t(1000));
    EXPECT_FLOAT_EQ(sector.HeightAt(17.3f, 200.9f), 10);
    std::ranges::fill(sector.heights, int16_t(0));
    sector.Sample(1, 0) = 200;
    EXPECT_FLOAT_EQ(sector.HeightAt(1, 0), 1);
    EXPECT_FLOAT_EQ(sector.HeightAt(1.5f, 1), 0.5f) << "north-east of the diagonal";
    EXPECT_FLOAT_EQ(sector.HeightAt(0.5f, 1), 0) << "south-west of it";
}

TEST(SectorGrids, NormalsPointAwayFromHigherGround)
{
    for (const auto& [isAlongX, normal] :
         {std::pair(true, glm::vec3(1, 1, 0)), {false, glm::vec3(0, 1, -1)}}) // in the scene
    {
        const auto sector = std::make_shared<SectorGrids>();
        for (int k = -1; k < SectorGrids::HeightRow - 1; ++k)
            for (int i = -1; i < SectorGrids::HeightRow - 1; ++i)
                sector->Sample(i, k) = int16_t((isAlongX ? i : k) * 200);
        MapGrids map({1, 1});
        map.Put({0, 0}, sector);
        const auto found = map.NormalAt(31, 99);
        ASSERT_TRUE(found);
        EXPECT_LT(glm::distance(*found, glm::normalize(normal)), 0.001f);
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
    const SectorGrids back{std::string_view(file)};
    EXPECT_EQ(back.heights, sector.heights);
    EXPECT_EQ(back.CellAt(5, 0), 0x21);
    float height = 0;
    EXPECT_TRUE(back.WaterAt(15, 1.9f, height));
    EXPECT_FLOAT_EQ(height, 30.5f);
    EXPECT_FALSE(back.WaterAt(17, 1, height));
    EXPECT_FLOAT_EQ(height, -1);

    for (const size_t size : {size_t(0), size_t(3), size_t(5000), file.size() - 1})
        EXPECT_ANY_THROW(SectorGrids(std::string_view(file).substr(0, size)));
    EXPECT_ANY_THROW(SectorGrids(std::string_view(file + "x")));
    std::string other = file;
    // Water with a level that doesn't exist.
    other[other.size() - 5 - (SectorGrids::WaterRow * SectorGrids::WaterRow) + 9] = 2;
    EXPECT_ANY_THROW(SectorGrids{std::string_view(other)});
}
