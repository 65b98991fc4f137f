#include "assets/Template.h"
#include "drawing/Camera.h"
#include "drawing/LowPoly.h"
#include "drawing/Surface.h"
#include "land/LandColliders.h"
#include "land/LandView.h"
#include "physics/Queries.h"
#include "testing/TestCatalogue.h"
#include "ui/Widgets.h"
#include <glm/ext/matrix_transform.hpp>
#include <numeric>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
// Returns a map of 256 x 256 units that rises by one unit every 8 to the east, from 250. A pine stands on it.
Landscape MakeSlope()
{
    Landscape land;
    land.size = {256, 256};
    land.regions = {{{.low = glm::ivec2(0), .count = glm::ivec2(128), .step = 2, .pixel = 2},
                     {.low = glm::ivec2(-512), .count = glm::ivec2(384), .step = 4, .pixel = 4},
                     {.low = glm::ivec2(-1536), .count = glm::ivec2(112), .step = 32, .pixel = 32}}};
    for (Landscape::Region& region : land.regions)
    {
        for (int y = 0; y <= region.count.y; ++y)
            for (int x = 0; x <= region.count.x; ++x)
                region.heights.push_back(uint16_t(25000 + (region.low.x + x * region.step) * 100 / 8));
        region.water.resize(region.heights.size());
        region.colours.resize(size_t(region.count.x * region.count.y));
    }
    land.meshes = {std::make_shared<Mesh>("Pine", std::vector<MeshVertex>(3), std::vector<uint32_t>{0, 1, 2})};
    land.kinds = {{.maxDistances = {10, 0, 0}, .meshes = {0, -1, -1}}};
    land.plants.resize(size_t(land.PlantSquares().x * land.PlantSquares().y));
    land.plants[3] = {{1, 2, 0, 64, 0, 128}};
    return land;
}

// Returns the sizes of all visible instances of this mesh.
std::vector<float> SizesOf(std::string_view mesh)
{
    std::vector<float> sizes;
    for (const InstancedMesh* instanced : InstancedMesh::All())
        for (const auto& some : instanced->Instances)
            if (instanced->Mesh && instanced->Mesh->Name() == mesh && instanced->IsSeen)
                for (const auto& one : some)
                    sizes.push_back(one.rows[1].y);
    return sizes;
}
}

TEST(Landscapes, WrittenFileIsReadBackAndDamagedOneRefused)
{
    const std::string file = MakeSlope().Write();
    const auto back = AssetReader<Landscape>::Read({"a.land", file});
    EXPECT_FLOAT_EQ(back->Height({9, 100}), 251.125f);
    EXPECT_EQ(back->plants[3].size(), 1u);
    EXPECT_EQ(back->Write(), file);
    for (const size_t size : {size_t(0), size_t(9), file.size() / 2, file.size() - 1})
        EXPECT_ANY_THROW(AssetReader<Landscape>::Read({"a.land", file.substr(0, size)}));

    const std::pair<const char*, void (*)(Landscape&)> rows[] = {
        {"a plant of no kind", [](Landscape& land) { land.plants[3][0].kind = 1; }},
        {"a mesh that isn't there", [](Landscape& land) { land.kinds[0].meshes[0] = 1; }},
        {"the same with a number of more than 16 bits", [](Landscape& land) { land.kinds[0].meshes[0] = 1 << 16; }},
    };
    for (const auto& [what, damage] : rows)
    {
        Landscape wrong = MakeSlope();
        damage(wrong);
        EXPECT_ANY_THROW(AssetReader<Landscape>::Read({"a.land", wrong.Write()})) << what;
    }
}

