#include "drawing/Camera.h"
#include "drawing/LowPoly.h"
#include "drawing/Surface.h"
#include "land/LandView.h"
#include "land/tests/TestLand.h"
#include "testing/Testing.h"
#include <numeric>

namespace Platform
{
using namespace Testing;
namespace
{
struct LandViews : testing::Test // at night, with a camera
{
    LandViews()
    {
        World::Light = {.ambient = Colour::Hex(0x566382),
                        .intensity = 0.05f,
                        .moon = Colour::Hex(0x7A889F),
                        .hasFog = false,
                        .glow = Colour(0, 0, 0)};
        std::ranges::fill(World::Light.sky, Colour(0, 0, 0));
    }
    ~LandViews() override
    {
        DestroyNow(eye);
        DestroyNow(host);
        World::Light = {};
        OcclusionFader::Target.reset();
    }
    void Show(Landscape land)
    {
        eye->Add<Camera>()->Far = 9000;
        view = host->Add<LandView>();
        view->Show(Asset<DrawnLand>::Make(std::move(land)));
    }
    // Moves the camera and turns it towards `target`. Both are positions on the map with a height.
    void Look(glm::vec3 from, glm::vec3 target) const
    {
        eye->SetPosition(ToScene(from, from.z));
        eye->LookAt(ToScene(target, target.z));
    }
    void LookDownFrom(glm::vec3 from) const
    {
        eye->SetPosition(ToScene(from, from.z));
        eye->SetRotation(glm::quat(glm::vec3(glm::radians(90.0f), 0, 0)));
    }
    // Draws a picture and returns the mean colour of its middle.
    static glm::vec3 DrawColour()
    {
        Frames(2);
        constexpr int Half = 100; // pixels
        const glm::ivec2 size = Surface::Size(), centre = size / 2;
        const std::vector<Colour> pixels = Surface::Pixels();
        glm::vec3 sum(0);
        for (int y = centre.y - Half; y < centre.y + Half; ++y)
            for (int x = centre.x - Half; x < centre.x + Half; ++x)
            {
                const Colour pixel = pixels[size_t(y * size.x + x)];
                sum += glm::vec3(pixel.r, pixel.g, pixel.b);
            }
        return sum / float(4 * Half * Half);
    }
    // Returns the opacity of each mesh. All opaque instances count as 1; those that are fading are added.
    static std::map<const Mesh*, float> GetOpacities()
    {
        std::map<const Mesh*, float> opacities;
        for (const InstancedMesh* instanced : InstancedMesh::All())
        {
            if (!instanced->Mesh || !instanced->IsSeen) continue;
            float& opacity = opacities[&*instanced->Mesh];
            for (const auto& instances : instanced->Instances)
                if (!instances.empty())
                    opacity += instanced->IsWhole || instanced->Parts.empty() ? 1 : instanced->Parts[0].opacity;
            for (const RenderQueue::Instance& instance : instanced->Fading)
                opacity += float(instance.tint.a) / 255;
        }
        return opacities;
    }
    // Returns the opacity after the player's position has changed, once everything has faded.
    float GetOpacityWithPlayerAt(const Mesh* mesh, std::optional<glm::vec3> player) const
    {
        OcclusionFader::Target = player;
        Frames(20, 0.1);
        return GetOpacities()[mesh];
    }

