#include "assets/Assets.h"
#include "drawing/Camera.h"
#include "drawing/ShaderValues.h"
#include "drawing/Surface.h"
#include "land/LandView.h"
#include "machine/Files.h"
#include "physics/Queries.h"
#include "testing/Testing.h"
#include "world/MapConfig.h"
#include <random>
#include <sstream>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
// Returns positions on all roads in a map's source, at this distance from each other.
std::vector<glm::vec2> PositionsOnRoads(const std::string& map, float distance)
{
    std::vector<glm::vec2> positions;
    std::istringstream lines(Files::Read("assets/maps/" + map + ".txt").value_or(""));
    for (std::string line; std::getline(lines, line);)
    {
        if (!line.starts_with("road ")) continue;
        std::istringstream numbers(line.substr(5)); // x y of each corner; other words may follow
        glm::vec2 from, to;
        numbers >> from.x >> from.y;
        while (numbers >> to.x >> to.y)
        {
            const float length = glm::distance(from, to);
            for (float along = 0; along < length; along += distance)
                positions.push_back(glm::mix(from, to, along / length));
            from = to;
        }
    }
    return positions;
}

// The highest numbers of triangles and draws in a picture, and where they were seen.
struct DrawingCost
{
    size_t triangles = 0, draws = 0;
    glm::vec3 triangleView{0}, drawView{0}; // x, y and direction in degrees

    void Add(const RenderQueue& queue, glm::vec3 view)
    {
        size_t sum = 0;
        for (const RenderQueue::Batch& batch : queue.Batches())
            sum += (batch.indexCount ? batch.indexCount : batch.mesh->Indices().size()) / 3 * batch.instanceCount;
        if (sum > triangles)
        {
            triangles = sum;
            triangleView = view;
        }
        if (queue.Batches().size() > draws)
        {
            draws = queue.Batches().size();
            drawView = view;
        }
    }
    std::string Text() const
    {
        return fmt::format("{} triangles at {} {} {}, {} draws at {} {} {}", triangles, triangleView.x, triangleView.y,
                           triangleView.z, draws, drawView.x, drawView.y, drawView.z);
    }
};

// A map without the game, with a camera that looks at positions on it as if it followed a player.
struct MapView
{
    explicit MapView(const std::string& map)
        : land(Assets::Init() ? Assets::LoadNow<DrawnLand>(fmt::format("{0}/{0}.land", map)) : nullptr)
    {
        camera->Near = 0.4f;
        camera->Far = 3000;
        // Earlier tests may have changed both.
        ShaderValues::Set("_Snow", 0.0f);
        World::HasFinalPass = false;
        if (land) landView->Show(land);
    }
    ~MapView()
    {
        DestroyNow(host);
        DestroyNow(eye);
    }
    MapView(const MapView&) = delete;

    bool IsWalkable(glm::vec2 position) const // players can't get to the rim of a map
    {
        return glm::all(glm::greaterThan(position, glm::vec2(Rim))) &&
               glm::all(glm::lessThan(position, glm::vec2(land->land.size) - Rim));
    }
    void LookAt(glm::vec2 position, glm::vec2 ahead) const // from behind
    {
        const Landscape& ground = land->land;
        const glm::vec2 behind = position - ahead * 12.0f;
        const float height = std::max(ground.Height(behind) + 1, ground.Height(position) + 3.75f);
        eye->SetPosition(ToScene(behind, height));
        eye->LookAt(ToScene(position, ground.Height(position) + 1.3f));
    }
    void Measure(DrawingCost& cost, bool onlyShadows, glm::vec3 view)
    {
        queue.Collect(*camera, camera->ToClip(camera->Size()), onlyShadows);
        cost.Add(queue, view);
    }

    static constexpr float Rim = 16; // units

    Asset<DrawnLand> land;
    Ref<Object> host = Object::Create("Land"), eye = Object::Create("Eye");
    Ref<Camera> camera = eye->Add<Camera>();
    Ref<LandView> landView = host->Add<LandView>();
    RenderQueue queue;
};

struct Lands : testing::TestWithParam<const char*>
{
    std::string map = GetParam();
    MapView view{map};
    Asset<DrawnLand> land = view.land;
};
}