TEST(Landscapes, SquaresCoverTheGroundExactlyOnce)
{
    const Landscape land = MakeSlope();
    GroundSquares squares(land);
    const Ref<Object> eye = Object::Create("Eye");
    const Ref<Camera> camera = eye->Add<Camera>();
    camera->FieldOfView = 170;
    camera->Far = 9000;
    eye->SetPosition(ToScene({100, 130}, 2000));
    eye->SetRotation(glm::quat(glm::vec3(glm::radians(90.0f), 0, 0))); // sees everything below
    ViewFrustum frustum(land, *camera, {100, 100});
    frustum.elevation = 0;
    squares.Update(frustum);

    double area = 0;
    std::vector<RenderQueue::Instance> all = squares.Ground();
    all.insert(all.end(), squares.FarGround().begin(), squares.FarGround().end());
    for (const RenderQueue::Instance& square : all)
    {
        const float side = square.rows[0].z * GroundSquares::CellsPerSide;
        area += double(side) * double(side);
        if (square.rows[0].x <= 100 && square.rows[0].x + side > 100 && square.rows[0].y <= 130 &&
            square.rows[0].y + side > 130)
            EXPECT_EQ(square.rows[0].z, 2) << "the ground below the eye is drawn in full detail";
    }
    EXPECT_EQ(area, 3584.0 * 3584.0);
    DestroyNow(eye);
}

// The ground beside the river stays as coarse as without it.
TEST(Landscapes, FarRiverIsDrawnFinerThanItsBanks)
{
    const Ref<Object> eye = Object::Create("Eye");
    const Ref<Camera> camera = eye->Add<Camera>();
    eye->SetPosition(ToScene({180, 100}, 280));
    eye->LookAt(ToScene({100, 100}, 260));
    for (const bool hasRiver : {false, true})
    {
        Landscape land = MakeSlope();
        Landscape::Region& map = land.regions[Landscape::Map];
        for (int y = 0; y <= map.count.y && hasRiver; ++y)
            for (int x = 47; x <= 53; ++x)
                map.water[map.IndexOf(x, y)] = uint16_t(map.heights[map.IndexOf(x, y)] + 100);
        GroundSquares squares(land);
        squares.Update(ViewFrustum(land, *camera, {100, 100}));
        EXPECT_EQ(squares.StepAt({100, 100}), hasRiver ? 4 : 8);
        EXPECT_EQ(squares.StepAt({30, 100}), 8);
    }
    DestroyNow(eye);
}

TEST(Landscapes, FarTreesStandOnTheDrawnGround)
{
    Landscape land = MakeSlope();
    land.kinds[0] = {.maxDistances = {10, 20, 3000}, .meshes = {0, 0, 0}};
    land.plants[3] = {{4 * 2048, 4 * 2048, 0, 64, 0, 128}}; // at -412, -508
    Landscape::Region& around = land.regions[Landscape::Around];
    around.heights[around.IndexOf(25, 1)] += 4000; // it stands on a peak
    const Ref<Object> eye = Object::Create("Eye"), host = Object::Create("Land");
    eye->Add<Camera>()->Far = 9000;
    const Ref<LandView> view = host->Add<LandView>();
    view->Show(Asset<DrawnLand>::Make(std::move(land)));
    const auto foot = [&](glm::vec2 from) {
        eye->SetPosition(ToScene(from, 240));
        eye->LookAt(ToScene({-412, -508}, 200));
        view->LateUpdate(0);
        for (const InstancedMesh* instanced : InstancedMesh::All())
            for (const auto& some : instanced->Instances)
                if (instanced->Mesh->Name() == "Pine" && !some.empty()) return some.front().rows[1].w;
        return 0.0f;
    };
    EXPECT_NEAR(foot({-380, -480}), 238.5f, 0.1f);
    EXPECT_NEAR(foot({200, 200}), 198.5f, 0.1f) << "from there the peak isn't drawn";
    DestroyNow(eye);
    DestroyNow(host);
}