    const Ref<Object> eye = Object::Create("Eye"), host = Object::Create("Land");
    Ref<LandView> view;
};

// ---- plants

TEST_F(LandViews, FarTreesStandOnTheDrawnGround)
{
    Landscape land = MakeSlope();
    land.kinds[0] = {.maxDistances = {10, 20, 3000}, .meshes = {0, 0, 0}};
    AddPlant(land, {-412, -508});
    Landscape::Region& around = land.regions[Landscape::Around];
    around.heights[around.IndexOf(25, 1)] += 4000; // the tree stands on a peak
    Show(std::move(land));
    const auto heightOfTree = [&](glm::vec2 from) {
        Look({from, 240}, {-412, -508, 200});
        view->LateUpdate(0);
        for (const InstancedMesh* instanced : InstancedMesh::All())
            for (const auto& instances : instanced->Instances)
                if (instanced->Mesh->Name() == "Pine" && !instances.empty()) return instances.front().rows[1].w;
        return 0.0f;
    };
    EXPECT_NEAR(heightOfTree({-380, -480}), 238.5f, 0.1f); // the slope has 198.5 there, the peak 40 more
    EXPECT_NEAR(heightOfTree({200, 200}), 198.5f, 0.1f) << "the peak isn't drawn from so far";
}

TEST_F(LandViews, FieldsAndGrassDoNotHideThePlayer)
{
    Landscape land = MakeSlope();
    const auto makeTriangle = [](const char* name, float width, float height) {
        std::vector<MeshVertex> corners(3);
        corners[1].position = {width, 0, 0};
        corners[2].position = {0, height, 0};
        return std::make_shared<Mesh>(name, corners, std::vector<uint32_t>{0, 1, 2});
    };
    constexpr uint8_t Wheat = 0, Grass = 1;
    land.meshes = {makeTriangle("Wheat", 3, 1.4f), makeTriangle("Grass", 0.3f, 0.3f)};
    land.kinds = {{.maxDistances = {30, 60, 0}, .meshes = {0, 0, -1}, .sway = 1.5f},
                  {.maxDistances = {30, 0, 0}, .meshes = {1, -1, -1}, .sway = 1.5f}};
    AddPlant(land, {97, 100}, Wheat); // in front of the player
    AddPlant(land, {97, 115}, Wheat); // beside
    AddPlant(land, {100, 100}, Grass);
    Show(std::move(land));
    OcclusionFader::Target = ToScene({100, 100}, 263.8f);
    const auto scalesFrom = [&](float distance, float height, const char* name) {
        eye->SetPosition(ToScene({100 - distance, 100}, 262.5f + height));
        eye->LookAt(*OcclusionFader::Target);
        view->LateUpdate(0);
        return GetScales(name);
    };
    EXPECT_THAT(scalesFrom(8, 0.5f, "Wheat"), testing::ElementsAre(testing::Lt(0.6f), 1))
        << "in front of the player, the wheat should be no higher than the knees";
    EXPECT_THAT(scalesFrom(8, 5, "Wheat"), testing::ElementsAre(1, 1)) << "the camera looks over the wheat";
    for (const auto& [distance, isFullSize] : {std::pair(12.0f, true), {5, true}, {2, false}})
        EXPECT_THAT(scalesFrom(distance, 1, "Grass"),
                    testing::ElementsAre(isFullSize ? testing::Matcher<float>(testing::Gt(0.95f)) : testing::Lt(0.3f)))
            << "grass " << distance << " units from the camera";
}

TEST_F(LandViews, TreeCastsNoShadowOnItsOwnLeaves)
{
    const auto makeCrown = [](float size) {
        LowPoly shape;
        shape.Box({0, 2, 0}, glm::vec3(size), Colour(90, 160, 60));
        return shape.Take("Crown");
    };
    Landscape land = MakeSlope();
    land.meshes = {makeCrown(4), makeCrown(4.8f)}; // the coarser one casts the shadow
    land.kinds[0] = {.maxDistances = {30, 40, 0}, .meshes = {0, 1, -1}, .shadowDistance = 30};
    AddPlant(land, {100, 100});
    World::Light = {.toSun = glm::normalize(glm::vec3(1, 0.5f, 0)), .hasFog = false};
    ASSERT_TRUE(Surface::Open({}));
    Show(std::move(land));
    Look({91, 100, 265}, {100, 100, 265});
    const glm::vec3 withShadows = DrawColour();
    World::Shadows = false;
    EXPECT_LT(glm::distance(withShadows, DrawColour()), 3);
    World::Shadows = true;
    Surface::Close();
}

TEST_F(LandViews, TreesInTheWayHideNoMoreThanOne)
{
    for (const int count : {1, 3})
    {
        Landscape land = MakeSlope();
        land.meshes = {MakeSquare("Tree", 2)};
        land.kinds = {{.maxDistances = {30, 60, 0}, .meshes = {0, 0, -1}, .sway = 1}};
        AddPlant(land, {100, 108}); // beside the line of sight
        for (int i = 0; i < count; ++i)
            AddPlant(land, {99 + i, 96});
        const Mesh* const tree = &*land.meshes[0];
        Show(std::move(land));
        Look({108, 96, 266}, {60, 96, 266});
        EXPECT_NEAR(GetOpacityWithPlayerAt(tree, ToScene({92, 96}, 264)), 1.3f, 0.01f) // 1 + GhostOpacity
            << "the tree beside and " << count << " in the way";
    }
}

TEST_F(LandViews, FarWoodGrowsTreeByTree)
{
    Landscape land = MakeSlope();
    land.kinds[0] = {.maxDistances = {10, 20, 3000}, .meshes = {0, 0, 0}, .shadowDistance = 1};
    for (int i = 0; i < 12; ++i)
        AddPlant(land, {97, 97});
    Show(std::move(land));
    const auto sizeOfWood = [&](float distance) {
        Look({97 + distance, 97, 265}, {97, 97, 265});
        Frames(1);
        const std::vector<float> trees = GetScales("Pine");
        return std::accumulate(trees.begin(), trees.end(), 0.0f);
    };
    const float first = sizeOfWood(150);
    float last = first, maxGrowth = 0;
    for (float distance = 149; distance > 100; --distance)
    {
        const float now = sizeOfWood(distance);
        maxGrowth = std::max(maxGrowth, now - std::exchange(last, now));
    }
    EXPECT_GT(last, first + 2);
    EXPECT_LT(maxGrowth, 0.2f) << "the wood should grow by a small part of a tree with each step";
}

TEST_F(LandViews, PlantStaysIfTooFarForAMoment)
{
    Landscape land = MakeSlope();
    land.kinds[0] = {.maxDistances = {20, 44, 0}, .meshes = {0, 0, -1}};
    AddPlant(land, {97, 97});
    const Mesh* const pine = &*land.meshes[0];
    Show(std::move(land));
    const auto minOpacity = [&](float distance, int frames) {
        Look({97 + distance, 97, 266}, {97, 97, 266});
        float min = 1;
        for (int i = 0; i < frames; ++i)
        {
            Frames(1, 0.02f);
            min = std::min(min, GetOpacities()[pine]);
        }
        return min;
    };
    EXPECT_EQ(minOpacity(43, 5), 1);
    EXPECT_GT(minOpacity(45, 10), 0.7f) << "it should begin to fade slowly";
    EXPECT_GT(minOpacity(43, 100), 0.7f);
    EXPECT_EQ(minOpacity(43, 1), 1) << "it should have come back";
    EXPECT_EQ(minOpacity(45, 60), 0);
}

TEST_F(LandViews, NothingAppearsOrDisappearsWithinOneFrame)
{
    Landscape land = MakeSlope();
    land.meshes = {MakeSquare("Bush", 2),      MakeSquare("Bush2", 2),     MakeSquare("Bush3", 2),
                   MakeSquare("Tree", 2),      MakeSquare("Tree2", 2),     MakeSquare("Tree3", 2),
                   MakeSquare("Scarecrow", 1), MakeSquare("Scarecrow2", 1)};
    land.kinds = {{.maxDistances = {38, 41, 44}, .meshes = {0, 1, 2}},
                  {.maxDistances = {38, 70, 400}, .meshes = {3, 4, 5}}};
    AddPlant(land, {97, 97}, 0);
    AddPlant(land, {97, 97}, 1);
    land.shapes = {{{.mesh = 6}, {.mesh = 7, .flags = Landscape::Simple}}};
    land.props = {{.transform = TransformTo({97, 97}, 266)}};
    Show(std::move(land));
    constexpr float FrameTime = 0.02f, Speed = 14; // seconds; units per second
    std::map<const Mesh*, float> last;
    float maxChange = 0, distance = 120;
    for (int frame = 0; distance > 10; ++frame)
    {
        const bool movesBack = frame % 3 == 0;
        distance -= movesBack ? -Speed * FrameTime / 2 : Speed * FrameTime;
        Look({97 + distance, 97, 266}, {97, 97, 266});
        Frames(1, FrameTime);
        const auto now = GetOpacities();
        for (const auto& [mesh, opacity] : now)
            if (frame > 1) maxChange = std::max(maxChange, std::abs(opacity - last[mesh]));
        last = now;
    }
    EXPECT_LT(maxChange, 0.2f);
    Frames(100, FrameTime);
    for (const auto& [mesh, count] :
         {std::pair("Bush", 1u), {"Bush2", 0u}, {"Bush3", 0u}, {"Tree", 1u}, {"Tree2", 0u}, {"Tree3", 0u}})
        EXPECT_EQ(GetScales(mesh).size(), count) << mesh;
}

// ---- ground and water

TEST_F(LandViews, PaintedRiverIsAsDarkAsNearOne)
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
    LookDownFrom({100, 100, 289});
    const glm::vec3 near = DrawColour();
    LookDownFrom({100, 100, 304}); // from there on it is painted
    const glm::vec3 painted = DrawColour();
    EXPECT_LT(glm::distance(near, painted), 8)
        << near.r << ' ' << near.g << ' ' << near.b << ", " << painted.r << ' ' << painted.g << ' ' << painted.b;
    Surface::Close();
}

TEST_F(LandViews, RegionBordersShowNoLine)
{
    Landscape land = MakeSlope();
    for (Landscape::Region& region : land.regions)
        std::ranges::fill(region.colours, PackColour(Colour::Hex(0x3F7480)));
    // White at the left end of the region around the map, which is beside the map's right end in the picture of
    // colours.
    Landscape::Region& around = land.regions[Landscape::Around];
    for (int y = 0; y < around.count.y; ++y)
        around.colours[size_t(y * around.count.x)] = PackColour(Colour(255, 255, 255));
    ASSERT_TRUE(Surface::Open({}));
    Show(std::move(land));
    const auto colourAt = [&](float x) {
        LookDownFrom({x, 100, 251.5f + x / 8});
        return DrawColour();
    };
    EXPECT_LT(glm::distance(colourAt(255.8f), colourAt(240)), 5);
    Surface::Close();
}

// ---- props

TEST_F(LandViews, HallWallFadesAsOneOnceTheCameraIsBehindIt)
{
    Landscape land = MakeSlope();
    land.meshes.insert(land.meshes.end(), {MakeRectangle("Wall", 10, 0, 9), MakeRectangle("Picture", 1, 0, 3, 0.1f)});
    land.shapes = {{{.mesh = 1}}, {{.mesh = 2}}};
    land.props = {{.wall = 1, .transform = TransformTo({100, 90}, 262)},
                  {.wall = 1, .transform = TransformTo({100, 110}, 262)},
                  {.shape = 1, .carriers = {1, 0}, .transform = TransformTo({100, 115}, 262)}};
    Show(std::move(land));
    const auto countTriangles = [&](glm::vec2 from, std::optional<glm::vec3> player) {
        Look({from, 265}, {98, 100, 263});
        OcclusionFader::Target = player;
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
                    triangles += part.indexCount / 3;
        }
        return triangles;
    };
    constexpr size_t All = 6;
    const glm::vec3 chest = ToScene({98, 100}, 263.3f);
    EXPECT_EQ(countTriangles({99, 92}, chest), All) << "the wall fills half of the picture, but hides nobody";
    EXPECT_EQ(countTriangles({104, 94}, chest), 0u) << "the whole wall should fade with its picture";
    EXPECT_EQ(countTriangles({104, 94}, {}), All) << "there is no player to hide";
}

