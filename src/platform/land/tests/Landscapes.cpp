#include "assets/Template.h"
#include "drawing/Camera.h"
#include "land/DrawnLand.h"
#include "land/tests/TestLand.h"
#include "physics/Queries.h"
#include "testing/TestCatalogue.h"
#include "testing/Testing.h"
#include "ui/Widgets.h"

using namespace Platform;
using namespace Platform::Testing;

TEST(Landscapes, WrittenFileIsReadBackAndDamagedOneRefused)
{
    const auto makeLand = [] {
        Landscape land = MakeSlope();
        AddPlant(land, {-412, -508});
        return land;
    };
    constexpr size_t Square = 3; // the fourth of the first row
    const std::string file = makeLand().Write();
    const auto readBack = AssetReader<Landscape>::Read({"a.land", file});
    EXPECT_FLOAT_EQ(readBack->Height({9, 100}), 251.125f); // 250 + 9 / 8, see MakeSlope()
    EXPECT_EQ(readBack->plants[Square].size(), 1u);
    EXPECT_EQ(readBack->Write(), file);
    for (const size_t size : {size_t(0), size_t(9), file.size() / 2, file.size() - 1})
        EXPECT_ANY_THROW(AssetReader<Landscape>::Read({"a.land", file.substr(0, size)}))
            << "a file that ends after " << size << " bytes";

    const std::pair<const char*, void (*)(Landscape&)> rows[] = {
        {"a plant of a missing kind", [](Landscape& land) { land.plants[Square][0].kind = 1; }},
        {"a kind with a missing mesh", [](Landscape& land) { land.kinds[0].meshes[0] = 1; }},
        {"the same with an index of more than 16 bits", [](Landscape& land) { land.kinds[0].meshes[0] = 1 << 16; }},
    };
    for (const auto& [name, damage] : rows)
    {
        Landscape land = makeLand();
        damage(land);
        EXPECT_ANY_THROW(AssetReader<Landscape>::Read({"a.land", land.Write()})) << name;
    }
}

TEST(Landscapes, SquaresCoverTheGroundExactlyOnce)
{
    constexpr glm::vec2 Eye(100, 130);
    const Landscape land = MakeSlope();
    GroundSquares squares(land);
    const Ref<Object> eye = Object::Create("Eye");
    const Ref<Camera> camera = eye->Add<Camera>();
    camera->FieldOfView = 170;
    camera->Far = 9000;
    eye->SetPosition(ToScene(Eye, 2000));
    eye->SetRotation(glm::quat(glm::vec3(glm::radians(90.0f), 0, 0))); // sees everything below
    ViewFrustum frustum(land, *camera, {100, 100});
    frustum.elevation = 0; // chooses the details of a low camera
    squares.Update(frustum);

    double area = 0;
    std::vector<RenderQueue::Instance> instances = squares.Ground();
    instances.insert(instances.end(), squares.FarGround().begin(), squares.FarGround().end());
    for (const RenderQueue::Instance& square : instances)
    {
        const glm::vec2 low(square.rows[0].x, square.rows[0].y);
        const float step = square.rows[0].z, size = step * GroundSquares::CellsPerSide;
        area += double(size) * double(size);
        const bool isBelowEye = low.x <= Eye.x && low.x + size > Eye.x && low.y <= Eye.y && low.y + size > Eye.y;
        if (isBelowEye) EXPECT_EQ(step, 2) << "the ground below the camera should be drawn in full detail";
    }
    EXPECT_EQ(area, 3584.0 * 3584.0) << "the area of all regions";
    DestroyNow(eye);
}

TEST(Landscapes, FarRiverIsDrawnFinerThanItsBanks)
{
    constexpr glm::ivec2 River(100, 100), Bank(30, 100);
    const Ref<Object> eye = Object::Create("Eye");
    const Ref<Camera> camera = eye->Add<Camera>();
    eye->SetPosition(ToScene({180, 100}, 280));
    eye->LookAt(ToScene(River, 260));
    for (const bool hasRiver : {false, true})
    {
        Landscape land = MakeSlope();
        Landscape::Region& map = land.regions[Landscape::Map];
        for (int y = 0; y <= map.count.y && hasRiver; ++y)
            for (int x = 47; x <= 53; ++x)
                map.water[map.IndexOf(x, y)] = uint16_t(map.heights[map.IndexOf(x, y)] + 100);
        GroundSquares squares(land);
        squares.Update(ViewFrustum(land, *camera, {100, 100}));
        EXPECT_EQ(squares.StepAt(River), hasRiver ? 4 : 8);
        EXPECT_EQ(squares.StepAt(Bank), 8) << "the ground beside the river should stay as coarse as without it";
    }
    DestroyNow(eye);
}

TEST(Landscapes, RaysHitDecksAndTrunks)
{
    Landscape land = MakeSlope();
    land.kinds[0].trunkRadius = 0.5f;
    land.kinds[0].trunkHeight = 5;
    AddPlant(land, {74, 52});
    AddPlant(land, {96, 52}); // at the edge of a square of plants
    land.decks = {
        {{-100, 270, 100}, {-104, 270, 100}, {-100, 270, 104}, {-104, 270, 100}, {-104, 270, 104}, {-100, 270, 104}}};
    RegisterWidgets();
    TestCatalogue files;
    files.Add("a.land", "landscape", land.Write());
    files.Add("Land.xml", "template", "<object name='Land'><LandColliders Land='a.land'/></object>");
    files.Use();
    const Ref<Object> object = Instantiate(Assets::LoadNow<Template>("Land.xml"));
    // Returns the hit point; the origin without a hit.
    const auto cast = [](glm::vec3 from, glm::vec3 direction, const char* layer) {
        RayHit hit[1];
        return RayCast(from, direction, 300, {1u << *Layers::Find(layer)}, hit) ? hit[0].point : glm::vec3(0);
    };
    EXPECT_NEAR(cast({-101, 400, 101}, {0, -1, 0}, "Object_Terrain").y, 270, 0.02f) << "the deck";
    EXPECT_NEAR(cast({-90, 268, 101}, {-1, 0, 0}, "Object_Terrain").x, -100, 0.02f) << "the bridge's side";
    EXPECT_NEAR(cast({-60, 260, 52}, {-1, 0, 0}, "Object_Collider").x, -73.5f, 0.02f) << "the trunk's side";
    EXPECT_NEAR(cast({-95.8f, 264, 40}, {0, 0, 1}, "Object_Collider").z, 51.5f, 0.02f)
        << "the half of a trunk that reaches into the next square";
    EXPECT_EQ(cast({-60, 260, 54}, {-1, 0, 0}, "Object_Collider"), glm::vec3(0)) << "beside the trunk";
    DestroyNow(object);
}