// The player stands at 100, 100 in wheat and grass.
TEST(Landscapes, FieldsAndGrassDoNotHideThePlayer)
{
    Landscape land = MakeSlope();
    const auto tall = [](const char* name, float wide, float high) {
        std::vector<MeshVertex> corners(3);
        corners[1].position = {wide, 0, 0};
        corners[2].position = {0, high, 0};
        return std::make_shared<Mesh>(name, corners, std::vector<uint32_t>{0, 1, 2});
    };
    land.meshes = {tall("Wheat", 3, 1.4f), tall("Grass", 0.3f, 0.3f)};
    land.kinds = {{.maxDistances = {30, 60, 0}, .meshes = {0, 0, -1}, .sway = 1.5f},
                  {.maxDistances = {30, 0, 0}, .meshes = {1, -1, -1}, .sway = 1.5f}};
    const auto at = [](int x, int y, uint8_t kind) {
        return Landscape::Plant{uint16_t((x - 96) * 2048), uint16_t((y - 96) * 2048), kind, 64, 0, 128};
    };
    land.plants[size_t(19 * land.PlantSquares().x + 19)] = {at(97, 100, 0), at(97, 115, 0), at(100, 100, 1)};
    const Ref<Object> eye = Object::Create("Eye"), host = Object::Create("Land");
    eye->Add<Camera>()->Far = 9000;
    const Ref<LandView> view = host->Add<LandView>();
    view->Show(Asset<DrawnLand>::Make(std::move(land)));
    OcclusionFader::Target = ToScene({100, 100}, 263.8f);
    const auto sizes = [&](const char* name, float away, float above) {
        eye->SetPosition(ToScene({100 - away, 100}, 262.5f + above));
        eye->LookAt(*OcclusionFader::Target);
        view->LateUpdate(0);
        return SizesOf(name);
    };
    EXPECT_THAT(sizes("Wheat", 8, 0.5f), testing::ElementsAre(testing::Lt(0.6f), 1))
        << "before the player it is no higher than the knees";
    EXPECT_THAT(sizes("Wheat", 8, 5), testing::ElementsAre(1, 1)) << "the eye looks over it";
    for (const auto& [away, isWhole] : {std::pair(12.0f, true), {5, true}, {2, false}})
        EXPECT_THAT(sizes("Grass", away, 1),
                    testing::ElementsAre(isWhole ? testing::Matcher<float>(testing::Gt(0.95f)) : testing::Lt(0.3f)))
            << away;
    OcclusionFader::Target.reset();
    DestroyNow(eye);
    DestroyNow(host);
}

// The player stands before a wall of two things with a picture on it, at 100, 80 to 120.
TEST(Landscapes, HallWallFadesAsOneOnceTheEyeIsBehindIt)
{
    const auto upright = [](float half, float high, float out) {
        std::vector<MeshVertex> corners(4);
        for (size_t i = 0; i < 4; ++i)
            corners[i].position = {out, i == 1 || i == 2 ? high : 0, i < 2 ? -half : half};
        return std::make_shared<Mesh>("Upright", corners, std::vector<uint32_t>{0, 1, 2, 0, 2, 3});
    };
    Landscape land = MakeSlope();
    land.meshes.insert(land.meshes.end(), {upright(10, 9, 0), upright(1, 3, 0.1f)});
    land.shapes = {{{.mesh = 1}}, {{.mesh = 2}}};
    const auto at = [](float y) { return glm::translate(glm::mat4(1), ToScene({100, y}, 262)); };
    land.props = {{.wall = 1, .transform = at(90)},
                  {.wall = 1, .transform = at(110)},
                  {.shape = 1, .carriers = {1, 0}, .transform = at(115)}};
    const Ref<Object> eye = Object::Create("Eye"), host = Object::Create("Land");
    eye->Add<Camera>()->Far = 9000;
    host->Add<LandView>()->Show(Asset<DrawnLand>::Make(std::move(land)));
    const auto seen = [&](glm::vec2 from, std::optional<glm::vec3> who) {
        eye->SetPosition(ToScene(from, 265));
        eye->LookAt(ToScene({98, 100}, 263));
        OcclusionFader::Target = who;
        Frames(20, 0.1);
        size_t triangles = 0;
        for (const InstancedMesh* instanced : InstancedMesh::All())
        {
            if (!instanced->Mesh || instanced->Mesh->Name() != "Props" || !instanced->IsSeen ||
                instanced->Instances.empty())
                continue;
            if (instanced->IsWhole)
                triangles += instanced->Mesh->Indices().size() / 3;
            else
                for (const InstancedMesh::Part& part : instanced->Parts)
                    triangles += part.indices / 3;
        }
        return triangles;
    };
    const glm::vec3 chest = ToScene({98, 100}, 263.3f);
    EXPECT_EQ(seen({99, 92}, chest), 6u) << "it fills half of the picture, but hides nobody";
    EXPECT_EQ(seen({104, 94}, chest), 0u);
    EXPECT_EQ(seen({104, 94}, {}), 6u);
    DestroyNow(eye);
    DestroyNow(host);
}