TEST_F(LandViews, LampGlowFadesBeforeItFillsThePicture)
{
    Landscape land = MakeSlope();
    land.meshes.insert(land.meshes.end(), {MakeSquare("Post", 0.4f), MakeSquare("Glow", 2), MakeSquare("Ground", 2)});
    constexpr uint8_t AtNight = Landscape::AtNight, OnGround = AtNight | Landscape::OnGround;
    land.shapes = {{{.mesh = 1},
                    {.mesh = 2, .material = Landscape::Halo, .flags = AtNight},
                    {.mesh = 3, .material = Landscape::Halo, .flags = OnGround}}};
    land.props = {{.transform = TransformTo({100, 100}, 266)}};
    ASSERT_TRUE(Surface::Open({}));
    Show(std::move(land));
    const auto brightnessFrom = [&](float distance) {
        Look({100 + distance, 100.6f, 266}, {60, 100.6f, 266});
        return glm::length(DrawColour());
    };
    const float withoutLamp = brightnessFrom(-1); // the lamp is behind the camera
    EXPECT_GT(brightnessFrom(6), withoutLamp + 50);
    EXPECT_NEAR(brightnessFrom(0.5f), withoutLamp, 20);

    const auto countLights = [&](std::optional<glm::vec3> player) { // triangles by their opacity
        brightnessFrom(6);
        OcclusionFader::Target = player;
        Frames(20, 0.1);
        float triangles = 0;
        for (const InstancedMesh* instanced : InstancedMesh::All())
            if (instanced->Material->name == "Light" && !instanced->Instances.empty())
                for (const InstancedMesh::Part& part : instanced->Parts)
                    triangles += part.opacity * float(part.indexCount) / 3;
        return triangles;
    };
    EXPECT_EQ(countLights({}), 4);
    // 2 triangles on the ground, and 2 of the halo, each with the square of GhostOpacity.
    EXPECT_NEAR(countLights(ToScene({96, 100}, 266)), 2.18f, 0.01f)
        << "a faded lamp should hardly glow, but still light the ground";
    Surface::Close();
}

