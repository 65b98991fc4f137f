#include "drawing/Camera.h"
#include "land/GroundSquares.h"
#include "testing/Testing.h"

using namespace Platform;

namespace
{
// A slope that rises a unit every 8 to the east, with a pine on it.
Landscape Slope()
{
    Landscape land;
    land.size = {256, 256};
    const int lows[] = {0, -512, -1536}, steps[] = {2, 4, 32}, counts[] = {128, 384, 112};
    for (size_t i = 0; i < 3; ++i)
    {
        Landscape::Region& region = land.regions[i];
        region = {.low = glm::ivec2(lows[i]), .count = glm::ivec2(counts[i]), .step = steps[i], .pixel = steps[i]};
        for (int y = 0; y <= region.count.y; ++y)
            for (int x = 0; x <= region.count.x; ++x) region.heights.push_back(uint16_t(25000 + (region.low.x + x * region.step) * 100 / 8));
        region.water.resize(region.heights.size());
        region.colours.resize(size_t(counts[i] * counts[i]));
    }
    land.meshes = {std::make_shared<Mesh>("Pine", std::vector<MeshVertex>(3), std::vector<uint32_t>{0, 1, 2})};
    land.kinds = {{.reach = {10, 0, 0}, .mesh = {0, -1, -1}}};
    land.plants.resize(size_t(land.Squares().x * land.Squares().y));
    land.plants[3] = {{1, 2, 0, 64, 0, 128}};
    return land;
}
}

TEST(Landscapes, FilesComeBackAndDamagedOnesAreRefused)
{
    const std::string file = Slope().Write();
    const auto back = AssetReader<Landscape>::Read({"a.land", file});
    EXPECT_FLOAT_EQ(back->Height({9, 100}), 251.125f);
    EXPECT_EQ(back->plants[3].size(), 1u);
    EXPECT_EQ(back->Write(), file);
    for (const size_t size : {size_t(0), size_t(9), file.size() / 2, file.size() - 1})
        EXPECT_ANY_THROW(AssetReader<Landscape>::Read({"a.land", file.substr(0, size)}));

    Landscape wrong = Slope();
    wrong.plants[3][0].kind = 1;
    EXPECT_ANY_THROW(AssetReader<Landscape>::Read({"a.land", wrong.Write()})) << "a plant of no kind";
}

TEST(Landscapes, SquaresCoverTheGroundOnceAndMeetTheirNeighbours)
{
    const Landscape land = Slope();
    GroundSquares squares(land);
    const Ref<Object> eye = Object::Create("Eye");
    const Ref<Camera> camera = eye->Add<Camera>();
    camera->FieldOfView = 170, camera->Far = 9000;
    eye->SetPosition(ToScene({100, 130}, 2000));
    eye->SetRotation(glm::quat(glm::vec3(glm::radians(90.0f), 0, 0))); // sees everything below
    Sight sight(land, *camera, {100, 100});
    sight.up = 0;
    squares.Choose(sight);

    double area = 0;
    for (const WorldList::Instance& square : squares.Ground())
    {
        const float side = square.rows[0].z * GroundSquares::Side;
        area += double(side) * double(side);
        if (square.rows[0].x <= 100 && square.rows[0].x + side > 100 && square.rows[0].y <= 130 && square.rows[0].y + side > 130)
            EXPECT_EQ(square.rows[0].z, 2) << "what one stands on is drawn as it is";
    }
    EXPECT_EQ(area, 3584.0 * 3584.0);
    Destroy(eye);
}