namespace
{
struct SeenLands : testing::Test // by night
{
    SeenLands()
    {
        World::Light = {.ambient = Colour::Hex(0x566382),
                        .intensity = 0.05f,
                        .moon = Colour::Hex(0x7A889F),
                        .hasFog = false,
                        .glow = Colour(0, 0, 0)};
        std::ranges::fill(World::Light.sky, Colour(0, 0, 0));
    }
    ~SeenLands() override
    {
        DestroyNow(eye);
        DestroyNow(host);
        World::Light = {};
        OcclusionFader::Target.reset();
    }
    void Show(Landscape land)
    {
        eye->Add<Camera>()->Far = 9000;
        host->Add<LandView>()->Show(Asset<DrawnLand>::Make(std::move(land)));
    }
    static std::shared_ptr<Mesh> Upright(const char* name, float half)
    {
        std::vector<MeshVertex> corners(4);
        for (size_t i = 0; i < 4; ++i)
            corners[i].position = {0, i == 1 || i == 2 ? half : -half, i < 2 ? -half : half};
        return std::make_shared<Mesh>(name, corners, std::vector<uint32_t>{0, 1, 2, 0, 2, 3});
    }
    // Returns the mean colour in the middle of the picture.
    static glm::vec3 Seen()
    {
        Frames(2);
        constexpr int Half = 100;
        const glm::ivec2 size = Surface::Size(), middle = size / 2;
        const std::vector<Colour> pixels = Surface::Pixels();
        glm::vec3 sum(0);
        for (int y = middle.y - Half; y < middle.y + Half; ++y)
            for (int x = middle.x - Half; x < middle.x + Half; ++x)
            {
                const Colour pixel = pixels[size_t(y * size.x + x)];
                sum += glm::vec3(pixel.r, pixel.g, pixel.b);
            }
        return sum / float(4 * Half * Half);
    }
    // Returns how much of each mesh is visible.
    static std::map<const Mesh*, float> Shares()
    {
        std::map<const Mesh*, float> seen;
        for (const InstancedMesh* instanced : InstancedMesh::All())
        {
            if (!instanced->Mesh || !instanced->IsSeen) continue;
            float& share = seen[&*instanced->Mesh];
            for (const auto& some : instanced->Instances)
                if (!some.empty())
                    share += instanced->IsWhole || instanced->Parts.empty() ? 1 : instanced->Parts[0].share;
            for (const auto& one : instanced->Fading)
                share += float(one.tint.a) / 255;
        }
        return seen;
    }
    const Daylight day = World::Light;
    const Ref<Object> eye = Object::Create("Eye"), host = Object::Create("Land");
};
}

TEST_F(SeenLands, PaintedRiverIsAsDarkAsNearOne)
{
    Landscape land = MakeSlope();
    for (Landscape::Region& region : land.regions)
    {
        std::ranges::fill(region.colours, PackColour(Colour::Hex(0x3F7480)));
        for (int y = 0; y <= region.count.y; ++y)
            for (int x = 0; x <= region.count.x; ++x)
            {
                const bool isRiver = std::abs(region.low.x + x * region.step - 100) < 20;
                region.heights[region.IndexOf(x, y)] = isRiver ? 24700 : 25000;
                region.water[region.IndexOf(x, y)] = isRiver ? 24980 : 0;
            }
    }
    ASSERT_TRUE(Surface::Open({}));
    Show(std::move(land));
    eye->SetRotation(glm::quat(glm::vec3(glm::radians(90.0f), 0, 0)));
    const auto from = [&](float above) {
        eye->SetPosition(ToScene({100, 100}, 247 + above));
        return Seen();
    };
    const glm::vec3 near = from(42), painted = from(57);
    EXPECT_LT(glm::distance(near, painted), 8)
        << near.r << ' ' << near.g << ' ' << near.b << ", " << painted.r << ' ' << painted.g << ' ' << painted.b;
    Surface::Close();
}