TEST_F(LandViews, SailFadesWithItsBoat)
{
    Landscape land = MakeSlope();
    land.meshes.insert(land.meshes.end(), {MakeSquare("Hull", 0.2f), MakeSquare("Sail", 2)});
    land.motions = {{.pivot = glm::translate(glm::mat4(1), {0, 0, 8})}}; // the hull is beside the line of sight
    land.shapes = {{{.mesh = 1}, {.mesh = 2, .motion = 0}}};
    land.props = {{.transform = TransformTo({100, 100}, 266)}};
    const Mesh* const sail = &*land.meshes.back();
    Show(std::move(land));
    Look({106, 108, 266}, {60, 108, 266});
    EXPECT_EQ(GetOpacityWithPlayerAt(sail, {}), 1);
    // Not GhostOpacity: so near the camera, even a ghost would fill the picture.
    EXPECT_EQ(GetOpacityWithPlayerAt(sail, ToScene({94, 108}, 266)), 0);
}

TEST_F(LandViews, BannerOutsideThePictureCastsItsShadowIntoIt)
{
    Landscape land = MakeSlope();
    land.meshes.push_back(MakeSquare("Banner", 2));
    land.motions = {{}};
    land.shapes = {{{.mesh = 1, .motion = 0}}};
    land.props = {{.transform = TransformTo({100, 100}, 266)}};
    Show(std::move(land));
    struct Count
    {
        size_t banners = 0, shadows = 0;
        bool operator==(const Count&) const = default;
    };
    const auto countWhenLookingAt = [&](float x) {
        Look({106, 100, 266}, {x, 100, 266});
        Frames(2);
        Count count;
        for (const InstancedMesh* instanced : InstancedMesh::All())
            if (instanced->Mesh && instanced->Mesh->Name() == "Banner")
                for (const auto& instances : instanced->Instances)
                    (instanced->CastsShadow ? count.shadows : count.banners) += instances.size();
        return count;
    };
    EXPECT_EQ(countWhenLookingAt(60), (Count{.banners = 1, .shadows = 1}));
    EXPECT_EQ(countWhenLookingAt(160), (Count{.banners = 0, .shadows = 1})) << "the banner is behind the camera";
}