// With these budgets, a phone can still show sixty characters.
TEST_P(Lands, ViewsFromRoadsStayWithinBudget)
{
    ASSERT_TRUE(land);
    DrawingCost picture, shadows;
    for (const glm::vec2 position : PositionsOnRoads(map, 12))
    {
        if (!view.IsWalkable(position)) continue;
        for (float direction = 0; direction < 360; direction += 45)
        {
            view.LookAt(position, {std::sin(glm::radians(direction)), -std::cos(glm::radians(direction))});
            view.landView->LateUpdate(0);
            view.Measure(picture, false, {position, direction});
            view.Measure(shadows, true, {position, direction});
        }
    }
    EXPECT_LE(picture.triangles, 45'000u) << picture.Text();
    EXPECT_LE(picture.draws, 60u) << picture.Text();
    EXPECT_LE(shadows.triangles, 15'000u) << shadows.Text();
    EXPECT_LE(shadows.draws, 25u) << shadows.Text();
    std::printf("  the most expensive views: %s; shadows: %s\n", picture.Text().c_str(), shadows.Text().c_str());
}

// For a rider, objects that come nearer are drawn in two levels of detail for a moment.
TEST_P(Lands, RidingCostsLittleMore)
{
    constexpr float Step = 0.3f; // units per frame
    DrawingCost picture;
    glm::vec2 lastPosition(0);
    for (const glm::vec2 position : PositionsOnRoads(map, Step))
    {
        const glm::vec2 step = position - std::exchange(lastPosition, position);
        const bool isNextRoad = glm::length(step) > 2 * Step;
        if (!view.IsWalkable(position) || step == glm::vec2(0) || isNextRoad) continue;
        view.LookAt(position, glm::normalize(step));
        Frames(1, 1 / 30.0);
        view.Measure(picture, false, {position, 0});
    }
    EXPECT_LE(picture.triangles, 45'000u) << picture.Text();
    EXPECT_LE(picture.draws, 65u) << picture.Text();
}

// ---- what changes from frame to frame
namespace
{
constexpr int PictureWidth = 640, PictureHeight = 360, SquareSide = 10; // pixels

// Returns how many squares of the picture have changed as a whole.
int CountChangedSquares(const std::vector<Colour>& before, const std::vector<Colour>& after)
{
    constexpr int MinChange = 45; // of the average pixel, 0 to 765
    constexpr size_t Columns = PictureWidth / SquareSide, Rows = PictureHeight / SquareSide;
    std::vector<int> changes(Columns * Rows);
    for (size_t i = 0; i < after.size(); ++i)
    {
        const size_t x = i % PictureWidth, y = i / PictureWidth;
        changes[y / SquareSide * Columns + x / SquareSide] += std::abs(after[i].r - before[i].r) +
                                                              std::abs(after[i].g - before[i].g) +
                                                              std::abs(after[i].b - before[i].b);
    }
    return int(std::ranges::count_if(changes, [](int sum) { return sum > MinChange * SquareSide * SquareSide; }));
}
}

// Trees, houses and shrines appear and get their details gradually: no larger part of a picture changes with a single
// step of the camera.
TEST(LandRides, NothingAppearsSuddenly)
{
    constexpr int MaxChangedSquares = 10;
    struct Ride
    {
        const char* map;
        glm::vec2 start, end;
    };
    for (const auto& [map, start, end] : {Ride{"map_trent", {128, 30}, {128, 18}}, {"map_a1", {586, 495}, {560, 501}}})
    {
        MapView view(map);
        ASSERT_TRUE(view.land && Surface::Open({.width = PictureWidth, .height = PictureHeight}));
        const glm::vec2 ahead = glm::normalize(end - start), step = ahead * 0.3f;
        const auto takePicture = [&](glm::vec2 position) {
            view.LookAt(position, ahead);
            Surface::DrawFrame();
            return Surface::Pixels();
        };
        view.LookAt(start, ahead);
        Frames(2, 1 / 30.0);
        int maxChanged = 0;
        for (glm::vec2 position = start; glm::dot(end - position, ahead) > 0; position += step)
        {
            // Both pictures are taken from the same position. Between them, the camera has been one step further.
            const std::vector<Colour> before = takePicture(position);
            view.LookAt(position + step, ahead);
            Frames(1, 1 / 30.0);
            maxChanged = std::max(maxChanged, CountChangedSquares(before, takePicture(position)));
        }
        std::printf("  %s, from %.0f %.0f: %d squares change at once at most\n", map, start.x, start.y, maxChanged);
        EXPECT_LE(maxChanged, MaxChangedSquares) << map << " from " << start.x << " " << start.y;
        Surface::Close();
    }
}

// Feet neither sink nor float, and rays hit the ground below them.
TEST_P(Lands, DrawnGroundMatchesGameHeights)
{
    ASSERT_TRUE(land);
    const Ref<Object> host = Object::Create("Map");
    const Ref<GameMain::MapConfig> config = host->Add<GameMain::MapConfig>();
    config->Size = land->land.size / GameMain::SectorGrids::Side;
    for (int x = 0; x < int(config->Size.x); ++x)
        for (int y = 0; y < int(config->Size.y); ++y)
            Object::Create(fmt::format("{:03}{:03}", x, y), host)->Add<GameMain::MapHeight>()->Sector =
                Assets::LoadNow<GameMain::SectorGrids>(fmt::format("{}/{:03}{:03}.sector", map, x, y));
    Frames(1); // starts the map
    const GameMain::MapGrids& grids = *config->Grids();
    const LayerMask ground{1u << *Layers::Find("Object_HeightMap")};
    std::mt19937 generator(7);
    std::uniform_real_distribution<float> random(MapView::Rim, float(land->land.size.x) - MapView::Rim);
    for (int compared = 0; compared < 10'000;)
    {
        const float x = random(generator), y = random(generator);
        const glm::vec2 position = glm::floor(glm::vec2(x, y) * 100.0f) / 100.0f; // the game rounds positions like this
        if (grids.IsAttrOn(position.x, position.y, GameMain::AttrFlags::Block)) continue;
        ++compared;
        const float height = grids.HeightAt(position.x, position.y);
        ASSERT_NEAR(land->land.Height(position), height, 0.02f) << position.x << " " << position.y;
        RayHit hit;
        ASSERT_TRUE(RayCast(ToScene(position, height + 10), {0, -1, 0}, 20, ground, {&hit, 1}))
            << position.x << " " << position.y;
        ASSERT_NEAR(hit.point.y, height, 0.02f) << position.x << " " << position.y;
    }
    DestroyNow(host);
}

INSTANTIATE_TEST_SUITE_P(On, Lands,
                         testing::Values("map_a1", "map_b1", "map_c1", "map_trent", "map_privateshop", "map_n_snowm_01",
                                         "map_n_desert_01", "map_deviltower1", "map_devilscatacomb", "map_battlefield"),
                         [](const auto& info) { return std::string(info.param).substr(4); }); // without "map_"