TEST_F(SeenLands, RegionBordersShowNoLine)
{
    Landscape land = MakeSlope();
    for (Landscape::Region& region : land.regions)
        std::ranges::fill(region.colours, PackColour(Colour::Hex(0x3F7480)));
    Landscape::Region& around = land.regions[Landscape::Around];
    for (int y = 0; y < around.count.y; ++y)
        around.colours[size_t(y * around.count.x)] = PackColour(Colour(255, 255, 255)); // at its other end
    ASSERT_TRUE(Surface::Open({}));
    Show(std::move(land));
    eye->SetRotation(glm::quat(glm::vec3(glm::radians(90.0f), 0, 0)));
    const auto above = [&](float x) {
        eye->SetPosition(ToScene({x, 100}, 251.5f + x / 8));
        return Seen();
    };
    EXPECT_LT(glm::distance(above(255.8f), above(240)), 5);
    Surface::Close();
}

TEST_F(SeenLands, TreeCastsNoShadowOnItsOwnLeaves)
{
    const auto crown = [](float side) {
        LowPoly shape;
        shape.Box({0, 2, 0}, glm::vec3(side), Colour(90, 160, 60));
        return shape.Take("Crown");
    };
    Landscape land = MakeSlope();
    land.meshes = {crown(4), crown(4.8f)}; // the coarser one throws the shadow
    land.kinds[0] = {.maxDistances = {30, 40, 0}, .meshes = {0, 1, -1}, .shadowDistance = 30};
    land.plants[size_t(19 * land.PlantSquares().x + 19)] = {{4 * 2048, 4 * 2048, 0, 64, 0, 128}}; // at 100, 100
    World::Light = {.toSun = glm::normalize(glm::vec3(1, 0.5f, 0)), .hasFog = false};
    ASSERT_TRUE(Surface::Open({}));
    Show(std::move(land));
    eye->SetPosition(ToScene({91, 100}, 265));
    eye->LookAt(ToScene({100, 100}, 265));
    const glm::vec3 shaded = Seen();
    World::Shadows = false;
    EXPECT_LT(glm::distance(shaded, Seen()), 3);
    World::Shadows = true;
    Surface::Close();
}

TEST_F(SeenLands, LampGlowFadesBeforeItFillsThePicture)
{
    Landscape land = MakeSlope();
    land.meshes.insert(land.meshes.end(), {Upright("Post", 0.4f), Upright("Glow", 2), Upright("Ground", 2)});
    constexpr uint8_t Night = Landscape::AtNight, Ground = Night | Landscape::OnGround;
    land.shapes = {{{.mesh = 1},
                    {.mesh = 2, .material = Landscape::Light, .flags = Night},
                    {.mesh = 3, .material = Landscape::Light, .flags = Ground}}};
    land.props = {{.transform = glm::translate(glm::mat4(1), ToScene({100, 100}, 266))}};
    ASSERT_TRUE(Surface::Open({}));
    Show(std::move(land));
    const auto from = [&](float away) {
        eye->SetPosition(ToScene({100 + away, 100.6f}, 266));
        eye->LookAt(ToScene({60, 100.6f}, 266));
        return Seen();
    };
    const float without = glm::length(from(-1));
    EXPECT_GT(glm::length(from(6)), without + 50);
    EXPECT_NEAR(glm::length(from(0.5f)), without, 20);

    const auto lights = [&](std::optional<glm::vec3> who) {
        from(6);
        OcclusionFader::Target = who;
        Frames(20, 0.1);
        float triangles = 0;
        for (const InstancedMesh* instanced : InstancedMesh::All())
            if (instanced->Material->name == "Light" && !instanced->Instances.empty())
                for (const InstancedMesh::Part& part : instanced->Parts)
                    triangles += part.share * float(part.indices) / 3;
        return triangles;
    };
    EXPECT_EQ(lights({}), 4);
    EXPECT_NEAR(lights(ToScene({96, 100}, 266)), 2.18f, 0.01f)
        << "a faded lamp hardly glows, but still lights the ground";
    Surface::Close();
}