// Otherwise a banner in the wind would come and go before a player who stands still.
TEST_F(LandViews, WindAloneDoesNotMakeBannerFade)
{
    Landscape land = MakeSlope();
    land.meshes.push_back(MakeSquare("Banner", 2));
    const Mesh* const banner = &*land.meshes.back();
    land.motions = {{.swing = {.Move = {0, 0, 8}, .Period = 4}}}; // from beside the line of sight into it
    land.shapes = {{{.mesh = 1, .motion = 0}}};
    land.props = {{.transform = TransformTo({100, 100}, 266)}};
    Show(std::move(land));
    Look({106, 108, 266}, {60, 108, 266});
    OcclusionFader::Target = ToScene({94, 108}, 266);
    float minOpacity = 1;
    for (int i = 0; i < 40; ++i)
    {
        Frames(1, 0.1);
        minOpacity = std::min(minOpacity, GetOpacities()[banner]);
    }
    EXPECT_EQ(minOpacity, 1);
}

TEST_F(LandViews, FlagsGrowAsTheyComeIntoSight)
{
    Landscape land = MakeSlope();
    land.meshes.push_back(MakeSquare("Flag", 1));
    land.motions.resize(1);
    land.shapes = {{{.mesh = 1, .flags = Landscape::Simple, .motion = 0}}};
    land.props = {{.transform = TransformTo({100, 100}, 266)}};
    Show(std::move(land));
    // Small props are drawn up to 48 units away, and grow over the last 5.
    for (const auto& [distance, scale] : {std::pair(47.5f, 0.1f), {45.5f, 0.5f}, {42, 1}})
    {
        Look({100 + distance, 100, 266}, {100, 100, 266});
        Frames(1);
        EXPECT_THAT(GetScales("Flag"), testing::ElementsAre(testing::FloatNear(scale, 0.1f)))
            << distance << " units away";
    }
}
}
}