TEST_F(SeenLands, SailFadesWithItsBoat)
{
    Landscape land = MakeSlope();
    land.meshes.insert(land.meshes.end(), {Upright("Hull", 0.2f), Upright("Sail", 2)});
    land.motions = {{.pivot = glm::translate(glm::mat4(1), {0, 0, 8})}}; // the hull is beside the line of frustum
    land.shapes = {{{.mesh = 1}, {.mesh = 2, .motion = 0}}};
    land.props = {{.transform = glm::translate(glm::mat4(1), ToScene({100, 100}, 266))}};
    const Mesh* const sail = &*land.meshes.back();
    Show(std::move(land));
    const auto share = [&](std::optional<glm::vec3> who) {
        eye->SetPosition(ToScene({106, 108}, 266));
        eye->LookAt(ToScene({60, 108}, 266));
        OcclusionFader::Target = who;
        Frames(20, 0.1);
        return Shares()[sail];
    };
    EXPECT_EQ(share({}), 1);
    EXPECT_EQ(share(ToScene({94, 108}, 266)), 0);
}

TEST_F(SeenLands, TreesInTheWayHideNoMoreThanOne)
{
    for (const uint16_t count : {1, 3})
    {
        Landscape land = MakeSlope();
        land.meshes = {Upright("Tree", 2)};
        land.kinds = {{.maxDistances = {30, 60, 0}, .meshes = {0, 0, -1}, .sway = 1}};
        std::vector<Landscape::Plant>& plants = land.plants[size_t(19 * land.PlantSquares().x + 19)];
        plants.push_back({4 * 2048, 12 * 2048, 0, 64, 0, 128}); // beside the line of frustum
        for (uint16_t i = 0; i < count; ++i)
            plants.push_back({uint16_t((3 + i) * 2048), 0, 0, 64, 0, 128});
        const Mesh* const tree = &*land.meshes[0];
        Show(std::move(land));
        eye->SetPosition(ToScene({108, 96}, 266));
        eye->LookAt(ToScene({60, 96}, 266));
        OcclusionFader::Target = ToScene({92, 96}, 264);
        Frames(20, 0.1);
        EXPECT_NEAR(Shares()[tree], 1.3f, 0.01f) << count;
    }
}

TEST_F(SeenLands, BannerOutsideThePictureCastsItsShadowIntoIt)
{
    Landscape land = MakeSlope();
    land.meshes.push_back(Upright("Banner", 2));
    land.motions = {{}};
    land.shapes = {{{.mesh = 1, .motion = 0}}};
    land.props = {{.transform = glm::translate(glm::mat4(1), ToScene({100, 100}, 266))}};
    Show(std::move(land));
    const auto seen = [&](float x) {
        eye->SetPosition(ToScene({106, 100}, 266));
        eye->LookAt(ToScene({x, 100}, 266));
        Frames(2);
        std::pair<size_t, size_t> drawn; // itself, its shadow
        for (const InstancedMesh* instanced : InstancedMesh::All())
            if (instanced->Mesh && instanced->Mesh->Name() == "Banner")
                for (const auto& some : instanced->Instances)
                    (instanced->CastsShadow ? drawn.second : drawn.first) += some.size();
        return drawn;
    };
    EXPECT_EQ(seen(60), std::pair(size_t(1), size_t(1)));
    EXPECT_EQ(seen(160), std::pair(size_t(0), size_t(1)));
}

// Otherwise a banner in the wind would come and go before a player who stands still.
TEST_F(SeenLands, WindAloneDoesNotMakeBannerFade)
{
    Landscape land = MakeSlope();
    land.meshes.push_back(Upright("Banner", 2));
    const Mesh* const banner = &*land.meshes.back();
    land.motions = {{.swing = {.Move = {0, 0, 8}, .Period = 4}}}; // from beside the line of frustum into it
    land.shapes = {{{.mesh = 1, .motion = 0}}};
    land.props = {{.transform = glm::translate(glm::mat4(1), ToScene({100, 100}, 266))}};
    Show(std::move(land));
    eye->SetPosition(ToScene({106, 108}, 266));
    eye->LookAt(ToScene({60, 108}, 266));
    OcclusionFader::Target = ToScene({94, 108}, 266);
    float least = 1;
    for (int i = 0; i < 40; ++i)
    {
        Frames(1, 0.1);
        least = std::min(least, Shares()[banner]);
    }
    EXPECT_EQ(least, 1);
}

TEST_F(SeenLands, FarWoodGrowsTreeByTree)
{
    Landscape land = MakeSlope();
    land.kinds[0] = {.maxDistances = {10, 20, 3000}, .meshes = {0, 0, 0}, .shadowDistance = 1};
    land.plants[size_t(19 * land.PlantSquares().x + 19)].assign(12, {2048, 2048, 0, 64, 0, 128}); // at 97, 97
    Show(std::move(land));
    const auto wood = [&](float away) {
        eye->SetPosition(ToScene({97 + away, 97}, 265));
        eye->LookAt(ToScene({97, 97}, 265));
        Frames(1);
        const std::vector<float> trees = SizesOf("Pine");
        return std::accumulate(trees.begin(), trees.end(), 0.0f);
    };
    const float first = wood(150);
    float before = first, most = 0;
    for (float away = 149; away > 100; --away)
    {
        const float now = wood(away);
        most = std::max(most, now - std::exchange(before, now));
    }
    EXPECT_GT(before, first + 2);
    EXPECT_LT(most, 0.2f) << "the wood grows by a small part of a tree with each step";
}

// The eye approaches, and moves back a little in every third frame.
TEST_F(SeenLands, NothingAppearsOrDisappearsWithinOneFrame)
{
    Landscape land = MakeSlope();
    land.meshes = {Upright("Bush", 2),  Upright("Bush2", 2), Upright("Bush3", 2),     Upright("Tree", 2),
                   Upright("Tree2", 2), Upright("Tree3", 2), Upright("Scarecrow", 1), Upright("Scarecrow2", 1)};
    land.kinds = {{.maxDistances = {38, 41, 44}, .meshes = {0, 1, 2}},
                  {.maxDistances = {38, 70, 400}, .meshes = {3, 4, 5}}};
    // At 97, 97.
    land.plants[size_t(19 * land.PlantSquares().x + 19)] = {{2048, 2048, 0, 64, 0, 128}, {2048, 2048, 1, 64, 0, 128}};
    land.shapes = {{{.mesh = 6}, {.mesh = 7, .flags = Landscape::Simple}}};
    land.props = {{.transform = glm::translate(glm::mat4(1), ToScene({97, 97}, 266))}};
    Show(std::move(land));
    constexpr float Frame = 0.02f, Speed = 14;
    std::map<const Mesh*, float> before;
    float most = 0, away = 120;
    for (int frame = 0; away > 10; ++frame)
    {
        away -= frame % 3 ? Speed * Frame : -Speed * Frame / 2;
        eye->SetPosition(ToScene({97 + away, 97}, 266));
        eye->LookAt(ToScene({97, 97}, 266));
        Frames(1, Frame);
        const auto now = Shares();
        for (const auto& [mesh, share] : now)
            if (frame > 1) most = std::max(most, std::abs(share - before[mesh]));
        before = now;
    }
    EXPECT_LT(most, 0.2f);
    Frames(100, Frame);
    for (const auto& [mesh, count] :
         {std::pair("Bush", 1u), {"Bush2", 0u}, {"Bush3", 0u}, {"Tree", 1u}, {"Tree2", 0u}, {"Tree3", 0u}})
        EXPECT_EQ(SizesOf(mesh).size(), count) << mesh;
}

TEST_F(SeenLands, PlantStaysIfTooFarForAMoment)
{
    Landscape land = MakeSlope();
    land.kinds[0] = {.maxDistances = {20, 44, 0}, .meshes = {0, 0, -1}};
    land.plants[size_t(19 * land.PlantSquares().x + 19)] = {{2048, 2048, 0, 64, 0, 128}}; // at 97, 97
    const Mesh* const pine = &*land.meshes[0];
    Show(std::move(land));
    const auto least = [&](float away, int frames) {
        eye->SetPosition(ToScene({97 + away, 97}, 266));
        eye->LookAt(ToScene({97, 97}, 266));
        float seen = 1;
        for (int i = 0; i < frames; ++i)
        {
            Frames(1, 0.02f);
            seen = std::min(seen, Shares()[pine]);
        }
        return seen;
    };
    EXPECT_EQ(least(43, 5), 1);
    EXPECT_GT(least(45, 10), 0.7f);
    EXPECT_GT(least(43, 100), 0.7f);
    EXPECT_EQ(least(43, 1), 1);
    EXPECT_EQ(least(45, 60), 0);
}

TEST_F(SeenLands, FlagsGrowIntoSight)
{
    Landscape land = MakeSlope();
    land.meshes.push_back(Upright("Flag", 1));
    land.motions.resize(1);
    land.shapes = {{{.mesh = 1, .flags = Landscape::Simple, .motion = 0}}};
    land.props = {{.transform = glm::translate(glm::mat4(1), ToScene({100, 100}, 266))}};
    Show(std::move(land));
    for (const auto& [away, size] : {std::pair(47.5f, 0.1f), {45.5f, 0.5f}, {42, 1}})
    {
        eye->SetPosition(ToScene({100 + away, 100}, 266));
        eye->LookAt(ToScene({100, 100}, 266));
        Frames(1);
        EXPECT_THAT(SizesOf("Flag"), testing::ElementsAre(testing::FloatNear(size, 0.1f))) << away;
    }
}

TEST(Landscapes, DecksAndTrunksCanBeHit)
{
    Landscape land = MakeSlope();
    land.kinds[0].trunkRadius = 0.5f;
    land.kinds[0].trunkHeight = 5;
    land.plants[size_t(17 * land.PlantSquares().x + 18)] = {{10 * 2048, 20 * 2048, 0, 64, 0, 128}}; // at 74, 52
    land.decks = {
        {{-100, 270, 100}, {-104, 270, 100}, {-100, 270, 104}, {-104, 270, 100}, {-104, 270, 104}, {-100, 270, 104}}};
    RegisterWidgets();
    TestCatalogue files;
    files.Add("a.land", "landscape", land.Write());
    files.Add("Land.xml", "template", "<object name='Land'><LandColliders Land='a.land'/></object>");
    files.Use();
    const Ref<Object> shown = Instantiate(Assets::LoadNow<Template>("Land.xml"));
    const auto cast = [](glm::vec3 from, glm::vec3 way, const char* layer) {
        RayHit hit[1];
        return RayCast(from, way, 300, {1u << *Layers::Find(layer)}, hit) ? hit[0].point : glm::vec3(0);
    };
    EXPECT_NEAR(cast({-101, 400, 101}, {0, -1, 0}, "Object_Terrain").y, 270, 0.02f);
    EXPECT_NEAR(cast({-90, 268, 101}, {-1, 0, 0}, "Object_Terrain").x, -100, 0.02f) << "the bridge's side";
    EXPECT_NEAR(cast({-60, 260, 52}, {-1, 0, 0}, "Object_Collider").x, -73.5f, 0.02f) << "the trunk's side";
    EXPECT_EQ(cast({-60, 260, 54}, {-1, 0, 0}, "Object_Collider"), glm::vec3(0)) << "beside it";
    DestroyNow(shown);
}
